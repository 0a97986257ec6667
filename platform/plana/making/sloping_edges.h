#pragma once

// Places on long edges that run askew in their view: of a post that leans, a rafter, a plate. What is measured from there goes along with
// the edge, at its level. For the library's own sources.

#include <optional>

#include "plana/making/features.h"

namespace drawings {

constexpr int lastOnSlope = -2'100'000'000;  // words from there down, below those of other places
inline bool isOnSlope(int word) { return word <= lastOnSlope; }

struct SlopePlace_s {
    int word = 0;     // 0: p isn't on such a part
    double away = 0;  // from its edge
};
SlopePlace_s placeOnSlope(int part, const Vector_c& p, const Vector_c& along, const drView_s&);  // `along`: that is measured
// As far along its edge as the level of p tells. None: the part doesn't reach there
std::optional<Vector_c> followSlope(int part, int word, const Vector_c& p, const Vector_c& along, const drView_s&);

// What stands on an edge in an elevation, and isn't measured, goes up and down with it, and aside with what lies beside it.
const Vector_c upright{0, 1, 0};
Feature_s endBeside(int part, const Vector_c& p, const drView_s&);  // of its line, or a corner of a plate
std::optional<Vector_c> alongSlope(const Feature_s& place, const Feature_s& beside, const drView_s&);  // none: the part doesn't reach there

}  // namespace drawings
