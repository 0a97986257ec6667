#include "base/kit/callback.h"
#include "drawings/editor/popup_menus.h"
#include "fundora/pending_call.h"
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
#include "model/operations/external_tools.h"
#include "model/operations/selected_components.h"

int cmdEditCustomComponentDialog(int, const char*) { return pendingCall("cmdEditCustomComponentDialog"), 0; }
PENDING_CALLBACK(gratStartTemplateEditorCB);
PENDING_CALLBACK(gratStartSymbolEditorCB);
std::string cmd_component_cursor_kind() { return pendingCall("cmd_component_cursor_kind"), std::string(); }
int e3DisplaySelectedJoints() { return pendingCall("e3DisplaySelectedJoints"), 0; }
int e3ShowSelectedJointsContent() { return pendingCall("e3ShowSelectedJointsContent"), 0; }
int e3ExplodeSelectedJoints() { return pendingCall("e3ExplodeSelectedJoints"), 0; }
