#include "base/messages/message_status.h"
#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "model/com_server/com_server.h"
#include "model/components/component_commands.h"
#include "model/lifecycle/exit_program.h"
#include "model/lifecycle/model_error_log.h"
#include "model/lifecycle/model_state.h"
#include "model/lifecycle/open_model.h"
#include "model/lifecycle/open_steps.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/session_files.h"
#include "model/operations/copy_move.h"
#include "model/operations/popup_menus.h"
#include "model/operations/prompts.h"
#include "model/operations/toolbars.h"
#include "model/operations/view_commands.h"

bool cmdOpenModelFromCommandLine(const char*) { return pendingCall("cmdOpenModelFromCommandLine"), false; }
void cmdInitModelErrorLog(const char*) { pendingCall("cmdInitModelErrorLog"); }
void cmdUpdateMenuStates(int) { pendingCall("cmdUpdateMenuStates"); }
int cmdUpdateFrameTitle(const char*) { return pendingCall("cmdUpdateFrameTitle"), 1; }
void cmdLoadSoftwareFont() { pendingCall("cmdLoadSoftwareFont"); }
int cmdSessionFileRestoreAddItem(const char*) { return pendingCall("cmdSessionFileRestoreAddItem"), 1; }
int RegistrationSwitches(int, const char* const*) { return pendingCall("RegistrationSwitches"), 0; }
void ComServerExit() { pendingCall("ComServerExit"); }
int SetAnalysisCallbackMode(int) { return pendingCall("SetAnalysisCallbackMode"), 1; }
int ToolbarDisplayedCallback(const char*) { return pendingCall("ToolbarDisplayedCallback"), 0; }
int ToolbarDeletedCallback(const char*) { return pendingCall("ToolbarDeletedCallback"), 0; }
void RestoreModelToolbarChecks() { pendingCall("RestoreModelToolbarChecks"); }
void ConvertToolbarsToV14Layout() { pendingCall("ConvertToolbarsToV14Layout"); }
int PopupMenuCallback(fnk_popup_event_t*) { return pendingCall("PopupMenuCallback"), 0; }
int cmdExitProgram(const char*) { return pendingCall("cmdExitProgram"), 1; }
int cmdRegisterExitFunction(void (*)()) { return pendingCall("cmdRegisterExitFunction"), 1; }
void cmdRegisterModelLoadedCallback(const std::string&, std::function<void()>, bool) { pendingCall("cmdRegisterModelLoadedCallback"); }
int storeRegisterCallback(void (*)()) { return pendingCall("storeRegisterCallback"), 1; }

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
int ShowPrompt(const char* key) { return pendingCall("ShowPrompt"), msgShowPrompt("prompt", key), 1; }
int IsSnapModeActive() { return pendingCall("IsSnapModeActive"), 0; }
int acmd_zoom_original() { return pendingCall("acmd_zoom_original"), 0; }
int cmd_scroll_or_pan(const fnk_event_t*, const char*) { return pendingCall("cmd_scroll_or_pan"), 0; }
