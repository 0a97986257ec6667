#pragma once

// Where the parts of an analysis model touch, as they stand in the building. For the library's own sources.

#include <array>

#include "calvix/frame.h"

namespace analysis {

struct Body_s {  // the box round a bar's profile, from end to end
    Vector_c middle;
    std::array<Vector_c, 3> axes;  // along the bar, across and up
    std::array<double, 3> half;

    double HalfAlong(const Vector_c& way) const;
    Body_s DrawnOut(int end, double by) const;
};
bool isMoved(const db_analysis_part_s&);  // by its user, perhaps to where it meets others
Body_s bodyOf(const Bar_s&);
double gapBetween(const Body_s&, const Body_s&);  // negative: how deep one is in the other
double allowanceOf(const Bar_s&);                 // how much farther than usual others may be: by its user, or as it stands for twins

}  // namespace analysis
