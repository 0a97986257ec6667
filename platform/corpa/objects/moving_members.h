#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "corpa/objects/straight_member.h"
#include "corpa/objects/touching.h"

namespace model::objects {

// What the rules for members look at when the bays and storeys of a grid get another size, and where they note how far each goes.
class MovingMembers_c {
public:
    MovingMembers_c(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed);

protected:
    std::vector<Member_s> Beside(const Member_s&, const std::unordered_set<int>& known) const;  // but for these, and what is fixed

    Ways_t& ways;
    const std::vector<Reach_s>& all;
    const Vector_c direction;
    std::unordered_set<int>& fixed;  // they know their way already
    std::unordered_map<int, const Reach_s*> reaches;
};

}  // namespace model::objects
