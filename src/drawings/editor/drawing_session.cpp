/*
 * Opens, saves and closes the one drawing that the editor holds, and moves the program between
 * working in the model and working in a drawing. Both ways of opening go through switchTo, which
 * closes what is open, reserves and loads the new drawing, and then sets up or refreshes the
 * interface. Closing ends the editor mode in leaveEditor, and gr_leave_editor_after also brings
 * back the model's interface. The editor mode and the visible window are separate states, so
 * several functions note whether the drawing was shown before they close it.
 */
#include "drawings/editor/drawing_session.h"

#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/plugins/refusals.h"
#include "corpa/model/drawing_server.h"
#include "dialogs/frame/status_bar.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/editor/close_editor_dialog.h"
#include "drawings/editor/colour_mode.h"
#include "drawings/editor/command_groups.h"
#include "drawings/editor/drawing_lock.h"
#include "drawings/editor/drawing_toolbars.h"
#include "drawings/editor/drawing_updater.h"
#include "drawings/editor/drawing_window.h"
#include "drawings/editor/missing_templates.h"
#include "drawings/editor/popup_menus.h"
#include "drawings/editor/revision_steps.h"
#include "drawings/output/plot_dialog.h"
#include "drawings/production/drawing_list_dialog.h"
#include "drawings/production/drawing_list_states.h"
#include "drawings/selection/selection_info.h"
#include "fenestra/commands.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "model/lifecycle/save_model.h"
#include "model/numbering/numbering_check.h"
#include "plana/callbacks.h"
#include "plana/drawings.h"
#include "tables/memora.h"
#include "view/selection/selection_table.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
bool isInEditor() { return plana().GetEditorMode() == drawings::EDITOR_DRAWING; }

// Filled by enterEditor and put back by leaveEditor. Entering twice without leaving would
// overwrite the model's system with that of the drawing, which is why load asks isInEditor first.
geoTransformation_t modelSystem;  // while a drawing is open

// Passed to OpenDrawing while load shows its cancel dialog; IsCancelled is how a press on that
// dialog reaches the loading.
struct Feedback_s final : DrawingOpenFeedback_i {
    void ShowMessage(const std::string& key) override { msgShowMessageDialog("drawing", key); }
    void ShowMessage(const std::string& key, const std::string& argument) override { msgShowMessage1Dialog("drawing", key, argument, 1); }
    void WorldLost() override {}
    bool IsCancelled() override { return cncl_cancel_pressed(); }
};

// With the option set, an open drawing is asked about even when nothing in it has changed.
bool asksBeforeClosing() {
    return plana().HasUnsavedChanges() || (isInEditor() && optOptions_c::Get().GetBool("QZ_ALWAYS_CONFIRM_SAVE_WHEN_CLOSING_DRAWING"));
}

// --- The two ways of working

void enterEditor() {
    modelSystem = geometry::Current();
    gr_set_counter(GR_EDITOR_OPENED, 0);
    gr_set_editor_mode(drawings::EDITOR_DRAWING);
    plana().EnterEditor();
}

// Does nothing outside the drawing mode, so failed loads and closes can call it without checking.
// An open plan gets its own mode back instead of that of the model.
void leaveEditor() {
    if (!isInEditor()) return;
    gr_set_counter(GR_EDITOR_CLOSED, 0);
    geometry::SetCurrent(modelSystem);
    gr_set_editor_mode(models().Plans().GetOpenPlan() ? drawings::EDITOR_PLAN : drawings::EDITOR_MODEL);
    plana().LeaveEditor();
    gr_count_drawing_views();
}

bool changesMenus() { return !optOptions_c::Get().GetBool("QZT_DISABLE_DRAWING_MENU_CHANGE"); }

void setUpInterface() {
    selt_unselect_all();
    if (changesMenus()) grdrSwitchToDrawingUI();
    gr_create_drawing_window();
    grdrAttachModePopup();
    gr_drawing_list_show_buttons();
    plotdip_update_print_selection();
}

// The counterpart of setUpInterface. It expects the drawing to be closed already, so that the
// lists and commands updated at the end reflect the state without it.
void restoreInterface() {
    gr_destroy_drawing_window();
    if (changesMenus()) grdrSwitchToModelingUI();
    gr_close_all_attr_dialogs();
    for (const char* dialog : {"gr_rotate_view", "grDivide", "grMoveMirror", "grCopyMirror", "grMoveRotate", "grCopyRotate"})
        if (diaIsDialogDisplayed(dialog)) diaDeleteKitDialog(dialog);  // they change what is selected in it
    gr_drawing_list_show_buttons();
    gr_drawing_list_update_command_states();
    gr_update_selection_dependent_commands(1);
    plotdip_update_print_selection();
}

// --- Opening

bool load(int drawing) {
    switch (gr_check_drawing_openable(drawing)) {
        case GR_NOT_OPENABLE: return false;
        // The status is read again after the update: a bit of STATUS_NEEDS_UPDATE that is still
        // set makes the load fail, except STATUS_MARK_CHANGED, which is masked out.
        case GR_OPENABLE_AFTER_UPDATE:
            // Its new mark may have a drawing already: then it keeps its name, and opens.
            if (!gr_update_drawings_ex(0, drawing) ||
                plana().GetDrawingStatus(drawing) & drawings::STATUS_NEEDS_UPDATE & ~drawings::STATUS_MARK_CHANGED)
                return false;
            break;
        case GR_OPENABLE: break;
    }
    // The mode begins before the drawing is read, so from here on a failure has to undo it with
    // leaveEditor; the returns above have nothing to undo.
    if (!isInEditor()) enterEditor();
    Feedback_s feedback;
    constexpr int delay = 2000;
    cncl_display_cancel_dialog(delay);
    const bool isOpen = plana().OpenDrawing(drawing, 0, &feedback);
    // Taken away before the result is looked at, so that the cancel dialog doesn't stay behind
    // after a failure.
    cncl_delete_cancel_dialog();
    if (!isOpen) {
        leaveEditor();
        return false;
    }

    plana().PrepareEditor();
    gr_update_color_mode_toggles();
    plana().AfterLoad();
    plana().AfterOpen();
    gr_tell_missing_templates();
    gr_count_drawing_views();
    static bool hasBegun = false;  // afterwards it is what the user chose last
    // The option counts only for the first drawing that opens successfully while the program runs;
    // failed loads return earlier and don't use up the flag.
    if (!std::exchange(hasBegun, true))
        plana().EditorSettings().createSnapshot = optOptions_c::Get().GetBool("QZ_DRAWING_SNAPSHOT_CREATION");
    return true;
}

// In the place of the open drawing, which has no unsaved changes.
bool switchTo(int drawing) {
    // Asked before anything is touched: a user who says no here keeps the open drawing, the
    // running command and the selection.
    if (!gr_check_drawing_lock(drawing, GR_LOCK_OPENING)) return false;
    // Has to be read before the close. It decides later whether the window is there to be
    // refreshed or must be created, and whether a failure has to bring back the model's interface.
    const bool wasShown = plana().gr_get_drawing_visibility();
    das_sendmessage("INTERRUPT");  // commands belong to what they began in
    selt_unselect_all();
    if (!gr_close_drawing("no")) return false;
    // The reservation comes before the load, and a failure of either gives it back with 0. The
    // previous drawing is closed by then and is not opened again.
    if (!plana().ReserveDrawing(drawing, 1) || !load(drawing)) {
        plana().ReserveDrawing(drawing, 0);
        if (wasShown) restoreInterface();
        return false;
    }
    wasShown ? gr_refresh_drawing_window() : setUpInterface();
    gr_drawing_list_update_command_states();  // it counts as selected
    return true;
}

bool isLocked(int drawing) {
    if (!(plana().GetDrawingStatus(drawing) & drawings::STATUS_LOCKED)) return false;
    msgShowMessageDialog("drawing", "cant_edit_locked");
    return true;
}

// The lambda holds the number by value because it runs later, after the numbering, and then goes
// through all the checks of gr_open_drawing_by_id again.
void askForNumbering(int drawing) {
    models().MarkForNumbering(0, drawing);
    if (numCheckNumberingBeforeDrawing(1, 0)) plana().RunAfterNumbering([drawing] { gr_open_drawing_by_id(drawing); });
}

}  // namespace

void gr_set_editor_mode(int mode) {
    plana().SetEditorMode(mode);
    selt_set_drawing_mode(mode == drawings::EDITOR_DRAWING);
    diaUpdateStatusBar();
    models().ResetWorkPlanes("all");
}

// Zero and negative numbers are refused silently, while a positive one that isn't in the database
// also leaves a line in the log. A lock or outdated numbering outweighs a needed update, so such a
// drawing is never reported as GR_OPENABLE_AFTER_UPDATE.
grOpenable_e gr_check_drawing_openable(int drawing) {
    const unsigned status = drawing > 0 ? plana().GetDrawingStatus(drawing) : 0;
    if (!(status & drawings::STATUS_EXISTS)) {
        if (drawing > 0) logPrintf(1, "Warning: drawing %d is not in the database\n", drawing);
        return GR_NOT_OPENABLE;
    }
    if (status & drawings::STATUS_LOCKED || !plana().IsNumberingUpToDate(drawing)) return GR_NOT_OPENABLE;
    return status & drawings::STATUS_NEEDS_UPDATE ? GR_OPENABLE_AFTER_UPDATE : GR_OPENABLE;
}

int gr_open_drawing_by_id(int drawing) {
    if (!drawing || isLocked(drawing)) return 0;
    if (isInEditor() && asksBeforeClosing()) {
        // The dialog gets the number of the wanted drawing, and this call ends with 0 without
        // waiting for an opened drawing.
        gr_show_close_editor_dialog(drawing);
        return 0;
    }
    if (plana().IsNumberingUpToDate(drawing)) return switchTo(drawing);
    // The open drawing is closed before the numbering is asked for; unsaved changes were dealt
    // with by the question above.
    gr_close_drawing_and_editor();
    askForNumbering(drawing);
    return 0;
}

int gr_open_drawing(int drawing, bool force) {
    if (!drawing || isLocked(drawing) || !plana().IsNumberingUpToDate(drawing)) return 0;
    // Force skips only this test. A locked drawing or one with outdated numbering is refused
    // either way.
    if (!force && (!isInEditor() || plana().HasUnsavedChanges())) return 0;
    return switchTo(drawing);
}

// --- Saving and closing

bool gr_save_drawing_only() {
    const int drawing = plana().GetActiveDrawingId();
    // Edits still under way are finished and flushed first, otherwise the saved drawing would lack
    // them.
    plana().FinishPendingEdits();
    plana().FlushEdits();
    if (!plana().SaveDrawing(drawing)) {
        msgShowMessageDialog("drawing", "drawing_cannot_be_saved");
        return false;
    }
    grSaveRevisions();
    // The drawing is already saved here; a no to the lock message only leaves out the mark
    // DRAWING_SAVED.
    if (gr_check_drawing_lock(drawing, GR_LOCK_CLOSING)) plana().ReserveDrawing(drawing, model::DRAWING_SAVED);
    if (optOptions_c::Get().GetBool("QZ_CREATE_DRAWING_PREVIEW_AUTOMATICALLY")) plana().CreatePreview("");
    msgShowNumbered(msgDrawingSaved, msgPrompt);
    return true;
}

bool gr_save_drawing_changes() {
    if (!isInEditor()) return true;
    plana().FinishPendingEdits();
    plana().FlushEdits();
    // HasUnsavedChanges is asked after the edits are flushed, so that an edit just finished counts
    // as a change.
    return !plana().HasUnsavedChanges() || gr_save_drawing_only();  // who changes nothing has not edited it
}

int gr_save_open_drawing() {
    if (!gr_save_drawing_only()) return 0;
    // The flag is set only around this save of the model and is cleared whether or not it
    // succeeds. When the drawing can't be saved, the model isn't saved either.
    cmdSetSaveCallbacksFlag(true);
    const int isSaved = cmdSaveModelDefault();
    if (isSaved) msgShowNumbered(msgModelSaved, msgPrompt);
    cmdSetSaveCallbacksFlag(false);
    return isSaved;
}

int gr_save_drawing_and_model() { return gr_save_drawing_changes() && cmdSaveModelDefault(); }

namespace {

bool wouldDropWorkOfOthers(std::string_view how) {  // when a client closes the drawing
    // The call to dbv_maystep stands last, so it is made only when there are unsaved changes and
    // the action would not keep them.
    const bool isDropped = plana().HasUnsavedChanges() && how != "save" && how != "freeze" && !dbv_maystep(0, {});
    if (isDropped) dotRefuseToClient("the open drawing has changes of the user that aren't saved yet");
    return isDropped;
}

}  // namespace

int gr_close_drawing(const char* action) {
    // A null action counts as "cancel", which leaves the drawing open and answers 0.
    const std::string how = action ? action : "cancel";
    if (how == "cancel" || wouldDropWorkOfOthers(how)) return 0;
    const bool isChecked = plana().gr_get_drawing_visibility() && gr_check_drawing_lock(plana().GetActiveDrawingId(), GR_LOCK_CLOSING);
    if (!plana().CloseDrawing(how, isChecked)) return 0;
    // Revisions are written only once the drawing has closed with an action that keeps its
    // changes; they are closed in either case.
    if (how == "save" || how == "freeze") grSaveRevisions();
    grCloseRevisions();
    leaveEditor();
    return 1;
}

int gr_leave_editor_after(const char* action) {
    // Tested here as well as in gr_close_drawing, because the interrupt and the cleared selection
    // below would otherwise already have disturbed the user when the refusal comes.
    if (wouldDropWorkOfOthers(action ? action : "cancel")) return 0;
    const bool wasShown = plana().gr_get_drawing_visibility();
    if (wasShown) das_sendmessage("INTERRUPT");
    grseClearSelection();
    if (!gr_close_drawing(action)) return 0;
    if (wasShown) restoreInterface();
    return 1;
}

int gr_close_drawing_and_editor() { return gr_leave_editor_after("no"); }

int gr_close_drawing_editor() {
    if (!asksBeforeClosing()) return gr_close_drawing_and_editor();
    // The dialog takes over with 0 for no drawing to open next, and the answer is 0 because
    // nothing is closed yet.
    gr_show_close_editor_dialog(0);
    return 0;
}
