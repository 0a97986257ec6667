/*
 * Reads a fatherless part that is neither plate nor item as a straight member, or gives nothing;
 * upright means within about eight degrees of the vertical, whichever end is on top.
 */
#pragma once

#include <cmath>
#include <optional>

#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

inline std::optional<Member_s> DrawnBar(int id) {  // by a user, and straight
    const auto* const part = typeOf(id) == DB_PART && !find(id)->father ? read<db_part_s>(id) : nullptr;
    return part && !isPlate(*part) && !isItem(*part) ? MemberOf({id, PointsThatLie(id), 0, 0}) : std::nullopt;
}

inline bool IsUpright(const Member_s& bar) { return std::abs(bar.axes.frame.x.z) > 0.99; }

}  // namespace model::objects
