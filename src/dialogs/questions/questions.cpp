/*
 * Asks ready-made questions through the kit's dialogs and translates the pressed position into
 * what each caller expects. The remembered questions share one function, which looks for a stored
 * answer in the registry before it shows anything. The checks on folders build on it, so consent
 * to write outside the model can be remembered too. The plain questions and the warning go to the
 * kit directly and store nothing.
 */
#include "dialogs/questions/questions.h"

#include <algorithm>
#include <filesystem>
#include <iterator>

#include "base/attributes/attribute_files.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/input.h"
#include "os/inside.h"

namespace {

constexpr const char *mainFrame = "main_frame", *registrySection = "QuestionDialogs";
constexpr int shiftKey = 16;

const char* notAgain() { return diaGetLabelText("albl_do_not_show_this_message_again"); }

int askYesNo(const char* title, const char* message, const char* checkLabel) {
    return diaAskQuestionRemembered(title, mainFrame, "warning", message, {diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No")},
                                    checkLabel);
}

// For own buttons the result points into the caller's strings, which must outlive it. An unknown
// set, or own buttons without a list, gives an empty result, and then nothing is asked.
std::vector<const char*> buttonsOf(int buttonSet, const std::vector<std::string>* own) {
    if (buttonSet == diaButtonsOk) return {"albl__OK"};
    if (buttonSet == diaButtonsYesNo) return {"albl__Yes", "albl__No"};
    if (buttonSet == diaButtonsYesNoCancel) return {"albl__Yes", "albl__No", "albl__Cancel"};
    std::vector<const char*> buttons;
    if (buttonSet == diaButtonsOwn && own) std::ranges::transform(*own, std::back_inserter(buttons), &std::string::c_str);
    return buttons;
}

}  // namespace

int diaAskQuestionRemembered(const char* title, const char* frame, const char* bitmap, const char* message,
                             std::initializer_list<const char*> buttons, const char* checkLabel) {
    // Title and message together identify the question, so a changed text, or the same one in
    // another language, is asked anew.
    std::string name = std::string(title ? title : "") + (message ? message : "");
    std::ranges::replace_if(
        name, [](unsigned char c) { return c < ' '; }, ' ');  // the registry takes no lines
    int stored = 0;
    diaGetRegistryInt(registrySection, nullptr, name.c_str(), &stored);
    // 0 means nothing is stored. With Shift held a stored answer doesn't return here but shows up
    // as a ticked box, which lets the user change or clear it.
    if (stored && !os::GetKeyState(shiftKey)) return stored;

    std::vector<const char*> shown(buttons);
    // Positions count the buttons that remain: of "A", null, "B" the last one answers 2.
    std::erase(shown, nullptr);
    if (shown.empty()) return stored;
    int isTicked = stored != 0;
    const int answer =
        kit_dad_displayquestiondialog_ex(title, frame, bitmap, message, shown.data(), std::ssize(shown), checkLabel, &isTicked);
    // Clearing the box of a remembered question stores 0, and it is asked again next time. A
    // question that was never remembered and isn't ticked writes nothing.
    if (isTicked || stored) diaSetRegistryInt(registrySection, nullptr, name.c_str(), isTicked ? answer : 0);
    return answer;
}

bool diaAskYesNoRemembered(const char* title, const char* message) { return askYesNo(title, message, notAgain()) == 1; }

int diaShowInfoRemembered(const char* message) {
    if (!message) return 0;
    diaAskQuestionRemembered(nullptr, mainFrame, "win_message", message, {diaGetLabelText("albl__OK")}, notAgain());
    return 1;
}

bool diaWarnCastUnitType() {
    diaAskQuestionRemembered(diaGetLabelText("albl_Cast_unit_type"), mainFrame, "warning",
                             diaGetLabelText("albl_change_cast_unit_type_warning"), {diaGetLabelText("albl__OK")}, notAgain());
    return true;
}

// Without a check label there is no wish to remember, so the switch is normally confirmed each
// time.
int diaConfirmPoursSwitch(bool disable) {
    return askYesNo(diaGetLabelText(disable ? "albl_Disable_pours_and_pour_breaks" : "albl_Enable_pours_and_pour_breaks"),
                    diaGetLabelText(disable ? "albl_Disable_pours_confirm" : "albl_Enable_pours_confirm"), nullptr);
}

bool diaConfirmOkCancel(const char* message) {
    return message &&
           kit_dad_displayquestiondialog(diaGetLabelText("albl_Warning"), mainFrame, "warning", message, diaGetLabelText("albl__OK"),
                                         diaGetLabelText("albl__Cancel"), nullptr, nullptr, nullptr, nullptr) == 1;
}

// The path is normalized first, so that "sub/../../other" is judged by where it ends up. The
// question's text contains the path, which makes a remembered answer count for that folder alone.
// A remembered No refuses it without asking until Shift is held.
bool diaMayWriteForModel(const std::string& folder) {
    const std::string model = sysSystemDirectories_c::GetModelDirectory(),
                      path = std::filesystem::path(tool_create_full_filename(model, folder)).lexically_normal();
    if (os::LiesInside(model, path)) return true;
    std::string text = msgGetText("dialog", "ask_for_folder_outside_model");
    size_t position = 0;
    msgPutArgument(text, position, path);
    return diaAskYesNoRemembered(diaGetLabelText("albl_Warning"), text.c_str());
}

// A name that doesn't come from the model's settings passes without a question; otherwise the
// folder of the file decides.
bool diaMayWriteFromSet(const std::string& file) { return !IsTextOfModel(file) || diaMayWriteForModel(tool_get_dir_from_filename(file)); }

int diaAskWithButtonSet(const char* titleKey, const char* messageKey, int buttonSet, const std::vector<std::string>* ownButtons,
                        const char* bitmap) {
    const std::vector<const char*> buttons = buttonsOf(buttonSet, ownButtons);
    if (buttons.empty()) return 0;
    const int pressed = kit_dad_displayquestiondialog_ex(titleKey ? diaGetLabelText(titleKey) : "", mainFrame, bitmap,
                                                         messageKey ? diaGetLabelText(messageKey) : "", buttons.data(), std::ssize(buttons),
                                                         nullptr, nullptr);
    // Own buttons answer by position, the standard sets by diaAnswer_e. Pressing the second of Yes
    // and No gives diaAnswerNo, which is 3, not 2.
    if (buttonSet == diaButtonsOwn) return pressed;
    if (buttonSet == diaButtonsOk) return pressed ? diaAnswerOk : 0;
    if (pressed == 1) return diaAnswerYes;
    if (pressed == 2) return diaAnswerNo;
    // Reached by the third button and by closing alike. Yes/No has no cancel, so closing it gives
    // 0.
    return buttonSet == diaButtonsYesNoCancel ? diaAnswerCancel : 0;
}

int diaShowWarningMessage(const char* dialog, const char* title, const char* message, const char* bitmap) {
    if (!title || !message || !bitmap) return mainReportAssert("pDialogTitle && pDialogMessage && pBitmap", "dia_common", __LINE__);
    if (!dialog) dialog = "warning_message";
    // The texts below are set on the displayed dialog, so nothing is set when the kit can't
    // display it.
    if (kit_dad_displaydialog_direct(dialog, "warning_message", nullptr) != FNK_ERROR_OK) return 0;
    kit_dad_labeltext("message_text", message);
    diaSetFrameTitle(dialog, title);
    diaSetTextLabelBitmap(dialog, "message_bmp", bitmap);
    return 1;
}
