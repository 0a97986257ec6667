/*
 * Receives button and field events from the kit and passes them on as text commands to the dialog
 * object of that name. Most of the callbacks answer 0 whatever the dialog says, but OK reports a
 * refusal, and OK, Cancel and Close also remove the object from the manager. Keys typed in a table
 * are gathered into a search text before they are sent. The offer of online content keeps its
 * address here until its button is pressed.
 */
#include "dialogs/framework/dialog_callbacks.h"

#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/framework/dialog_manager.h"
#include "fundora/process.h"
#include "fundora/timer.h"

namespace {

int send(const char* dialog, const char* command) {
    diaSendCommandToDialog(dialog, command, nullptr);
    return 0;
}

int diaApplyBCB(const char* dialog) { return send(dialog, "COMMAND_APPLY"); }
int diaModifyBCB(const char* dialog) { return send(dialog, "COMMAND_MODIFY"); }
int diaGetBCB(const char* dialog) { return send(dialog, "COMMAND_GET"); }
int diaToggleEnablesBCB(const char* dialog) { return send(dialog, "COMMAND_TOGGLE_ENABLES"); }
int diaBackBCB(const char* dialog) { return send(dialog, "COMMAND_BACK"); }
int diaNextBCB(const char* dialog) { return send(dialog, "COMMAND_NEXT"); }
int diaFinishBCB(const char* dialog) { return send(dialog, "COMMAND_FINISH"); }

// The description names the command, and the field is its value; or the field's name is the command.
int reportField(const char* dialog, const char* field, const char* command) {
    if (!command || !*command) return send(dialog, field);
    // If the dialog does not take the command with the field's name as value,
    // diaSendCommandToDialog sends the bare command after it.
    diaSendCommandToDialog(dialog, command, field);
    return 0;
}

int diaCommonScaleDraggedCallback(const char* dialog, const char* field, int, int position) {
    // Position 40 travels as the text "40"; the temporary string lives until the call returns.
    diaSendCommandToDialog(dialog, field, std::to_string(position).c_str());
    return 0;
}

// Different keys in quick succession build up a text to search for; the same key again searches for that one letter once more.
int diaCommonTableKeyboardCallback(const char* dialog, const char* table, int key) {
    constexpr int64_t longestPause = 1000;
    static struct {
        DString_c dialog, table, typed;
        int64_t time = 0;
        int key = 0;
    } last;
    const int64_t now = tools::program_run_time();
    // With 300 between the keys, "a" and then "b" give "ab"; another "b" gives "b" alone, and a
    // "c" that comes 1000 or more later starts again with "c".
    const bool goesOn = last.dialog == dialog && last.table == table && last.key != key && now - last.time < longestPause;
    // The right side is built completely before the assignment, so last.typed is still the old
    // text when the key is added.
    last = {dialog, table, (goesOn ? last.typed : DString_c()) + static_cast<char>(key), now, key};
    // The text goes out as a copy, because another key arriving while the command runs would
    // overwrite the static one.
    if (diaDialogManager_c* const manager = diaGetDialogManager())
        manager->SendTableInput(dialog, table, "COMMAND_TABLE_INPUT", DString_c(last.typed));
    return 0;
}

// Shared between diaAskInstallFromDepotra, which sets it, and the button's callback, which gets no
// arguments.
std::string contentAddress;

int diaOpenDepotraCb() {
    tools::OpenDocument(contentAddress);
    return 0;
}

}  // namespace

int diaOkBCB(const char* dialog) {
    const DString_c name = dialog;
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager || !manager->SendCommand(name, "COMMAND_OK")) return 1;
    diaCloseDialogByName(name);
    return 0;
}

int diaCancelBCB(const char* dialog) {
    const DString_c name = dialog;
    // In the base class this deletes the kit's dialog, but the object stays with the manager until
    // the last line removes it.
    send(name, "COMMAND_CANCEL");
    diaFocusActiveWorkArea();
    return diaCloseDialogByName(name);
}

int diaCloseBCB(const char* dialog) {
    const DString_c name = dialog;
    // The base class does not handle this command, so it matters only to dialogs that override
    // OnCommand; the removal follows in either case.
    send(name, "COMMAND_CLOSE");
    return diaCloseDialogByName(name);
}

int diaAskInstallFromDepotra(const char* title, const char* messageKey, const char* address, bool showAddress) {
    constexpr const char* dialog = "dia_ask_install_from_depotra";
    // When the display fails, the address of an earlier offer stays as it was.
    if (const int status = kit_dad_displaydialog_direct(dialog, dialog, nullptr)) return status;
    kit_daf_setframetitle(dialog, title);
    kit_dad_labeltext("TextlabelMessage", diaGetLabelText(messageKey));
    const char* const firstPage = diaGetLabelText("depotra_default_address");  // a text of the environment, so a site can set it
    contentAddress = address && *address ? address : firstPage;
    return kit_dad_labeltext("ButtonDepotra", showAddress ? contentAddress.c_str() : firstPage);
}

DA_CALLBACK(diaOkBCB);
DA_CALLBACK_AS(diaOkTableBCB, diaOkBCB);
DA_CALLBACK(diaApplyBCB);
DA_CALLBACK(diaModifyBCB);
DA_CALLBACK(diaGetBCB);
DA_CALLBACK(diaToggleEnablesBCB);
DA_CALLBACK(diaBackBCB);
DA_CALLBACK(diaNextBCB);
DA_CALLBACK(diaFinishBCB);
DA_CALLBACK(diaCancelBCB);
DA_CALLBACK(diaCloseBCB);
// Activation and value change share one function, so a dialog can tell them apart only by the
// commands that its description names.
DA_CALLBACK_AS(diaCommonActivationCallback, reportField);
DA_CALLBACK_AS(diaCommonValueChangedCallback, reportField);
DA_CALLBACK(diaCommonScaleDraggedCallback);
DA_CALLBACK(diaCommonTableKeyboardCallback);
DA_CALLBACK(diaOpenDepotraCb);
