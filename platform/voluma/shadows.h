#pragma once

#include <span>
#include <vector>

#include "voluma/solid.h"

namespace solids {

// What solids cover of the current XY plane, seen along its z axis: separate areas, each as its outline and its holes. Points are in the
// current system, at height 0. The complement is what they leave free of the rectangle around them.
using ShadowArea_t = std::vector<std::vector<Vector_c>>;
std::vector<ShadowArea_t> GetShadow(std::span<const Solid_t>, bool complement = false);

}  // namespace solids
