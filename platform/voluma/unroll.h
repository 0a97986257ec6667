#pragma once

// What lies along an arc, laid flat: it keeps its distances along the arc, and from it.

#include "voluma/solid.h"

namespace solids {

struct Arc_s {
    Vector_c middle;          // stays where it is
    Vector_c along, out, up;  // there: its way, away from its centre, its axis. Unit vectors
    double radius = 0;
    double half = 0;  // its length to each side

    Vector_c Flat(const Vector_c&) const;
};
bool ArcThrough(const Vector_c& start, const Vector_c& between, const Vector_c& end, Arc_s&);  // false: they lie in a line

Solid_t Unroll(const Solid_t&, const Arc_s&);  // what lies beyond its ends is cut off. Null: nothing is left

}  // namespace solids
