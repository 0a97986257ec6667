#pragma once

// Straight parts as they stand to each other when the bays and storeys of a grid get another size.

#include <optional>
#include <unordered_map>
#include <vector>

#include "corpa/objects/place.h"
#include "corpa/objects/stairs.h"

namespace model::objects {

constexpr double Joint = 30;  // grout, plates and play between parts that touch

struct Member_s {
    const Reach_s* reach = nullptr;
    PartAxes_s axes;
    double length = 0;

    bool IsAcross() const;                              // the axis of the grid: it goes as a whole
    bool IsAlong(const Vector_c& direction) const;      // as posts are for levels
    double HalfDepth(const Vector_c& direction) const;  // of its section
    double DistanceTo(const Vector_c&) const;           // from its sides and ends; negative within
    bool Touches(const Member_s&) const;                // end to end, or where they cross
};
bool IsSteep(int part, const Vector_c& axis);      // more than rafters, rakers and chords are: legs, and braces that look like these
bool IsLeg(int part, const Vector_c& axis);        // also one that rakes
std::optional<Member_s> MemberOf(const Reach_s&);  // none: bent, curved, a plate or no part
double HeightOn(const Vector_c& a, const Vector_c& b, const Vector_c& at);  // of the line through both over a place in plan
// Those that come within `near` of a point, but for one of them
std::vector<Member_s> MembersAt(const Vector_c&, const std::unordered_map<int, const Reach_s*>& among, int self = 0, double near = Joint);

}  // namespace model::objects
