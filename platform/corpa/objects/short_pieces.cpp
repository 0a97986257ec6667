/*
 * Gives short level members one common shift for both ends, so that they move with a changed bay
 * instead of getting longer. Keep first judges each member by itself, from what it ends at, lies
 * on or is fixed to, and gathers those on columns as brackets; then what lies across a bracket
 * takes over its shift. The results go to ways, which has to hold the shifts of the ends already.
 */
#include "corpa/objects/short_pieces.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/moving_members.h"

using geometry::Dot;

namespace model::objects {

namespace {

class ShortPieces_c : public MovingMembers_c {
public:
    using MovingMembers_c::MovingMembers_c;

    void Keep() {
        constexpr double longest = 2000, shortest = 1000;
        std::vector<Member_s> brackets;
        for (const Reach_s& one : all) {
            const bool isLowBetween = one.shift->IsBetween(one.low), isHighBetween = one.shift->IsBetween(one.high);
            const double length = one.high - one.low;
            // A piece with neither end between two levels keeps the shifts it has, and so does a
            // fixed one.
            if (length < PointTolerance || length > longest || !(isLowBetween || isHighBetween) || fixed.contains(one.id)) continue;
            const std::optional<Member_s> member = MemberOf(one);
            if (!member || std::abs(member->axes.frame.x.z) > 0.01) continue;
            // Low and high are counted along direction, but the axis of the member may run against
            // it; then its start is the high end.
            const bool isForward = Dot(member->axes.frame.x, direction) > 0;
            const Vector_c &low = isForward ? member->axes.frame.start : member->axes.frame.end,
                           &high = isForward ? member->axes.frame.end : member->axes.frame.start;
            BayShift_c::Ends_s& by = ways.at(one.id);
            // Only an end between levels has to be free, as only its shift would be replaced.
            const bool isFree = (!isLowBetween || endsFreely(*member, low)) && (!isHighBetween || endsFreely(*member, high));
            const bool isOnOne = isFree && liesOnLonger(*member);
            if (isLowBetween && isHighBetween) {
                // With both ends between levels they share the mean: shifts of 200 and 400 become
                // 300 and 300. Longer than shortest, the piece also has to lie on a longer one.
                if (!isFree || (length > shortest && !isOnOne)) continue;
                by.low = by.high = (by.low + by.high) / 2;
            } else if (isOnOne) {
                by.low = by.high = isLowBetween ? by.high : by.low;
            } else if (member->IsAlong(direction) && isFree && isOnColumn(isLowBetween ? high : low, one.id)) {
                by.low = by.high = isLowBetween ? by.high : by.low;
                brackets.push_back(*member);
            }
        }
        std::unordered_set<int> known;
        for (size_t i = 0; i < brackets.size(); ++i) {
            // A copy, since push_back below may move the elements of brackets. The loop also
            // reaches those added on the way.
            const Member_s on = brackets[i];
            for (const Member_s& other : Beside(on, known)) {
                if (!other.IsAcross() || other.IsAlong({0, 0, 1}) || !other.reach->shift->IsBetween(other.reach->low) || !other.Touches(on))
                    continue;
                // Each member takes its shift from the first bracket that finds it, which also
                // lets the loop end.
                known.insert(other.reach->id);
                ways[other.reach->id] = ways.at(on.reach->id);
                brackets.push_back(other);  // with a rail on it
            }
        }
    }

private:
    // The other has to be parallel and more than twice as long, with the axis of the piece above
    // its top and within its width.
    bool liesOnLonger(const Member_s& piece) const {  // as steps do on a stand
        const Vector_c up{0, 0, 1}, across = geometry::Normalised(geometry::Cross(piece.axes.frame.x, up));
        return std::ranges::any_of(Beside(piece, {piece.reach->id}), [&](const Member_s& other) {
            const Vector_c out = piece.axes.frame.start - other.axes.frame.start;
            return other.IsAlong(piece.axes.frame.x) && other.length > 2 * piece.length && out.z > other.HalfDepth(up) &&
                   std::abs(Dot(out, across)) < other.HalfDepth(across);
        });
    }

    // Only what it lies on, or what lies on it, is there.
    bool endsFreely(const Member_s& piece, const Vector_c& end) const {
        const Vector_c up{0, 0, 1};
        return std::ranges::none_of(MembersAt(end, reaches, piece.reach->id), [&](const Member_s& other) {
            // Half depths of 100 and 50 leave a member that is 150 higher just lying on the piece,
            // which does not hold its end; one at the same height does.
            const double apart = std::abs(Dot(other.axes.frame.start - piece.axes.frame.start, up));
            return other.IsAlong(up) || apart < other.HalfDepth(up) + piece.HalfDepth(up) - Joint;
        });
    }

    bool isOnColumn(const Vector_c& end, int self) const {
        return std::ranges::any_of(MembersAt(end, reaches, self), [](const Member_s& other) { return other.IsAlong({0, 0, 1}); });
    }
};

}  // namespace

void KeepShortPieces(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed) {
    ShortPieces_c(ways, all, direction, fixed).Keep();
}

}  // namespace model::objects
