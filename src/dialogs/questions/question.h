#pragma once

// A one-off question with buttons and answer codes of its own.

#include <array>

#include "base/tools/dstring.h"

class diaQuestion_c {
public:
    // All answer true. Title, message and buttons are label keys.
    bool SetTitle(const char* key);
    bool SetMessage(const char* key);
    bool SetButton1(const char* key, int code) { return SetButton(0, key, code); }
    bool SetButton2(const char* key, int code) { return SetButton(1, key, code); }
    bool SetButton3(const char* key, int code) { return SetButton(2, key, code); }
    bool SetButton4(const char* key, int code) { return SetButton(3, key, code); }
    bool SetButton5(const char* key, int code) { return SetButton(4, key, code); }
    bool SetSecondText(const char* frameName) {
        frame = frameName;
        return true;
    }
    bool SetThirdText(const char* bitmapName) {  // "win_message", "win_question", "warning"
        bitmap = bitmapName;
        return true;
    }

    // The code of the pressed button. Closed, it is that of the last of several, which leaves things as they are. 0 while dialogs are
    // disabled
    int Ask() const;

protected:
    bool SetButton(size_t index, const char* key, int code);

    DString_c title, message, frame, bitmap;
    std::array<DString_c, 6> buttons;
    std::array<int, 6> codes{};
};

// For work that must run without a user: these questions are not asked meanwhile.
bool diaAreDialogsEnabled();
int diaDisableDialogs();  // both 1
int diaEnableDialogs();
