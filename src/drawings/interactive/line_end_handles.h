#pragma once

// Lines whose ends the user pulls out and in: section marks and grid lines. Each takes its object over; null without one.

#include "drawings/interactive/interactive_object.h"
#include "plana/classes.h"

struct gruiSectionMark_ci {  // gruiMoveHandle its end, 10001 its start
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaSectionMark_c>);
};
struct gruiGridLine_ci {  // 1 and 3 its start, 2 and 4 its end; as a whole it stays in its place
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaGridLine_c>);
};
