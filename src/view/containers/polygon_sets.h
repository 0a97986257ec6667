#pragma once

// Closed plane polygons as triangles and outlines. Counter-clockwise ones are cut up here, ear by ear; a set with any other goes to the
// tessellator as a whole, so clockwise polygons are holes.

#include <array>
#include <span>
#include <vector>

#include "view/scene/tessellation.h"

// Above 0 when counter-clockwise. 0 also when a corner is the same as one of the next two.
double glSignedDoubleArea(std::span<const glTessPoint_t>);

class glPolygonSet_c {
public:
    void Add(glTessContour_t);
    glTessStatus_e Triangulate(std::vector<std::array<double, 6>>& triangles) const;
    glTessStatus_e BoundaryEdges(std::vector<std::array<double, 4>>& edges) const { return glTessBoundaryEdges(polygons, edges); }

private:
    std::vector<glTessContour_t> polygons;
    bool isGeneral = false;
};
