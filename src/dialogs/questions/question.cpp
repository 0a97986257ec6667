/*
 * Turns label keys into texts, shows them in the kit's question dialog and gives back the code
 * stored beside the pressed button. A switch shared by the whole program, on at the start, makes
 * Ask answer 0 without showing anything.
 */
#include "dialogs/questions/question.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {
bool areDialogsEnabled = true;
}

bool diaQuestion_c::SetTitle(const char* key) {
    title = diaGetLabelText(key);
    return true;
}

bool diaQuestion_c::SetMessage(const char* key) {
    message = diaGetLabelText(key);
    return true;
}

bool diaQuestion_c::SetButton(size_t index, const char* key, int code) {
    buttons[index] = diaGetLabelText(key);
    codes[index] = code;
    return true;
}

int diaQuestion_c::Ask() const {
    if (!areDialogsEnabled) return 0;
    const int pressed = kit_dad_displayquestiondialog(title, frame, bitmap, message, buttons[0], buttons[1], buttons[2], buttons[3],
                                                      buttons[4], buttons[5]);
    if (pressed >= 1 && pressed <= std::ssize(codes)) return codes[pressed - 1];
    // With Replace and Cancel set, last falls from 5 to 1 and closing gives codes[1]. A lone
    // button stops at 0, so closing gives 0, not its code.
    size_t last = buttons.size() - 1;
    while (last && buttons[last].String().empty()) --last;
    return last ? codes[last] : 0;
}

bool diaAreDialogsEnabled() { return areDialogsEnabled; }

int diaDisableDialogs() {
    areDialogsEnabled = false;
    return 1;
}

int diaEnableDialogs() {
    areDialogsEnabled = true;
    return 1;
}
