/*
 * Keeps the table of part dialogs together with the values applied in each, and finds rows in it.
 * The rows start from small builders that put values on top of each other: builtIn lays the base,
 * the others add what their kind of part needs. The lookups hand out the rows themselves, not
 * copies, so a change made through one is seen by whoever asks next. Row order matters, because
 * the first row of a family stands in for whatever isn't found.
 */
#include "dialogs/parts/part_attributes.h"

#include <algorithm>

#include "corpa/objects/create.h"
#include "fundora/text.h"

namespace {

using enum diaPartFamily_e;

dia_part_attr_t builtIn(const char* name, const char* profile, const char* material) {
    // Everything not set below stays zero or empty, toggles and distances included.
    dia_part_attr_t values{};
    tools::CopyUtf8(values.part_number_prefix, "P");
    tools::CopyUtf8(values.assembly_number_prefix, "A");
    values.part_number_start_no = values.assembly_number_start_no = 1;
    tools::CopyUtf8(values.name, name);
    tools::CopyUtf8(values.profile, profile);
    tools::CopyUtf8(values.material, material);
    tools::CopyUtf8(values.part_group, "1");
    return values;
}

dia_part_attr_t beam(const char* name, const char* profile, const char* material) {
    dia_part_attr_t values = builtIn(name, profile, material);
    values.rotation = 1;
    values.position_depth = 2;
    dia_part_attr_set_all_enables(values, 1);
    return values;
}

dia_part_attr_t item(const char* name, const char* shape, const char* material, const char* group, const char* partPrefix,
                     const char* assemblyPrefix) {
    // The shape's name goes where a beam has its profile.
    dia_part_attr_t values = beam(name, shape, material);
    tools::CopyUtf8(values.part_group, group);
    tools::CopyUtf8(values.part_number_prefix, partPrefix);
    tools::CopyUtf8(values.assembly_number_prefix, assemblyPrefix);
    // This must follow beam(), which has switched everything on, and come before the two lines
    // that switch the chosen toggles on again. Material, distances and position stay off.
    dia_part_attr_set_all_enables(values, 0);
    values.part_prefix_enable = values.part_number_enable = values.assembly_prefix_enable = values.assembly_number_enable = 1;
    values.name_enable = values.profile_enable = values.finish_enable = values.group_enable = values.more_enable = 1;
    return values;
}

dia_part_attr_t column(const char* name, const char* profile, const char* material, int enables = 1) {
    dia_part_attr_t values = builtIn(name, profile, material);
    // The lower end lies below the upper one, 2000 apart, so the untouched values don't raise the
    // question about a column standing upside down.
    values.dx1 = -1000;
    values.dx2 = 1000;
    dia_part_attr_set_all_enables(values, enables);
    return values;
}

dia_part_attr_t twin(const char* name, const char* profile, const char* material) {
    dia_part_attr_t values = builtIn(name, profile, material);
    // Here the member tells the arrangement of the two profiles. The toggles stay off, as builtIn
    // leaves them.
    values.beam_curve = 6;
    return values;
}

dia_part_dialog_entry_t* find(auto fits) {
    const auto dialogs = dia_part_dialogs();
    const auto found = std::ranges::find_if(dialogs, fits);
    // The pointer leads into the static table and so stays valid after the call.
    return found == dialogs.end() ? nullptr : &*found;
}

dia_part_dialog_entry_t& findOrFirst(diaPartFamily_e family, auto fits) {
    dia_part_dialog_entry_t* found = find([&](const auto& row) { return row.family == family && fits(row); });
    // The second search is dereferenced untested, so each family must keep at least one row in the
    // table. A match in another family doesn't count.
    return found ? *found : *find([&](const auto& row) { return row.family == family; });
}

// A string_view must not be made from a null pointer, so null becomes the empty name.
std::string_view textOf(const char* text) { return text ? text : ""; }

}  // namespace

std::span<dia_part_dialog_entry_t> dia_part_dialogs() {
    // Built at the first call and kept until the program ends; later calls see the values as they
    // were last changed. A new row at the head of a family would become its fallback.
    static dia_part_dialog_entry_t dialogs[] = {
        {Beam, "part_attrib", "beam", ".prt", 0, 0, beam("BEAM", "HE300A", "S235JR")},
        {Beam, "diaConcreteBeam", "concrete_beam", ".cbm", 60, 0, beam("BEAM", "600*300", "K40-1")},
        {Beam, "diaConcretePanel", "concrete_panel", ".cpn", 70, 0, beam("PANEL", "2500*120", "K40-1")},
        {Beam, "diaConcreteStripFooting", "strip_footing", ".csf", 40, 0, beam("FOOTING", "300*600", "K40-1")},
        {Beam, "diaBrepPart", "item", ".ips", 100, 0, item("ITEM", "Default", "Misc_Undefined", "105", "sp", "SP")},
        {Beam, "diaConcreteBrepPart", "concrete_item", ".ipc", 110, 0,
         item("CONCRETE ITEM", "Concrete_Default", "Concrete_Undefined", "107", "cp", "CP")},
        {Column, "column_attrib", "column", ".clm", 10, 0, column("COLUMN", "HE400A", "S235JR")},
        {Column, "diaConcreteColumn", "concrete_column", ".ccl", 50, 0, column("COLUMN", "400*400", "K40-1")},
        {Column, "diaConcretePadFooting", "pad_footing", ".cpf", 30, 0, column("FOOTING", "1200*1200", "K40-1")},
        {Plate, "contour_plate_dialog", "contourplate", ".cpl", 0, model::PLATE_CONTOUR, builtIn("PLATE", "PL20", "S235JR")},
        {Plate, "folded_plate_dialog", "foldedplate", ".fpl", 0, model::PLATE_FOLDED, builtIn("PLATE", "FPL20*1000", "S235JR")},
        {Plate, "diaConcreteSlab", "concrete_slab", ".csl", 80, model::PLATE_SLAB, builtIn("SLAB", "250", "K40-1")},
        {CrossSection, "crosssection_attrib", "beamortho", ".crs", 0, 0, column("BEAM", "HE300A", "S235JR", 0)},
        {TwinProfile, "diagon_attrib", "twinprofile", ".dia", 0, 0, twin("DIAGON", "L200*100*10", "S235JR")},
    };
    return dialogs;
}

dia_part_dialog_entry_t& dia_part_dialog_by_kit_name(diaPartFamily_e family, const char* dialog) {
    return findOrFirst(family, [&](const auto& row) { return row.dialog == textOf(dialog); });
}

dia_part_dialog_entry_t& dia_part_dialog_by_type(diaPartFamily_e family, int partCode) {
    // Integer division drops the units: 62 becomes 60 and finds the concrete beam, while 5 becomes
    // 0 and finds the steel beam.
    return findOrFirst(family, [&](const auto& row) { return row.type == partCode / 10 * 10; });
}

dia_part_dialog_entry_t& dia_plate_dialog_by_variant(int variant) {
    return findOrFirst(Plate, [&](const auto& row) { return row.variant == variant; });
}

dia_part_dialog_entry_t* dia_part_dialog_by_object_name(diaPartFamily_e family, const char* objectDialog) {
    const std::string_view name = textOf(objectDialog);
    // An empty name fits the first row of the family. An unknown one gives null here, without
    // falling back.
    return find([&](const auto& row) { return row.family == family && (name.empty() || row.objectDialog == name); });
}

dia_part_dialog_entry_t* dia_find_part_dialog(const char* dialog) {
    // Searches all families. A null name becomes empty, which no row has, so the answer is null.
    return find([&](const auto& row) { return row.dialog == textOf(dialog); });
}

void dia_part_attr_set_all_enables(dia_part_attr_t& v, int value) {
    // A toggle added to the struct has to be added here too, or it keeps its old value when all
    // are switched. all_values_enable and mainpart_enable are left as they are.
    v.part_prefix_enable = v.part_number_enable = v.assembly_prefix_enable = v.assembly_number_enable = value;
    v.name_enable = v.profile_enable = v.material_enable = v.finish_enable = v.group_enable = value;
    v.dx1_enable = v.dy1_enable = v.dz1_enable = v.dx2_enable = v.dy2_enable = v.dz2_enable = value;
    v.position_plane_enable = v.rotation_enable = v.position_depth_enable = v.radius_enable = v.more_enable = value;
    v.warping_angle1_enable = v.warping_angle2_enable = v.shortening_enable = v.cambering_enable = value;
    v.cover_thickness_start_enable = v.cover_thickness_end_enable = v.cover_thickness_top_enable = value;
    v.cover_thickness_bottom_enable = v.cover_thickness_left_enable = v.cover_thickness_right_enable = value;
    v.cut_part_by_father_cuts_enable = v.checkbutton_cast_unit_type = v.checkbutton_pour_phase = value;
}

gr_resource_t diaPartDialogLayout() {
    // Static, so that the array outlives the call whose answer refers to it.
    static constexpr gr_resource_field_t fields[] = {
#include "dialogs/parts/part_attr_fields.inc"
    };
    return {"dia_part_attr_t", fields};
}
