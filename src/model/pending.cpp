#include "base/messages/message_status.h"
#include "commands/callback.h"
#include "fundora/pending_call.h"
#include "model/com_server/com_server.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/validation_answers.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/maintenance.h"
#include "model/lifecycle/numbering_commands.h"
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

int RegistrationSwitches(int, const char* const*) { return pendingCall("RegistrationSwitches"), 0; }
void ComServerExit() { pendingCall("ComServerExit"); }
int SetAnalysisCallbackMode(int) { return pendingCall("SetAnalysisCallbackMode"), 1; }
int ToolbarDisplayedCallback(const char*) { return pendingCall("ToolbarDisplayedCallback"), 0; }
int ToolbarDeletedCallback(const char*) { return pendingCall("ToolbarDeletedCallback"), 0; }
void RestoreModelToolbarChecks() { pendingCall("RestoreModelToolbarChecks"); }
void ConvertToolbarsToV14Layout() { pendingCall("ConvertToolbarsToV14Layout"); }
int PopupMenuCallback(fnk_popup_event_t*) { return pendingCall("PopupMenuCallback"), 0; }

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
bool validatorAnswerSplitCodes(const std::set<int>& reasons) {
    pendingCall("validatorAnswerSplitCodes");
    return !reasons.contains(0);
}
std::string cmd_component_cursor_kind() { return pendingCall("cmd_component_cursor_kind"), std::string(); }
