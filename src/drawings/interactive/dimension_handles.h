#pragma once

// Dimensions whose lines the user pulls out and in by gruiMoveHandle. Each takes its dimension over; null without one.

#include "drawings/interactive/interactive_object.h"
#include "plana/classes.h"

struct gruiDimensionBase_ci {  // straight. Also 1 and 2, the ends of its line, and 10003, its anchor
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drDimensionBase_c>);
};
struct gruiAngleDimension_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drDimensionBase_c>);
};
struct gruiRadiusDimension_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drDimensionBase_c>);
};
struct gruiCurvedDimensionRadial_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drDimensionBase_c>);
};
struct gruiCurvedDimensionOrthogonal_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drDimensionBase_c>);
};
