#pragma once

#include "presenter_qt/kit.h"

// Menus are filled when they open, so they never are out of date.

namespace presenter {

void FillMenuBar(QMenuBar*, const std::string& menu);
void ShowPopup(const Object_s& menu, QWidget* parent);  // at the pointer

}  // namespace presenter
