#pragma once

// The rule of a view: which planes of the objects its dimensions and marks follow.

#include "openapi/drawings/object_handler.h"

enum dotGrPlaneType_e : int32_t {
    DOT_GR_PLANE_NONE = 0,
    DOT_GR_PLANE_BOTTOM = 1,
    DOT_GR_PLANE_TOP = 2,
    DOT_GR_PLANE_RIGHT = 3,
    DOT_GR_PLANE_LEFT = 4,
    DOT_GR_PLANE_FRONT = 5,
    DOT_GR_PLANE_BEHIND = 6,
    DOT_GR_PLANE_AXIS_HORIZONTAL = 7,
    DOT_GR_PLANE_AXIS_VERTICAL = 8,
    DOT_GR_PLANE_AXIS_PERPENDICULAR = 9,
    DOT_GR_PLANE_NEAREST = 10,
};

struct dotGrAssociativityRule_t {
    dotGrRecord_t head;  // of the view
    struct Plane_s {
        int32_t value, type;
    } first, second;
    int32_t value;
};
static_assert(sizeof(dotGrAssociativityRule_t) == 260);

// A list of integers goes with it: how the planes are fitted to each other, three numbers for each. Insert and modify are the same.
// Selected, a view without a rule leaves the record as it is and pushes no list.
VG_EXPORT uint32_t dotGrExportAssociativityRuleHandler(dotGrAssociativityRule_t*);
