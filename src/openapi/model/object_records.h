#pragma once

// What the records of all kinds of model objects begin with, and the codes by which .NET code knows kinds of objects.

#include <vector>

#include "openapi/model/record.h"

struct db_corner_s;

struct dotIdentifier_t {
    int32_t id;      // 0: none
    int32_t second;  // of an object inside another one; else 0
    char guid[64];
};
static_assert(sizeof(dotIdentifier_t) == 72);

enum dotType_e : int32_t {
    DOT_BEAM = 1,
    DOT_POLYBEAM = 2,
    DOT_CONTOUR_PLATE = 3,
    DOT_BOOLEAN_PART = 4,
    DOT_FITTING = 5,
    DOT_CUT_PLANE = 6,
    DOT_SURFACE_TREATMENT = 7,
    DOT_WELD = 8,
    DOT_ASSEMBLY = 9,
    DOT_SINGLE_REBAR = 10,
    DOT_REBAR_GROUP = 11,
    DOT_REBAR_MESH = 12,
    DOT_REBAR_STRAND = 13,
    DOT_CONTROL_PLANE = 14,
    DOT_BOLT_ARRAY = 15,
    DOT_BOLT_CIRCLE = 16,
    DOT_BOLT_LIST = 17,
    DOT_POINT_LOAD = 18,
    DOT_LINE_LOAD = 19,
    DOT_AREA_LOAD = 20,
    DOT_UNIFORM_LOAD = 21,
    DOT_GRID = 22,
    DOT_GRID_PLANE = 23,
    DOT_CONNECTION = 24,
    DOT_COMPONENT = 25,
    DOT_SEAM = 26,
    DOT_DETAIL = 27,
    DOT_REFERENCE_MODEL = 28,
    DOT_REBAR_SPLICE = 29,
    DOT_LOAD_GROUP = 30,
    DOT_TASK = 31,
    DOT_TASK_DEPENDENCY = 32,
    DOT_TASK_WORKTYPE = 34,
    DOT_POLYGON_WELD = 35,
    DOT_HIERARCHIC_DEFINITION = 38,
    DOT_HIERARCHIC_OBJECT = 39,
    DOT_REFERENCE_MODEL_OBJECT = 42,
    DOT_CUSTOM_PART = 43,
    DOT_CIRCLE_REBAR_GROUP = 44,
    DOT_CURVED_REBAR_GROUP = 45,
    DOT_EDGE_CHAMFER = 46,
    DOT_POUR_OBJECT = 47,
    DOT_POUR_BREAK = 48,
    DOT_EXTERNAL_OBJECT = 49,
    DOT_CONTROL_LINE = 50,
    DOT_TEMPERATURE_LOAD = 51,
    DOT_BREP = 52,
    DOT_CONTROL_CIRCLE = 53,
    DOT_CONTROL_POINT = 54,
};

struct dotObjectType_t {
    int32_t type;      // dotType_e
    int32_t form;      // of parts
    int32_t partType;  // of parts that cut others or are added to them
    int32_t isConcrete;
};

struct dotObjectHead_t {
    dotIdentifier_t object;  // written when it is created or selected
    int32_t type;
    int32_t reserved[3];
    char label[80];  // for objects that are created; empty: none
};
static_assert(sizeof(dotObjectHead_t) == 168);

struct dotContour_t {  // beside a record: its points, with what happens at corners
    int32_t nPoints, gap;
    dotPointColumns_t points;
    int32_t chamfer[99], gap2;
    double x[99], y[99], dz1[99], dz2[99];
};
static_assert(sizeof(dotContour_t) == 5952);

// False for identifiers below 11 and for objects without a code; then `out` stays as it was.
bool dotGetDotType(const dotIdentifier_t&, dotObjectType_t& out);
bool dotGetDotTypeOfIdentifier(int id, dotObjectType_t& out);
int dotGetDotTypeOfKind(int modelType);  // as far as the model's own type code tells it; 0 none

// Between the part code of the model, with its geometry class (coPart_c::GetGeometryClass), and type, form, material. False: no such part.
bool dotReadPartCode(int geometryClass, int partCode, dotObjectType_t& out);
int dotMakePartCode(int partType, int form, bool isConcrete);  // -1: the model chooses it itself

bool dotIsObjectLocked(int id);
class dotSetObjectLabel {  // what is created while it lives gets the record's label, if there is one
public:
    explicit dotSetObjectLabel(const dotObjectHead_t&);
    ~dotSetObjectLabel();
    dotSetObjectLabel(const dotSetObjectLabel&) = delete;
    dotSetObjectLabel& operator=(const dotSetObjectLabel&) = delete;

private:
    const std::string before;
};
bool dotRefreshGuid(dotIdentifier_t&);  // false, and the text untouched, when the object has none
void dotReadHead(const coCommonObject_c&, dotIdentifier_t&);
void dotFindType(dotObjectHead_t&);  // a head without a type gets that of its object

// Corners of a part or treatment, without those that stand on their neighbour; behind them those that the record had no room for.
std::vector<db_corner_s> dotReadCorners(const dotContour_t&, const std::vector<db_corner_s>& now, bool isClosed);

// A system by its origin, its x axis and another direction in its plane. False: they tell none.
bool dotReadSystem(const Vector_c& origin, const Vector_c& x, const Vector_c& toPlane, geoTransformation_t& out);

std::vector<Vector_c> dotReadPoints(int count, const dotPointColumns_t&);  // as many as there can be
int dotWritePoints(std::span<const Vector_c>, dotPointColumns_t&);         // how many found a place
