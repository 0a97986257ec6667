#pragma once

// Takes many bodies away from one. For the library's own sources.

#include <vector>

#include "voluma/mesh.h"

namespace solids {

struct Cutter_s {
    Mesh_s mesh;
    int source;  // identifier of what cuts
};

// In their order. Each cut costs as much as the body has faces; so a body with very many is divided, cut piece by piece and put together
// again. Answers the sources of those that failed: they are left out.
std::vector<int> TakeAway(Mesh_s&, const std::vector<Cutter_s>&);

}  // namespace solids
