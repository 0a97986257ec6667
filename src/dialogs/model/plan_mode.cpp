/*
 * Switches the main frame between ordinary modelling and work on an open plan, and answers the
 * buttons with which the user decides on the plan's differences. Entering brings up the info
 * dialog, the menu and the plan's own actions; leaving takes them down but does not close the
 * plan, which the callers do first. Accepting or rejecting everything leads on to the close
 * dialog, and its answer closes the plan and ends the mode.
 */
#include "dialogs/model/plan_mode.h"

#include <string>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/model/plan_setup.h"
#include "model/lifecycle/model_state.h"
#include "model/operations/plans.h"
#include "plana/drawings.h"
#include "view/libio/draw_views.h"
#include "view/manipulation/direct_manipulation.h"
#include "view/selection/selection_table.h"

struct dia_plan_count_t {
    int32_t count;
};

namespace {

constexpr char withoutCounting[] = "DO NOT COUNT";
constexpr da_field_t countFields[] = {DA_FIELD(dia_plan_count_t, "count", count), {}};
// The dialog is given the address of this record, so it outlives the function that fills it.
dia_plan_count_t pending;

void show(const char* dialog, void* record = nullptr) { diaDisplayKitDialog(dialog, dialog, record); }

// An open drawing keeps its mode; closing it finds out what comes after.
void setMode(int mode) {
    if (drawings::Drawings_i::Get()->GetEditorMode() != drawings::EDITOR_DRAWING) drawings::Drawings_i::Get()->SetEditorMode(mode);
}

// Drops the plan unsaved, without a question, a commit or a redraw, unlike the close button.
void closeWithModel() {
    models().Plans().Close(false);
    diaPlanLeavePlanMode();
    dmSetViewNotifications(1);
}

}  // namespace

void diaPlanEnterPlanMode() {
    models().RegisterDialogCloser("plan_info_dialog", closeWithModel);
    diaPlanShowInfoDialog();
    kit_dam_changemenu("main_frame", "plan_main_menu");
    // Each entry starts with the model shown beside the plan, whatever was chosen for the last
    // one.
    diaPlanApplyDisplayModel(true);
    cmdUpdateMenuStates(0);
    for (const char* group :
         {"icon_zoom_grp", "inquire_grp", "windowing_grp", "attributes_grp", "edit_grp", "view_grp", "select_grp", "measure_grp"})
        kit_dam_enableaction(group);
    setMode(drawings::EDITOR_PLAN);
    diaPlanReadActions(models().Plans().GetOpenPlan());
    // Drawn last, because the display switch and the actions just read decide what the views show.
    io_redraw_model();
}

void diaPlanLeavePlanMode() {
    models().UnregisterDialogCloser("plan_info_dialog");
    kit_dam_changemenu("main_frame", "main_menu");
    for (const char* dialog : {"plan_info_dialog", "plan_info_dialog_interactive", "plan_setup_dialog"})
        if (diaIsDialogDisplayed(dialog)) diaDeleteKitDialog(dialog);
    cmdUpdateMenuStates(1);
    setMode(drawings::EDITOR_MODEL);
}

int diaPlanShowInfoDialog() {
    show("plan_info_dialog");
    return 1;
}

int diaPlanShowCloseDialog(const char* tag) {
    // The tag is compared by its text, not its address, and a null tag counts. With 3 differences
    // left the second dialog opens and shows 3; with the tag, or with none left, the plain one
    // opens.
    pending.count = tag && tag == std::string_view(withoutCounting) ? 0 : models().Plans().Count(diaPlanGetActionList());
    pending.count > 0 ? show("plan_close_plan_dialog2", &pending) : show("plan_close_plan_dialog");
    return 1;
}

// ---- Buttons

namespace {

int dia_display_close_plan_dlg_cb(const char* dialog, const char*, const char* parameter) {
    const std::string tag = parameter ? parameter : "";  // the kit's text goes with the dialog
    diaDeleteKitDialog(dialog);
    diaPlanShowCloseDialog(tag.c_str());
    return 0;
}

int dia_close_plan_cb(const char* dialog, const char*, const char* parameter) {
    const std::string tag = parameter ? parameter : "";
    diaDeleteKitDialog(dialog);
    // "cancel" takes away just the dialog. "save" closes with saving, and any other tag closes
    // without it.
    if (tag == "cancel" || !models().Plans().GetOpenPlan()) return 0;
    selt_unselect_all();
    // A failed save is told, but the mode is left all the same.
    if (!models().Plans().Close(tag == "save")) msgShowMessageDialog("dialog_err", "plan_not_saved");
    diaPlanLeavePlanMode();
    models().CommitChanges();
    io_redraw_model();
    dmSetViewNotifications(1);
    return 0;
}

// The commit comes before the close dialog, so the decisions stay in the model even if the user
// cancels there.
int finishDeciding(const char* dialog) {
    models().CommitChanges();
    io_redraw_model();
    return dia_display_close_plan_dlg_cb(dialog, nullptr, withoutCounting);
}

int dia_plan_accept_all_cb(const char* dialog, const char*) {
    model::PlanService_c& plans = models().Plans();
    // A false result is an error only while differences are still counted under the current
    // actions; with 0 left there is nothing more to decide and closing follows.
    if (plans.AcceptAll(diaPlanGetActionList()) || !plans.Count(diaPlanGetActionList())) return finishDeciding(dialog);
    msgShowMessageDialog("dialog_err", "plan_not_accepted");
    return 0;
}

int dia_plan_reject_all_cb(const char* dialog, const char*) {
    models().Plans().RejectAll();
    return finishDeciding(dialog);
}

// Gives a decision function the form of a callback. Its result is dropped and no dialog closes, so
// the user can go on with the next selection.
template <int (*decide)()>
int decideOnSelected() {
    decide();
    return 0;
}

int dia_plan_interactive_cb(const char* dialog, const char*) {
    diaDeleteKitDialog(dialog);
    show("plan_info_dialog_interactive");
    return 0;
}

}  // namespace

DA_RECORD(dia_plan_count_t);
DA_DIALOG(plan_close_plan_dialog2, countFields);
DA_CALLBACK(dia_display_close_plan_dlg_cb);
DA_CALLBACK(dia_close_plan_cb);
DA_CALLBACK(dia_plan_accept_all_cb);
DA_CALLBACK(dia_plan_reject_all_cb);
DA_CALLBACK_AS(dia_plan_accept_selected_cb, decideOnSelected<e3DoSelectedDifferencesToModel>);
DA_CALLBACK_AS(dia_plan_reject_selected_cb, decideOnSelected<e3RejectSelectedObjects>);
DA_CALLBACK(dia_plan_interactive_cb);
