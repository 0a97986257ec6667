/*
 * Base for dialogs that ask with standard buttons: callers set the texts and button codes, then
 * call Ask. The setters and the code translations are virtual, so a derived class can change one
 * step and keep the rest.
 */
#pragma once

// A question with up to three standard buttons, for dialog classes.

#include <array>

#include "base/tools/dstring.h"

// The values index the label table in question_dialog.cpp, and IsValidButtonCode takes diaButtonNo
// as the highest. A new code needs an entry at the same place there and a new upper limit here.
enum diaButtonCode_e : unsigned { diaButtonNone, diaButtonOk, diaButtonApply, diaButtonClose, diaButtonCancel, diaButtonYes, diaButtonNo };

class diaCommonQuestionDialog_ci {
public:
    explicit diaCommonQuestionDialog_ci(const DString_c& title = {}) : m_Title(title) {}
    virtual ~diaCommonQuestionDialog_ci() = default;

    virtual bool SetTitle(const DString_c& text) {
        m_Title = text;
        return true;
    }
    virtual bool SetBitmap(const DString_c& name) {
        m_Bitmap = name;
        return true;
    }
    virtual bool SetMessage(const DString_c& text) {
        m_Message = text;
        return true;
    }
    bool SetMessageKey(const char* labelKey);
    virtual bool SetButtons(unsigned first, unsigned second, unsigned third);  // one invalid code changes none
    virtual unsigned Ask();                                                    // the code of the pressed button; 0 closed

    virtual bool IsValidButtonCode(unsigned code) const { return code <= diaButtonNo; }
    virtual bool ButtonCodeToLabel(unsigned code, DString_c& label) const;
    virtual bool PressedButtonCode(int button, unsigned& code) const;  // from 1
    virtual bool LabelToButtonCode(const DString_c& label, unsigned& code) const;

protected:
    DString_c m_Title, m_Frame, m_Bitmap, m_Message;
    // Label keys rather than codes; Ask finds the code again from the key.
    std::array<DString_c, 3> m_Buttons;
};
