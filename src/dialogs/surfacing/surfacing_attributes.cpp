#include "dialogs/surfacing/surfacing_attributes.h"

#include <cstdlib>

#include "dialogs/framework/da_dialogs.h"
#include "dialogs/parts/product_finishes.h"
#include "dialogs/surfacing/surfacing_patterns.h"
#include "fundora/text.h"

namespace {

// The members that the dialog shows, each with its field; files know them by their own names.
// clang-format off
#define SURFACING_MEMBERS(ROW)                                                                                          \
    ROW(out_file, "saveas_file"), ROW(in_file, "get_menu"), ROW(name_enable, "name_enable"), ROW(name, "name"),         \
    ROW(TypeEnable, "TypeEnable"), ROW(Type, "Type"), ROW(finish_enable, "finish_enable"), ROW(finish, "finish"),       \
    ROW(material_enable, "material_enable"), ROW(material, "material"),                                                 \
    ROW(profile_enable, "profile_enable"), ROW(profile, "profile"),                                                     \
    ROW(group_enable, "group_enable"), ROW(part_group, "part_group"),                                                   \
    ROW(CutPartByFatherCutsEnable, "FatherCutEnable"), ROW(CutPartByFatherCuts, "CutPartByFatherCuts"),                 \
    ROW(more_enable, "more_enable"), ROW(position_depth_enable, "position_depth_enable"),                               \
    ROW(position_depth, "position_depth"), ROW(value_position_depth, "value_position_depth"),                           \
    ROW(PatternTypeEnable, "PatternTypeEnable"), ROW(PatternType, "PatternTypeMenu")
// clang-format on
#define IN_DIALOG(member, field) DA_FIELD(dia_surfacing_attr_t, field, member)
#define IN_FILE(member, field) GR_FIELD(dia_surfacing_attr_t, member)
using Row_t = dia_surfacing_pattern_t;
constexpr da_field_t fields[] = {SURFACING_MEMBERS(IN_DIALOG),
                                 DA_FIELD(Row_t, "PropertyColumn", PropertyColumn),
                                 DA_FIELD(Row_t, "SymbolColumn", SymbolColumn),
                                 DA_FIELD(Row_t, "ValueColumn", ValueColumn),
                                 DA_FIELD(Row_t, "UnitColumn", UnitColumn),
                                 {}};
constexpr gr_resource_field_t layout[] = {SURFACING_MEMBERS(IN_FILE), GR_FIELD(dia_surfacing_attr_t, LastUsedMaterial)};

constexpr std::string_view between = " - ";  // the code of a finish, and its name

}  // namespace

DA_RECORD(dia_surfacing_attr_t);
DA_RECORD(dia_surfacing_pattern_t);
DA_DIALOG(surfacing_dialog, fields);

dia_surfacing_attr_t& diaGetSurfacingAttributes() {
    static dia_surfacing_attr_t values{};
    int type = SurfacingConcreteFinish;
    if (!*values.finish)
        if (const auto finishes = diaGetProductFinishes(type); !finishes.empty()) tools::CopyUtf8(values.finish, finishes.front());
    return values;
}

dia_surfacing_attr_t& diaGetSurfacingDialogRecord() {
    static dia_surfacing_attr_t values{};
    return values;
}

gr_resource_t diaSurfacingLayout() { return {"dia_surfacing_attr_t", layout}; }

double diaSurfacingThickness(const char* profile) {
    return std::string_view(profile).starts_with("PL") ? std::strtod(profile + 2, nullptr) : 0;
}

void diaReadSurfacing(const db_surface_s& surface, dia_surfacing_attr_t& values) {
    tools::CopyUtf8(values.name, surface.name);
    values.Type = std::max(surface.treatment, int(SurfacingConcreteFinish));
    tools::CopyUtf8(values.finish,
                    surface.code.empty() ? surface.surfacingName : surface.code + std::string(between) + surface.surfacingName);
    tools::CopyUtf8(values.material, surface.material);
    tools::CopyUtf8(values.profile, tools::FormatText("PL%f", surface.thickness));
    tools::CopyUtf8(values.part_group, surface.group);
    values.CutPartByFatherCuts = surface.cutByFatherCuts;
    values.position_depth = surface.depth;
    values.value_position_depth = surface.depthOffset;
    tools::CopyUtf8(values.PatternType, diaReadSurfacingPattern(surface.pattern).name);
}

void diaSetSurfacingFinish(const std::string& finish, db_surface_s& surface) {
    const size_t end = finish.find(between);
    surface.code = end == finish.npos ? "" : finish.substr(0, end);
    surface.surfacingName = end == finish.npos ? finish : finish.substr(end + between.size());
}

void diaWriteSurfacing(const dia_surfacing_attr_t& from, db_surface_s& surface, bool all) {
    if (all || from.name_enable) surface.name = from.name;
    if (all || from.TypeEnable) surface.treatment = std::max(from.Type, int(SurfacingConcreteFinish));
    if (all || from.finish_enable) diaSetSurfacingFinish(from.finish, surface);
    if (all || from.material_enable) surface.material = from.material;
    if (const double thickness = diaSurfacingThickness(from.profile); thickness > 0 && (all || from.profile_enable))
        surface.thickness = thickness;
    if (all || from.group_enable) {
        surface.group = from.part_group;
        surface.colour = std::atoi(from.part_group);
    }
    if (all || from.CutPartByFatherCutsEnable) surface.cutByFatherCuts = from.CutPartByFatherCuts;
    if (all || from.position_depth_enable) {
        surface.depth = from.position_depth;
        surface.depthOffset = from.value_position_depth;
    }
}
