#pragma once

// Steel in a bay that gets another width. What hangs together keeps its size, as a tower, a gate or the frame of a machine does, and goes
// with what holds it. Only what is held at places that move apart is stretched.

#include <functional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/stairs.h"

namespace model::objects {

// Adds how far each part goes that keeps its size to `ways`, where those of the concrete stand. `isOfStair`: these know their way better.
void KeepFrames(std::unordered_map<int, double>& ways, const std::vector<Reach_s>& all, const Vector_c& direction,
                const std::function<bool(int)>& isOfStair);

}  // namespace model::objects
