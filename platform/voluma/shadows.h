#pragma once

#include <span>
#include <vector>

#include "voluma/solid.h"

namespace solids {

// What solids cover of the current XY plane, seen along its z axis: separate areas, each as its outline and its holes. Points are in the
// current system, at height 0. The complement is what they leave free of the rectangle around them.
using ShadowArea_t = std::vector<std::vector<Vector_c>>;
std::vector<ShadowArea_t> GetShadow(std::span<const Solid_t>, bool complement = false);

// What is seen of the faces of one of the solids, from above z: the others and its own other faces cover the rest. Faces that stand
// steeper than about 5 degrees to the direction of sight are left out, and so are those that reach the height `top`.
std::vector<ShadowArea_t> GetVisibleFaces(std::span<const Solid_t>, const Solid_c&, double top = 1e300);

}  // namespace solids
