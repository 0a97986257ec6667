// Entries of menus and toolbars for what is selected.

#include "base/messages/message_status.h"
#include "base/undo_steps.h"
#include "commands/menu/menu_callback.h"
#include "commands/model/common_object.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/reference_objects.h"
#include "drawings/selection/selection_info.h"
#include "fundora/log.h"
#include "misc/interaction/site_tasks.h"
#include "misc/objects/adaptivity.h"
#include "misc/objects/rebar_commands.h"
#include "model/components/fitting_joints.h"
#include "model/operations/check_options.h"
#include "model/operations/delete_objects.h"
#include "model/operations/members.h"
#include "model/operations/number_marks.h"
#include "model/operations/object_locks.h"
#include "model/operations/plans.h"
#include "model/operations/selected_components.h"
#include "model/operations/selected_inquiry.h"
#include "model/operations/selected_objects.h"
#include "model/operations/selection_commands.h"
#include "model/operations/whole_change.h"
#include "plana/drawings.h"
#include "testing/component_tests.h"
#include "view/libio/highlight.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/selection/selection_table.h"

namespace {

// Asked anew at each click, since the same entries serve the model and an open drawing.
bool isDrawingOpen() { return drawings::Drawings_i::Get()->GetEditorMode() == drawings::EDITOR_DRAWING; }

int selectAll() {
    // A drawing has its own way to select everything, and the highlighting of the model is left
    // alone.
    if (isDrawingOpen()) return grseSelectAll(false);
    io_redraw_highlighted();  // what the last command has marked looks like selected
    return e3SelectAll();
}

void unselectAll() {
    if (!isDrawingOpen()) io_redraw_highlighted();
    // The table is emptied before the listeners are told, so that they find the new state when
    // they read it. Both steps apply to drawings too; only the redrawing above is for the model.
    selt_unselect_all();
    sel_notify_listeners();
}

}  // namespace

MENU_CALLS(acmdSelectAll, selectAll);
MENU_CALLS(acmdUnselectAll, unselectAll);
MENU_CALLS(acmdSelectRelatedTask, task_select_related);
MENU_CHANGES(acmd_ignore_selected_objects, e3IgnoreSelectedObjects);
MENU_CHANGES(acmd_unignore_selected_objects, e3UnignoreSelectedObjects);
MENU_CHANGES(acmd_reject_selected_objects, e3RejectSelectedObjects);
MENU_CHANGES(acmd_do_selected_differences_to_model, e3DoSelectedDifferencesToModel);
MENU_CHANGES(acmd_create_selected_fitting_joints, jointCreateFittingJoints);
MENU_CALLS(acmdUngroupSelectedRebarGroup, UngroupRebarGroup, -1);

MENU_CALLS(acmd_inquire_selected_object, InquireSelectedObject);
MENU_CALLS(acmd_inquire_selected_assembly, InquireSelectedAssembly);
MENU_CALLS(acmd_inquire_selected_welding_by_part, InquireSelectedPartWelds);
MENU_CALLS(acmd_display_selected_assembly, DisplaySelectedAssembly);
MENU_CALLS(acmd_display_selected_joints, e3DisplaySelectedJoints);
MENU_CALLS(acmd_show_selected_joints_content, e3ShowSelectedJointsContent);
MENU_CALLS(acmd_display_selected_object_dialog, dia_set_dialog_from_selection);

// One function serves both entries, told apart by the fixed number; its answer is passed on to the
// caller.
MENU_ANSWERS(acmd_browse_reference_object_cb, dia_browse_reference_file, 0);
MENU_ANSWERS(acmd_browse_reference_object_old_cb, dia_browse_reference_file, 1);
MENU_ANSWERS(acmd_reference_object_old_display_cb, diaShowReferenceObjectOld);

namespace {

// For entries that decide about the commit themselves instead of leaving it to the answer of an
// operation, as MENU_CHANGES does.
void completeChange() { model::Model_i::Get()->CommitChanges(); }

int acmdSelectParentWithPopup() {
    SelectParents(mopGetSelectedObjects());
    return 0;
}

// The order matters: an open drawing ends the command first, then direct manipulation may take the
// deletion over, and only when it answers 0 are the selected objects deleted as one whole change.
int acmd_delete_selected_objects() {
    if (isDrawingOpen()) return 0;  // what is selected has the numbers of other objects in the model
    if (dmHandleDelete()) return 0;
    mopChangeWhole("albl_Deleting_objects", [] {
        // The undo step is closed only if something was deleted, so an empty selection does not
        // close one.
        if (DeleteSelectedObjects()) cmdCloseUndoStep();
    });
    return 0;
}

int acmd_explode_selected_joints() {
    // The commit stands inside the function handed over, so that it belongs to the same whole
    // change as the exploding.
    mopChangeWhole({}, [] {
        e3ExplodeSelectedJoints();
        completeChange();
    });
    return 0;
}

int acmd_inquire_center_of_gravity() {
    InquireCentreOfGravity();
    completeChange();
    return 0;
}

int acmd_prelim_mark_selected(const char* parameter) {
    e3PrelimMarkSelected(parameter);
    completeChange();
    return 0;
}

int acmd_unnumber_selected_parts(const char* parameter) {
    e3UnnumberSelectedParts(parameter);
    completeChange();
    return 0;
}

int acmdTouchAllObjects(const char* what) {
    // Without a text nothing is touched. The words are searched anywhere in it: "PARTS BYSOLVER"
    // sets the flags for parts and solver and leaves the one for all unset.
    if (what) qztTouchObjects(1, menu::contains(what, "PARTS"), menu::contains(what, "ALL"), false, menu::contains(what, "BYSOLVER"));
    return 0;
}

int acmdTouchSelectedObjects(const char* what) {
    // Unlike the entry above this one also works without a text, because contains answers false
    // for null. The last two flags are fixed: the fourth is what separates the selected objects
    // from all, and the fifth is not read from the text.
    qztTouchObjects(1, menu::contains(what, "PARTS"), menu::contains(what, "ALL"), true, true);
    return 0;
}

int acmdSetObjectAdaptivity(const char* parameter) {
    struct Mode_s {
        const char* name;
        int (*set)();
    };
    // Searched from the top, and the first name found within the parameter wins: "relative" passes
    // over the first two and sets adaptivity 1.
    static constexpr Mode_s modes[] = {
        {"default", SetSelectedAdaptivityDefault},
        {"off", [] { return SetSelectedAdaptivity(0); }},
        {"relative", [] { return SetSelectedAdaptivity(1); }},
        {"fixed", [] { return SetSelectedAdaptivity(2); }},
    };
    const auto mode = std::ranges::find_if(modes, [&](const Mode_s& known) { return menu::contains(parameter, known.name); });
    // The assertion has to come first, as an unknown or null parameter leaves mode at the end of
    // the table, where it must not be dereferenced. An answer of 0 from the setter brings the hint
    // about the selection.
    if (qzAssert(mode != std::end(modes), "0") && !mode->set()) msgShowInfo("info", "adaptivity_needs_selection");
    completeChange();
    UpdateAdaptivityCheckOptions();  // the click has ticked the entry, whatever came of it
    return 0;
}

int subdivideReferenceObject() {
    const acmd_last_common_object_t& last = acmd_last_common_object();
    // The id counts only if the last common object was a reference object: 57 with the parameter
    // "part" is passed on as 0.
    const int isDone = dia_subdivide_reference_model(last.parameter == "reference_object" ? last.id : 0);
    // The commit follows only a subdivision that was done, and the caller gets the same answer.
    if (isDone) completeChange();
    return isDone;
}

}  // namespace

DA_CALLBACK(acmdSelectParentWithPopup);
DA_CALLBACK(acmd_delete_selected_objects);
DA_CALLBACK(acmd_explode_selected_joints);
DA_CALLBACK(acmd_inquire_center_of_gravity);
DA_CALLBACK(acmd_prelim_mark_selected);
DA_CALLBACK(acmd_unnumber_selected_parts);
DA_CALLBACK(acmdTouchAllObjects);
DA_CALLBACK(acmdTouchSelectedObjects);
DA_CALLBACK(acmdSetObjectAdaptivity);
// Both entries run the same function, which takes no parameter and so cannot tell which of them
// was clicked.
DA_CALLBACK_AS(acmd_reference_object_subdivide_cb, subdivideReferenceObject);
DA_CALLBACK_AS(acmd_reference_object_automatic_subdivide_cb, subdivideReferenceObject);
