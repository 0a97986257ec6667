#pragma once

// For the library's own sources.

#include <array>
#include <vector>

#include "voluma/mesh.h"

namespace solids {

// A face, with its holes, as triangles over its own corners that are as little pointed as they can be. None when its loops cross.
std::vector<std::array<int, 3>> Triangles(const Mesh_s&, const Polygon_s&);

}  // namespace solids
