#pragma once

// Faces of a survey that close a space together, though each is an object of its own: boxes of single faces, walls of thick lines. What
// lies wholly in there goes through none of them.

#include <array>
#include <vector>

#include "programs/clashcheck/shapes.h"

struct Enclosure_s {
    size_t shape = 0;  // the first one of its faces
    geometry::Extrema_c box;
    std::vector<std::array<Vector_c, 3>> triangles;

    bool Holds(const Shape_s&) const;  // all of it
};

std::vector<Enclosure_s> FindEnclosures(const Input_s&);
