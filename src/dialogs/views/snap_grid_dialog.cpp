/*
 * Carries the snap grid settings between the user's options and a dialog. Two tables pair option
 * names with members of one static record, so showing the dialog and accepting it walk the same
 * lists in opposite directions. The record is filled from the options before the dialog is shown
 * with it, and accepting writes it back and then saves the user's settings.
 */
#include "dialogs/views/snap_grid_dialog.h"

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/options/appl_property.h"

namespace {

constexpr char name[] = "Pick types";

struct dia_drawing_snap_grid_t {
    int32_t grid_tb, checkbutton_11137;
    double delta_dx, delta_dy, spacingx, spacingy;
} values;

DA_RECORD(dia_drawing_snap_grid_t);
// The member's name is also passed as the text of the field, so the two must be renamed together.
#define FIELD(member) DA_FIELD(dia_drawing_snap_grid_t, #member, member)
constexpr da_field_t fields[] = {
    FIELD(grid_tb), FIELD(checkbutton_11137), FIELD(delta_dx), FIELD(delta_dy), FIELD(spacingx), FIELD(spacingy), {}};
#undef FIELD
DA_DIALOG(qz_pick_types, fields);

// A new setting needs a row here or in lengths, besides its member and its FIELD entry.
constexpr std::pair<const char*, int32_t dia_drawing_snap_grid_t::*> switches[] = {
    {"QZ_DRAWING_SNAP_DISPLAY_SYMBOL", &dia_drawing_snap_grid_t::checkbutton_11137},
    {"QZ_DRAWING_SNAP_ACTIVATE_GRID", &dia_drawing_snap_grid_t::grid_tb}};
constexpr std::pair<const char*, double dia_drawing_snap_grid_t::*> lengths[] = {
    {"QZ_DRAWING_SNAP_GRID_DELTA_DX", &dia_drawing_snap_grid_t::delta_dx},
    {"QZ_DRAWING_SNAP_GRID_DELTA_DY", &dia_drawing_snap_grid_t::delta_dy},
    {"QZ_DRAWING_SNAP_GRID_SPACING_X", &dia_drawing_snap_grid_t::spacingx},
    {"QZ_DRAWING_SNAP_GRID_SPACING_Y", &dia_drawing_snap_grid_t::spacingy}};

// Takes the record as it stands, without reading the fields here.
int qz_pick_types_okCB() {
    optOptions_c& options = optOptions_c::Get();
    for (const auto& [option, member] : switches) options.SetBool(option, values.*member != 0);
    for (const auto& [option, member] : lengths) options.SetDouble(option, values.*member);
    applSaveUserSettings();
    return 0;
}

}  // namespace

DA_CALLBACK(qz_pick_types_okCB);

int diaShowPickTypesDialog() {
    optOptions_c& options = optOptions_c::Get();
    for (const auto& [option, member] : switches) values.*member = options.GetBool(option);
    for (const auto& [option, member] : lengths) values.*member = options.GetDouble(option);
    // The fields are written only when the dialog is shown and has become the current one.
    if (diaShowKitDialog(name, "qz_pick_types", &values) && diaSetCurrentDialog(name)) kit_dad_setfieldvalues();
    return 0;
}
