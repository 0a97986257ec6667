#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_log.h"
#include "base/messages/message_status.h"
#include "catalogs/components/catalog_callbacks.h"
#include "catalogs/components/element_catalog.h"
#include "commands/acmd_command_stack.h"
#include "dialogs/frame/help.h"
#include "dialogs/frame/numeric_snap.h"
#include "dialogs/framework/dialog_manager.h"
#include "drawings/editor/popup_menus.h"
#include "fenestra/menus.h"
#include "fundora/pending_call.h"
#include "model/com_server/com_server.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/cover_check.h"
#include "model/components/fitting_joints.h"
#include "model/components/validation_answers.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/maintenance.h"
#include "model/lifecycle/numbering_commands.h"
#include "model/operations/check_options.h"
#include "model/operations/inquiry.h"
#include "model/operations/members.h"
#include "model/operations/number_marks.h"
#include "model/operations/object_creation.h"
#include "model/operations/prompts.h"
#include "model/operations/selected_inquiry.h"
#include "model/operations/selection_commands.h"
#include "model/operations/tool_launchers.h"
#include "model/operations/toolbars.h"
#include "model/operations/top_in_form.h"
#include "model/operations/view_commands.h"
#include "plana/drawings.h"
#include "view/selection/model_selection.h"
#include "view/selection/view_switches.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"

int RegistrationSwitches(int, const char* const*) { return pendingCall("RegistrationSwitches"), 0; }
void ComServerExit() { pendingCall("ComServerExit"); }
int SetAnalysisCallbackMode(int) { return pendingCall("SetAnalysisCallbackMode"), 1; }
int ToolbarDisplayedCallback(const char*) { return pendingCall("ToolbarDisplayedCallback"), 0; }
void ConvertToolbarsToV14Layout() { pendingCall("ConvertToolbarsToV14Layout"); }
int SelectParents(const Ids_t&) { return pendingCall("SelectParents"), 0; }
void InquirePartWelds(int) { pendingCall("InquirePartWelds"); }
void InquireAllPartWelds(int) { pendingCall("InquireAllPartWelds"); }
void InquireSelectedWeldParts() { pendingCall("InquireSelectedWeldParts"); }
void MeasureSelectedParts() { pendingCall("MeasureSelectedParts"); }

// External tool launchers
PENDING_CALLBACK(gratStartTemplateEditorCB);
PENDING_CALLBACK(gratStartSymbolEditorCB);

// Others

int cmdExportToAnaform() { return pendingCall("cmdExportToAnaform"), 0; }
int cmdImportFromAnaform() { return pendingCall("cmdImportFromAnaform"), 0; }
void InquireSelectedPartWelds(const char*) { pendingCall("InquireSelectedPartWelds"); }
int DisplaySelectedAssembly() { return pendingCall("DisplaySelectedAssembly"), 0; }
int ConvertDialogVisibility(const char* item) {  // knows only these so far
    int isTicked = 0;
    if (!diaGetCheckValue(item, &isTicked)) return 0;
    if (std::string_view(item) == "MessageDialog") return isTicked ? diaShowMessageDialog() : diaHideMessageDialog();
    if (std::string_view(item) == "ElementCatalogDialog")
        return isTicked ? catalogShowElementCatalogDialog() : catalogHideElementCatalogDialog();
    if (std::string_view(item) == "numeric_snap_dialog")
        return isTicked ? diaNumericSnapShow(drawings::Drawings_i::Get()->GetEditorMode()) : diaNumericSnapHide();
    if (std::string_view(item) == "TooltipDialogBarCheck") return diaShowTooltipDialog(isTicked);
    return pendingCall("ConvertDialogVisibility"), 0;
}
