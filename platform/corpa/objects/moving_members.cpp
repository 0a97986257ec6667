/*
 * Finds the straight members whose boxes meet the slightly widened box of a given one, by a search
 * in the model that is narrowed to the reaches handed over at the start.
 */
#include "corpa/objects/moving_members.h"

#include "corpa/model/model.h"
#include "corpa/objects/access.h"

namespace model::objects {

MovingMembers_c::MovingMembers_c(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed)
    : ways(ways), all(all), direction(direction), fixed(fixed) {
    // The map points into `all`, which is held by reference: that vector has to outlive this
    // object and must not grow meanwhile.
    for (const Reach_s& one : all) reaches.emplace(one.id, &one);
}

std::vector<Member_s> MovingMembers_c::Beside(const Member_s& member, const std::unordered_set<int>& known) const {
    constexpr int globalBox = 3;
    geometry::Extrema_c box;
    if (!Model_i::Get()->GetExtrema(member.reach->id, globalBox, box)) return {};
    box.Grow(Joint);
    std::vector<Member_s> found;
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        // What is known or fixed is treated as if it had no reach. The member's own id isn't left
        // out unless it stands in one of these sets.
        const auto there = known.contains(id) || fixed.contains(id) ? reaches.end() : reaches.find(id);
        if (there == reaches.end()) continue;
        if (const std::optional<Member_s> other = MemberOf(*there->second)) found.push_back(*other);
    }
    return found;
}

}  // namespace model::objects
