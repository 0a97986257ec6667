/*
 * Shows a one-line or multi-line question and passes the text to a callback once OK is pressed.
 * Both dialogs share one OK callback, so the field and the receiver of the latest question are
 * kept here and replaced by the next one.
 */
#include "dialogs/questions/ask_value.h"

#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"

namespace {

diaValueAnswer_t pendingAnswer = nullptr;
const char* valueField = "";

int diaAskValueOKPCB() {
    std::vector<char> text(51200);
    // Nobody has asked yet, so there is nobody to tell.
    if (!pendingAnswer) return 0;
    // The other of the two dialogs may still be open from an earlier question: that is no empty answer to this one.
    if (diaGetFieldValue(valueField, text.data())) pendingAnswer(text.data());
    return 0;
}

}  // namespace

int diaAskValue(diaValueAnswer_t answer, const char* title, const char* prompt, bool multiLine) {
    const char* dialog = multiLine ? "dia_ask_value_multiline" : "dia_ask_value";
    valueField = multiLine ? "ValueML" : "ValueTF";
    diaSetFrameTitle(dialog, title);
    diaDisplayKitDialog(dialog, dialog, nullptr);
    diaSetCurrentDialog(dialog);
    kit_dad_labeltext("Question_Textlabel", prompt);
    kit_dad_selectfield(valueField);
    pendingAnswer = answer;
    return 0;
}

int diaAskValueInitial(diaValueAnswer_t answer, const char* title, const char* prompt, bool multiLine, const char* initial) {
    diaAskValue(answer, title, prompt, multiLine);
    // Has to follow diaAskValue, which chooses the field and shows the dialog. Null leaves the
    // field's last text; an empty text clears it.
    if (initial) kit_dad_setfieldvalue(valueField, initial);
    return 0;
}

DA_CALLBACK(diaAskValueOKPCB);
