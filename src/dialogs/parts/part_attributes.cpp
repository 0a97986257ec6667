#include "dialogs/parts/part_attributes.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "corpa/model/model.h"
#include "dialogs/dialog_kit_helpers.h"

namespace {

enum Family_e { Beam, Column, Plate, CrossSection, TwinProfile };

struct PartDialog_s {
    Family_e family;
    const char* name;
    int kind;  // part code of new parts, without the units that tell the geometry
    dia_part_attr_t values;
};

template <size_t N>
constexpr void copyText(char (&to)[N], std::string_view text) {
    for (size_t i = 0; i < std::min(text.size(), N - 1); ++i) to[i] = text[i];
}

constexpr dia_part_attr_t builtIn(const char* name, const char* profile, const char* material, int rotation = 0, int depth = 0) {
    dia_part_attr_t values{};
    copyText(values.part_number_prefix, "P");
    copyText(values.assembly_number_prefix, "A");
    values.part_number_start_no = values.assembly_number_start_no = 1;
    copyText(values.name, name);
    copyText(values.profile, profile);
    copyText(values.material, material);
    copyText(values.part_group, "1");
    values.rotation = rotation;
    values.position_depth = depth;
    return values;
}

constexpr dia_part_attr_t column(const char* name, const char* profile, const char* material) {
    dia_part_attr_t values = builtIn(name, profile, material);
    values.dx1 = -1000;
    values.dx2 = 1000;
    return values;
}

constexpr dia_part_attr_t item(const char* name, const char* shape, const char* material, const char* group, const char* partPrefix,
                               const char* assemblyPrefix) {
    dia_part_attr_t values = builtIn(name, shape, material, 1, 2);
    copyText(values.part_group, group);
    copyText(values.part_number_prefix, partPrefix);
    copyText(values.assembly_number_prefix, assemblyPrefix);
    return values;
}

constexpr dia_part_attr_t twin(const char* name, const char* profile, const char* material) {
    dia_part_attr_t values = builtIn(name, profile, material);
    values.beam_curve = 6;
    return values;
}

PartDialog_s dialogs[] = {
    {Beam, "beam", 0, builtIn("BEAM", "HE300A", "S235JR", 1, 2)},
    {Beam, "concrete_beam", 60, builtIn("BEAM", "600*300", "K40-1", 1, 2)},
    {Beam, "concrete_panel", 70, builtIn("PANEL", "2500*120", "K40-1", 1, 2)},
    {Beam, "strip_footing", 40, builtIn("FOOTING", "300*600", "K40-1", 1, 2)},
    {Beam, "item", 100, item("ITEM", "Default", "Misc_Undefined", "105", "sp", "SP")},
    {Beam, "concrete_item", 110, item("CONCRETE ITEM", "Concrete_Default", "Concrete_Undefined", "107", "cp", "CP")},
    {Column, "column", 10, column("COLUMN", "HE400A", "S235JR")},
    {Column, "concrete_column", 50, column("COLUMN", "400*400", "K40-1")},
    {Column, "pad_footing", 30, column("FOOTING", "1200*1200", "K40-1")},
    {Plate, "contourplate", 0, builtIn("PLATE", "PL20", "S235JR")},
    {Plate, "foldedplate", 0, builtIn("PLATE", "FPL20*1000", "S235JR")},
    {Plate, "concrete_slab", 80, builtIn("SLAB", "250", "K40-1")},
    {CrossSection, "beamortho", 0, column("BEAM", "HE300A", "S235JR")},
    {TwinProfile, "twinprofile", 0, twin("DIAGON", "L200*100*10", "S235JR")},
};

PartDialog_s* find(Family_e family, const char* name) {
    for (PartDialog_s& dialog : dialogs)
        if (dialog.family == family && (!name || !*name || std::string_view(name) == dialog.name)) return &dialog;
    return nullptr;
}

db_series_s series(std::string_view prefix, int start) {
    prefix.remove_prefix(std::min(prefix.find_first_not_of(' '), prefix.size()));
    return {std::string(prefix), start};
}

bool isItem(const PartDialog_s& dialog) { return dialog.kind == 100 || dialog.kind == 110; }

void fill(const PartDialog_s& dialog, db_part_s& part) {
    const dia_part_attr_t& values = dialog.values;
    part = {};
    part.kind = isItem(dialog) ? dialog.kind + 5 : dialog.kind;
    part.name = values.name;
    part.profile = values.profile;
    part.material = values.material;
    part.finish = values.finish;
    part.group = values.part_group;
    part.partNumber = series(values.part_number_prefix, values.part_number_start_no);
    part.assemblyNumber = series(values.assembly_number_prefix, values.assembly_number_start_no);
    if (dialog.kind >= 30 && dialog.kind <= 80) part.partNumber = {dia_concrete_part_prefix(), dia_concrete_part_start_number()};
    part.place = {values.position_plane,
                  values.rotation,
                  values.position_depth,
                  values.value_position_plane,
                  values.value_rotation,
                  values.value_position_depth,
                  {},
                  {}};
    part.warping1 = values.WarpingAngle1;
    part.warping2 = values.WarpingAngle2;
    part.shortening = values.Shortening;
    part.cambering = values.Cambering;
    part.castUnitType = values.optionmenu_cast_unit_type;
    part.pourPhase = values.pour_phase;
}

bool fillUpright(const PartDialog_s& dialog, db_part_s& part, double& bottom, double& top) {
    fill(dialog, part);
    bottom = dialog.values.dx1;
    top = dialog.values.dx2;
    return bottom < top - 10;
}

void setOffsets(const dia_part_attr_t& values, db_part_s& part) {
    part.place.d1 = {values.dx1, values.dy1, values.dz1};
    part.place.d2 = {values.dx2, values.dy2, values.dz2};
}

}  // namespace

dia_part_attr_t* dia_get_part_attr(const char* name) {
    for (PartDialog_s& dialog : dialogs)
        if (std::string_view(name ? name : "") == dialog.name) return &dialog.values;
    return nullptr;
}

bool dia_new_part_from_object_name(const char* name, db_part_s& part) {
    const PartDialog_s* dialog = find(Beam, name);
    if (!dialog) return false;
    fill(*dialog, part);
    setOffsets(dialog->values, part);
    part.radius = dialog->values.radius;
    part.curvePlane = dialog->values.beam_curve;
    part.segments = dialog->values.no_of_segments;
    return true;
}

bool dia_construct_curved_part_by_settings(db_part_s& part, const Vector_c& start, const Vector_c& between, const Vector_c& end) {
    dia_new_part_from_object_name("beam", part);
    if (model::Model_i::Get()->MakeCurve(part, start, between, end)) return true;
    msgShowByMode("info", "radius_not_calculated", 1);
    return false;
}

bool dia_new_column_from_object_name(const char* name, db_part_s& part, double& bottom, double& top) {
    const PartDialog_s* dialog = find(Column, name);
    return dialog && fillUpright(*dialog, part, bottom, top);
}

bool dia_new_crosssection_part(db_part_s& part, double& bottom, double& top) {
    return fillUpright(*find(CrossSection, nullptr), part, bottom, top);
}

void dia_new_twin_member(db_part_s& part, double& dx, double& dy) {
    const PartDialog_s& dialog = *find(TwinProfile, nullptr);
    fill(dialog, part);
    part.place.d1[0] = dialog.values.dx1;
    part.place.d2[0] = dialog.values.dx2;
    dx = dialog.values.dy1;
    dy = dialog.values.dy2;
}

void dia_new_plate_from_variant(int variant, db_part_s& part) {
    fill(*find(Plate, variant == 0 ? "foldedplate" : variant == 3 ? "concrete_slab" : "contourplate"), part);
    part.place.rotation = 0;
    part.place.rotationOffset = 0;
    if (variant == 0) return;
    part.place.plane = 1;
    part.place.planeOffset = 0;
}

void dia_new_cut_part(db_part_s& part) {
    part = {};
    part.type = DB_ANTIMATERIAL;
    part.kind = 2;
    part.partNumber.prefix = "0";
    part.name = "CUTPART";
    part.profile = "PL200";
    part.material = "ANTIMATERIAL";
    part.group = "999999999";
}

std::string dia_concrete_part_prefix() {
    const std::string prefix = optOptions_c::Get().GetString("QZ_CONCRETE_PART_NUMBERING_PREFIX");
    return prefix.empty() ? diaGetLabelText("albl_Concrete") : prefix;
}

int dia_concrete_part_start_number() { return optOptions_c::Get().GetInt("QZ_CONCRETE_PART_NUMBERING_START_NUMBER"); }
