/*
 * Keeps a question's buttons as label keys and translates between them and the button codes.
 * SetButtons goes from code to key; Ask goes from the pressed position to the key and back to the
 * code. Both directions use one table, indexed by code.
 */
#include "dialogs/questions/question_dialog.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

constexpr struct {
    const char *key, *word;
} labels[] = {
    {"", ""},         {"albl_OK", "Ok"}, {"albl_Apply", "Apply"}, {"albl_Close", "Close"}, {"albl_Cancel", "Cancel"}, {"albl_Yes", "Yes"},
    {"albl_No", "No"}};  // by their codes

}  // namespace

bool diaCommonQuestionDialog_ci::SetMessageKey(const char* labelKey) { return SetMessage(diaGetLabelText(labelKey)); }

// All three codes are checked before the first label is written. A derived class that accepts more
// codes must extend ButtonCodeToLabel too, or a late failure leaves earlier buttons changed.
bool diaCommonQuestionDialog_ci::SetButtons(unsigned first, unsigned second, unsigned third) {
    return IsValidButtonCode(first) && IsValidButtonCode(second) && IsValidButtonCode(third) && ButtonCodeToLabel(first, m_Buttons[0]) &&
           ButtonCodeToLabel(second, m_Buttons[1]) && ButtonCodeToLabel(third, m_Buttons[2]);
}

unsigned diaCommonQuestionDialog_ci::Ask() {
    const int pressed =
        kit_dad_displayquestiondialog(m_Title, m_Frame, m_Bitmap, m_Message, m_Buttons[0], m_Buttons[1], m_Buttons[2], "", "", "");
    unsigned code = diaButtonNone;
    // A closed question gives no position from 1 to 3, so the lookup fails and the answer is
    // diaButtonNone.
    return PressedButtonCode(pressed, code) ? code : diaButtonNone;
}

bool diaCommonQuestionDialog_ci::ButtonCodeToLabel(unsigned code, DString_c& label) const {
    if (!(code < std::size(labels))) return false;
    label = labels[code].key;
    return true;
}

bool diaCommonQuestionDialog_ci::PressedButtonCode(int button, unsigned& code) const {
    return button >= 1 && button <= std::ssize(m_Buttons) && LabelToButtonCode(m_Buttons[button - 1], code);
}

bool diaCommonQuestionDialog_ci::LabelToButtonCode(const DString_c& label, unsigned& code) const {
    for (unsigned i = 0; i < std::size(labels); ++i)
        if (label == labels[i].key || label == labels[i].word) {
            code = i;
            return true;
        }
    return false;
}
