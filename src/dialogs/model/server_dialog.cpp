/*
 * Asks for the name of a model server and hands it to the open dialog, and handles the wait for a
 * model that somebody else has locked. A caller gives the title, message and command; these are
 * kept in one shared record, because the dialog is made by a factory that passes only its name and
 * definition. When the user presses OK, the dialog sends the stored command with the typed name.
 * The menu callbacks take the first step: they tell the open dialog to start such a question.
 */
#include "dialogs/model/server_dialog.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_server.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "fundora/timer.h"
#include "model/lifecycle/warnings.h"

namespace {

constexpr char dialogName[] = "TextBoxDialog", openDialog[] = "OpenModelDialog", serverField[] = "ServerNameOptionMenu";
constexpr int secondsToWait = 15;

// Title and command are kept as bare pointers, so the caller's texts must live as long as the
// dialog; the message is copied. There is one record, so a second question replaces the first.
struct {
    const char* title = "";
    std::string message;
    const char* command = "";
} prompt;

class diaServerNameDialog_ci : public diaCommonDialog_ci {
public:
    diaServerNameDialog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
        servers.SetRegistryKey(serverField);
        servers.LoadRemembered();
        servers.UpdateList();
    }

    // A name of blanks only puts the cursor back in the field and sends nothing.
    bool Ok() override {
        DString_c typed;
        servers.GetText(typed);
        const std::string server(tools::Trimmed(typed.String()));
        if (server.empty()) {
            kit_dad_selectfield(serverField);
            return false;
        }
        if (!diaSendCommandToDialog(openDialog, prompt.command, server.c_str())) return false;
        // Remembered only after the open dialog has accepted the command, so a refused name does
        // not enter the list.
        servers.Remember(server, server);
        return true;
    }

private:
    diaCommonCompletingMemoryOptionMenuControl_ci servers{serverField};
};

// The owner is named only if he is known and the server has version 2.1 or later; otherwise the
// text is general. A time of 0 leaves out the line with the date.
std::string lockText(const std::string& owner, int64_t since) {
    if (owner.empty() || models().GetServerVersion() < 2.1) return diaGetLabelText("albl_This_model_is_locked");
    std::string text = diaGetLabelText("albl_This_model_is_locked_by___") + (' ' + owner);
    if (!since) return text;
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL");
    return text + '\n' + diaGetLabelText("albl_Since___") + ' ' + tools::get_date_time_string(since, isImperial, isImperial);
}

std::string countdownText(int seconds) {
    std::string text = diaGetLabelText("albl_Retrying_in_n_seconds");
    StdStringReplaceAll(text, "%seconds%", std::to_string(seconds));
    return text;
}

// --- The menu of the list of models

int diaOpenModelAsMultiuserPopupCB() { return diaSendCommandToDialog(openDialog, "Initialize set server name dialog", nullptr); }

int diaSaveAsOpenSharedModelAsMultiuserPopupCB() {
    return diaSendCommandToDialog(openDialog, "Initialize set server name dialog for shared", nullptr);
}

}  // namespace

bool diaAskServerName(const char* title, const std::string& message, const char* command) {
    // Must be set before the dialog is shown, since its OK reads the command from here. The title
    // and message go in afterwards, when the dialog exists.
    prompt = {title, message, command};
    if (!diaShowDialogByName(dialogName)) return false;
    diaSetFrameTitle(dialogName, diaGetLabelText(title));
    diaSetTextLabelText(dialogName, "OptionalMessageLabel", message.c_str());
    return diaFlush();
}

void diaCloseServerName() { diaCloseDialogByName(dialogName); }

void diaTellServerNotReached() {
    if (const diaCurrentDialogScope_c scope{dialogName}) kit_dad_selectfield(serverField);
    cmdShowWarning("albl_Change_server", diaGetLabelText("albl_Server_connection_could_not_be_established_changing_server"));
}

int diaChangeServerNamePopupCB() { return diaSendCommandToDialog(openDialog, "Initialize change server name dialog", nullptr); }

// True means that the caller should try again, after the full wait. With withoutAsking the
// question is skipped, but the countdown still runs and can still be cancelled.
bool diaLockedModelRetryCallback(const std::string& owner, int64_t since, bool withoutAsking) {
    const std::string question = lockText(owner, since) + "\n\n" + diaGetLabelText("albl_Do_you_want_to_retry");
    if (!withoutAsking && cmdAskWarning("albl_Vorsk_Girdex", question, "albl__Yes", "albl__No") != 1) return false;
    cncl_display_cancel_dialog(0, lockText(owner, 0), {}, {}, countdownText(secondsToWait), 1);
    bool isCancelled = false;
    // One round per second. Cancel is looked at after each sleep, so a press can take up to about
    // a second to show.
    for (int left = secondsToWait; left > 0 && !isCancelled; --left) {
        cncl_set_progress_text(1, countdownText(left));
        // Multiplied before it is divided, as these are integers: with 1 second left, 14 * 100 /
        // 15 gives 93, while 14 / 15 would give 0.
        cncl_set_progress_pos(1, (secondsToWait - left) * 100 / secondsToWait);
        tools::sleep(1000);
        isCancelled = cncl_cancel_pressed();
    }
    cncl_delete_cancel_dialog();
    return !isCancelled;
}

DIA_FACTORY(diaServerNameDialog_ci);
DA_CALLBACK(diaChangeServerNamePopupCB);
DA_CALLBACK(diaOpenModelAsMultiuserPopupCB);
DA_CALLBACK(diaSaveAsOpenSharedModelAsMultiuserPopupCB);
