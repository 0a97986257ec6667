#pragma once

// Corners of outlines, contour plates and polybeams, turned into points.

#include <span>
#include <vector>

#include "geometry/plain.h"

namespace geometry {

enum CornerChamfer_e {
    CornerSharp = 0,
    CornerLine = 1,            // x along the edge before, y along the one behind
    CornerRounding = 2,        // radius x, tangent to both edges
    CornerHollow = 3,          // radius x around the corner
    CornerArcPoint = 4,        // the corner lies on an arc from its neighbour to the next
    CornerSquare = 5,          // notch with sides square to the edges, x by y
    CornerSquareParallel = 6,  // notch with sides parallel to the edges, x by y
    CornerLineAndArc = 7,      // a line from x on the edge before, led into the edge behind (y) by an arc over half its length
};

struct Corner_s {
    Vector_c p;
    int chamfer = CornerSharp;
    double x = 0, y = 0;
};

struct ChamferedPoint_s {
    Vector_c p;
    int corner = 0;      // the corner that it came from
    bool curve = false;  // the edge that begins here is a chord of a curve
};

// Curves become chords within `tolerance`, at least `circle` of them to a full turn. Sizes that do not fit between the neighbours are
// reduced. An open polyline keeps its ends. Corners at the ends of an arc stay sharp.
std::vector<ChamferedPoint_s> ApplyChamfers(std::span<const Corner_s>, bool closed, double tolerance, int circle = 8);

}  // namespace geometry
