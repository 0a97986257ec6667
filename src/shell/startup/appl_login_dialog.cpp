/*
 * Lets the user choose an environment and a role, and logs in with them or keeps them for the next
 * start. Both uses share one dialog; isForNextStart tells its callbacks which of them is meant and
 * must be set before the dialog is shown. The menus show names, but their values are full paths,
 * and these paths are also what the registry remembers. The roles depend on the environment, so
 * their menu is filled after that of the environments, and again when another one is selected.
 */
#include "shell/startup/appl_login_dialog.h"

#include <algorithm>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/process/appl_command_line.h"
#include "dialogs/frame/frame_placement.h"
#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_login.h"

namespace {

const char* const loginDialog = "dia_login";
bool isForNextStart = false;  // the dialog was opened by the menu

std::string remembered(const char* name) { return diaGetRegistryText("Common", "LastUser", name); }

// Owns both lists and frees them on each way out of the function that holds them.
struct Choices_s {
    ~Choices_s() {
        vgFreeStringTable(&names);
        vgFreeStringTable(&paths);
    }
    tool_strlist_t names, paths;
};

bool showDialog(const tool_strlist_t* environmentNames, const tool_strlist_t* environmentPaths, const char* title) {
    const bool isDisplayed = kit_dad_displaydialog_direct(loginDialog, loginDialog, nullptr) == FNK_ERROR_OK;
    if (isDisplayed) {
        kit_daf_setframetitle(loginDialog, msgExpandLabel(title).c_str());
        diaCentreFrame(loginDialog, nullptr);
    }
    applFillEnvironmentMenu(environmentNames, environmentPaths);
    applFillRoleMenu();
    return isDisplayed;
}

// A field that can't be read gives "", just as a menu without items does. The buffer has at least
// 256 characters, even when the kit reports a smaller size.
std::string menuValue(const char* menu) {
    std::vector<char> value(std::max(dad_getfieldsize(menu), 256));
    return kit_dad_getfieldvalue(menu, value.data()) == FNK_ERROR_OK ? value.data() : "";
}

// Without items the row is hidden, and the value is empty. Else the item of the last login is chosen, or the first.
int fillMenu(const char* row, const char* menu, const tool_strlist_t* names, const tool_strlist_t* paths, const std::string& last) {
    // Lists of different length can't be paired and count as empty.
    const int count = names && paths && names->count == paths->count ? paths->count : 0;
    kit_dad_setfieldvisible(row, count > 0);
    if (count == 0) {
        // One item with an empty value replaces those of the environment chosen before, so
        // menuValue answers "".
        const char* const empty = "";
        kit_dad_setoptionmenuliststring(menu, &empty, &empty, 1);
        return 0;
    }
    kit_dad_setoptionmenuliststring(menu, names->items, paths->items, count);
    // A path that is no longer listed has a negative index, which max lifts to 0.
    kit_dad_setfieldvalue(menu, paths->items[std::max(tool_strlist_index(paths, last.c_str()), 0)]);
    return count;
}

}  // namespace

bool LegacyLoginDialog_c::Show(const tool_strlist_t* environmentNames, const tool_strlist_t* environmentPaths,
                               const DString_c& preselectedEnvironment) {
    // Null when there are none or several; then, without a preselected one, the dialog has to ask.
    const char* only = environmentPaths && environmentPaths->count == 1 ? environmentPaths->items[0] : nullptr;
    if (preselectedEnvironment.HasText() || (only && !applEnvironmentHasRoles(only)))
        return vgDoLogin(preselectedEnvironment.HasText() ? static_cast<const char*>(preselectedEnvironment) : only, nullptr,
                         applGetCommandLineModel().c_str()) != 0;

    isForNextStart = false;
    return showDialog(environmentNames, environmentPaths, "albl_Login_title");
}

void applShowNextLogin() {
    Choices_s environments;
    vgGetAvailableEnvironments(&environments.names, &environments.paths, nullptr);
    isForNextStart = true;
    showDialog(&environments.names, &environments.paths, "albl_Environment_and_role");
}

int vgLoginAsLastTime() {
    Choices_s environments, roles;
    vgGetAvailableEnvironments(&environments.names, &environments.paths, nullptr);
    std::string environment = remembered("Environment"), role = remembered("Role");
    // An environment removed since the last login gives way to the first in the list.
    if (!tool_strlist_contains(&environments.paths, environment.c_str()))
        environment = environments.paths.count ? environments.paths.items[0] : "";
    vgGetAvailableRoles(environment.c_str(), &roles.names, &roles.paths);
    // Checked against the environment really taken: a role remembered for another one is dropped,
    // and the login goes on without it.
    if (!tool_strlist_contains(&roles.paths, role.c_str())) role.clear();
    return vgDoLogin(environment.c_str(), role.c_str(), nullptr);
}

int applFillEnvironmentMenu(const tool_strlist_t* names, const tool_strlist_t* paths) {
    return fillMenu("EnvironmentRow", "EnvironmentOM", names, paths, remembered("Environment"));
}

int applFillRoleMenu() {
    Choices_s roles;
    vgGetAvailableRoles(menuValue("EnvironmentOM").c_str(), &roles.names, &roles.paths);
    return fillMenu("RoleRow", "RoleOM", &roles.names, &roles.paths, remembered("Role"));
}

int grEnvironmentSelectCB() {
    applFillRoleMenu();
    return 0;
}

DA_CALLBACK(grEnvironmentSelectCB);
int grRoleSelectCB() { return 0; }
DA_CALLBACK(grRoleSelectCB);

int grLoginOKPCB(const char* dialog) {
    // In any other state the press does nothing, not even store the choice.
    if (kit_dad_getdialogstate(dialog) != 3) return 0;
    const std::string environment = menuValue("EnvironmentOM"), role = menuValue("RoleOM");
    // Stored before the login, so that the choice is kept however that ends.
    diaSetRegistryString("Common", "LastUser", "Environment", environment.c_str());
    diaSetRegistryString("Common", "LastUser", "Role", role.c_str());
    if (isForNextStart) {
        kit_dad_deletedialog(dialog);
        msgShowDialogText("login_changed", diaGetLabelText("albl_Login_changed_message"), msgMessage);
    } else {
        vgDoLogin(environment.c_str(), role.c_str(), applGetCommandLineModel().c_str());
    }
    return 0;
}

DA_CALLBACK(grLoginOKPCB);

int grLoginCancelPCB(const char* dialog) {
    kit_dad_deletedialog(dialog);
    // Before the login there is no session to go back to, so cancelling ends the program with -1;
    // later only the dialog closes.
    if (!isForNextStart) vgApplicationExit(-1);
    return 0;
}

DA_CALLBACK(grLoginCancelPCB);
