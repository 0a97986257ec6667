#pragma once

// Record type codes, their names, and the class flags that views and searches test.

#include <cstdint>
#include <string_view>

enum DbType_e : int {
    DB_POINT = 1,
    DB_PART = 2,
    DB_JOINT = 3,
    DB_MACRO = 4,
    DB_RASTER = 7,  // grid
    DB_FITTING = 9,
    DB_SCREW = 10,         // bolt group
    DB_ANTIMATERIAL = 11,  // cut part
    DB_CUT = 12,           // plane cut
    DB_WELDING = 13,
    DB_ASSEMBLY = 15,
    DB_LINE = 24,
    DB_PLANE = 30,
    DB_DRAWING = 34,
    DB_PROJECT = 36,
    DB_REVISION = 37,
    DB_ADDMATERIAL = 38,
    DB_WELD_CUT = 39,
    DB_CIRCLE = 42,
    DB_LOT = 44,
    DB_DRAWING_LINK = 45,
    DB_COMPONENT = 46,
    DB_REBAR = 47,
    DB_FOREIGN_OBJECT = 48,  // reference model, object inside one
    DB_LOADM_LOAD = 49,      // any load; only in questions
    DB_POINT_LOAD = 50,
    DB_LINE_LOAD = 51,
    DB_AREA_LOAD = 52,
    DB_UNIFORM_LOAD = 53,
    DB_LOADGROUP = 54,
    DB_PHASE = 55,
    DB_DISTANCE = 58,
    DB_EQUATION = 59,
    DB_SKETCH = 60,
    DB_SKETCH_ITEM = 61,
    DB_SKETCH_LINE = 62,
    DB_PARAMETER = 64,
    DB_TEMPERATURE_LOAD = 72,
    DB_SURFACING = 73,
    DB_REBAR_SPLICE = 74,
    DB_ANALYSIS_PART = 76,
    DB_ANALYSIS_NODE = 77,
    DB_ANALYSIS_NODELINK = 78,
    DB_CHAMFER = 79,
    DB_TASK = 80,
    DB_DEPENDENCY = 81,
    DB_WORKTYPE = 83,
    DB_HIERARCHIC_DEFINITION = 84,
    DB_HIERARCHIC_OBJECT = 85,
    DB_DUMMY = 88,  // 88, 91 to 93 and 111 are never stored: answers for sub-objects
    DB_POUR_BREAK = 89,
    DB_POUR_OBJECT = 90,
    DB_REFERENCE_MODEL = 91,
    DB_REFERENCE_MODEL_OBJECT = 92,
    DB_EXTERNAL_OBJECT = 93,
    DB_POUR_PART = 111,
    DB_SHAPE = 120,
    DB_NUMBERING_SERIES = 130,
    DB_STORED_TEXT = 131,
    DB_PLAN = 132,
    DB_DELETED_TRACE = 133,
    DB_VIEW = 251,
    DB_WINDOW = 252,
    DB_OBJECT = 1001,          // any object; only in questions
    DB_POLYGON_CORNER = 1005,  // only in questions
};

enum SelectType_e : int {  // under which selection and picking know an object
    SEL_POINT = 3,
    SEL_PART = 4,
    SEL_JOINT = 5,
    SEL_MACRO = 6,
    SEL_FITTING = 9,
    SEL_WELD = 13,
    SEL_LINE = 14,
    SEL_ANALYSIS_PART = 51,
    SEL_ANALYSIS_NODE = 52,
    SEL_ANALYSIS_LINK = 53,
    SEL_GRID = 54,
    SEL_GRID_PLANE = 55,
    SEL_HIERARCHY = 56,
    SEL_HIERARCHY_NODE = 57,
    SEL_POUR_BREAK = 59,
    SEL_ADDED_PART = 63,
    SEL_CUT = 64,
    SEL_BOLTS = 65,  // the group
    SEL_TASK = 70,
    SEL_BOLT = 81,        // one of a group
    SEL_BOLT_GROUP = 82,  // a group that is picked by its bolts
    SEL_CORNER = 85,      // of a part or a treatment
    SEL_COMPONENT = 86,
    SEL_REBAR = 87,
    SEL_REFERENCE = 88,
    SEL_WORK_AREA = 89,
    SEL_LOAD = 91,
    SEL_PLANE = 92,
    SEL_DISTANCE = 93,
    SEL_SKETCH = 94,
    SEL_SKETCH_ITEM = 95,
    SEL_SURFACE = 96,
    SEL_ASSEMBLY = 97,
    SEL_SPLICE = 98,
    SEL_POUR = 110,
    SEL_POUR_PART = 111,
    SEL_VIEW = 251,

    // The same within a component
    SEL_POINT_INSIDE = 103,
    SEL_PART_INSIDE = 104,
    SEL_JOINT_INSIDE = 105,
    SEL_MACRO_INSIDE = 106,
    SEL_FITTING_INSIDE = 109,
    SEL_WELD_INSIDE = 113,
    SEL_LINE_INSIDE = 114,
    SEL_ANALYSIS_PART_INSIDE = 151,
    SEL_ANALYSIS_NODE_INSIDE = 152,
    SEL_ANALYSIS_LINK_INSIDE = 153,
    SEL_GRID_INSIDE = 154,
    SEL_GRID_PLANE_INSIDE = 155,
    SEL_ADDED_PART_INSIDE = 163,
    SEL_CUT_INSIDE = 164,
    SEL_BOLTS_INSIDE = 165,
    SEL_BOLT_INSIDE = 181,
    SEL_BOLT_GROUP_INSIDE = 182,
    SEL_CORNER_INSIDE = 185,
    SEL_COMPONENT_INSIDE = 186,
    SEL_REBAR_INSIDE = 187,
    SEL_REFERENCE_INSIDE = 188,
    SEL_LOAD_INSIDE = 191,
    SEL_PLANE_INSIDE = 192,
    SEL_DISTANCE_INSIDE = 193,
    SEL_SURFACE_INSIDE = 196,
    SEL_ASSEMBLY_INSIDE = 197,
    SEL_SPLICE_INSIDE = 198,
};

std::string_view TypeName(int type);    // "PART", "SCREW": the name without DB_; "" unknown
int TypeOfName(std::string_view name);  // with or without DB_; 0 unknown

namespace model::store {
struct Record_s;
}

bool IsComponentType(int type);  // 3, 4 and 46: what they create lies "inside a component"

// The object's bit in class-flag words, 0 for what no view shows. A word of several classes is the sum of their bits.
uint32_t ClassFlag(const model::store::Record_s& record, bool insideComponent);

// The code under which selection and picking know the object: the plain one, or that of objects inside a component. 0: can't be selected.
int SelectType(const model::store::Record_s& record, bool insideComponent);
