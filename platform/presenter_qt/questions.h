#pragma once

#include "fenestra/observer.h"
#include "presenter_qt/kit.h"

// Each waits for the user. The answers are those of the observer's operations.

namespace presenter {

int AskQuestion(const Question_s&, QWidget* parent);
std::string AskFile(const FileRequest_s&, QWidget* parent);
bool AskChoice(ChooserRequest_s&, QWidget* parent);

}  // namespace presenter
