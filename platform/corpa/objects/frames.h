#pragma once

// Parts in a bay that gets another width. What hangs together keeps its size, as a tower, a gate or the frame of a machine does, and goes
// with what holds it. Only what is held at places that move apart is stretched.

#include <functional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// How far those go that keep their size. `isOfStair`: these know their way better.
std::unordered_map<int, double> WaysOfFrames(const std::vector<Reach_s>& all, const Vector_c& direction, BayShift_c&,
                                             const std::function<bool(int)>& isOfStair);

}  // namespace model::objects
