#pragma once

// What snapping has found.

#include <cstdint>

#include "geometry/plain.h"
#include "view/snapping/snap_kinds.h"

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
    bool isSecondChoice = false;           // no place of the building
    bool isCovered = false;                // nobody sees it
};
