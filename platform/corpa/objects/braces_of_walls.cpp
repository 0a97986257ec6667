/*
 * Tells from the axes of members whether a sloping one is a brace of a wall, and which raking legs
 * meet at its foot. Both answers start from the members at the foot and keep the steep ones that
 * rise more than 500 above it. A brace needs one sign more: it is of a bracing, is a tube, or
 * touches a partner that slopes against it.
 */
#include "corpa/objects/braces_of_walls.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/model/model.h"

namespace model::objects {

namespace {

// That slopes the other way in the same wall, as no raker of a stand does
bool meetsOther(const Member_s& brace, const std::unordered_map<int, const Reach_s*>& parts) {
    geometry::Extrema_c box;
    box.Add(brace.axes.frame.start);
    box.Add(brace.axes.frame.end);
    return std::ranges::any_of(Model_i::Get()->ObjectsInBox(box), [&](int id) {
        const auto known = id == brace.reach->id ? parts.end() : parts.find(id);
        const std::optional<Member_s> other = known == parts.end() ? std::nullopt : MemberOf(*known->second);
        if (!other || other->IsAlong({0, 0, 1})) return false;
        const Vector_c &x = brace.axes.frame.x, &its = other->axes.frame.x;
        // `aside` is near zero when both run the same way in plan. The sign of the product doesn't
        // hang on the end at which an axis starts: for (0.6, 0, 0.8), both (-0.6, 0, 0.8) and its
        // reverse (0.6, 0, -0.8) give about -0.23.
        const double along = x.x * its.x + x.y * its.y, aside = x.x * its.y - x.y * its.x;
        return std::abs(aside) < 0.01 && along * x.z * its.z < -1e-3 && brace.Touches(*other);
    });
}

}  // namespace

bool IsBraceOfWall(const Reach_s& one, const std::unordered_map<int, const Reach_s*>& parts) {
    constexpr double steep = 0.8, above = 500, level = 0.01;
    const std::optional<Member_s> brace = MemberOf(one);
    if (!brace || std::abs(brace->axes.frame.x.z) < level || brace->IsAlong({0, 0, 1})) return false;
    const Vector_c& foot = std::ranges::min(std::array{brace->axes.a, brace->axes.b}, {}, &Vector_c::z);
    const auto goesOn = [&](const Member_s& column) {
        const solids::PartFrame_s& frame = column.axes.frame;
        return std::abs(frame.x.z) > steep && std::max(frame.start.z, frame.end.z) > foot.z + above;
    };
    // The search of the model comes last, so that it runs just for members which the first two
    // signs leave open.
    return std::ranges::any_of(MembersAt(foot, parts, one.id), goesOn) &&
           (IsOfBracing(one.id) || IsTube(one.id) || meetsOther(*brace, parts));
}

std::vector<Member_s> RakingLegsAt(const Vector_c& foot, const std::unordered_map<int, const Reach_s*>& parts, int brace) {
    constexpr double steep = 0.8, plumb = 1 - 1e-6, goingOn = 500;
    std::vector<Member_s> legs = MembersAt(foot, parts, brace);
    std::erase_if(legs, [&foot](const Member_s& one) {
        const solids::PartFrame_s& leg = one.axes.frame;
        const double rake = std::abs(leg.x.z);
        // Legs within about 0.08 degrees of vertical count as upright and are left out.
        return rake <= steep || rake >= plumb || std::max(leg.start.z, leg.end.z) <= foot.z + goingOn;
    });
    return legs;
}

}  // namespace model::objects
