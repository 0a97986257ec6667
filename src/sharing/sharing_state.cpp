/*
 * Takes the open model into sharing and out of it again, and keeps the menu actions in step. A
 * model counts as shared while it has run-time IDs and a key file in its project folder, so
 * starting converts the IDs first and excluding ends by removing the folder with the key. The
 * level reported by the sharing service is held in one variable for the process, and it matters
 * only while the sharing is in force. A new report and a successful exclusion both refresh the
 * actions.
 */
#include "sharing/sharing_state.h"

#include "ambra/attributes.h"
#include "ambra/options.h"
#include "analysis/manager/models_dialog.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/dotnet_calls.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_dstring.h"
#include "dialogs/numbering/numbering_settings.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "model/components/editor_surroundings.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/session_files.h"
#include "model/operations/prompts.h"
#include "plana/drawings.h"
#include "sharing/conflict_list.h"
#include "sharing/sharing_catalogs.h"
#include "sharing/sharing_commands.h"
#include "sharing/sharing_log.h"
#include "shell/lifecycle/close_model.h"
#include "tables/memora.h"
#include "view/selection/selection_table.h"

namespace {

// Until the first report a model whose sharing is in force gets what level 3 allows, new baselines
// included.
int state = 3;

std::string sharingFolder() { return applJoinPath(db_get_project_directory_name(), "ModelSharing"); }
// Needs a project directory: shrIsSharedModelWithRuntimeIds tests that the name is not empty
// before it comes here.
bool hasKey() { return tool_file_is_available(applJoinPath(sharingFolder(), "Key/ModelSharingService.key"), "r"); }

// A shared model is in force only when its two sharing versions can be read and agree: 4 and 4
// will do, 4 and 5 will not.
bool isInForce() {
    int first = 0, second = 0;
    return shrIsSharedModelWithRuntimeIds() && models().GetSharingVersions(db_get_full_modelname(), first, second) && first == second;
}

// Stops at the first store that is null or whose step fails. The stores before it have then
// already been changed, and nothing here takes that back.
template <class Step>
bool forAllStores(Step step) {
    environment::SharedStore_c* const stores[] = {environment::Attributes(), environment::Options(environment::Model),
                                                  environment::Options(environment::Drawings)};
    return std::ranges::all_of(stores, [&](environment::SharedStore_c* store) { return store && step(*store); });
}

// False stops the conversion before ConvertToRuntimeIds is reached. A model without such IDs
// passes without a word in the log.
bool correctMaximumId() {
    if (!models().HasIdsAboveMaximum()) return true;
    logPrintf(1, "Run-time ID conversion: There were ID's in the database that were larger than the current maximum ID.\n");
    if (models().CorrectMaximumId()) {
        logPrintf(1, "Run-time ID conversion: The maximum ID was updated accordingly.\n");
        return true;
    }
    logPrintf(1, "Run-time ID conversion: Unable to automatically correct the maximum ID.\n");
    logPrintf(1, "Try to correct the errors with the repair database functionality.\n");
    return false;
}

// Each step runs only if the one before it succeeded. The caller deals with a chain that broke
// halfway.
bool exclude() {  // the settings last: they stay shared with a model that could not be saved
    const auto handler = models().CreateSharingHandler();
    return handler && handler->Exclude() && cmdSaveModel({.isBySystem = true, .mayAsk = true}) &&
           forAllStores([](auto& store) { return store.ExcludeFromSharing(); });
}

void enable(std::initializer_list<const char*> actions, bool isEnabled = true) {
    for (const char* action : actions) isEnabled ? kit_dam_enableaction(action) : kit_dam_disableaction(action);
}

}  // namespace

bool shrIsSharedModelWithRuntimeIds() {
    return !db_get_project_directory_name().empty() && dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled() && hasKey();
}

// Returns 1 at once for a model that already has run-time IDs, so shrStartSharing can call it in
// any case.
int cmdMakeModelShareable() {
    if (dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled()) return 1;
    selt_unselect_all();  // the views stay: objects keep their identifiers
    analysisCloseModelsDialog();
    if (!correctMaximumId()) return 0;
    if (!models().ConvertToRuntimeIds()) {
        kit_dad_displayconfirmdialog(diaGetLabelText("albl_Sharing"), "main_frame", "warning",
                                     diaGetLabelText("albl_Error_in_make_shareable_must_restart"), diaGetLabelText("albl__OK"));
        return 0;
    }
    // Reached only after a successful conversion. shrExcludeFromSharing raises the same event, so
    // its listeners must cope with it while the model stays open.
    dotRaiseEvent("OnModelLoad");
    ReloadSiteTaskManager();
    drawings::Drawings_i::Get()->RefreshDrawingsAfterChange();
    return 1;
}

// A failed conversion does not return early: isShareable keeps the handler from starting, and the
// session file is restored all the same.
bool shrStartSharing(const std::string& text) {
    const bool isShareable = cmdMakeModelShareable();
    if (!optOptions_c::Get().GetBool("QZ_COLLECT_MODEL_HISTORY")) optOptions_c::Get().SetBool("QZ_COLLECT_MODEL_HISTORY", true);
    dia_keep_numbering_rules();  // so that all know who changes which
    models().CommitChanges();
    const auto handler = models().CreateSharingHandler();
    const bool isStarted = isShareable && handler && handler->Start(text) &&
                           forAllStores([](auto& store) { return store.StartSharing(); }) && shrSaveCatalogsIntoModel();
    cmdSessionFileRestore(db_get_project_directory_name().c_str());
    return isStarted;
}

bool shrExcludeFromSharing(bool silent) {
    if (!shrIsSharedModelWithRuntimeIds()) return true;
    // Buttons count from 1, so every answer but Continue leaves the model shared.
    if (!silent && kit_dad_displayquestiondialog(diaGetLabelText("albl_Sharing"), "main_frame", "warning",
                                                 diaGetLabelText("albl_Confirm_exclude_from_sharing"), diaGetLabelText("albl_Continue"),
                                                 diaGetLabelText("albl_Cancel"), nullptr, nullptr, nullptr, nullptr) != 1)
        return true;
    const bool isAllSaved = silent || gr_save_drawing_and_model();  // when it fails, the model is read anew
    const bool isExcluded = isAllSaved && exclude();
    logger::LogPrintToFileInModelFolder(shrLogFile, "Exclude from sharing result %s\n", isExcluded ? "OK" : "ERROR");
    if (isExcluded) {
        // Must come before the update of the commands, which looks for the key in this folder to
        // tell whether the model is still shared.
        tool_rmdir(sharingFolder(), true);
        shrUpdateSharingCommands();
        dotRaiseEvent("OnModelLoad");
    } else if (isAllSaved) {
        // The handler may already have changed the open model when a later step fails, so it is
        // opened again. After a failed save this has happened already.
        cmdReopenModel(db_get_full_modelname(), false);
    }
    ShowLabelPrompt(isExcluded ? "albl_Exclude_from_sharing_success" : "albl_Exclude_from_sharing_failed");
    return isExcluded;
}

int shrSetSharingState(int reported) {
    // For a model that is not shared the reported level is dropped and 0 kept.
    state = shrIsSharedModelWithRuntimeIds() ? reported : 0;
    shrUpdateSharingCommands();
    return 1;
}

void shrUpdateSharingCommands() {
    if (db_get_project_directory_name().empty()) {
        enable({"model_sharing_grp"}, false);
        enable({"SharedModels"});
        return;
    }
    if (isInForce()) {
        // With state 1 only FileSynchIn is enabled, with 2 FileSynchOut and ManageUsers join it,
        // and with 3 or 4 CreateBaseline too. A number beyond these, such as 5, leaves only
        // reading in.
        enable({"FileSynchIn"}, state != 0);
        enable({"FileSynchOut", "ManageUsers"}, state >= 2 && state <= 4);
        enable({"CreateBaseline"}, state == 3 || state == 4);
        enable({"SharingChanges"});
        enable({"StartModelSharing"}, false);
    } else {
        if (dbv::ModelSharingInterface_c::IsRuntimeIdsEnabled())
            logger::LogPrintToFileInModelFolder(shrLogFile, "Model sharing key not found in directory: %s.\n",
                                                db_get_project_directory_name().c_str());
        enable({"FileSynchIn", "FileSynchOut", "ManageUsers", "ExcludeFromSharing", "CreateBaseline", "SharingChanges"}, false);
        // A model that is shared but not in force cannot be started a second time.
        enable({"StartModelSharing"}, !shrIsSharedModelWithRuntimeIds());
    }
    enable({"SharedModels", "ExcludeFromSharing", "SettingsModelSharing"});
    // Must stay last, as it overrules what the branches above enabled. ManageUsers and
    // SharingChanges keep their setting.
    if (editorIsAnyOpen())  // what it edits stands in the model, and is for nobody else
        enable({"FileSynchIn", "FileSynchOut", "CreateBaseline", "StartModelSharing", "ExcludeFromSharing"}, false);
}

int cmdLaunchSharingChangeManager(const char*) {
    if (optOptions_c::Get().GetBool("QAT_TARVO_RUNNING")) return 0;
    if (dotIsInstalled("SharingChangeManager.dll"))
        return RunDotNetMethodWithParameter("SharingChangeManager", "ModelSharingChangeManagerPlugin.LaunchModelSharingChangeManager",
                                            nullptr);
    // The way without the .NET component: the news is shown from here, and the user is told when
    // there is none.
    if (!shrShowNews()) msgShowInfo("info", "no_packets");
    return 1;
}

// Both arguments are database numbers written as text. If either is null, nothing is compared or
// logged.
void cmdCompareDatabases(const char* first, const char* second) {
    if (first && second)
        logPrintf(1, "Databases %s and %s: %d objects differ\n", first, second,
                  models().CompareDatabases(tool_atoi(first), tool_atoi(second)));
}
