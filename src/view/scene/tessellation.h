#pragma once

// Plane polygons, also concave ones, with holes or crossing themselves, as triangles. What is wound around at all is inside, so holes run
// against their outlines.

#include <array>
#include <span>
#include <vector>

struct glTessPoint_t {
    double x = 0, y = 0;
    int id = 0;
};
using glTessContour_t = std::vector<glTessPoint_t>;

enum glTessStatus_e { GL_TESSELLATED, GL_TESSELLATION_MERGED, GL_TESSELLATION_FAILED, GL_TESSELLATION_TOO_LARGE };

// Triangles by the ids of their corners. Where contours cross, the nearest given corner stands for the crossing: "merged".
glTessStatus_e glTessTriangleIds(std::span<const glTessContour_t>, std::vector<std::array<int, 3>>& triangles);
glTessStatus_e glTessTriangles(std::span<const glTessContour_t>, std::vector<std::array<double, 6>>& triangles);  // x, y three times
glTessStatus_e glTessBoundaryEdges(std::span<const glTessContour_t>, std::vector<std::array<double, 4>>& edges);
