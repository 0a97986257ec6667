/*
 * Opens a model database, whether chosen by the user, named on the command line, newly created or
 * reopened in place. cmdOpenSelectedDatabase checks the file and asks about autosaved work,
 * cmdOpenModelMain deals with leftover files and the server, and cmdOpenModelRequest checks
 * server, version and lock before the timed open runs. Inside it, settings are loaded, the library
 * opens the database and the later steps follow; a failure or a cancel closes the model again.
 * Since the request returns nothing, callers ask the model library whether a model is open. A
 * nonzero reopen state skips much of this, so that the user's view and session stay.
 */
#include "shell/lifecycle/open_model.h"

#include <filesystem>
#include <utility>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/appl_settings_file.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "bendra/rebar_shapes.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/own_files.h"
#include "components/commands/joint_defaults_file.h"
#include "corpa/history/history.h"
#include "corpa/model/open_elsewhere.h"
#include "corpa/model/unsaved_changes.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/frame/macro_folders.h"
#include "dialogs/frame/status_bar.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/model/model_server.h"
#include "dialogs/object/definitions/attributes_in_use.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_dialogs.h"
#include "dialogs/options/appl_property.h"
#include "dialogs/questions/error_dialogs.h"
#include "dialogs/questions/save_comment.h"
#include "fundora/cancel.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/timer.h"
#include "geometry/geo_transformation.h"
#include "groups/applied_representation.h"
#include "groups/selection_filter.h"
#include "indexa/catalogs.h"
#include "model/lifecycle/left_behind.h"
#include "model/lifecycle/maintenance.h"
#include "model/lifecycle/model_error_log.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/open_checks.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/session_files.h"
#include "model/lifecycle/side_files.h"
#include "model/lifecycle/strangers.h"
#include "model/lifecycle/warnings.h"
#include "model/operations/drawing_files.h"
#include "model/operations/reference_models.h"
#include "plana/drawings.h"
#include "reports/content/content_attributes.h"
#include "reports/content/template_cache.h"
#include "sharing/shared_folder.h"
#include "shell/lifecycle/close_model.h"
#include "shell/lifecycle/open_questions.h"
#include "shell/lifecycle/open_steps.h"
#include "shell/settings/appl_usage_log.h"
#include "view/drawers/representation_cache.h"
#include "view/selection/filters/view_filters.h"
#include "view/space/view_state.h"

namespace {

drawings::Drawings_i& drawingLibrary() { return *drawings::Drawings_i::Get(0); }
bool isOn(const char* option) { return optOptions_c::Get().GetBool(option); }

// A wish for the next open only. cmdOpenModelMain takes it and resets it in one step, and
// cmdOpenSelectedDatabase clears it when the open didn't get that far.
int isSingleUserWanted = 0;

void warnOfReadOnlyModel() { cmdShowWarning("albl_Open", diaGetLabelText("albl_Model_is_set_to_read_only_when_opening")); }

bool cmdCheckDatabaseFile(const std::string& database) {
    if (!tool_exist_file(database)) {
        msgShowMessageDialogWithArgument("jobselect_dbnotfound", "initjob", "dbnotfnd", database, msgError);
        return false;
    }
    // Write access is tested up front, because a model that can only be read isn't opened.
    if (!tool_file_is_available(database, "w")) {
        warnOfReadOnlyModel();
        return false;
    }
    return true;
}

// --- The model library

bool restoreDamagedModel(const std::string& database, int problems) {
    const int damages = model::OPEN_ERROR_UNREADABLE | model::OPEN_ERROR_DAMAGED | model::OPEN_ERROR_NO_HEADER;
    // The order keeps the question from coming needlessly: the user is asked only if the file is
    // damaged, isn't from a newer version, isn't an autosaved one and has a backup. Only after a
    // yes is the backup restored, and this must succeed for the second attempt to be made.
    const bool isRestored =
        (problems & damages) && !(problems & model::OPEN_ERROR_NEWER) && !models().IsAutosaveOn() && models().HasBackup(database) &&
        cmdAskWarning("albl_Open", diaGetLabelText("albl_Restore_model_before_last_save"), "albl__Yes", "albl__No") == 1 &&
        models().RestoreBackup(database);
    if (!isRestored) return false;
    // Definitions and options of the same save: the state that they share with others must be that of the model.
    for (const char* name : {"environment.db", "options_model.db", "options_drawings.db"}) {
        const std::string file = applJoinPath(PathDirectoryOf(database), name);
        // A file without a backup of its own is left as it is.
        if (!tool_exist_file(file + ".bak")) continue;
        // The damaged file is copied aside before the next line overwrites it. In the other order
        // both copies would hold the backup.
        tool_copy_file_with_compression(file, file + ".damaged", false);  // as the model's own file is kept
        tool_copy_file_with_compression(file + ".bak", file, false);
    }
    return true;
}

bool openDatabase(const cmdOpenModelRequest_t& request, bool force, int reopenState) {
    int problems = 0;
    // A lambda, so that the attempt after a restore uses exactly the same arguments as the first.
    const auto open = [&] {
        return models().OpenDatabase({request.path, request.kind, request.libraryFlag, force, reopenState}, problems,
                                     diaLockedModelRetryCallback);
    };
    int result = open();
    // Tried again just once, and only for an existing model. Other results, such as read-only,
    // don't lead to a restore.
    if (result == model::OPEN_FAILED && request.kind == 0 && restoreDamagedModel(request.path, problems)) result = open();
    if (problems) diaShowDatabaseReadError(static_cast<unsigned>(problems));
    const bool isReady =
        result == model::OPEN_DONE && catalogs::ProfileCatalogs_i::Get()->IsReady() && catalogs::MaterialCatalog_i::Get()->IsReady();
    logPrintf(1, isReady ? "Database opened successfully\n" : "Open database failed\n");
    if (result == model::OPEN_READ_ONLY) warnOfReadOnlyModel();
    // Read-only counts as failure after its warning, so the caller closes the model.
    return result == model::OPEN_DONE;
}

void cmdMarkDatabaseConversions() {                   // the model library need not make them in this model
    const model::NoUnsavedChangesScope_c onlyMarked;  // one that a program has made has no marks yet
    // A missing mark and one that is 0 are treated alike. Marks already set aren't written again.
    for (const char* marker : {"__AD_PLATE_DB_CONV", "dbBucklingCnv", "__DrTitlesConverted", "__dbUnlParamCnv"})
        if (int isMarked = 0; !models().GetAttribute(7, marker, isMarked) || !isMarked) models().SetAttribute(7, marker, 1);
}

bool cmdAfterDatabaseOpened(const cmdOpenModelRequest_t& request) {
    const std::string name = PathRemoveExtension(tools::GetFileName(request.path));
    if (request.kind == 0 || request.fullOpen) models().LogModelInformation();
    // An existing model just gets its name. A new one must be set up first, and if that gives 0 or
    // less the whole open fails. A new model that isn't opened fully gets neither.
    if (request.kind == 0) {
        models().SetOpenedModelName(name);
    } else if (request.fullOpen) {
        if (models().SetUpNewModel() <= 0) return false;
        models().SetNewModelName(name);
    }
    if (request.fullOpen) cmdMarkDatabaseConversions();
    return true;
}

// --- What is told about the model

void cmdLogModelUsage(bool isNew) {
    // Makes one comma-separated line, for example "OpenModel,Metric,SingleUser," followed by the
    // model's folder.
    const std::string event = std::string(isNew ? "NewModel," : "OpenModel,") + (isOn("QZ_IMPERIAL") ? "Imperial," : "Metric,") +
                              (models().IsMultiUser() ? "MultiUser," : "SingleUser,") + db_get_jobname().folder;
    applWriteUsageLine(event.c_str());
}

void cmdLogModelInfo() {
    const auto log = [](const char* what, const std::string& text) {
        logPrintf(1, "%s: %s\n", what, text.empty() ? "<not available>" : text.c_str());
    };
    log("Model directory", sysSystemDirectories_c::GetModelDirectory());
    log("Model GUID", models().GetModelGuid());
    // A creator that isn't known is left out, where the other values are logged as not available.
    if (const std::string creator = models().GetCreatorName(); !creator.empty()) log("Model creator user", creator);
    log("Current user", models().GetCurrentUser());
}

// A model keeps its units, whatever the environment. Told once, as long as it stays so.
void tellOfOtherUnits() {
    const std::string model = models().GetModelGuid();
    const int isOther = isOn("QZ_IMPERIAL") != applIsEnvironmentImperial();
    int wasOther = 0;
    diaGetRegistryInt("ModelInOtherUnits", "", model.c_str(), &wasOther);
    // Example: a model in inches in a metric environment gives 1 against a stored 0, so 1 is
    // stored and the user is told. The next open compares 1 with 1 and stays silent. Back in an
    // imperial environment 0 is stored without a message, so a later difference is told again.
    if (isOther == wasOther) return;
    diaSetRegistryInt("ModelInOtherUnits", "", model.c_str(), isOther);
    if (isOther) msgShowInfoDialog("Units dialog", "info", isOn("QZ_IMPERIAL") ? "model_in_inches" : "model_in_millimetres");
}

// --- The open itself

void prepareModelFolder(const std::string& folder) {
    cmdInitModelErrorLog(applJoinPath(folder, "logs").c_str());
    for (const char* name : {"logs", "attributes"}) tool_mkdir(applJoinPath(folder, name));
}

void loadModelSettings(const cmdOpenModelRequest_t& request, bool isReopening) {
    ClearAttributeFileCache();
    // Paired with ModelOpenEnd in cmdOpenDatabaseTimed, which also runs when the open fails.
    drawingLibrary().ModelOpenBegin();
    std::error_code ignored;
    // The current directory belongs to the whole process, so relative paths refer to the model's
    // folder from here on. A failure is ignored and the old directory stays.
    std::filesystem::current_path(PathDirectoryOf(request.path), ignored);
    db_initjobname(request.path);
    // When reopening, the environment and the macro folders are those of the same model and are
    // kept. The settings are still loaded then for kind 1.
    if (!isReopening) cmdInitModelEnvironment(request);
    if (request.kind == 1 || !isReopening) applLoadModelSettings(request.path.c_str(), request.kind == 1);
    drawingLibrary().SetOpenMode(1);
    if (!isReopening) diaInitMacroFolders(1);
}

void saveReopened() {  // so that a crash finds what the user had
    // The flag is raised for this one save and put back afterwards, because cmdOpenModelMain and
    // restoreDamagedModel decide by it as well.
    const bool isAutosaveOn = models().IsAutosaveOn();
    models().SetAutosave(true);
    cmdSaveModelDefault();
    models().SetAutosave(isAutosaveOn);
}

// Runs once the model is completely open, and not when it is reopened. The job name set in
// loadModelSettings is needed here for the usage line and the session files. Reports that make
// sense only for an existing model are limited to kind 0.
void finishOpen(const cmdOpenModelRequest_t& request) {
    diaSendCommandToDialog("diaStartupDialog", "COMMAND_CLOSE", nullptr);  // it would stand before the views
    cmdLogModelUsage(request.kind == 1);
    cmdLogModelInfo();
    cmdSessionFileRestore(db_get_jobname().folder.c_str());
    cmdRememberLastModel(request.path);
    cmdNoteAutosaveLeftBehind();
    cmdRegisterRebarShapeRules();
    catalogTellOfMissingEntries(true);
    diaTellOfUndeclaredAttributes();
    if (request.kind == 0) tellOfOtherUnits();
    if (request.kind == 0) catalogTellOfOwnFiles();
    if (request.kind == 0) cmdTellMissingSideFiles();
    cmdTellMissingDrawingFiles();
    cmdTellMissingReferenceFiles();
    cmdTellChangedReferenceFiles();
    if (request.kind == 0 && isOn("QZ_SHOW_NOTIFICATION_REPORT")) qzShowNotificationReport();
}

// Returns false as soon as a step fails or the user has cancelled, and doesn't close what is open
// by then; cmdOpenDatabaseTimed does that.
bool cmdOpenDatabase(const cmdOpenModelRequest_t& request, bool force, int reopenState) {
    const bool isReopening = reopenState != 0;
    geoTransformation_t system;
    // Has to be read before the open, and is set again before the open steps run.
    if (isReopening) geo_get_current_transformation(system);  // the user's work plane stays

    loadModelSettings(request, isReopening);
    if (!isReopening) models().BeginOpen();
    models().PrepareOpen();
    const bool isOpen = openDatabase(request, force, reopenState);
    cmdUpdateFrameTitle(" (Loading)");
    // The cancel is checked before the model gets its name or is set up, so a cancelled new model
    // isn't completed first.
    if (!isOpen || cncl_cancel_pressed() || !cmdAfterDatabaseOpened(request)) return false;

    if (isReopening) geo_set_current_transformation(system);
    dia_set_object_dialog_class("joint", 29);
    models().EndOpen();
    if (request.runOpenSteps) cmdRunOpenSteps(request, reopenState);
    if (request.kind == 0) shrFollowSentPacket();
    if (isReopening && models().HasUnsavedChanges()) saveReopened();

    ReleaseContentAttributes();
    jointForgetDefaults();
    // A first open starts in the global system. It is read back into the same variable, so the
    // line that sets the work plane serves both cases.
    if (!isReopening) {
        geo_reset_transformation_to_global();
        geo_get_current_transformation(system);
    }
    wrld_set_work_plane(system);
    cmdClearTableLog();  // opening can't be undone
    cmdNoteSavedStamp();
    if (!isReopening) finishOpen(request);
    return true;
}

void cmdOpenDatabaseTimed(const cmdOpenModelRequest_t& request, bool force) {
    // Read once and handed down, so that all steps of this open agree on it.
    const int reopenState = cmdGetReopenState();
    const auto showStatus = [&](const char* text) {
        if (reopenState == 0) kit_daf_setstatusbartext("main_frame", "status_text_1", text);
    };
    showStatus(diaGetLabelText("albl_Opening_model"));
    diaFlush();
    // While reopening, the cancel button is hidden and the status bar stays untouched.
    cncl_display_cancel_dialog(1000, "albl_Opening_model", {}, reopenState == 0 ? "" : "cancel_button_hidden", {}, 1);
    const tools::Timer_c timer("Open Model");
    logPrintf(6, "Open model started: %s\n", tools::get_current_time_string(false).c_str());

    // The cancel is asked for again, because the user may have pressed it after the check inside
    // cmdOpenDatabase. The model is then closed although it did open.
    if (!cmdOpenDatabase(request, force, reopenState) || cncl_cancel_pressed()) cmdCloseModel(0);
    cncl_delete_cancel_dialog();

    drawingLibrary().ModelOpenEnd();
    logPrintf(6, "Open model ended: %s, took %dms\n", tools::get_current_time_string(false).c_str(),
              static_cast<int>(timer.Milliseconds()));
    showStatus("");
    cmdUpdateFrameTitle(nullptr);
}

// The options add to the flags of the caller, so a server model can also be collected and cleared
// first.
void startHistory(const std::string& folder, unsigned flags) {
    if (isOn("QZ_COLLECT_MODEL_HISTORY")) flags |= libhistory::COLLECT;
    if (isOn("QZ_CLEAR_MODEL_HISTORY")) flags |= libhistory::CLEAR_FIRST;
    libhistory::HistoryManager_c::GetInstance()->SetModel(folder, &flags);
}

}  // namespace

// --- Entries

bool cmdMayTakeOver(const std::string& folder) {
    constexpr int sameUser = 2;
    // Only the same user's lock together with a program that really has the model open leads to
    // the question. A lock left by a session that has ended passes. It is settled before
    // cmdOpenModelMain touches any leftover files.
    if (models().CheckLock(folder) != sameUser || !model::IsOpenElsewhere(folder)) return true;  // others are asked for on the way
    return cmdAskWarning("albl_Locked_model", diaGetLabelText("albl_Model_is_open_in_another_program"), "albl__Yes", "albl__No") == 1;
}

bool cmdOpenModel_ci::cmdOpenSelectedDatabase(std::string_view name, std::string_view folder, cmdOpening_e opening) {
    kit_daf_refreshframe("main_frame");
    // A name with a separator of either kind is a path, and the folder is then ignored. "Bridge"
    // in "/models" and "/models/Bridge" with any folder lead to the same model.
    const bool isPath = name.find_first_of("/\\") != std::string_view::npos;
    const std::string model = cmdModelFolderPath(isPath ? std::string(name) : applJoinPath(folder, name));
    logPrintf(1, "Selected database: %s\n", model.c_str());
    const std::string database = cmdDatabasePathOfFolder(model);
    cmdTakeNameOfFolder(model);

    bool isOpen = false;
    if (cmdCheckDatabaseFile(database) && cmdMayTakeOver(model)) {
        cmdForgetLastModel();
        std::string autosaved;
        // Asked only if an autosaved file exists and the question hasn't been dealt with. A true
        // answer ends this call, so the ordinary open below isn't started as well.
        if (!models().IsAutosaveQuestionHandled() && cmdCheckAutosaveFile(database.c_str(), autosaved) &&
            cmdAskLoadAutosave(database.c_str(), autosaved))
            return true;
        isOpen = cmdOpenModelMain(PathDirectoryOf(database), database, opening);
    }
    isSingleUserWanted = 0;
    if (isOn("QZ_FIX_CORRUPTED_OBJECT_IDS_WHEN_OPENING_MODEL")) cmdFixIdGaps();
    return isOpen;
}

// Accepts a model folder or its database: "/models/Bridge/Bridge.db1" is first cut to
// "/models/Bridge", then split into the name "Bridge" and its parent. A null path is treated as
// empty.
bool cmdOpenModelFromCommandLine(const char* path) {
    std::string model = cmdModelFolderPath(path ? path : "");
    if (tools::GetFileNameExtension(model) == ".db1") model = PathDirectoryOf(model);
    return cmdOpenModel_ci::cmdOpenSelectedDatabase(tools::GetFileName(model), tool_get_dir_from_filename(model));
}

bool cmdOpenModel_ci::cmdOpenModelMain(const std::string& folder, const std::string& database, cmdOpening_e opening) {
    // Stands before everything else, so that a refusal leaves files, session and server connection
    // as they were.
    if (!cmdTakeOutStrangers(database)) return false;
    // Files that a broken session has changed go back to their last saved state, unless its autosaved model comes with them, or somebody
    // is working with them.
    const bool isOpenElsewhere = model::IsOpenElsewhere(folder);
    if (models().IsAutosaveOn()) {
        if (!isOpenElsewhere) cmdTakeLeftBehind(database);
        // With an autosaved model the changed files are kept, so the session is only disconnected
        // and not rolled back.
        cmdSessionFileRestoreDisconnect();
    } else if (!isOpenElsewhere) {
        cmdKeepLeftBehind(database);
        cmdSessionFileRestoreRollback(folder.c_str());
    }

    bool isOpen = false;
    unsigned history = 0;
    // The wish is taken first, which resets it even if the open fails. When it is set, the folder
    // isn't asked about a server and the model opens as single user.
    if (!std::exchange(isSingleUserWanted, 0) && models().IsMultiUserFolder(folder)) {
        std::string server, id;
        models().GetModelServer(folder, server, id);
        history = libhistory::SERVER_MODEL;
        // Without a connection the user decides, and the result of that dialog stands for the
        // open.
        isOpen = cmdConnectModelServer(server)
                     ? cmdOpenModelFile(database, opening)
                     : cmdAskServerConnection(PathRemoveExtension(tools::GetFileName(database)), database, server);
    } else {
        cmdSwitchToSingleUser();
        isOpen = cmdOpenModelFile(database, opening);
        if (isOpen) models().SetOpenedModelFolder(folder);
    }
    // Only for a model that is open, so a failed attempt leaves the history where it was. The two
    // calls after it run in either case.
    if (isOpen) startHistory(folder, history);
    models().FinishOpenAttempt();
    ResetSelectionFilterToStandard();
    if (isOpen) diaRecordOpenModel();
    return isOpen;
}

// Closes the current model and reads the result from the library. A model chosen by the user has
// its version checked, and one marked as new is opened as from a template; other ways of opening
// set neither.
bool cmdOpenModel_ci::cmdOpenModelFile(const std::string& database, cmdOpening_e opening) {
    cmdCloseModel(0);
    cmdOpenModelRequest({.path = database, .kind = 0, .fromTemplate = opening == CMD_OPEN_NEW, .checkVersion = opening == CMD_OPEN_CHOSEN});
    return models().IsModelOpen();
}

bool cmdOpenModel_ci::cmdAskServerConnection(const std::string& model, const std::string& database, const std::string& server) {
    std::string text = diaGetLabelText("albl_Multiusermodel_and_no_connection_to_server");
    StdStringReplaceAll(text, "[MODEL]", model);
    StdStringReplaceAll(text, "[SERVER]", server);
    text += std::string("\n\n") + diaGetLabelText("albl_To_return_to_Open_model_dialog_click_cancel") + "\n" +
            diaGetLabelText("albl_To_reestablish_the_connection_click_retry") + " " +
            diaGetLabelText("albl_To_change_the_server_click_change_server");
    // The answers count the buttons from 1: cancel, retry, change server. A retry that fails asks
    // again, so the loop ends with a connection, a cancel or the change of server, which shows its
    // dialog and doesn't open the model.
    for (;;) {
        const int answer = cmdAskWarning("albl_Vorsk_Girdex_server", text, "albl__Cancel", "albl__Retry", "albl__Change_server");
        if (answer == 3) diaChangeServerNamePopupCB();
        if (answer != 2) return false;
        if (cmdConnectModelServer(server)) return cmdOpenModelFile(database);
    }
}

void cmdOpenModelRequest(const cmdOpenModelRequest_t& request) {
    qzAssert(tools::GetFileNameExtension(request.path) == ".db1", "!\"Path must include file suffix\"");
    const bool isReopening = cmdGetReopenState() != 0;
    // Asked here too, because new models and the selection dialog don't pass through
    // cmdOpenModelMain. Reopening skips it and the folder preparation, as the model was opened
    // before.
    if (!isReopening && !cmdTakeOutStrangers(request.path)) return;
    if (!isReopening) prepareModelFolder(PathDirectoryOf(request.path));

    bool force = false;
    // The checks build on each other. A version conflict replaces whatever the server check found,
    // and the lock is looked at only if both have passed. That last check can set force, which is
    // handed on to the library.
    int check = cmdCheckModelServer(request.path);
    if (request.kind == 0 && !cmdCheckMultiUserVersion(request.path)) check = cmdVersionConflict;
    if (check == cmdGoAhead) check = cmdCheckModelLock(request.path, force);
    switch (check) {
        case cmdNotClosedProperly:
            if (request.noticeUnclosed) cmdNoticeModelNotClosedProperly();
            // A model that wasn't closed properly is opened like any other, after a notice if the
            // request wants one.
            [[fallthrough]];
        case cmdGoAhead: cmdOpenDatabaseTimed(request, force); break;
        case cmdVersionConflict: msgShowWarningDialog("MultiuserVersionConflict", "dialog_err", "multiuser_version_conflict"); break;
        case cmdWrongServer: diaWarnMultiServerConflict(request.path.c_str(), nullptr); break;
        default: break;  // the user doesn't want to
    }
    // A reopened model keeps its history, and the autosave flags stay as they are.
    if (isReopening) return;
    // For an existing model cmdOpenModelMain starts the history, with the flag for a server model
    // that isn't known here.
    if (request.kind == 1 && models().IsModelOpen()) startHistory(PathDirectoryOf(request.path), 0);  // not that of the model before
    diaUpdateStatusBar();
    // Reached after a refusal as well, so the answer about one autosaved file doesn't count for
    // the next model.
    models().SetAutosaveQuestionHandled(false);
    models().SetAutosave(false);
}

bool cmdSetOpenModelFlag(int asSingleUser) {
    isSingleUserWanted = asSingleUser;
    return true;
}

int cmdGetOpenModelFlag() { return isSingleUserWanted; }
bool cmdModelHasUnsavedChanges() { return models().HasUnsavedChanges(); }

// Called before the old model is closed, so it must work while that one is still open.
void cmdForgetLastModel() {
    wrld_reload_load_limits();
    drResetRepresentationCache();
    diaClearAppliedRepresentation();
    sel_reset_filters();
}

bool cmdRegisterRebarShapeRules() {
    // Emptied first, so that rules of the previous model don't stay beside those of this one.
    ClearRebarShapeEvaluatorContainer();
    InitializeRebarShapeEvaluatorContainer();
    optOptions_c& options = optOptions_c::Get();
    // A file named by this option is the only one used; the folders are then not searched, even if
    // it can't be added.
    if (const std::string file = options.GetString("QZ_REBARSHAPERULES_PATH"); !file.empty()) return AddRebarShapeEvaluator(file);

    // The order is model, firm, project and then the system folders. With "a;b" as the system
    // option, five folders are looked at.
    std::vector<std::string> folders{db_get_project_directory_name(), options.GetString("QZ_FIRM"), options.GetString("QZ_PROJECT")};
    for (std::string& folder : applSplitAtSeparator(options.GetString("QZ_SYSTEM"), ';')) folders.push_back(std::move(folder));
    bool isAnyAdded = false;
    for (const std::string& folder : folders) {
        const std::string file = applJoinPath(folder, "RebarShapeRules.xml");
        // Each file found is added, not just the first. Options that aren't set give an empty
        // folder, which is skipped, as the bare file name could otherwise match in the current
        // directory.
        if (!folder.empty() && tool_exist_file(file)) isAnyAdded |= AddRebarShapeEvaluator(file);
    }
    return isAnyAdded;
}
