// Modify in the dialogs of drawings, views and drawing objects: what is ticked goes to what the dialog is for. Objects of other kinds stay
// as they are, whatever else is selected.

#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/partial_sets.h"
#include "drawings/editor/drawing_window.h"
#include "drawings/editor/missing_templates.h"
#include "drawings/editor/revision_steps.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/production/classifier_dialog.h"
#include "drawings/production/classifier_use.h"
#include "drawings/properties/attribute_checks.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/drawing_modification.h"
#include "drawings/properties/marks/revision_mark_dialog.h"
#include "drawings/properties/object_attributes.h"
#include "drawings/properties/shown_sets.h"
#include "drawings/properties/tool_sets.h"
#include "drawings/properties/views/view_modification.h"
#include "drawings/selection/selection_info.h"
#include "drawings/selection/ui_selector.h"
#include "fundora/log.h"
#include "plana/classes/view.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

bool isClassifier(const gr_attr_dialog_t& row) { return std::string_view(row.pDialogName).ends_with("classifier_dial"); }

// Whether the settings for single objects are in force is chosen in the dialog above theirs.
void takeChoiceFromParent(const gr_attr_dialog_t& row) {
    // Other dialogs have no such choice above them.
    if (!isClassifier(row)) return;
    const gr_attr_dialog_t* parent = FindAttributeDialog(row.pParentName);
    const diaCurrentDialogScope_c scope{row.pParentName};
    if (!parent || !scope) return;
    const auto take = [](auto& set) {
        int32_t value = 0;
        if (diaGetFieldValue("gr_use_detailed_settings_en", &value)) set.UseDetailedObjectLevelSettings_en = value;
        if (diaGetFieldValue("radioboxYesNo", &value)) set.UseDetailedObjectLevelSettings = value;
    };
    // DialogType decides which record pCurrentAttributes points to, so each case must cast to the
    // type that belongs to it.
    switch (parent->DialogType) {
        case 1:
        case 86: return take(*static_cast<gr_wdr_at_t*>(parent->pCurrentAttributes));
        case 2: return take(*static_cast<gr_gdr_at_t*>(parent->pCurrentAttributes));
        case 20: return take(*static_cast<gr_view_at_t*>(parent->pCurrentAttributes));
        default: qzAssert(false, "!\"Invalid dialog!\"");
    }
}

void modifyClassifier(const gr_attr_dialog_t& row) {  // the selected views, or the open or selected drawings
    // Stays 1 when the parent dialog isn't open or gives no value, so the rows then count as in
    // force.
    int32_t isInForce = 1;
    if (const diaCurrentDialogScope_c parent{row.pParentName}; parent) diaGetFieldValue("radioboxYesNo", &isInForce);
    // When the choice is no, empty rows are passed on, which for a view also switches its detailed
    // settings off.
    const gratRows_t rows = isInForce ? gratGetClassifierDialogDataByName(row.pParentName).GetDialogRows() : gratRows_t();
    if (std::string_view(row.pParentName) != "view_dial") return gr_modify_object_level_settings(row.pParentName, rows);
    for (const drSelected_s& item : grseSelectionInfo_c().Items())
        if (const auto view = item.type == GR_O_DRAWING_VIEWS ? plana().GetViewObject(item.id, 0) : nullptr) {
            view->SetDetailedSettings(!rows.empty());
            view->Modify();
            gratApplyClassifierRowsToView(view->GetWorld(), rows);
        }
}

void modifyViews(const gr_attr_dialog_t& row) {
    // The set must stay alive until the views are modified, because the row below holds a bare
    // pointer into it.
    const std::shared_ptr<const void> set = grSetToModify(row);
    // A copy, so that the shared dialog table keeps its own record.
    gr_attr_dialog_t views = grTopDialog(row);
    views.pCurrentAttributes = const_cast<void*>(set.get());
    gr_view_modify_selected(views);
}

bool gr_modify_from_dialog(const gr_attr_dialog_t& row) {
    for (int command = 0; command < 2; ++command) das_sendmessage("INTERRUPT");
    // The highlight is taken off before the objects change and put back once the drawing is
    // updated.
    grseUnhighlightSelection();
    // The table and the parent's choice are taken over first, before the branch below puts the
    // settings to use.
    if (isClassifier(row)) gratTakeClassifierTable(gratClassifierKindFromDialogName(row.pDialogName));
    takeChoiceFromParent(row);
    bool isChanged = false;
    // Classifier dialogs are tested first, because one whose parent is the view dialog could
    // otherwise go to modifyViews. Only the last branch can report a change; after the others the
    // result is false.
    if (isClassifier(row))
        modifyClassifier(row);
    else if (std::string_view(grTopDialog(row).pDialogName) == "view_dial")
        modifyViews(row);
    else if (gr_is_object_dialog(row))
        gr_modify_selected_objects(row);
    else
        isChanged = gr_modify_drawing(row);
    plana().Update();
    grseHighlightSelection();
    if (plana().gr_get_drawing_visibility()) gr_redraw_drawing_window();
    const std::string_view definition = row.pDefinitionName;
    if (definition == "gr_wdl_attrib" || definition == "gr_dl_attrib") gr_tell_missing_templates();
    return isChanged;
}

bool isRefused(const gr_attr_dialog_t& row) {
    // The checks work on the records, so what is typed in the fields has to be read into them
    // first.
    diaGetFieldValues();
    if (gr_is_object_dialog(row)) grSwitchOffHiddenChecks(row);  // what the user can't see isn't given away
    const char* message = gr_check_dialog_attributes(row, true);
    // The panels are checked only when the dialog itself has passed, so one message at most is
    // shown.
    if (!message) message = CheckDialogPanels(row.pDialogName, true);
    if (message) msgShowMessageDialog("dialog_err", message);
    return message;
}

// Runs Modify in a fixed order: the input is checked, ticks are settled, the dialog's own values
// are applied, and the checked panels follow.
int gr_modify_cb(const char* dialog) {
    gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return 0;
    const diaCurrentDialogScope_c scope{dialog};
    grOnlyChanged_c onlyChanged(*row);
    // Refused input ends here, before anything in the drawing is modified.
    if (isRefused(*row)) return 1;
    const bool arePanelsKept = UncheckGivenPanels(dialog);
    // grUntickGiven stands before arePanelsKept because it does work of its own, which || would
    // skip if the panels had already answered true.
    const bool areOthersKept = (IsDialogWithPanels(dialog) && grUntickGiven(*row)) || arePanelsKept;
    PrepareDialogPanelsForModify(dialog);
    // The apply callback is left out for dialogs with panels.
    if (row->pApplyCB && !IsDialogWithPanels(dialog)) row->pApplyCB(row);
    onlyChanged.TickChanged();
    // The revision step goes before the general modification, and its revisions are kept after it.
    if (std::string_view(dialog) == "revision_dial") grModifyRevision();
    gr_modify_from_dialog(*row);
    grKeepRevisionsOfStep(true);
    ModifyCheckedDialogPanels(dialog);
    if (areOthersKept) diaTellOfUntouched();
    return 0;
}

int grSelectObjectsCb() {  // by a typed identifier: of the drawing or of the model
    char typed[257] = "";
    int32_t isOfDrawing = 0;
    diaGetFieldValue("diaIdString", typed);
    diaGetFieldValue("diaIsDrawingId", &isOfDrawing);
    // Text that doesn't start with a number gives 0, and "12a" gives 12. Nothing is looked up for
    // 0 or less.
    int id = std::atoi(typed);
    if (!isOfDrawing && id > 0) {
        // The typed number is a model identifier here, so id is emptied and then takes the first
        // drawing object found for it in any view. It stays 0 if no view has one, which ends as
        // not found.
        const int wanted = std::exchange(id, 0);
        for (const int view : plana().GetObjectIds(GR_O_DRAWING_VIEWS))
            if (!id) id = plana().GetDrawingObjectOf(wanted, plana().GetWorldOfView(view));
    }
    const auto object = id > 0 ? plana().GetObjectById(id) : nullptr;
    std::string told = "Object not found";
    if (object) {
        // The old selection is cleared only after the object is found, so a wrong number leaves it
        // alone.
        grseClearSelection();
        grseSelectObjectById(id);
        // Type names are counted from GR_O_MODEL_VIEW, hence the subtraction.
        told = "Selected object type = " + plana().GetTypeName(object->GetType() - GR_O_MODEL_VIEW);
    }
    kit_daf_setstatusbartext("main_frame", "status_text_1", told.c_str());
    return object != nullptr;
}

}  // namespace

DA_CALLBACK(gr_modify_cb);
DA_CALLBACK_AS(gratDialogWithPanelsModifyCB, gr_modify_cb);
DA_CALLBACK(grSelectObjectsCb);
