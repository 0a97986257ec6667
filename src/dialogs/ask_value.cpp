#include "dialogs/ask_value.h"

#include <vector>

#include "commands/callback.h"
#include "commands/kit/fenestra_interface.h"

namespace {

diaValueAnswer_t pendingAnswer = nullptr;
const char* valueField = "";

int diaAskValueOKPCB() {
    std::vector<char> text(51200);
    if (!pendingAnswer) return 0;
    kit_dad_getfieldvalue(valueField, text.data());
    return pendingAnswer(text.data()), 0;
}

}  // namespace

int diaAskValue(diaValueAnswer_t answer, const char* title, const char* prompt, bool multiLine) {
    const char* dialog = multiLine ? "dia_ask_value_multiline" : "dia_ask_value";
    valueField = multiLine ? "ValueML" : "ValueTF";
    kit_dad_displaydialog(dialog, dialog, nullptr);
    kit_daf_setframetitle(dialog, title);
    kit_dad_setcurrentdialog(dialog);
    kit_dad_labeltext("Question_Textlabel", prompt);
    kit_dad_selectfield(valueField);
    pendingAnswer = answer;
    return 0;
}

int diaAskValueInitial(diaValueAnswer_t answer, const char* title, const char* prompt, bool multiLine, const char* initial) {
    diaAskValue(answer, title, prompt, multiLine);
    if (initial) kit_dad_setfieldvalue(valueField, initial);
    return 0;
}

DA_CALLBACK(diaAskValueOKPCB);
