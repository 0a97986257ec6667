#pragma once

// Purlins stay on an arch that gets another span.

#include <array>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

struct Arch_s {  // as it was
    int id = 0;
    std::array<Vector_c, 3> through;
    double depth = 0;
};
std::vector<Arch_s> ArchesAmong(const std::vector<int>& ids);  // those that stand upright
void KeepOnArches(const std::vector<Arch_s>&, const std::vector<Reach_s>& before, const std::unordered_set<int>& moving);

}  // namespace model::objects
