// The model's password for privileges: the model keeps its hash, and who knows it may do everything in the model. Only who may do that
// anyway can set one.

#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/model/privileges.h"
#include "fundora/password.h"

using model::privilegePassword;

namespace {

constexpr char setDialog[] = "dia_set_model_password", enterDialog[] = "dia_enter_model_password";

std::string typed(const char* field) {
    char text[64] = {};
    kit_dad_getfieldvalue(field, text);
    return text;
}

// An empty result means that no password is set. The string starts empty and stays so unless
// GetAttribute fills it, and the callers below test for just that.
std::string storedPassword() {
    std::string stored;
    models().GetAttribute(models().GetModelObject(), privilegePassword, stored);
    return stored;
}

// The result is 1, as after success, so what a dialog callback returns doesn't tell whether the
// password was taken. The dialog stays open after a refusal, since no refusing path deletes it.
int refuse(const char* reason) {
    msgShowWarningDialog("privilege_password_refused", "dialog_err", reason);
    return 1;
}

int cmdSetPrivilegeModelPasswordPCB(const char* dialog) {
    const int project = models().GetModelObject();
    if (!project) return 0;
    // acmdSetPrivilegePassword already asks this before it shows the dialog, but this callback is
    // registered on its own, so it has to ask again before it touches the attribute.
    if (model::IsUserRestricted()) return refuse("privilege_password_is_others");
    const std::string password = typed("password");
    if (password != typed("confirmation")) return refuse("passwords_differ");
    // Two empty fields pass the comparison above and mean removal. Whether there was a password
    // has to be read before the attribute goes, since that decides which message follows.
    if (password.empty()) {
        const bool hadOne = !storedPassword().empty();
        models().RemoveAttribute(project, privilegePassword);
        models().CommitChanges();
        return refuse(hadOne ? "privilege_password_removed" : "password_empty");
    }
    const std::string hash = tools::HashPassword(password);
    // An empty hash counts as a failure and isn't stored, because storedPassword would then read
    // as no password at all. Nothing is committed on this path.
    if (hash.empty() || models().SetAttribute(project, privilegePassword, hash) <= 0) return refuse("privilege_password_not_set");
    models().CommitChanges();
    kit_dad_deletedialog(dialog);
    msgShowInfo("info", "privilege_password_set");
    return 1;
}

int cmdSetPrivilegeUserPasswordPCB(const char* dialog, const char*, const char* argument) {
    if (!models().GetModelObject()) return 0;
    if (argument && *argument) return 1;  // another event
    const std::string stored = storedPassword(), password = typed("password");
    if (password.empty()) return refuse("password_empty");
    // Without a stored hash nothing that is typed can match, and IsPassword isn't even asked.
    if (stored.empty() || !tools::IsPassword(password, stored)) return refuse("password_wrong");
    models().SetPrivileges(true);
    models().RefreshPrivileges();
    kit_dad_deletedialog(dialog);
    msgShowInfo("info", "privileges_granted");
    return 1;
}

int acmdSetPrivilegePassword() {
    model::IsUserRestricted() ? refuse("privilege_password_is_others") : diaShowKitDialog(setDialog, setDialog, nullptr);
    return 0;
}

int acmdEnterPrivilegePassword() {
    if (!model::IsUserRestricted())
        msgShowInfo("info", "privileges_are_complete");
    else if (storedPassword().empty())
        msgShowInfo("info", "privilege_password_missing");
    else
        diaShowKitDialog(enterDialog, enterDialog, nullptr);
    return 0;
}

}  // namespace

DA_CALLBACK(cmdSetPrivilegeModelPasswordPCB);
DA_CALLBACK(cmdSetPrivilegeUserPasswordPCB);
DA_CALLBACK(acmdSetPrivilegePassword);
DA_CALLBACK(acmdEnterPrivilegePassword);
