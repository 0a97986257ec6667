#pragma once

// Arcs between two points, told by their bulge: height over chord, positive left of the way. For the library's own sources.

#include <vector>

#include "geometry/plain.h"
#include "plana/records/graphics.h"

namespace drawings {

struct Arc_s {
    Vector_c centre;
    double radius = 0, start = 0, sweep = 0;  // radians; sweep above 0: counter-clockwise
    Vector_c At(double angle) const;
    Vector_c Middle() const { return At(start + sweep / 2); }
};
Arc_s ArcOf(const Vector_c& from, const Vector_c& to, double bulge);  // bulge other than 0
double BulgeOf(const Vector_c& from, const Vector_c& through,
               const Vector_c& to);  // of the arc through the three; 0 when they lie in a line
double BulgeOfSweep(double sweep);   // counter-clockwise arcs bulge to the right: below 0
bool IsStraight(double bulge);
std::vector<Vector_c> Chords(const std::vector<drVertex_s>&, bool closed, double tolerance);  // arcs as polylines

}  // namespace drawings
