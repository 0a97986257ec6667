#pragma once

// For the library's own sources.

#include <array>
#include <cstdint>
#include <vector>

#include "voluma/mesh.h"

namespace solids {

constexpr int64_t mostTriangleSteps = 200'000'000;  // some seconds: a face of about 10,000 corners

// A face, with its holes, as triangles over its own corners that are as little pointed as they can be. None when its loops cross, or when
// it would take more steps than are left; who makes triangles of many faces has them share their steps.
std::vector<std::array<int, 3>> Triangles(const Mesh_s&, const Polygon_s&, int64_t& stepsLeft);
inline std::vector<std::array<int, 3>> Triangles(const Mesh_s& mesh, const Polygon_s& polygon) {
    int64_t stepsLeft = mostTriangleSteps;
    return Triangles(mesh, polygon, stepsLeft);
}

}  // namespace solids
