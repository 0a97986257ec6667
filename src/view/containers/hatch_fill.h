#pragma once

// Areas filled with patterns of lines: families of parallel dashed lines, as drawings hatch with.

#include <functional>
#include <span>

#include "plana/presentation.h"

struct gcHatchTransform_t {  // of a pattern; it is scaled first, then sheared, then turned
    double originX = 0, originY = 0;
    double angle = 0;  // radians, as the shears
    double scaleX = 1, scaleY = 1, shearX = 0, shearY = 0;
    double scale = 1;  // of everything, the origin as well
};

// Hands out the lines piece by piece. Loops tell how many corners each contour has: the outer one, then the holes. The first corner may
// stand again at the end. Families of more than a hundred million repeats are left out. 0; -1 without a function.
int gc_hatch_lines(const gcHatchTransform_t&, std::span<const grprHatchFamily_s>, std::span<const int> loops, std::span<const double> x,
                   std::span<const double> y, const std::function<void(double x0, double y0, double x1, double y1)>& line);
