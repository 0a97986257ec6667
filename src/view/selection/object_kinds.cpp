#include "view/selection/object_kinds.h"

#include <string_view>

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

}  // namespace

int sel_parse_object_kind_name(const char* name) {
    for (const Kind_s& kind : kinds)
        if (name && kind.name == name) return kind.kind;
    return -1;
}
