#pragma once

// Marks, texts and weld marks that move or are copied as a whole, with the points by which they are placed and all their leader lines but
// the locked ones. Their only handle is gruiMoveHandle. Each takes its object over; null without one.

#include "drawings/interactive/interactive_object.h"
#include "plana/classes.h"

struct gruiDefaultObjectWithBasePoints_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaHasLeaderLineContainer_c>, bool isCopy = false);
};
struct gruiLevelMarkWithBasePoints_ci {  // its base point stays on its level. Null for other texts
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaText_c>, bool isCopy = false);
};
