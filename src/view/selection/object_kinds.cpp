/*
 * Translates names of object kinds into numbers, and kinds or objects into selection types, by two
 * fixed tables searched from the top. For a kind alone the type is read straight from its row. For
 * an object the model is first asked for its kind and whether it lies in a component, and grid
 * planes are told apart by a second kind. Bolts and welds of a set of parts are gathered here too.
 */
#include "view/selection/object_kinds.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "corpa/model/model.h"
#include "corpa/records/types.h"

namespace {

struct Kind_s {
    std::string_view name;
    int kind;
};
constexpr Kind_s kinds[] = {
    {"DB_OBJECT", 1001},
    {"DB_POINT", 1},
    {"DB_PART", 2},
    {"DB_SURFACING", 73},
    {"DB_MACRO", 4},
    {"DB_JOINT", 3},
    {"DB_CUT", 12},
    {"DB_ANTIMATERIAL", 11},
    {"DB_ADDMATERIAL", 38},
    {"DB_WELD_CUT", 39},
    {"DB_SCREW", 10},
    {"DB_WELDING", 13},
    {"DB_RASTER", 7},
    {"B3_BAR", 900011},
    {"B3_REINF", 900001},
    {"DB_POLYGON_CORNER", 1005},
    {"DB_REBAR", 47},
    {"DB_REBAR_SPLICE", 74},
    {"DB_PLANE", 30},
    {"DB_DISTANCE", 58},
    {"DB_FOREIGN_OBJECT", 48},
    {"DB_ASSEMBLY", 15},
    {"DB_LOADM_LOAD", 49},
    {"DB_ANALYSIS_NODE", 77},
    {"DB_ANALYSIS_NODELINK", 78},
    {"DB_ANALYSIS_PART", 76},
    {"DB_TASK", 80},
    {"DB_HIERARCHIC_OBJECT", 85},
    {"DB_POUR_OBJECT", 90},
    {"DB_POUR_BREAK", 89},
    {"DB_SKETCH_ITEM", 61},
    {"GR_O_DIMENSION", 256},
    {"GR_O_DIM_SET", 257},
    {"GR_O_DRAWING_PART", 259},
    {"GR_O_DRAWING_PART_WELD", 325},
    {"GR_O_GRAPHIC_OBJECT", 278},
    {"GR_O_OBJECT_TYPES", 258},
    {"GR_O_MARK", 264},
    {"GR_O_TEXT", 254},
    {"GR_O_WELD", 277},
    {"GR_O_DRAWING_VIEWS", 260},
    {"GR_O_GRID", 275},
    {"GR_O_GRID_LINE", 302},
};

// The selection types of a kind outside a component and within one. Both are the same where no
// difference is made, as for DB_TASK.
struct SelectType_s {
    int kind, type, inComponent;
};
// Kinds may share a type: DB_CUT, DB_ANTIMATERIAL and DB_CHAMFER give SEL_CUT, so a type can't be
// turned back into a kind. Grid planes have no row, being DB_PLANE by kind.
constexpr SelectType_s selectTypes[] = {
    {DB_POINT, SEL_POINT, SEL_POINT_INSIDE},
    {DB_PART, SEL_PART, SEL_PART_INSIDE},
    {DB_JOINT, SEL_JOINT, SEL_JOINT_INSIDE},
    {DB_MACRO, SEL_MACRO, SEL_MACRO_INSIDE},
    {DB_RASTER, SEL_GRID, SEL_GRID_INSIDE},
    {DB_FITTING, SEL_FITTING, SEL_FITTING_INSIDE},
    {DB_SCREW, SEL_BOLTS, SEL_BOLTS_INSIDE},
    {DB_ANTIMATERIAL, SEL_CUT, SEL_CUT_INSIDE},
    {DB_CUT, SEL_CUT, SEL_CUT_INSIDE},
    {DB_WELDING, SEL_WELD, SEL_WELD_INSIDE},
    {DB_ASSEMBLY, SEL_ASSEMBLY, SEL_ASSEMBLY_INSIDE},
    {DB_LINE, SEL_LINE, SEL_LINE_INSIDE},
    {DB_PLANE, SEL_PLANE, SEL_PLANE_INSIDE},
    {DB_ADDMATERIAL, SEL_ADDED_PART, SEL_ADDED_PART_INSIDE},
    {DB_CIRCLE, SEL_LINE, SEL_LINE_INSIDE},
    {DB_COMPONENT, SEL_COMPONENT, SEL_COMPONENT_INSIDE},
    {DB_REBAR, SEL_REBAR, SEL_REBAR_INSIDE},
    {DB_FOREIGN_OBJECT, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_POINT_LOAD, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_LINE_LOAD, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_AREA_LOAD, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_UNIFORM_LOAD, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_DISTANCE, SEL_DISTANCE, SEL_DISTANCE_INSIDE},
    {DB_SKETCH, SEL_SKETCH, SEL_SKETCH},
    {DB_SKETCH_ITEM, SEL_SKETCH_ITEM, SEL_SKETCH_ITEM},
    {DB_TEMPERATURE_LOAD, SEL_LOAD, SEL_LOAD_INSIDE},
    {DB_SURFACING, SEL_SURFACE, SEL_SURFACE_INSIDE},
    {DB_REBAR_SPLICE, SEL_SPLICE, SEL_SPLICE_INSIDE},
    {DB_ANALYSIS_PART, SEL_ANALYSIS_PART, SEL_ANALYSIS_PART},
    {DB_ANALYSIS_NODE, SEL_ANALYSIS_NODE, SEL_ANALYSIS_NODE},
    {DB_ANALYSIS_NODELINK, SEL_ANALYSIS_LINK, SEL_ANALYSIS_LINK},
    {DB_CHAMFER, SEL_CUT, SEL_CUT_INSIDE},
    {DB_TASK, SEL_TASK, SEL_TASK},
    {DB_HIERARCHIC_DEFINITION, SEL_HIERARCHY, SEL_HIERARCHY},
    {DB_HIERARCHIC_OBJECT, SEL_HIERARCHY_NODE, SEL_HIERARCHY_NODE},
    {DB_POUR_BREAK, SEL_POUR_BREAK, SEL_POUR_BREAK},
    {DB_POUR_OBJECT, SEL_POUR, SEL_POUR},
    {DB_REFERENCE_MODEL, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_REFERENCE_MODEL_OBJECT, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_EXTERNAL_OBJECT, SEL_REFERENCE, SEL_REFERENCE_INSIDE},
    {DB_POUR_PART, SEL_POUR_PART, SEL_POUR_PART},
};
constexpr int gridPlane = 3;  // kind of a plane

}  // namespace

// Null and unknown names both give -1. The null test has to come first, as a string_view can't be
// made from a null pointer. Spelling and case must match: DB_PART gives 2, db_part gives -1.
int sel_parse_object_kind_name(const char* name) {
    for (const Kind_s& kind : kinds)
        if (name && kind.name == name) return kind.kind;
    return -1;
}

// False also when the model can't tell the kind; the two numbers are looked at after GetKind has
// succeeded.
bool sel_is_grid_plane(int id) {
    int kind = 0, subKind = 0;
    return model::Model_i::Get()->GetKind(id, kind, subKind) && kind == DB_PLANE && subKind == gridPlane;
}

// A kind alone tells neither a grid plane nor a component, so DB_PLANE gives SEL_PLANE and the
// inside types don't come out. 0 for a kind without a row.
int sel_get_kind_select_type(int kind) {
    const auto found = std::ranges::find(selectTypes, kind, &SelectType_s::kind);
    return found == std::end(selectTypes) ? 0 : found->type;
}

// The result is in ascending order of ids, not in the order of the parts, and is empty for no
// parts.
std::vector<int> sel_get_connectors(const std::vector<int>& parts) {
    std::vector<int> connectors;
    for (const int part : parts)
        for (const std::vector<int>& some : {model::Model_i::Get()->GetBolts(part), model::Model_i::Get()->GetWelds(part)})
            connectors.insert(connectors.end(), some.begin(), some.end());
    // A bolt or weld listed for two of the parts is collected twice, and unique drops equal
    // neighbours only, hence the sorting: 7, 9, 7 becomes 7, 7, 9 and then 7, 9.
    std::ranges::sort(connectors);
    connectors.erase(std::ranges::unique(connectors).begin(), connectors.end());
    return connectors;
}

int sel_get_object_select_type(int id) {
    bool inComponent = false;
    const int kind = model::Model_i::Get()->GetObjectType(id, &inComponent);
    // Has to come before the table, whose row for DB_PLANE would make a grid plane an ordinary
    // one.
    if (kind == DB_PLANE && sel_is_grid_plane(id)) return inComponent ? SEL_GRID_PLANE_INSIDE : SEL_GRID_PLANE;
    const auto found = std::ranges::find(selectTypes, kind, &SelectType_s::kind);
    if (found == std::end(selectTypes)) return 0;
    // A DB_SCREW in a component gives SEL_BOLTS_INSIDE, elsewhere SEL_BOLTS.
    return inComponent ? found->inComponent : found->type;
}
