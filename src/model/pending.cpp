#include "base/messages/message_status.h"
#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "model/com_server/com_server.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/validation_answers.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/close_model.h"
#include "model/lifecycle/command_validator.h"
#include "model/lifecycle/exit_program.h"
#include "model/lifecycle/maintenance.h"
#include "model/lifecycle/model_error_log.h"
#include "model/lifecycle/model_selection.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/new_model.h"
#include "model/lifecycle/numbering_commands.h"
#include "model/lifecycle/open_checks.h"
#include "model/lifecycle/open_model.h"
#include "model/lifecycle/open_questions.h"
#include "model/lifecycle/open_steps.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "model/lifecycle/session_files.h"
#include "model/lifecycle/sketch_commands.h"
#include "model/lifecycle/undo_redo.h"
#include "model/operations/check_options.h"
#include "model/operations/common_objects.h"
#include "model/operations/copy_move.h"
#include "model/operations/drawing_files.h"
#include "model/operations/inquiry.h"
#include "model/operations/interaction.h"
#include "model/operations/popup_menus.h"
#include "model/operations/prompts.h"
#include "model/operations/toolbars.h"
#include "model/operations/view_commands.h"
#include "model/sharing/sharing_state.h"

bool cmdOpenModel_ci::cmdOpenSelectedDatabase(std::string_view, std::string_view, bool, bool) {
    return pendingCall("cmdOpenSelectedDatabase"), false;
}
bool cmdOpenModel_ci::cmdOpenModelMain(const std::string&, const std::string&, bool, bool) {
    return pendingCall("cmdOpenModelMain"), false;
}
bool cmdOpenModel_ci::cmdOpenModelFile(const std::string&, bool, bool) { return pendingCall("cmdOpenModelFile"), false; }
bool cmdOpenModel_ci::cmdConfirmCloseBeforeOpen(std::string_view) { return pendingCall("cmdConfirmCloseBeforeOpen"), true; }
bool cmdOpenModel_ci::cmdOpenModelCloseConfirm(const char*, std::string_view) { return pendingCall("cmdOpenModelCloseConfirm"), false; }
bool cmdOpenModel_ci::cmdAutosaveDialog(const char*, std::string_view) { return pendingCall("cmdAutosaveDialog"), true; }
bool cmdOpenModel_ci::cmdAskServerConnection(const std::string&, const std::string&, const std::string&) {
    return pendingCall("cmdAskServerConnection"), false;
}
bool cmdOpenModelFromCommandLine(const char*) { return pendingCall("cmdOpenModelFromCommandLine"), false; }
void cmdOpenModelRequest(const cmdOpenModelRequest_t&) { pendingCall("cmdOpenModelRequest"); }
std::string cmdDatabasePathOfFolder(std::string_view) { return pendingCall("cmdDatabasePathOfFolder"), ""; }
void cmdSetModelPathBuffer(const char*) { pendingCall("cmdSetModelPathBuffer"); }
bool cmdSetOpenModelFlag(int) { return pendingCall("cmdSetOpenModelFlag"), true; }
int cmdGetOpenModelFlag() { return pendingCall("cmdGetOpenModelFlag"), 0; }
bool cmdModelHasUnsavedChanges() { return pendingCall("cmdModelHasUnsavedChanges"), false; }
bool cmdOpenModelDialogOk() { return pendingCall("cmdOpenModelDialogOk"), false; }
bool cmdCheckAutosaveFile(const char*, std::string&) { return pendingCall("cmdCheckAutosaveFile"), false; }
bool cmdConnectModelServer(const std::string&) { return pendingCall("cmdConnectModelServer"), false; }
int cmdSwitchToSingleUser() { return pendingCall("cmdSwitchToSingleUser"), 1; }
int cmdSaveModel(bool, bool) { return pendingCall("cmdSaveModel"), 0; }
int cmdSaveModelDefault() { return pendingCall("cmdSaveModelDefault"), 0; }
void cmdSaveModelWithCommentCheck() { pendingCall("cmdSaveModelWithCommentCheck"); }
bool cmdSaveModel_ci::cmdSaveModelAsFlag0(std::string_view, std::string_view) { return pendingCall("cmdSaveModelAsFlag0"), false; }
bool cmdSaveModel_ci::cmdSaveModelAsFlag1(std::string_view, std::string_view) { return pendingCall("cmdSaveModelAsFlag1"), false; }
int storeRegisterCallback(void (*)()) { return pendingCall("storeRegisterCallback"), 1; }
int storeUnregisterCallback(void (*)()) { return pendingCall("storeUnregisterCallback"), 1; }
void cmdSetSaveCallbacksFlag(bool) { pendingCall("cmdSetSaveCallbacksFlag"); }
bool cmdIsSavingOnExit() { return pendingCall("cmdIsSavingOnExit"), false; }
void cmdSetSavingOnExit(bool) { pendingCall("cmdSetSavingOnExit"); }
int cmdGetReopenState() { return pendingCall("cmdGetReopenState"), 0; }
void cmdSetStoreState(int) { pendingCall("cmdSetStoreState"); }
void cmdShowConflictLog(bool) { pendingCall("cmdShowConflictLog"); }
bool cmdSaveAsCheckDrawings(bool) { return pendingCall("cmdSaveAsCheckDrawings"), false; }
int cmdReplaceFile(const std::string&, const std::string&) { return pendingCall("cmdReplaceFile"), -1; }
void cmdCloseModel(int) { pendingCall("cmdCloseModel"); }
void cmdNewModel_ci::cmdNewModelDialog(std::string_view, std::string_view, int, std::string_view, int) { pendingCall("cmdNewModelDialog"); }
bool cmdNewModel_ci::cmdCheckNewModelName(const std::string&, std::string_view) { return pendingCall("cmdCheckNewModelName"), false; }
int cmdSetNewModelRequest(int) { return pendingCall("cmdSetNewModelRequest"), 1; }
int cmdGetNewModelRequest() { return pendingCall("cmdGetNewModelRequest"), 0; }
int cmdShowInvalidModelNameMessage(const char*) { return pendingCall("cmdShowInvalidModelNameMessage"), 1; }
int cmdSaveStandardAttributes() { return pendingCall("cmdSaveStandardAttributes"), 1; }
int cmdLoadStandardAttributes(bool) { return pendingCall("cmdLoadStandardAttributes"), 1; }
int cmdOpenOrNewModelByName(const char*, void (*)()) { return pendingCall("cmdOpenOrNewModelByName"), 0; }
int cmdShowCopyModelDialog(const char*) { return pendingCall("cmdShowCopyModelDialog"), 0; }
bool cmdOpenModelDatabase(const char*) { return pendingCall("cmdOpenModelDatabase"), false; }
bool cmdCreateModelFolder(const std::string&) { return pendingCall("cmdCreateModelFolder"), false; }
int cmdExitProgram(const char*) { return pendingCall("cmdExitProgram"), 1; }
int cmdSaveAndExit() { return pendingCall("cmdSaveAndExit"), 0; }
void cmdExitSequence() { pendingCall("cmdExitSequence"); }
int cmdRegisterExitFunction(void (*)()) { return pendingCall("cmdRegisterExitFunction"), 1; }
void cmdSetExitCallback(std::function<void()>) { pendingCall("cmdSetExitCallback"); }
int cmdPerformUndo() { return pendingCall("cmdPerformUndo"), 0; }
int cmdRedo() { return pendingCall("cmdRedo"), 0; }
void cmdCloseUndoStep() { pendingCall("cmdCloseUndoStep"); }
bool int_command_validator_Validate(int, std::span<const int>, int&) { return pendingCall("int_command_validator_Validate"), true; }
void sketchCheckWorkArea() { pendingCall("sketchCheckWorkArea"); }
void sketchRedrawItem(coSketchItem_c&) { pendingCall("sketchRedrawItem"); }
void sketchExecuteItem(coSketchItem_c&, int) { pendingCall("sketchExecuteItem"); }
void sketchHandleObject(int) { pendingCall("sketchHandleObject"); }
Ids_t sketchCopyOrMoveItems(const Ids_t&, const sketchMovement_t&) { return pendingCall("sketchCopyOrMoveItems"), Ids_t(); }
void cmdInitModelErrorLog(const char*) { pendingCall("cmdInitModelErrorLog"); }
void cmdUpdateMenuStates(int) { pendingCall("cmdUpdateMenuStates"); }
int cmdUpdateFrameTitle(const char*) { return pendingCall("cmdUpdateFrameTitle"), 1; }
bool cmdHasModelFolder() { return pendingCall("cmdHasModelFolder"), false; }
void cmdLoadSoftwareFont() { pendingCall("cmdLoadSoftwareFont"); }
void cmdRegisterModelLoadedCallback(const std::string&, std::function<void()>, bool) { pendingCall("cmdRegisterModelLoadedCallback"); }
int cmdRunModelLoadedCallbacks(bool) { return pendingCall("cmdRunModelLoadedCallbacks"), 1; }
int cmdSessionFileRestoreAddItem(const char*) { return pendingCall("cmdSessionFileRestoreAddItem"), 1; }
int cmdSessionFileRestore(const char*) { return pendingCall("cmdSessionFileRestore"), 1; }
int RegistrationSwitches(int, const char* const*) { return pendingCall("RegistrationSwitches"), 0; }
void ComServerExit() { pendingCall("ComServerExit"); }
int SetAnalysisCallbackMode(int) { return pendingCall("SetAnalysisCallbackMode"), 1; }
int ToolbarDisplayedCallback(const char*) { return pendingCall("ToolbarDisplayedCallback"), 0; }
int ToolbarDeletedCallback(const char*) { return pendingCall("ToolbarDeletedCallback"), 0; }
void RestoreModelToolbarChecks() { pendingCall("RestoreModelToolbarChecks"); }
void ConvertToolbarsToV14Layout() { pendingCall("ConvertToolbarsToV14Layout"); }
int PopupMenuCallback(fnk_popup_event_t*) { return pendingCall("PopupMenuCallback"), 0; }

// Model selection dialog
PENDING_CALLBACK(cmd_delete_model_directory_cb);
PENDING_CALLBACK(cmd_modsel_curdirCB);
PENDING_CALLBACK(cmd_modsel_filterCB);
PENDING_CALLBACK(cmd_modsel_dirselCB);
PENDING_CALLBACK(cmd_modsel_diractivateCB);
PENDING_CALLBACK(cmd_modsel_modselCB);
PENDING_CALLBACK(cmd_copy_model_copy_cb);
PENDING_CALLBACK(cmd_modsel_activateCB);
PENDING_CALLBACK(cmd_modsel_okCB);

// Model state in the user interface
PENDING_CALLBACK(cmdSetPrivilegeModelPasswordPCB);
PENDING_CALLBACK(cmdSetPrivilegeUserPasswordPCB);

// External tool launchers
PENDING_CALLBACK(gratStartTemplateEditorCB);
PENDING_CALLBACK(gratStartSymbolEditorCB);

// View, zoom and snap commands
PENDING_CALLBACK(acmd_set_view_point);

// Others
PENDING_CALLBACK(cmd_scroll_or_pan);
PENDING_CALLBACK(diaOpenUserExperienceCB);

int jointGetUserInputKind() { return pendingCall("jointGetUserInputKind"), 0; }
int jointGetUserComponentType() { return pendingCall("jointGetUserComponentType"), 0; }
int cmdMoveByDrag(const char*, const char*, double, double, double, double) { return pendingCall("cmdMoveByDrag"), 0; }
int ResetInteractiveState() { return pendingCall("ResetInteractiveState"), 1; }
int ShowPrompt(const char* key) { return pendingCall("ShowPrompt"), msgShowPrompt("prompt", key), 1; }
int IsSnapModeActive() { return pendingCall("IsSnapModeActive"), 0; }
int acmd_zoom_original() { return pendingCall("acmd_zoom_original"), 0; }
int cmd_scroll_or_pan(const fnk_event_t*, const char*) { return pendingCall("cmd_scroll_or_pan"), 0; }
int ApplyCheckOption(const char*, int, int) { return pendingCall("ApplyCheckOption"), 0; }
int InquireObject(int, int) { return pendingCall("InquireObject"), 0; }
int SetSnapModeActive(int) { return pendingCall("SetSnapModeActive"), 1; }
void CleanUpDrawingFilesAfterSave() { pendingCall("CleanUpDrawingFilesAfterSave"); }
bool commonObjectSelect(const char*) { return pendingCall("commonObjectSelect"), false; }
int cmdGetPlacementFlags(std::span<const int>) { return pendingCall("cmdGetPlacementFlags"), 0; }
void cmdAskExpandForObjects(std::span<const int>, int) { pendingCall("cmdAskExpandForObjects"); }
bool shrIsSharedModelWithRuntimeIds() { return pendingCall("shrIsSharedModelWithRuntimeIds"), false; }
bool shrExcludeFromSharing(bool) { return pendingCall("shrExcludeFromSharing"), true; }
int jointIsCustomComponentEditorOpen() { return pendingCall("jointIsCustomComponentEditorOpen"), 0; }
int cmdFixIdGaps() { return pendingCall("cmdFixIdGaps"), 0; }
bool validatorAnswerSplitCodes(const std::set<int>& reasons) {
    pendingCall("validatorAnswerSplitCodes");
    return !reasons.contains(0);
}
int numIsSavingBeforeNumbering() { return pendingCall("numIsSavingBeforeNumbering"), 0; }
