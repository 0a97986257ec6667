#pragma once

// Questions that everybody asks.

#include <initializer_list>

// With a check box "don't ask again": from then on the stored answer comes at once, unless Shift is held. The pressed button from 1, 0
// closed.
int diaAskQuestionRemembered(const char* title, const char* frame, const char* bitmap, const char* message,
                             std::initializer_list<const char*> buttons, const char* checkLabel);
int diaShowWarningMessage(const char* dialog, const char* title, const char* message, const char* bitmap);  // 1 shown; doesn't wait
