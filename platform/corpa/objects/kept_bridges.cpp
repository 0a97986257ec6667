/*
 * Finds chords that climb along the direction of the bays, pass a line and end freely between
 * lines, and moves each as one piece with what is joined to it. Keep picks the chords; keepWith
 * gathers the parts from neighbour to neighbour, derives one linear way from the lines that they
 * pass and writes it to `ways` for each part. It also enters them in `fixed`, which Keep asks
 * first, so a bridge isn't handled again from its second chord.
 */
#include "corpa/objects/kept_bridges.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/moving_members.h"

using geometry::Dot;

namespace model::objects {

namespace {

class Bridges_c : public MovingMembers_c {
public:
    using MovingMembers_c::MovingMembers_c;

    void Keep() {
        for (const Reach_s& one : all) {
            if (!(one.shift->IsBetween(one.low) || one.shift->IsBetween(one.high)) || fixed.contains(one.id)) continue;
            const std::optional<Member_s> chord = MemberOf(one);
            if (chord && climbs(*chord) && passesLine(one) && endsFreely(*chord)) keepWith(*chord);
        }
    }

private:
    bool passesLine(const Reach_s& one) const {
        constexpr double beyond = 500;
        // A line close to an end doesn't count: for a chord from 0 to 5400 the range is 500 to
        // 4900, so one at 5000 isn't passed.
        return !one.shift->LinesBetween(one.low + beyond, one.high - beyond).empty();
    }

    bool climbs(const Member_s& member) const {
        // Parts of a unit vector: a slope from about 3 to 44 degrees. In plan the chord may be
        // some 8 degrees off the direction.
        constexpr double flat = 0.05, steep = 0.7;
        const Vector_c& x = member.axes.frame.x;
        return std::abs(x.z) > flat && std::abs(x.z) < steep && std::abs(Dot(x, direction)) > 0.99 * std::hypot(x.x, x.y);
    }

    // No column or long beam is there, as at the eaves and the ridge of a roof.
    bool endsFreely(const Member_s& chord) const {
        constexpr double ofBridge = 3000;
        const Reach_s& own = *chord.reach;
        for (const Vector_c& end : {chord.axes.frame.start, chord.axes.frame.end}) {
            const bool isHigh = Dot(end, direction) > (own.low + own.high) / 2;
            // An end at a line isn't tested; Keep has made sure that one end at least is between
            // lines.
            if (!own.shift->IsBetween(isHigh ? own.high : own.low)) continue;
            const auto holds = [](const Member_s& other) { return other.IsAlong({0, 0, 1}) || other.length > ofBridge; };
            if (std::ranges::any_of(MembersAt(end, reaches, own.id), holds)) return false;
        }
        return true;
    }

    bool belongsTo(const Member_s& one, const Member_s& part, const std::unordered_set<int>& bridge) const {
        constexpr double shortest = 1500;  // a bracket is held at one end
        if (climbs(one)) return one.Touches(part);
        // Climbing members count though they aren't in the bridge yet: a cross beam may be reached
        // from the first chord before the second is known.
        const auto isHeld = [&](const Vector_c& end) {
            return std::ranges::any_of(MembersAt(end, reaches, one.reach->id),
                                       [&](const Member_s& there) { return bridge.contains(there.reach->id) || climbs(there); });
        };
        const int held = isHeld(one.axes.frame.start) + isHeld(one.axes.frame.end);
        // An upright one must be held at both ends, however short it is.
        return held == 2 || (held == 1 && one.length < shortest && !one.IsAlong({0, 0, 1}));
    }

    void keepWith(const Member_s& chord) {
        std::vector<Member_s> parts{chord};
        std::unordered_set<int> bridge{chord.reach->id};
        double low = chord.reach->low, high = chord.reach->high;
        // `parts` grows while it is walked, so the neighbours of new parts are searched in turn,
        // until none is added.
        for (size_t i = 0; i < parts.size(); ++i) {
            // A copy, since push_back below may move the elements elsewhere.
            const Member_s part = parts[i];
            for (const Member_s& other : Beside(part, bridge)) {
                if (!belongsTo(other, part, bridge)) continue;
                bridge.insert(other.reach->id);
                parts.push_back(other);
                low = std::min(low, other.reach->low);
                high = std::max(high, other.reach->high);
            }
        }
        const std::vector<BayShift_c::Way_s> lines = chord.reach->shift->LinesBetween(low, high);
        // There is one at least: passesLine has found it within the chord, and `low` and `high`
        // have only widened since.
        const BayShift_c::Way_s &first = lines.front(), &last = lines.back();
        // A line at 6000 that goes by 0 and one at 12000 that goes by 600 give 0.1, so a part at
        // 15000 goes by 900. With a single line all go as it does.
        const double stretch = lines.size() > 1 ? (last.by - first.by) / (last.at - first.at) : 0;
        const auto wayOf = [&](double place) { return first.by + (place - first.at) * stretch; };
        for (const Member_s& part : parts) {
            ways[part.reach->id] = {wayOf(part.reach->low), wayOf(part.reach->high)};
            fixed.insert(part.reach->id);
        }
    }
};

}  // namespace

void KeepBridges(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed) {
    Bridges_c(ways, all, direction, fixed).Keep();
}

}  // namespace model::objects
