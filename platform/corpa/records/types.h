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
