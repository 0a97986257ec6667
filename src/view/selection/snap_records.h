#pragma once

// What snapping may do, and what it has found.

#include <cstdint>

#include "geometry/plain.h"

enum HitType_e : uint32_t {  // bits, both of a mask of what is allowed and of a result
    GR_HIT_TYPE_NONE = 0,
    GR_HIT_FREE = 0x1,
    GR_HIT_GRID = 0x2,
    GR_HIT_GEOMETRY = 0x4,
    GR_HIT_REFERENCE = 0x8,
    GR_HIT_POINT = 0x10,
    GR_HIT_END = 0x20,
    GR_HIT_CENTER = 0x40,
    GR_HIT_MIDDLE = 0x80,
    GR_HIT_INTERSECTION = 0x100,
    GR_HIT_PERPENDICULAR = 0x200,
    GR_HIT_NEAR = 0x400,
    GR_HIT_OBJECT = 0x1000,     // of an object by itself
    GR_HIT_COMPONENT = 0x2000,  // of an object inside a component
    GR_HIT_EXTENSION = 0x4000,
    GR_HIT_CORRECTED = 0x8000,  // a free point moved into a right angle
    GR_HIT_LINE = 0x10000,
    GR_HIT_BASE = 0x80000,  // in every mask of model views
};

struct ToleratedPoint_t {  // a picked position
    int objectId = 0;
    int modelObjectId = 0;  // in drawings
    Vector_c point;         // global in model views
    Vector_c line[2]{};     // on which it was found
    bool hasLine = false;   // then both ends were picked at once
    Vector_c additionalPoints[10]{};
    int nAdditionalPoint = 0;
    uint32_t HitType = GR_HIT_TYPE_NONE;
};

struct glSnapPoint_t : ToleratedPoint_t {  // one of those that the snap engine has found
    uint32_t overrideHit = 0;              // the one-shot override, when its HitType has that
    double distance = 0, tolerance = 0;    // from the pointer, and what was allowed
};
