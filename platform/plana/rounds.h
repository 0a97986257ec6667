#pragma once

#include <vector>

#include "plana/graphics.h"

namespace drawings {

struct Round_s {
    Vector_c centre;  // in the coordinates of the working view
    int id = 0;
    double radius = 0;  // a pick within it means the centre
};
std::vector<Round_s> roundsOf(const DrawingGraphics_i::Hits_t&);  // bolts, their holes and axes of parts that are seen end-on

}  // namespace drawings
