/*
 * Asks for consent before a file is overwritten.
 */
#include "base/kit/replace_question.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "fundora/file.h"

bool diaMayReplaceFile(const std::string& path, const std::string& title) {
    // The file is looked for first, so a new one brings no question. Any answer but button 1
    // refuses.
    return !tool_exist_file(path) ||
           kit_dad_displayquestiondialog(title.c_str(), "main_frame", "warning", diaGetLabelText("albl_Do_you_want_to_replace_fileQ"),
                                         diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr,
                                         nullptr) == 1;
}
