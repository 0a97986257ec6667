#pragma once

// Interactive objects of what is drawn by hand, and the simplest one, which only moves. Each takes its object over; null without one.
//
// Handles of points are numbered from 1 in the order of the points, behind them come those of the edges.

#include "drawings/interactive/interactive_object.h"
#include "plana/classes.h"

struct gruiDefaultObject_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaPlaceable_c>, bool isCopy = false);
};
struct gruiDefaultFixedObject_ci {  // for what is slow to draw, such as a file in a frame: drawn once, then only shifted
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaPlaceable_c>, bool isCopy = false);
};
struct gruiRectangle_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drRectangle_c>);
};
struct gruiFileFrame_ci {  // as those of rectangles
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drForeignGraphic_c>);
};
struct gruiLine_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drLine_c>);
};
struct gruiPolygon_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drPolygon_c>);
};
struct gruiPolyline_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<drPolyline_c>);
};
struct gruiCloud_ci {
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaCloud_c>);
};

struct gruiArc_ci {  // 1 and 2 its ends, 3 its middle
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaArc_c>);
};
struct gruiCircle_ci {  // 1 its centre, 2 a point on it
    static std::unique_ptr<gruiObject_c> Create(std::unique_ptr<grclaCircle_c>);
};

// Bulges: height over chord, positive left of the way.
double BulgeThroughPoint(const Vector_c& a, const Vector_c& b, const Vector_c& p);  // as high as p lies from the chord, on its side
Vector_c BulgeMidpoint(const Vector_c& a, const Vector_c& b, double bulge);
