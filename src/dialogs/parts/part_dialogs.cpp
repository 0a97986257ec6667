/*
 * Carries out the buttons of the part dialogs. One template turns a kit callback into an action on
 * a table row: it looks up the row by the dialog's name, makes that dialog current and runs the
 * action. Apply and Modify both start with the same check; Apply then takes the fields as the
 * values for new parts, while Modify gives them to the selected parts in one change. Opening and
 * cancelling put the applied values back into the dialog.
 */
#include "dialogs/parts/part_dialogs.h"

#include "analysis/manager/model_display.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "corpa/model/model.h"
#include "corpa/objects/contacts.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/parts/part_checks.h"
#include "dialogs/parts/part_fields.h"
#include "dialogs/parts/part_modify.h"
#include "dialogs/parts/part_reading.h"
#include "dialogs/questions/questions.h"
#include "model/components/steel_beside.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/operations/whole_change.h"
#include "view/selection/selection_table.h"

namespace {

using enum diaPartFamily_e;

void forgetUnappliedAttributes(const dia_part_dialog_entry_t& row) {
    // The scope has to be alive during the call, since the current object dialog is asked for
    // inside it. Where it can't be entered, nothing is done.
    if (const diaObjectDialogScope_c scope{row.objectDialog}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
}

int openForCommand(diaPartFamily_e family, const char* objectDialog) {
    dia_part_dialog_entry_t* row = dia_part_dialog_by_object_name(family, objectDialog);
    // An unknown name opens the first dialog of the family. Each family has one, so the row isn't
    // null below.
    if (!row) row = dia_part_dialog_by_object_name(family, "");
    // Comes before the display, so that the dialog opens with the applied values.
    forgetUnappliedAttributes(*row);
    return dia_display_part_dialog(*row);
}

Ids_t selectedParts() { return model::Model_i::Get()->MapSelection(selt_get_selected_ids()); }

bool passesCheck(dia_part_dialog_entry_t& row, bool forModify) {
    // The error is reported here, so a caller only has to stop.
    if (const char* error = dia_part_attr_check(row, forModify)) {
        dia_report_check_error(error);
        return false;
    }
    // The question about the ends concerns the whole column family, pad footings included.
    if (row.family != Column) return true;
    const dia_part_attr_t shown = dia_part_dialog_read_fields(row);
    // For new parts the two fields tell it: 3000 below and 1000 above asks the user, equal ends
    // don't. Modify may change just one end, so there the fields alone wouldn't tell.
    const bool standUpsideDown = forModify ? dia_turns_columns_over(row, shown) : shown.dx1 > shown.dx2;
    // Cancel counts as a failed check, and nothing is applied or modified.
    return !standUpsideDown || diaConfirmOkCancel(diaGetLabelText("albl_Column_top_level_above_bottom"));
}

int get(dia_part_dialog_entry_t& row) {
    dia_part_dialog_get_from_selection(row);
    return 0;
}

int cancel(dia_part_dialog_entry_t& row) {  // the kit closes the dialog itself
    dia_close_object_dialog(row.objectDialog);
    forgetUnappliedAttributes(row);
    if (row.family == Plate) analysisRedrawDisplayedModels();
    return 0;
}

// After a successful Apply, cancel() only has to close: the values it puts back are those just
// applied.
int ok(dia_part_dialog_entry_t& row) { return dia_part_dialog_apply(row) ? 8 : cancel(row); }  // refused: what was typed stays

// Family and action are fixed at compile time, because the kit hands over no more than the
// dialog's name. A name unknown in the family leads to its first row; if that dialog can't be made
// current, nothing happens and the answer is 0.
template <int (*action)(dia_part_dialog_entry_t&), diaPartFamily_e family>
int button(const char* dialog) {
    dia_part_dialog_entry_t& row = dia_part_dialog_by_kit_name(family, dialog);
    return diaSetCurrentDialog(row.dialog) ? action(row) : 0;
}

bool reshapes(const dia_part_attr_t& v) {  // or moves
    // Decides whether Modify hands the parts to the watch on steel beside them. Changes of name,
    // number, material or finish alone don't count.
    return v.profile_enable || v.position_plane_enable || v.rotation_enable || v.position_depth_enable || v.radius_enable || v.dx1_enable ||
           v.dy1_enable || v.dz1_enable || v.dx2_enable || v.dy2_enable || v.dz2_enable;
}

int switchAllToggles() {
    int32_t isOn = 0;
    // The second field is asked only when the first can't be read.
    if (!diaGetFieldValue("part_number_enable", &isOn)) diaGetFieldValue("assembly_number_enable", &isOn);  // concrete parts
    // One toggle speaks for all: if it is 1, all go off; with any other value, all go on.
    dia_part_dialog_set_enable_toggles(isOn != 1);
    return 0;
}

const char* objectDialogOf(const char* dialog) {
    constexpr std::pair<std::string_view, const char*> others[] = {{"surfacing_dialog", "surfacing"},
                                                                   {"single_rebar", "rebar"},
                                                                   {"rebar_group", "rebar"},
                                                                   {"rebar_curve", "rebar"},
                                                                   {"rebar_circle", "rebar"},
                                                                   {"rebar_mesh", "rebar"},
                                                                   {"rebar_strand_pattern", "rebar"},
                                                                   {"single_rebar_default", "rebar"},
                                                                   {"rebar_group_default", "rebar"},
                                                                   {"rebar_mesh_default", "rebar"},
                                                                   {"rebar_strand_default", "rebar"},
                                                                   {"dia_grid_dialog", "grid"},
                                                                   {"dia_grid_plane_dialog", "grid_plane"}};
    // The table of part dialogs comes first, then the list above. "rebar_mesh" gives "rebar"; an
    // unknown or null name gives the empty one.
    if (const dia_part_dialog_entry_t* row = dia_find_part_dialog(dialog)) return row->objectDialog;
    for (const auto& [name, objectDialog] : others)
        if (dialog && name == dialog) return objectDialog;
    return "";
}

int dia_part_attr_more_cb(const char* dialog) {
    od_load_dialog_values(dialog, objectDialogOf(dialog));
    return 0;
}

}  // namespace

int dia_open_beam_dialog_for_command(const char* objectDialog) { return openForCommand(Beam, objectDialog); }
int dia_open_column_dialog_for_command(const char* objectDialog) { return openForCommand(Column, objectDialog); }
int dia_open_plate_dialog_for_command(const char* objectDialog) { return openForCommand(Plate, objectDialog); }
int dia_open_crosssection_dialog() { return openForCommand(CrossSection, ""); }
int dia_open_twin_profile_dialog() { return openForCommand(TwinProfile, ""); }

int dia_part_dialog_apply(dia_part_dialog_entry_t& row) {
    // Nothing has been taken yet at this point, so a refused Apply leaves the applied values as
    // they were.
    if (!passesCheck(row, false)) return 1;
    diaGetFieldValues();
    uda_apply(row.objectDialog);
    diaNoteAppliedFields(row.dialog);
    if (row.family == Plate) analysisRedrawDisplayedModels();
    return 0;
}

int dia_part_dialog_modify(dia_part_dialog_entry_t& row) {
    // Taken once, so that all the helpers below work with the same parts.
    const Ids_t parts = selectedParts();
    const diaWithoutUntouched_c othersKeepTheirs(parts);
    if (!passesCheck(row, true)) return 1;
    // Read again after the check, which may have rewritten texts and switched toggles.
    const dia_part_attr_t values = dia_part_dialog_read_fields(row);
    // This and the next two must be made before the change, while the parts are still as they
    // were, and they report after it. An empty list is passed where the values can't concern them:
    // bars need a new profile, steel a new shape or place.
    const cmdBarsOfParts_c bars(values.profile_enable ? parts : Ids_t());
    const cmdCoverOfParts_c cover(parts);
    const cmdSteelBeside_c steel(reshapes(values) ? parts : Ids_t(), cmdSteelBeside_c::RESHAPED);
    model::objects::NoteContactsOf(parts);
    // The commit is inside, so that it belongs to the same whole as the modification.
    const bool isDone = mopChangeWhole({}, [&] {
        dia_modify_selected_parts(row, values);
        model::Model_i::Get()->CommitChanges();
    });
    // The three are called whether or not the change was carried out.
    bars.Tell();
    cover.Tell();
    steel.Tell();
    // The fields were accepted, so this isn't answered as a refusal; they just aren't noted as
    // taken.
    if (!isDone) return 0;
    diaNoteTakenFields(row.dialog);
    if (othersKeepTheirs) diaTellOfUntouched();
    return 0;
}

DA_CALLBACK(dia_part_attr_more_cb);

// Apply and Modify of beams are dia_apply_cb and dia_modify_cb.
DA_CALLBACK_AS(dia_part_attr_ok_cb, (button<ok, Beam>));
// The inner parentheses keep the comma between the template arguments from splitting the macro's
// argument.
DA_CALLBACK_AS(dia_part_attr_set_cb, (button<get, Beam>));
DA_CALLBACK_AS(dia_part_attr_cancel_cb, (button<cancel, Beam>));
// Unlike the buttons, this looks up no row and sets no current dialog; it works on the fields of
// the dialog that is current already.
DA_CALLBACK_AS(dia_all_values_cb, switchAllToggles);

DA_CALLBACK_AS(dia_column_attr_ok_cb, (button<ok, Column>));
// Apply and Modify have the signature of an action themselves and need no wrapper, unlike get.
DA_CALLBACK_AS(dia_column_attr_apply_cb, (button<dia_part_dialog_apply, Column>));
DA_CALLBACK_AS(dia_column_attr_modify_cb, (button<dia_part_dialog_modify, Column>));
DA_CALLBACK_AS(dia_column_attr_set_cb, (button<get, Column>));
DA_CALLBACK_AS(dia_column_attr_cancel_cb, (button<cancel, Column>));
DA_CALLBACK_AS(dia_column_all_values_cb, switchAllToggles);

DA_CALLBACK_AS(dia_plate_ok_cb, (button<ok, Plate>));
DA_CALLBACK_AS(dia_plate_apply_cb, (button<dia_part_dialog_apply, Plate>));
DA_CALLBACK_AS(dia_plate_modify_cb, (button<dia_part_dialog_modify, Plate>));
DA_CALLBACK_AS(dia_plate_set_cb, (button<get, Plate>));
DA_CALLBACK_AS(dia_plate_cancel_cb, (button<cancel, Plate>));
DA_CALLBACK_AS(dia_plate_all_values_cb, switchAllToggles);

// This family and the twin profiles have a single row each, so any dialog name leads to it.
DA_CALLBACK_AS(dia_crosssect_attr_ok_cb, (button<ok, CrossSection>));
DA_CALLBACK_AS(dia_crosssect_attr_apply_cb, (button<dia_part_dialog_apply, CrossSection>));
DA_CALLBACK_AS(dia_crosssect_attr_modify_cb, (button<dia_part_dialog_modify, CrossSection>));
DA_CALLBACK_AS(dia_crosssect_attr_set_cb, (button<get, CrossSection>));
DA_CALLBACK_AS(dia_crosssect_attr_cancel_cb, (button<cancel, CrossSection>));
DA_CALLBACK_AS(dia_crosssect_all_values_cb, switchAllToggles);

DA_CALLBACK_AS(dia_diagon_attr_ok_cb, (button<ok, TwinProfile>));
DA_CALLBACK_AS(dia_diagon_attr_apply_cb, (button<dia_part_dialog_apply, TwinProfile>));
DA_CALLBACK_AS(dia_diagon_attr_modify_cb, (button<dia_part_dialog_modify, TwinProfile>));
DA_CALLBACK_AS(dia_diagon_attr_set_cb, (button<get, TwinProfile>));
DA_CALLBACK_AS(dia_diagon_attr_cancel_cb, (button<cancel, TwinProfile>));
DA_CALLBACK_AS(dia_diagon_all_values_cb, switchAllToggles);
