/*
 * Brings the program from a chosen environment and role to a main frame that is ready for work.
 * vgDoLogin stores both files as options, loads the settings, builds the user interface and the
 * frame, opens a model, and then starts idle work, kit callbacks, macros and tools. The order
 * counts: later steps read options that the settings bring, and the file for testing is written at
 * the very end. applAutoLogin takes the same path with the default environment and role.
 */
#include "shell/startup/appl_login.h"

#include <unistd.h>

#include <cstdlib>
#include <string>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/process/appl_command_line.h"
#include "base/process/appl_idlehandler.h"
#include "base/process/appl_path.h"
#include "base/process/guest_folder.h"
#include "calvix/analysis.h"
#include "comra/comra.h"
#include "corpa/store/store.h"
#include "dialogs/frame/help.h"
#include "dialogs/frame/main_work_area.h"
#include "dialogs/frame/startup_dialog.h"
#include "dialogs/options/appl_property.h"
#include "fenestra/asking.h"
#include "fenestra/gestures.h"
#include "fenestra/guard.h"
#include "fenestra/services.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/property.h"
#include "fundora/search_tree.h"
#include "misc/interaction/user_feedback.h"
#include "os/environment.h"
#include "os/path.h"
#include "os/registry.h"
#include "shell/lifecycle/open_model.h"
#include "shell/settings/appl_macro.h"
#include "shell/settings/appl_start_up.h"
#include "shell/startup/appl_frame_icon.h"
#include "shell/startup/appl_main_frame.h"
#include "shell/startup/appl_progress.h"
#include "shell/startup/appl_start_times.h"
#include "shell/windows/popup_menus.h"
#include "shell/windows/toolbars.h"
#include "view/mouse3d/mouse_events.h"

namespace {

// The periods below are divided by it, so they keep their length in time when it changes.
constexpr int idleInterval = 50;  // milliseconds

void applLogPathSettings() {
    logPrintf(1, "Path settings after reading all initialization files:\n");
    logPrintf(1, "  QZ_SYSTEM=%s\n", optOptions_c::Get().GetString("QZ_SYSTEM").c_str());
}

// The rollback comes before the dialog, so the journal is already undone while the user reads the
// message.
void giveUpForMemory() {
    model::store::Db().Journal().Rollback();
    msgShowMessageDialog("dialog_err", "not_enough_memory");
}

std::string modelToOpen(const char* modelFolder) { return modelFolder && *modelFolder ? modelFolder : applGetCommandLineModel(); }

void saveRegistry() { os::RegFlush(); }
void saveResults() { analysis::Analysis_i::Get()->FlushResults(false); }  // that a program brings one by one

void workWhenIdle() {
    cmr_com_idle();  // each time: other programs wait for one answer before they ask the next thing
    applIdleHandler();
}

void startIdleWork() {
    // With this variable set, neither the idle functions nor the two handlers are installed.
    if (std::getenv("QZT_DISABLE_PANORA_CALLBACKS")) return;
    // The search tree catches up with an opened model or a large change, so that the user's next command does not wait for it.
    const std::pair<int, applIdleFunction_t> entries[] = {
        {1000 / idleInterval, saveRegistry}, {1000 / idleInterval, saveResults}, {200 / idleInterval, srch_calculate_tree_minmax}};
    // Periods count calls of the idle handler: 1000 / 50 = 20 calls make about a second, 200 / 50
    // = 4 about a fifth of one. Removing each function first keeps a second login from entering it
    // twice.
    for (const auto& [period, function] : entries) {
        applRemoveIdleFunction(function);  // of an earlier login
        applAddIdleFunction(period, function);
    }
    das_setidlehandler(workWhenIdle, idleInterval);
    das_setaskinghandler(cmr_com_decline);
}

void applRunStartupTools() {
    optOptions_c& options = optOptions_c::Get();
    const std::string folder = options.GetString("QZ_RUN_AT_STARTUP");
    if (options.GetBool("QZ_DISABLE_DOTNET_FEATURES") || folder.empty()) return;
    // Files without the right to be executed, such as a read-me, are passed over.
    for (const std::string& name : tool_get_files_from_dir(folder))
        if (const std::string tool = applJoinPath(folder, name); access(tool.c_str(), X_OK) == 0) tools::StartProgram(tool, {}, folder);
}

void applWriteReadyForTestingFile() {
    if (const std::string path = os::GetEnv("QZT_READY_FOR_TESTING_FILE"); !path.empty())
        if (FILE* file = os::Fopen(path, "w")) {
            std::fputs("ready.\n", file);
            std::fclose(file);
        }
    // From here on the log isn't flushed at once, unless the option is 2, which leaves the setting
    // as it was. This is settled with or without the file above.
    if (optOptions_c::Get().GetInt("QZT_FLUSH_LOG_IMMEDIATELY") != 2) logger::SetFlushImmediately(false);
}

}  // namespace

int vgDoLogin(const char* environmentFile, const char* roleFile, const char* modelFolder) {
    const applGuestFolder_c folder;
    optOptions_c& options = optOptions_c::Get();
    msgRegisterAssertExitCallback();
    fenestra::SetMemoryHandler(giveUpForMemory);
    // Null is stored as "", so that nothing of an earlier login's choice remains. Both options
    // must stand before applLoadLoginSettings runs.
    options.SetString("QZ_ENVIRONMENT_INI", environmentFile ? environmentFile : "");
    options.SetString("QZ_ROLE_INI", roleFile ? roleFile : "");
    sysSetFilePropertyFileNamesCB(applLocateEnvironmentVariablesFile);
    applTimeStep("login settings", applLoadLoginSettings);
    applLogPathSettings();
    applTimeStep("user interface", [] { applStartUp(applIsWithoutApplications()); });
    applInitCancelLibrary();
    applTimeStep("main frame", applDisplayMainFrame);
    // Logged before the model is opened, so its loading time doesn't count among the steps.
    logPrintf(6, "Start: %s\n", applDearestSteps(5).c_str());

    const std::string model = modelToOpen(modelFolder);
    if (!model.empty()) {
        diaFlush();  // the window first: a large one takes a while
        fenestra::Guarded([&] { cmdOpenModelFromCommandLine(model.c_str()); });
    }
    if (options.GetBool("QZ_SHOW_DEBUGMENU")) diaSetupMainWorkArea("debug_menu");
    startIdleWork();
    das_setexposecursor(0);
    applInitAnimationIcon();
    das_settoolbardeletedcallback(ToolbarDeletedCallback);
    das_setpopupmenucallback(PopupMenuCallback);
    das_setpickcallback(glPickExactPoint);
    fenestra::drive::SetPixelFinder(glFindPixel);
    if (!diaInitHyperTooltips(1)) logPrintf(1, "Loading of hypertooltips failed\n");
    applPrepareComponentToolbars();
    uxpStartupStep();

    if (!applGetCommandLineMacro().empty())
        applStartMacroAction(applGetCommandLineMacro().c_str());
    else if (model.empty())  // who has named a model is not asked for one
        diaShowStartupDialog();
    // Runs in addition to the macro of the command line or the start-up dialog, not instead of
    // them.
    if (const std::string macros = os::GetEnv("QZT_RUN_PANORA_MACROS"); !macros.empty()) applRunMacros(macros.c_str(), 1);
    diaSetRegistryInt("Common", "", "ToolbarsV14Visible", 0);
    applRunStartupTools();
    applWriteReadyForTestingFile();
    return 1;
}

bool applAutoLogin() {
    if (!applIsStartedByOtherProgram()) return false;
    optOptions_c& options = optOptions_c::Get();
    // The texts behind both c_str() are temporaries that live until the call has returned. With
    // null for the model, the one of the command line is opened, if there is one.
    vgDoLogin(options.GetString("QZ_DEFAULT_ENVIRONMENT").c_str(), options.GetString("QZ_DEFAULT_ROLE").c_str(), nullptr);
    return true;
}
