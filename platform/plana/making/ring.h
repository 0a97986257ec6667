#pragma once

// Equal parts that stand round a tube, as the treads of a spiral stair: each has its own angle, and the rest is the same.
// For the library's own sources.

#include <vector>

namespace drawings {

bool isRoundBar(int part);  // or a tube: it is set by its middle
// `parts`: the tube first. Each ring in order along it. Parts that only stand square to one another are none.
std::vector<std::vector<int>> ringsOf(const std::vector<int>& parts);

// A place that turns with the part, as the middle of its box in the view doesn't: one more word of features.h
constexpr int GRAVITY_CENTRE = 915;

}  // namespace drawings
