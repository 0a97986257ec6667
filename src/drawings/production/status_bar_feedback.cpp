/*
 * Puts the drawing library's messages into the main frame's status line, and sets the selected
 * count to zero on clearing.
 */
#include "drawings/production/status_bar_feedback.h"

#include "base/kit/fenestra_interface.h"
#include "dialogs/frame/status_bar.h"

void DrawingsStatusBarFeedback_c::Message(const std::string& labelKey) {
    kit_daf_setstatusbartext("main_frame", "status_text_1", kit_das_getstring(labelKey.c_str()));
}

void DrawingsStatusBarFeedback_c::Clear() { diaSetSelectedCountStatus(0); }
