/*
 * Tells how straight parts lie to each other: whether they touch, how far a point is from one, how
 * steep they are and which lie at a place. MemberOf makes a Member_s from a Reach_s, and the other
 * methods work on its axes and length. A member keeps a pointer to its Reach_s, which has to
 * outlive it.
 */
#include "corpa/objects/straight_member.h"

#include <algorithm>
#include <cmath>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

bool Member_s::IsAcross() const { return reach->high - reach->low < PointTolerance; }

bool Member_s::IsAlong(const Vector_c& direction) const { return std::abs(Dot(axes.frame.x, direction)) > 0.99; }

double Member_s::HalfDepth(const Vector_c& direction) const { return objects::HalfDepth(axes, direction); }

double Member_s::DistanceTo(const Vector_c& p) const {
    const Vector_c out = p - axes.frame.start;
    const double along = Dot(out, axes.frame.x);
    // The largest excess past any side, not the true distance at a corner: 30 past the end and 40
    // beside it gives 40, not 50.
    return std::max(
        {-along, along - length, std::abs(Dot(out, axes.frame.y)) - axes.height / 2, std::abs(Dot(out, axes.frame.z)) - axes.width / 2});
}

bool Member_s::Touches(const Member_s& other) const {
    const auto endsAt = [](const Member_s& a, const Member_s& b) {
        const auto isAt = [&b](const Vector_c& end) {
            return b.DistanceTo(end) < Joint || Distance(end, b.axes.a) < Joint || Distance(end, b.axes.b) < Joint;
        };
        return isAt(a.axes.a) || isAt(a.axes.b) || isAt(a.axes.frame.start) || isAt(a.axes.frame.end);
    };
    if (endsAt(*this, other) || endsAt(other, *this)) return true;
    const Vector_c &x = axes.frame.x, &u = other.axes.frame.x, out = other.axes.frame.start - axes.frame.start;
    const double cosine = Dot(x, u), square = 1 - cosine * cosine;
    // Under about 6 degrees; this also keeps the division below away from zero.
    if (square < 0.01) return false;  // side by side
    // Where the two axes come nearest to each other, measured from each start. Both places must
    // lie within the lengths, and the gap there within both half depths and the joint.
    const double along = (Dot(out, x) - cosine * Dot(out, u)) / square, alongOther = (cosine * Dot(out, x) - Dot(out, u)) / square;
    if (along < -Joint || along > length + Joint || alongOther < -Joint || alongOther > other.length + Joint) return false;
    const Vector_c across = geometry::Normalised(geometry::Cross(x, u));
    return std::abs(Dot(out, across)) < HalfDepth(across) + other.HalfDepth(across) + Joint;
}

bool IsSteep(int part, const Vector_c& axis) {
    constexpr double ofBraces = 0.61, ofOthers = 0.75;  // 3 : 4 is common, and rounding must not decide
    const double rise = std::abs(axis.z);
    // Expects an axis of length 1. A brace that rises 3 on 4 has 0.6 and stays just under its
    // limit.
    return rise > ofOthers || (rise > ofBraces && (IsOfBracing(part) || IsTube(part)));
}

bool IsLeg(int part, const Vector_c& axis) {
    constexpr double steep = 0.8;
    return std::abs(axis.z) > steep && !IsOfBracing(part);
}

std::optional<Member_s> MemberOf(const Reach_s& one) {
    const db_part_s* const part = one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
    Member_s member{&one, {}, 0};
    // PlacePart fills the axes from which the length is taken next.
    if (!part || part->radius != 0 || !part->contour.empty() || !PlacePart(*part, member.axes)) return std::nullopt;
    member.length = Distance(member.axes.frame.start, member.axes.frame.end);
    return member;
}

double HeightOn(const Vector_c& a, const Vector_c& b, const Vector_c& at) {
    const Vector_c run{b.x - a.x, b.y - a.y, 0};
    // Goes on in a straight line beyond both points. They must not lie over each other in plan, as
    // the run would be zero.
    return std::lerp(a.z, b.z, Dot(at - a, run) / Dot(run, run));
}

std::vector<Member_s> MembersAt(const Vector_c& p, const std::unordered_map<int, const Reach_s*>& among, int self, double near) {
    geometry::Extrema_c box;
    box.Add(p);
    box.Grow(near);
    std::vector<Member_s> found;
    for (const int id : Model_i::Get()->ObjectsInBox(box)) {
        const auto known = id == self ? among.end() : among.find(id);
        const std::optional<Member_s> member = known == among.end() ? std::nullopt : MemberOf(*known->second);
        // The box search is only a first choice; the distance to the member itself decides.
        if (member && member->DistanceTo(p) <= near) found.push_back(*member);
    }
    return found;
}

}  // namespace model::objects
