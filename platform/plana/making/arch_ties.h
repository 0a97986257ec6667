#pragma once

// Radii and lengths of arcs follow the arch, ring beam or round wall on which they were measured. For the library's own sources.

#include <vector>

#include "plana/making/features.h"

namespace drawings {

struct PartArc_s {  // of the line of a curved part, which the view sees as an arc
    Vector_c centre, start, end;
    double radius = 0, sweep = 0;  // from start to end, above 0 counter-clockwise
};
std::optional<PartArc_s> arcIn(int part, const drView_s&);

// The centre, and behind it in `bases` the ends of the arc: they tell what it was like. False: there is no such part.
bool tieToArch(drDimension_s&, const drView_s&, const std::vector<Feature_s>&);
bool isTiedToArch(const drDimension_s&);
// `before`: until its tied points followed. False: the part is no arc any more
bool followArch(drDimension_s&, const drDimension_s& before, const drView_s&);
// Of an arch or a rounding on which both ends of a curved dimension lie now
std::optional<Vector_c> centreOfArcAt(const drDimension_s&, const drView_s&);

}  // namespace drawings
