#pragma once

// Reference objects have no geometry but what the kit shows. This fetches what is visible of them around the pointer. Global millimetres.

#include <array>
#include <vector>

#include "geometry/plain.h"

struct GlWindowRow;

struct glClippedObject_t {
    int id = 0, sub = 0;
    geometry::Extrema_c box;
    double lineDepth = 1e40, triangleDepth = 1e40;
    std::vector<std::array<Vector_c, 2>> lines;  // whole, of which something is visible there
    std::vector<std::array<Vector_c, 3>> triangles;
};

// Within so many pixels; the nearest first, those without lines last.
std::vector<glClippedObject_t> glFetchClippedLines(const GlWindowRow&, double halfSize);
