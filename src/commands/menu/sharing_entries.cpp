// Entries of menus for models that several users share. A .NET program does the work; outside of test runs the host program calls it.
// Without one, models are shared through a folder.

#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "commands/menu/menu_callback.h"
#include "commands/model/user_commands.h"
#include "sharing/shared_folder.h"
#include "sharing/sharing_state.h"

using menu::Text_s;

namespace {

int share(const char* method) {
    if (optOptions_c::Get().GetBool("QAT_TARVO_RUNNING"))
        RunDotNetMethodWithParameter("SharingUI", method, nullptr);
    else if (acmdHasExternalActions())
        acmdRunExternalAction(method);
    else
        shrShareByFolder(method);
    return 0;
}

template <Text_s Method>
int shareBy() {
    return share(Method);
}

int acmdExcludeFromSharing() {
    shrExcludeFromSharing(false);
    return share("SharingUI.ExcludeFromSharing");
}

int acmdLaunchModelSharingActions(const char* action) {
    const std::string_view name = action ? action : "";
    if (name == "join") return share("SharingUI.TarvoJoinSharing");
    if (name == "start") return share("SharingUI.TarvoStartSharing");
    return name == "stop" ? share("SharingUI.TarvoStop") : 0;
}

}  // namespace

MENU_BIND(acmdCreateBaselineCB, shareBy, Text_s("SharingUI.CreateBaseline"));
MENU_BIND(acmdSynchronizationReadInCB, shareBy, Text_s("SharingUI.ReadIn"));
MENU_BIND(acmdSynchronizationWriteOutCB, shareBy, Text_s("SharingUI.WriteOut"));
DA_CALLBACK(acmdExcludeFromSharing);
DA_CALLBACK(acmdLaunchModelSharingActions);
