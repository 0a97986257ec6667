/*
 * Answers questions about record types from one constant table that is sorted by type code.
 * Lookups by code end in rowOf, a binary search that falls back to an empty row, so an unknown
 * code gives an empty name or 0 and never an error. Questions about a record use the overload that
 * looks at the object too, because planes have a second row outside the table. Names are searched
 * from the top, as the table isn't sorted by them.
 */
#include "corpa/records/types.h"

#include <algorithm>

#include "corpa/records/grid.h"

namespace {

// Rows that leave out the last two columns get 0 there, which SelectType passes on as "can't be
// selected".
struct Type_s {
    int type;
    std::string_view name;
    // Types may share a bit: cuts of all kinds have 4 outside and 11 inside, so a class flag alone
    // doesn't tell the type. Numbers must stay below 32, the width of the flag word.
    int outside, inside;  // number of the class-flag bit outside and inside a component, -1 none
    int selectType = 0, selectInside = 0;
};

// Ascending by type. Planes have two rows: a grid plane differs from a construction plane.
constexpr Type_s types[] = {
    {DB_POINT, "POINT", 0, 0, SEL_POINT, SEL_POINT_INSIDE},
    {DB_PART, "PART", 1, 8, SEL_PART, SEL_PART_INSIDE},
    {DB_JOINT, "JOINT", 2, 9, SEL_JOINT, SEL_JOINT_INSIDE},
    {DB_MACRO, "MACRO", 15, 20, SEL_MACRO, SEL_MACRO_INSIDE},
    {DB_RASTER, "RASTER", 14, 14, SEL_GRID, SEL_GRID_INSIDE},
    {DB_FITTING, "FITTING", 6, 13, SEL_FITTING, SEL_FITTING_INSIDE},
    {DB_SCREW, "SCREW", 3, 10, SEL_BOLTS, SEL_BOLTS_INSIDE},
    {DB_ANTIMATERIAL, "ANTIMATERIAL", 4, 11, SEL_CUT, SEL_CUT_INSIDE},
    {DB_CUT, "CUT", 4, 11, SEL_CUT, SEL_CUT_INSIDE},
    {DB_WELDING, "WELDING", 5, 12, SEL_WELD, SEL_WELD_INSIDE},
    {DB_ASSEMBLY, "ASSEMBLY", -1, -1, SEL_ASSEMBLY, SEL_ASSEMBLY_INSIDE},
    {DB_LINE, "LINE", 21, 21, SEL_LINE, SEL_LINE_INSIDE},
    {DB_PLANE, "PLANE", 22, 25, SEL_PLANE, SEL_PLANE_INSIDE},
    {DB_DRAWING, "DRAWING", -1, -1},
    {DB_PROJECT, "PROJECT", -1, -1},
    {DB_REVISION, "REVISION", -1, -1},
    {DB_ADDMATERIAL, "ADDMATERIAL", 1, 8, SEL_ADDED_PART, SEL_ADDED_PART_INSIDE},
    {DB_WELD_CUT, "WELD_CUT", 4, 11, SEL_CUT, SEL_CUT_INSIDE},
    {DB_CIRCLE, "CIRCLE", 21, 21, SEL_LINE, SEL_LINE_INSIDE},
    {DB_LOT, "LOT", -1, -1},
    {DB_DRAWING_LINK, "DRAWING_LINK", -1, -1},
    {DB_COMPONENT, "COMPONENT", 2, 9, SEL_COMPONENT, SEL_COMPONENT_INSIDE},
    {DB_REBAR, "REBAR", 23, 26, SEL_REBAR, SEL_REBAR_INSIDE},
    {DB_FOREIGN_OBJECT, "FOREIGN_OBJECT", 19, 19, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_LOADM_LOAD, "LOADM_LOAD", 24, 24, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_POINT_LOAD, "POINT_LOAD", 24, 24, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_LINE_LOAD, "LINE_LOAD", 24, 24, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_AREA_LOAD, "AREA_LOAD", 24, 24, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_UNIFORM_LOAD, "UNIFORM_LOAD", 24, 24, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_LOADGROUP, "LOADGROUP", -1, -1},
    {DB_PHASE, "PHASE", -1, -1},
    {DB_DISTANCE, "DISTANCE", 27, 27, SEL_DISTANCE, SEL_DISTANCE_INSIDE},
    {DB_EQUATION, "EQUATION", -1, -1},
    {DB_SKETCH, "SKETCH", -1, -1, SEL_SKETCH, SEL_SKETCH},
    {DB_SKETCH_ITEM, "SKETCH_ITEM", -1, -1, SEL_SKETCH_ITEM, SEL_SKETCH_ITEM},
    {DB_SKETCH_LINE, "SKETCH_LINE", -1, -1, SEL_SKETCH_ITEM, SEL_SKETCH_ITEM},
    {DB_PARAMETER, "PARAMETER", -1, -1},
    {DB_TEMPERATURE_LOAD, "TEMPERATURE_LOAD", 24, 24, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_SURFACING, "SURFACING", 30, 30, SEL_SURFACE, SEL_SURFACE_INSIDE},
    {DB_REBAR_SPLICE, "REBAR_SPLICE", 23, 26, SEL_SPLICE, SEL_SPLICE_INSIDE},
    {DB_ANALYSIS_PART, "ANALYSIS_PART", 24, 24, SEL_ANALYSIS_PART, SEL_ANALYSIS_PART},
    {DB_ANALYSIS_NODE, "ANALYSIS_NODE", 24, 24, SEL_ANALYSIS_NODE, SEL_ANALYSIS_NODE},
    {DB_ANALYSIS_NODELINK, "ANALYSIS_NODELINK", 24, 24, SEL_ANALYSIS_LINK, SEL_ANALYSIS_LINK},
    {DB_CHAMFER, "CHAMFER", 4, 11, SEL_CUT, SEL_CUT_INSIDE},
    {DB_TASK, "TASK", -1, -1, SEL_TASK, SEL_TASK},
    {DB_DEPENDENCY, "DEPENDENCY", -1, -1},
    {DB_WORKTYPE, "WORKTYPE", -1, -1},
    {DB_HIERARCHIC_DEFINITION, "HIERARCHIC_DEFINITION", -1, -1, SEL_HIERARCHY, SEL_HIERARCHY},
    {DB_HIERARCHIC_OBJECT, "HIERARCHIC_OBJECT", -1, -1, SEL_HIERARCHY_NODE, SEL_HIERARCHY_NODE},
    {DB_DUMMY, "DUMMY", -1, -1},
    {DB_POUR_BREAK, "POUR_BREAK", 31, 31, SEL_POUR_BREAK, SEL_POUR_BREAK},
    {DB_POUR_OBJECT, "POUR_OBJECT", 29, 29, SEL_POUR, SEL_POUR},
    {DB_REFERENCE_MODEL, "REFERENCE_MODEL", -1, -1, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_REFERENCE_MODEL_OBJECT, "REFERENCE_MODEL_OBJECT", -1, -1, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_EXTERNAL_OBJECT, "EXTERNAL_OBJECT", -1, -1, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_POUR_PART, "POUR_PART", -1, -1, SEL_POUR_PART, SEL_POUR_PART},
    {DB_SHAPE, "SHAPE", -1, -1},
    {DB_NUMBERING_SERIES, "NUMBERING_SERIES", -1, -1},
    {DB_STORED_TEXT, "STORED_TEXT", -1, -1},
    {DB_PLAN, "PLAN", -1, -1},
    {DB_DELETED_TRACE, "DELETED_TRACE", -1, -1},
    {DB_VIEW, "VIEW", -1, -1, SEL_VIEW, SEL_VIEW},
    {DB_WINDOW, "WINDOW", -1, -1},
    {DB_OBJECT, "OBJECT", -1, -1},
    {DB_POLYGON_CORNER, "POLYGON_CORNER", -1, -1},
};
// Stands outside the table because its code equals that of the construction plane, and a search by
// code can return only one of them.
constexpr Type_s gridPlane{DB_PLANE, "PLANE", 14, 14, SEL_GRID_PLANE, SEL_GRID_PLANE_INSIDE};
constexpr Type_s unknown{0, "", -1, -1};
// rowOf needs this order. A row in the wrong place stops the build here, where the search would
// otherwise miss types without a word.
static_assert(std::ranges::is_sorted(types, {}, &Type_s::type));

// The search stops at the first code that isn't smaller, so a gap must be told from a hit: 5 lands
// on the row of 7, fails the comparison and gives the empty row. Codes above the last one land on
// the end, which is why that is tested first. The reference points to constants and stays valid.
const Type_s& rowOf(int type) {
    const auto found = std::ranges::lower_bound(types, type, {}, &Type_s::type);
    return found != std::end(types) && found->type == type ? *found : unknown;
}

// The code alone doesn't prove the struct. A record with the code of a plane that isn't a
// db_plane_s makes the cast null and gets the row of the construction plane.
const Type_s& rowOf(const model::store::Record_s& record) {
    const auto* plane = record.type == DB_PLANE ? dynamic_cast<const db_plane_s*>(&record) : nullptr;
    return plane && plane->kind == 3 ? gridPlane : rowOf(record.type);
}

}  // namespace

std::string_view TypeName(int type) { return rowOf(type).name; }

// "DB_PART" and "PART" both give 2; upper and lower case count. "DB_" alone leaves an empty name
// and gives 0.
int TypeOfName(std::string_view name) {
    if (name.starts_with("DB_")) name.remove_prefix(3);
    const auto found = std::ranges::find(types, name, &Type_s::name);
    return name.empty() || found == std::end(types) ? 0 : found->type;
}

bool IsComponentType(int type) { return type == DB_JOINT || type == DB_MACRO || type == DB_COMPONENT; }

uint32_t ClassFlag(const model::store::Record_s& record, bool insideComponent) {
    const Type_s& row = rowOf(record);
    const int bit = insideComponent ? row.inside : row.outside;
    // A shift by -1 would be undefined, so types without a bit leave before it. A part gives 1u <<
    // 1 = 2 outside a component and 1u << 8 = 256 inside. The 1 must be unsigned, since pour
    // breaks use bit 31.
    return bit < 0 ? 0 : 1u << bit;
}

// Independent of ClassFlag: an assembly has no class bit and yet a selection code. Some types,
// such as sketches and tasks, have the same code inside and outside.
int SelectType(const model::store::Record_s& record, bool insideComponent) {
    const Type_s& row = rowOf(record);
    return insideComponent ? row.selectInside : row.selectType;
}
