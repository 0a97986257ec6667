/*
 * Finds the two sloping members that hold a level beam, one at each end, among those that meet its
 * end points.
 */
#include "corpa/objects/between_slopes.h"

#include <cmath>

#include "corpa/members/bracing.h"

namespace model::objects {

std::optional<std::array<const Reach_s*, 2>> SlopesAtEnds(const Member_s& beam, const std::unordered_map<int, const Reach_s*>& among) {
    constexpr double level = 0.01;
    std::array<const Reach_s*, 2> found{};
    if (std::abs(beam.axes.frame.x.z) > 1e-6) return std::nullopt;
    for (const size_t end : {size_t(0), size_t(1)}) {
        for (const Member_s& other : MembersAt(beam.reach->points[end], among, beam.reach->id)) {
            if (other.IsAlong(beam.axes.frame.x) || IsOfBracing(other.reach->id)) continue;  // the next one in line, or what braces them
            const Vector_c& x = other.axes.frame.x;
            // One level or steep member at either end is enough to give up, even if a sloping one
            // was found there before.
            if (std::abs(x.z) < level || IsSteep(other.reach->id, x)) return std::nullopt;
            found[end] = other.reach;
        }
        if (!found[end]) return std::nullopt;
    }
    // The same member at both ends is no pair.
    return found[0] == found[1] ? std::nullopt : std::optional(found);
}

}  // namespace model::objects
