#pragma once

// Codes: .NET code numbers kinds of drawings and objects in its own way. A code that the other side doesn't know is an assertion, and
// becomes the value told here.

#include <vector>

#include "openapi/drawings/client_lists.h"

enum dotGrType_e : int32_t {  // drawing objects
    DOT_GR_NONE = 0,          // it doesn't exist for .NET code
    DOT_GR_VIEW = 1,
    DOT_GR_PART = 2,
    DOT_GR_BOLT = 3,
    DOT_GR_TEXT = 4,
    DOT_GR_STRAIGHT_DIMENSION = 5,
    DOT_GR_LINE = 6,
    DOT_GR_ARC = 7,
    DOT_GR_POLYLINE = 8,
    DOT_GR_POLYGON = 9,
    DOT_GR_CIRCLE = 10,
    DOT_GR_RECTANGLE = 11,
    DOT_GR_CLOUD = 12,
    DOT_GR_CONTAINER_VIEW = 13,
    DOT_GR_GRID = 14,
    DOT_GR_GRID_LINE = 15,
    DOT_GR_STRAIGHT_DIMENSION_SET = 16,
    DOT_GR_CONNECTION = 17,
    DOT_GR_SINGLE_REBAR = 18,
    DOT_GR_SURFACING = 19,
    DOT_GR_WELD = 20,
    DOT_GR_MARK = 21,
    DOT_GR_EDGE_CHAMFER = 23,
    DOT_GR_ANGLE_DIMENSION = 24,
    DOT_GR_RADIUS_DIMENSION = 25,
    DOT_GR_CURVED_DIMENSION_SET_RADIAL = 26,
    DOT_GR_CURVED_DIMENSION_SET_ORTHOGONAL = 27,
    DOT_GR_CURVED_DIMENSION_RADIAL = 28,
    DOT_GR_CURVED_DIMENSION_ORTHOGONAL = 29,
    DOT_GR_SYMBOL = 30,
    DOT_GR_MERGED_MARK = 31,
    DOT_GR_EMBEDDED_OBJECT = 32,
    DOT_GR_REFERENCE_MODEL = 33,
    DOT_GR_TEXT_FILE = 34,
    DOT_GR_HYPERLINK = 35,
    DOT_GR_DRAWING_LINK = 36,
    DOT_GR_LEADER_LINE = 37,
    DOT_GR_PLUGIN = 38,
    DOT_GR_REBAR_GROUP = 39,
    DOT_GR_REBAR_MESH = 40,
    DOT_GR_REBAR_STRAND = 41,
    DOT_GR_DIMENSION_LINK = 42,
    DOT_GR_SHEET = 43,
    DOT_GR_SECTION_MARK = 44,
    DOT_GR_DETAIL_MARK = 45,
    DOT_GR_POUR_BREAK = 46,
    DOT_GR_CURVED_SECTION_MARK = 47,
    DOT_GR_WELD_MARK = 48,
};
int GetDotTypeOfObject(int id, int type);  // type: GrObjectType_e of the object

class dotGrEnumeratorMap_c {  // fills an enumeration with objects, in order
public:
    explicit dotGrEnumeratorMap_c(dotGrFoundObjects_t* out, std::vector<int32_t> wanted = {});  // types; none: all
    bool Add(int id);                                                                           // true, whether it is wanted or not

private:
    dotGrFoundObjects_t* const out;
    const std::vector<int32_t> wanted;
};

// Drawings: .NET 1 general arrangement, 2 single part, 3 assembly, 4 multi, 5 and 6 cast unit. 0 for others.
int dotGrGetDBTypeFromDotDrawingType(int);  // DrawingKind_e
int dotGrGetDotDrawingTypeFromDBType(int);
int dotGrGetDrawingTypeFromDotDrawingType(int);  // editor type
int dotGrGetDotDrawingTypeFromDrawingType(int);

// Reinforcement. False: the operation fails; `out` is the first value then. Unknown end symbols from .NET become the first one silently.
bool ConvertDotRebarPresentationToRebarPresentation(int, int32_t& out);
bool ConvertRebarPresentationToDotRebarPresentation(int, int32_t& out);
bool ConvertDotRebarVisibilityToRebarVisibility(int, int32_t& out);
bool ConvertRebarVisibilityToDotRebarVisibility(int, int32_t& out);
bool ConvertDotStraightEndSymbolTypeToStraightEndSymbolType(int, int32_t& out);
bool ConvertStraightEndSymbolTypeToDotStraightEndSymbolType(int, int32_t& out);
bool ConvertDotHookedEndSymbolTypeToHookedEndSymbolType(int, int32_t& out);
bool ConvertHookedEndSymbolTypeToDotStraightEndSymbolType(int, int32_t& out);

int dotGrDetailMarkEnumeratorToCore(int);    // 2 for others
int dotGrDetailMarkEnumeratorToDotNet(int);  // 0 for others

// Arrowheads of leader lines: .NET -1 none, 0 the usual one, which is 2 here; from 1 on the same.
int dotGrTextCodeToCore(int);
int dotGrTextCodeToDotNet(int);
