#include "view/selection/object_kinds.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "corpa/model/model.h"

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

struct SelectType_s {
    int kind, type, inComponent;
};
constexpr SelectType_s selectTypes[] = {
    {DB_POINT, 3, 103},
    {DB_PART, 4, 104},
    {DB_JOINT, 5, 105},
    {DB_MACRO, 6, 106},
    {DB_RASTER, 54, 154},
    {DB_FITTING, 9, 109},
    {DB_SCREW, 65, 165},
    {DB_ANTIMATERIAL, 64, 164},
    {DB_CUT, 64, 164},
    {DB_WELDING, 13, 113},
    {DB_ASSEMBLY, 97, 197},
    {DB_LINE, 14, 114},
    {DB_PLANE, 92, 192},
    {DB_ADDMATERIAL, 63, 163},
    {DB_CIRCLE, 14, 114},
    {DB_COMPONENT, 86, 186},
    {DB_REBAR, 87, 187},
    {DB_FOREIGN_OBJECT, 88, 188},
    {DB_POINT_LOAD, 91, 191},
    {DB_LINE_LOAD, 91, 191},
    {DB_AREA_LOAD, 91, 191},
    {DB_UNIFORM_LOAD, 91, 191},
    {DB_DISTANCE, 93, 193},
    {DB_SKETCH, 94, 94},
    {DB_SKETCH_ITEM, 95, 95},
    {DB_TEMPERATURE_LOAD, 91, 191},
    {DB_SURFACING, 96, 196},
    {DB_REBAR_SPLICE, 98, 198},
    {DB_ANALYSIS_PART, 51, 51},
    {DB_ANALYSIS_NODE, 52, 52},
    {DB_ANALYSIS_NODELINK, 53, 53},
    {DB_CHAMFER, 64, 164},
    {DB_TASK, 70, 70},
    {DB_HIERARCHIC_DEFINITION, 56, 56},
    {DB_HIERARCHIC_OBJECT, 57, 57},
    {DB_POUR_BREAK, 59, 59},
    {DB_POUR_OBJECT, 110, 110},
    {DB_REFERENCE_MODEL, 88, 188},
    {DB_REFERENCE_MODEL_OBJECT, 88, 188},
    {DB_EXTERNAL_OBJECT, 88, 188},
    {DB_POUR_PART, 111, 111},
};
constexpr int gridPlane = 3;  // kind of a plane

}  // namespace

int sel_parse_object_kind_name(const char* name) {
    for (const Kind_s& kind : kinds)
        if (name && kind.name == name) return kind.kind;
    return -1;
}

bool sel_is_grid_plane(int id) {
    int kind = 0, subKind = 0;
    return model::Model_i::Get()->GetKind(id, kind, subKind) && kind == DB_PLANE && subKind == gridPlane;
}

int sel_get_kind_select_type(int kind) {
    const auto found = std::ranges::find(selectTypes, kind, &SelectType_s::kind);
    return found == std::end(selectTypes) ? 0 : found->type;
}

int sel_get_object_select_type(int id) {
    bool inComponent = false;
    const int kind = model::Model_i::Get()->GetObjectType(id, &inComponent);
    if (kind == DB_PLANE && sel_is_grid_plane(id)) return inComponent ? 155 : 55;
    const auto found = std::ranges::find(selectTypes, kind, &SelectType_s::kind);
    if (found == std::end(selectTypes)) return 0;
    return inComponent ? found->inComponent : found->type;
}
