#pragma once

// A cut part is mostly longer than what it cuts. 2-D views may draw only the stretch where they see it cross that part.
// Points are in the current coordinate system, which is the one in which the view is displayed.

#include <vector>

#include "geometry/plain.h"

struct drCutShortening_t {
    double start = 0, end = 0;      // how far the two ends move along the axis: end is 0 or less
    std::vector<Vector_c> overlap;  // the corners of a rectangle, or none
    bool isEdgeOn = false;          // the plane of the cut part lies along the direction of the view: nothing moves
};
drCutShortening_t drComputeCutShortening(int cutPart);

struct drPartBox_t {                // of the profile, from end to end
    std::vector<Vector_c> corners;  // eight, start and end in turn; none for an unknown part
    geometry::Extrema_c box;
};
drPartBox_t drPartBoxInFrame(int part);
