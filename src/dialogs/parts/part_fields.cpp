/*
 * Ties the fields of the part dialogs to members of dia_part_attr_t and moves values between the
 * two. Small groups of fields are joined at compile time into one table for each dialog, which is
 * handed to DA_DIALOG. A dialog is bound to row.values, so reading and writing borrow that record
 * for a moment and then put the applied values back. The dialog has to be shown first, since the
 * calls that get and set fields name no dialog and work on the current one.
 */
#include "dialogs/parts/part_fields.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "base/model_library.h"
#include "corpa/records/assembly.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/object/assembly_dialogs.h"
#include "dialogs/parts/concrete_parts.h"

namespace {

// The first argument is the name of the field in the dialog, the second the member that holds its
// value. They differ where dialogs use one member for different things.
#define PART_FIELD_AS(field, member) DA_FIELD(dia_part_attr_t, #field, member)
#define PART_FIELD(member) PART_FIELD_AS(member, member)

constexpr da_field_t common[] = {PART_FIELD(get_menu),
                                 PART_FIELD(saveas_file),
                                 PART_FIELD(name),
                                 PART_FIELD(name_enable),
                                 PART_FIELD(material),
                                 PART_FIELD(material_enable),
                                 PART_FIELD(finish),
                                 PART_FIELD(finish_enable),
                                 PART_FIELD(part_group),
                                 PART_FIELD(group_enable),
                                 PART_FIELD(assembly_number_prefix),
                                 PART_FIELD(assembly_prefix_enable),
                                 PART_FIELD(assembly_number_start_no),
                                 PART_FIELD(assembly_number_enable),
                                 PART_FIELD(more_enable)};
constexpr da_field_t steel[] = {PART_FIELD(part_number_prefix), PART_FIELD(part_prefix_enable), PART_FIELD(part_number_start_no),
                                PART_FIELD(part_number_enable)};
constexpr da_field_t concrete[] = {PART_FIELD(optionmenu_cast_unit_type), PART_FIELD(checkbutton_cast_unit_type), PART_FIELD(pour_phase),
                                   PART_FIELD(checkbutton_pour_phase)};
constexpr da_field_t profile[] = {PART_FIELD(profile), PART_FIELD(profile_enable)};
// The same two members as the group profile under other field names, so a dialog takes one of the
// two groups.
constexpr da_field_t shape[] = {PART_FIELD_AS(shape, profile), PART_FIELD_AS(shape_enable, profile_enable)};
constexpr da_field_t ends[] = {PART_FIELD(dx1), PART_FIELD(dx1_enable), PART_FIELD(dx2), PART_FIELD(dx2_enable)};
constexpr da_field_t sides[] = {PART_FIELD(dy1), PART_FIELD(dy1_enable), PART_FIELD(dz1), PART_FIELD(dz1_enable),
                                PART_FIELD(dy2), PART_FIELD(dy2_enable), PART_FIELD(dz2), PART_FIELD(dz2_enable)};
// One toggle serves both the choice and its value, as in the two groups below.
constexpr da_field_t plane[] = {PART_FIELD(position_plane), PART_FIELD(value_position_plane), PART_FIELD(position_plane_enable)};
constexpr da_field_t rotation[] = {PART_FIELD(rotation), PART_FIELD(value_rotation), PART_FIELD(rotation_enable)};
constexpr da_field_t depth[] = {PART_FIELD(position_depth), PART_FIELD(value_position_depth), PART_FIELD(position_depth_enable)};
// Upright parts reuse the members of ends, plane and depth, so this group can't stand in one
// dialog with those. Here dx1 and dx2 hold the levels of bottom and top, not offsets: a bottom of
// 0 and a top of 3000 arrive as dx1 = 0 and dx2 = 3000.
constexpr da_field_t upright[] = {PART_FIELD_AS(bottom, dx1),
                                  PART_FIELD_AS(bottom_enable, dx1_enable),
                                  PART_FIELD_AS(top, dx2),
                                  PART_FIELD_AS(top_enable, dx2_enable),
                                  PART_FIELD_AS(position_vert, position_plane),
                                  PART_FIELD_AS(value_position_vert, value_position_plane),
                                  PART_FIELD_AS(position_vert_enable, position_plane_enable),
                                  PART_FIELD_AS(position_horiz, position_depth),
                                  PART_FIELD_AS(value_position_horiz, value_position_depth),
                                  PART_FIELD_AS(position_horiz_enable, position_depth_enable)};
constexpr da_field_t curve[] = {PART_FIELD(beam_curve), PART_FIELD(radius), PART_FIELD(no_of_segments), PART_FIELD(radius_enable)};
constexpr da_field_t deforming[] = {
    PART_FIELD(WarpingAngle1), PART_FIELD(warping_angle1_enable), PART_FIELD(WarpingAngle2), PART_FIELD(warping_angle2_enable),
    PART_FIELD(Shortening),    PART_FIELD(shortening_enable),     PART_FIELD(Cambering),     PART_FIELD(cambering_enable)};
constexpr da_field_t cover[] = {PART_FIELD(CoverThicknessStart),  PART_FIELD(cover_thickness_start_enable),
                                PART_FIELD(CoverThicknessEnd),    PART_FIELD(cover_thickness_end_enable),
                                PART_FIELD(CoverThicknessTop),    PART_FIELD(cover_thickness_top_enable),
                                PART_FIELD(CoverThicknessBottom), PART_FIELD(cover_thickness_bottom_enable),
                                PART_FIELD(CoverThicknessLeft),   PART_FIELD(cover_thickness_left_enable),
                                PART_FIELD(CoverThicknessRight),  PART_FIELD(cover_thickness_right_enable)};
// Borrows dy1 and dy2 for the distances, beam_curve for the arrangement and radius_enable for its
// toggle. A dialog with this group must therefore leave out sides and curve, or two fields would
// write the same member.
constexpr da_field_t twin[] = {PART_FIELD_AS(dx, dy1),
                               PART_FIELD_AS(dx_enable, dy1_enable),
                               PART_FIELD_AS(dy, dy2),
                               PART_FIELD_AS(dy_enable, dy2_enable),
                               PART_FIELD_AS(diagon_type, beam_curve),
                               PART_FIELD_AS(diagon_type_enable, radius_enable)};

// Joins the groups in the order given. The one entry more than their sizes add up to stays zeroed,
// and its null name ends the loops over a table: ends has 4 fields and sides 8, so fieldsOf<ends,
// sides> has 13 entries.
template <const auto&... groups>
constexpr auto fieldsOf = [] {
    std::array<da_field_t, (std::size(groups) + ...) + 1> fields{};
    // Each copy returns where it stopped, and the comma fold runs from left to right, so the next
    // group starts right there.
    auto end = fields.begin();
    ((end = std::ranges::copy(groups, end).out), ...);
    return fields;
}();

// Puts the common fields in front. The pointer carries no length, so whoever walks it relies on
// the null name at the end; it stays valid because the array has static storage.
template <const auto&... groups>
constexpr const da_field_t* with = fieldsOf<common, groups...>.data();

void setAll(std::initializer_list<const char*> fields, diaFieldAttribute_e attribute, bool on) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, attribute, on);
}

// Added material has no name, material or assembly of its own; the ends of a plate have no offsets. The series of an assembly is that of
// its part until it gets its own.
void showFields(bool isAddedMaterial, bool hasEnds, bool hasAssemblySeries = false) {
    // These vanish altogether, while the fields below are only greyed. The button select_mat is in
    // none of the tables, so it has to be named here.
    setAll({"name_enable", "name", "material_enable", "material", "select_mat", "finish_enable", "finish", "group_enable", "part_group"},
           diaFieldVisible, !isAddedMaterial);
    setAll({"assembly_prefix_enable", "assembly_number_prefix", "assembly_number_enable", "assembly_number_start_no"}, diaFieldSensitive,
           !isAddedMaterial && !hasAssemblySeries);
    // Goes by field names, so the levels of upright parts, named bottom and top, stay as they are
    // although they share dx1 and dx2.
    for (const da_field_t* field = fieldsOf<ends, sides>.data(); field->name; ++field)
        diaSetFieldAttributeFlag(field->name, diaFieldSensitive, hasEnds);
}

}  // namespace

DA_RECORD(dia_part_attr_t);
// The parentheses keep the commas of the template list from splitting the macro's arguments.
DA_DIALOG(part_attrib, (with<steel, profile, ends, sides, plane, rotation, depth, curve, deforming>));
DA_DIALOG(diaConcreteBeam, (with<concrete, cover, profile, ends, sides, plane, rotation, depth, curve, deforming>));
DA_DIALOG(diaConcretePanel, (with<concrete, cover, profile, ends, sides, plane, rotation, depth, curve>));
DA_DIALOG(diaConcreteStripFooting, (with<concrete, cover, profile, ends, sides, plane, rotation, depth, curve>));
DA_DIALOG(diaBrepPart, (with<steel, shape, ends, sides, plane, rotation, depth>));
DA_DIALOG(diaConcreteBrepPart, (with<concrete, cover, shape, ends, sides, plane, rotation, depth>));
DA_DIALOG(column_attrib, (with<steel, profile, upright, rotation, deforming>));
DA_DIALOG(diaConcreteColumn, (with<concrete, cover, profile, upright, rotation, deforming>));
DA_DIALOG(diaConcretePadFooting, (with<concrete, cover, profile, upright, rotation>));
// No plane here, unlike for folded plates: modifying puts the old plane of a contour plate back,
// as its corners decide it.
DA_DIALOG(contour_plate_dialog, (with<steel, profile, depth>));
DA_DIALOG(folded_plate_dialog, (with<steel, profile, plane, depth>));
DA_DIALOG(diaConcreteSlab, (with<concrete, cover, profile, depth>));
DA_DIALOG(crosssection_attrib, (with<steel, profile, upright, rotation>));
DA_DIALOG(diagon_attrib, (with<steel, profile, ends, twin, plane, rotation, depth>));

bool dia_display_part_dialog(dia_part_dialog_entry_t& row) {
    // Has to be asked before the dialog is shown, as the answer decides below whether the menu of
    // attribute files is filled.
    const bool wasDisplayed = diaIsDialogDisplayed(row.dialog);
    dia_part_attr_set_all_enables(row.values, diaGetDialogEnableState());
    // The tables of the plate dialogs have no rotation, so the user could not switch this toggle
    // off again.
    if (row.family == diaPartFamily_e::Plate) row.values.rotation_enable = 0;
    if (!diaShowKitDialog(row.dialog, row.dialog, &row.values)) return false;
    diaNoteShownObject(diaNextObject);
    // Brings back what dia_part_dialog_set_kind_fields hid or greyed for an earlier part.
    showFields(false, true);
    dia_set_pour_phase_sensitivity(row.values.optionmenu_cast_unit_type);
    if (!wasDisplayed) FillAttributeFileOptionMenu("get_menu", row.extension);
    return true;
}

dia_part_attr_t dia_part_dialog_read_fields(dia_part_dialog_entry_t& row) {
    const dia_part_attr_t applied = row.values;
    // Reading fills only members that have a field in this dialog. Toggles without one would
    // otherwise keep their applied state and change parts unseen; other members without a field
    // keep the applied value.
    dia_part_attr_set_all_enables(row.values, 0);
    diaGetFieldValues();
    // Hands out what was read and restores the applied values in one step.
    return std::exchange(row.values, applied);
}

void dia_part_dialog_write_fields(dia_part_dialog_entry_t& row, const dia_part_attr_t& values) {
    // The fields are filled from the bound record, so the new values must sit in it during the
    // call below.
    const dia_part_attr_t applied = std::exchange(row.values, values);
    diaSetFieldValues();
    row.values = applied;
}

void dia_part_dialog_set_enable_toggles(int value) {
    // Covers the groups of all dialogs, with both names where a member has two, such as
    // profile_enable and shape_enable.
    for (const da_field_t* field =
             with<steel, concrete, cover, profile, shape, ends, sides, plane, rotation, depth, upright, curve, deforming, twin>;
         field->name; ++field)
        if (const std::string_view name = field->name; name.ends_with("_enable") || name.starts_with("checkbutton_"))
            diaSetFieldValue(field->name, &value);
}

void dia_part_dialog_set_kind_fields(const db_part_s& part) {
    db_assembly_s assembly;
    models().ReadObjectRecord(models().GetAssemblyOf(part.id), DB_ASSEMBLY, assembly);
    // Added material also loses its assembly fields here, whatever series its assembly has.
    showFields(part.type == DB_ADDMATERIAL, models().GetOffsetKind(part.id) != 2, od_has_own_series(assembly));
    dia_set_pour_phase_sensitivity(part.castUnitType);
}
