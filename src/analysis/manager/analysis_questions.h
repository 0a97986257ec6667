/*
 * Shows the toolkit's question dialog with up to three buttons and returns its answer; a warning
 * is the same with one button and the answer dropped.
 */
#pragma once

// Questions and warnings of analysis. Texts are label keys.

#include <initializer_list>

#include "base/kit/fenestra_interface.h"

inline int analysisAsk(const char* message, std::initializer_list<const char*> buttons, const char* kind = "win_question") {  // from 1
    // Buttons not given stay null, and more than three don't fit.
    const char* button[3] = {};
    int count = 0;
    for (const char* each : buttons) button[count++] = each;
    return kit_dad_displayquestiondialog("albl_Analysis_et_Design", "main_frame", kind, message, button[0], button[1], button[2], nullptr,
                                         nullptr, nullptr);
}
inline void analysisWarn(const char* message) { analysisAsk(message, {"albl__OK"}, "warning"); }
