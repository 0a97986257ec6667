#pragma once

#include <algorithm>
#include <unordered_map>

#include "corpa/objects/stairs.h"

namespace model::objects {

constexpr double BesideLine = 350;

// The first and the last post may stand as far beside their lines as from each other.
inline double MostBesideLine(double gapOfPosts) {
    constexpr double farthest = 800;
    return std::clamp(gapOfPosts, BesideLine, farthest);
}

// The posts under a hand rail share the bay between those that stand near a line or are held elsewhere.
void SpreadUnderRails(const std::unordered_map<int, const Reach_s*>& all, std::unordered_map<int, double>& ways);

// The railing of a floor that ends beside a stair goes on doing so in another bay, though it is held at a line that goes farther: its end
// post keeps its distance from the stair, and the posts behind that share the rest, as far as the next line. `ways`: how far each part goes
// that keeps its size
void EndRailsAtStairs(const std::unordered_map<int, const Reach_s*>& all, const Stairs_c&, std::unordered_map<int, double>& ways);

}  // namespace model::objects
