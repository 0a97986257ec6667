/*
 * Works out how far the ends of posts, rails and bars on ramps go when levels change.
 * RailsOnRamps_c first gathers the pieces of the ramps, with the ways of their ends from `waysOf`,
 * and then hands these on: from piece to post, from post to rail, from rail to bar. The steps have
 * to run in this order, as a later one reads what the earlier ones put into `carriers` and `ways`.
 * OtherRailingsOn collects further railings near a bridge in the form that the class takes.
 */
#include "corpa/objects/rails_on_ramps.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>
#include <tuple>

#include "corpa/members/bracing.h"
#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

using geometry::Distance;

namespace model::objects {

namespace {

// `Railing` is the height from which on an upright no longer counts as post or bar, and also how
// far OtherRailingsOn searches. The other two tell how near a foot has to be to a piece or to a
// rail to stand on it.
constexpr double Railing = 1400, BesideStringer = 100, OnRail = 100;

bool isUpright(const Member_s& one) { return one.IsAlong({0, 0, 1}); }

// Rise over length in plan. The sign depends on the direction in which the member was drawn, so
// comparisons use the absolute value. Uprights have no length in plan and must be sorted out
// before.
double slopeOf(const Member_s& one) { return one.axes.frame.x.z / std::hypot(one.axes.frame.x.x, one.axes.frame.x.y); }

// A stringer or cross beam of a ramp, and how far its ends go
struct Piece_s {
    Member_s member;
    std::vector<double> ways;

    // Projects the point in plan onto the line between both ends, which mustn't coincide there.
    // With ways of 0 and 300 on a length of 6000, a point at 2000 gets 100 and one at 6600 gets
    // 330.
    double WayAt(const Vector_c& p) const {  // also beyond its ends
        const Vector_c &a = member.reach->points[0], run = member.reach->points[1] - a, out = p - a;
        return std::lerp(ways[0], ways[1], (out.x * run.x + out.y * run.y) / (run.x * run.x + run.y * run.y));
    }
};

// Good for one call of Ways, which moves the result out. `carriers` points into `pieces`, which
// doesn't change after the constructor, and `reaches` into the vectors of the caller.
class RailsOnRamps_c {
public:
    RailsOnRamps_c(const std::vector<Reach_s>& all, const std::vector<Reach_s>& ofOthers, const Stairs_c& stairs,
                   const std::function<std::vector<double>(const Reach_s&)>& waysOf)
        : stairs(stairs), waysOf(waysOf) {
        // Filled before findPieces, which looks up neighbours in it. An id that is in both lists
        // keeps its entry from `all`.
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
        for (const Reach_s& one : ofOthers) reaches.emplace(one.id, &one);
        findPieces(all);
    }

    std::unordered_map<int, std::vector<double>> Ways() {
        std::vector<Member_s> posts;
        // The first piece that fits takes the post, so the order of the pieces decides. `beside`
        // also returns what merely touches, hence the further test for standing.
        for (const Piece_s* const piece : carryingFirst())
            for (const Member_s& post : beside(piece->member))
                if (isUpright(post) && !ways.contains(post.reach->id) && standsOn(post, piece->member)) {
                    // The same way for both ends, so the post keeps its length.
                    ways[post.reach->id] = std::vector(2, piece->WayAt(post.reach->points[0]));
                    carriers.emplace(post.reach->id, piece);
                    posts.push_back(post);
                }
        std::vector<Member_s> rails;
        // A loop of its own, because a rail chooses among all its posts, and these have to be in
        // `carriers` by then.
        for (const Member_s& post : posts)
            for (const Member_s& rail : beside(post))
                if (!isUpright(rail) && !ways.contains(rail.reach->id) && BelongsToRailing(rail.reach->id)) {
                    ways[rail.reach->id] = waysOfRail(rail);
                    rails.push_back(rail);
                }
        // Before the bars, which read the corrected ways of the rails.
        meetAtCorners(rails);
        for (const Member_s& rail : rails) takeBarsAlong(rail);
        return std::move(ways);
    }

private:
    // Members that slope, or will do so, and are no stair and no rail, and what lies level between or behind them: landings and cross beams
    void findPieces(const std::vector<Reach_s>& all) {
        constexpr double flattest = 0.01, steepest = 0.3;
        std::vector<const Reach_s*> found;
        const auto add = [&](const Member_s& member) {
            // A known id isn't queued again, which brings the search below to its end.
            if (pieces.try_emplace(member.reach->id, Piece_s{member, waysOf(*member.reach)}).second) found.push_back(member.reach);
        };
        for (const Reach_s& one : all) {
            const std::optional<Member_s> member = MemberOf(one);
            // What is no member, or an upright one, gets `steepest` and fails the next test, so
            // `member` has a value wherever it is used after that.
            const double slope = member && !isUpright(*member) ? std::abs(slopeOf(*member)) : steepest;
            const bool isRamp = slope < steepest && (slope > flattest || turns(one));
            if (isRamp && !stairs.IsAlongFlight(one) && !BelongsToRailing(one.id)) add(*member);
        }
        // By index, since `add` lengthens `found` during the loop: a landing found beside a
        // stringer is searched for neighbours in its turn.
        for (size_t i = 0; i < found.size(); ++i)
            for (const Member_s& next : beside(pieces.at(found[i]->id).member)) {
                const Reach_s& one = *next.reach;
                if (!isUpright(next) && one.high - one.low < PointTolerance && one.shift->IsBetween(one.low) && !BelongsToRailing(one.id))
                    add(next);
            }
    }

    bool turns(const Reach_s& one) const {  // as a level bridge does to a house that gets higher
        const std::vector<double> own = waysOf(one);
        return std::abs(own[0] - own[1]) > PointTolerance;
    }

    // Under a post may end bracing, too, which hangs on its stringer.
    std::vector<const Piece_s*> carryingFirst() const {
        std::vector<const Piece_s*> found;
        for (const auto& [id, piece] : pieces) found.push_back(&piece);
        // False sorts before true, so bracing comes last, and longer pieces come before shorter
        // ones. The id decides between equals, as an unordered map gives no dependable order.
        std::ranges::sort(found, {}, [](const Piece_s* piece) {
            const int id = piece->member.reach->id;
            return std::tuple(IsOfBracing(id), -piece->member.length, id);
        });
        return found;
    }

    std::vector<Member_s> beside(const Member_s& one) const {  // what touches it
        geometry::Extrema_c around = BoxOf(one.reach->id);
        around.Grow(BesideStringer);
        std::vector<Member_s> found;
        for (const int id : Model_i::Get()->ObjectsInBox(around)) {
            const auto known = id == one.reach->id ? reaches.end() : reaches.find(id);
            const std::optional<Member_s> other = known == reaches.end() ? std::nullopt : MemberOf(*known->second);
            // A post may end a little off the stringer without touching it, so standing counts
            // too. This works one way: from the piece the post is found, but from the post the
            // piece is found by touch alone.
            if (other && (other->Touches(one) || (isUpright(*other) && standsOn(*other, one)))) found.push_back(*other);
        }
        return found;
    }

    bool standsOn(const Member_s& post, const Member_s& piece) const {
        const auto [foot, head] = std::ranges::minmax(post.reach->points, {}, &Vector_c::z);
        // The foot has to be near the piece and the head away from it, which leaves out short
        // uprights that stay beside the stringer over their whole length.
        return head.z - foot.z < Railing && piece.DistanceTo(foot) < BesideStringer && piece.DistanceTo(head) > BesideStringer &&
               BelongsToRailing(post.reach->id);
    }

    // Parallel to that on which it stands. Over a corner of the ramp it may have posts on both.
    std::vector<double> waysOfRail(const Member_s& rail) const {
        // Takes the carrier whose slope is closest to the rail's. A rail of 0.06 with posts on a
        // level landing and on a ramp of 0.06 differs by 0.06 and 0, so it goes with the ramp. At
        // least one post beside the rail needs a carrier, as the ways are read off `nearest`.
        const Piece_s* nearest = nullptr;
        double least = geometry::Extrema_c::big;
        for (const Member_s& post : beside(rail)) {
            const auto carrier = carriers.find(post.reach->id);
            // A post without a carrier gets `least` itself and is passed over by the next test,
            // before `carrier` is used.
            const double other =
                carrier == carriers.end() ? least : std::abs(std::abs(slopeOf(rail)) - std::abs(slopeOf(carrier->second->member)));
            if (other >= least) continue;
            least = other;
            nearest = carrier->second;
        }
        std::vector<double> own;
        for (const Vector_c& p : rail.reach->points) own.push_back(nearest->WayAt(p));
        return own;
    }

    // Two rails may meet a little beside the corner of the ramp.
    void meetAtCorners(const std::vector<Member_s>& rails) {
        // The end of a sloping rail may have got its way from the ramp's line drawn on past the
        // corner, say 330, where the level rail goes 300. It takes over the 300, so both ends
        // still meet.
        for (const Member_s& level : rails)
            for (const Member_s& other : rails)
                for (size_t i = 0; std::abs(slopeOf(level)) < 1e-6 && std::abs(slopeOf(other)) > 1e-6 && i < other.reach->points.size();
                     ++i)
                    for (const Vector_c& end : level.reach->points)
                        if (Distance(end, other.reach->points[i]) < 1) ways[other.reach->id][i] = ways[level.reach->id][0];
    }

    void takeBarsAlong(const Member_s& rail) {  // which stand on it
        const Piece_s own{rail, ways.at(rail.reach->id)};
        for (const Member_s& bar : beside(rail)) {
            const Vector_c& foot = std::ranges::min(bar.reach->points, {}, &Vector_c::z);
            // The way at the foot counts for both ends, so the bar keeps its length. Posts have
            // their entry already, and try_emplace leaves it alone.
            if (isUpright(bar) && rail.DistanceTo(foot) < OnRail && bar.length < Railing)
                ways.try_emplace(bar.reach->id, std::vector(2, own.WayAt(foot)));
        }
    }

    const Stairs_c& stairs;
    const std::function<std::vector<double>(const Reach_s&)>& waysOf;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, Piece_s> pieces;
    std::unordered_map<int, const Piece_s*> carriers;  // of posts
    std::unordered_map<int, std::vector<double>> ways;
};

}  // namespace

std::unordered_map<int, std::vector<double>> KeepRailsOnRamps(const std::vector<Reach_s>& all, const std::vector<Reach_s>& ofOthers,
                                                              const Stairs_c& stairs,
                                                              const std::function<std::vector<double>(const Reach_s&)>& waysOf) {
    return RailsOnRamps_c(all, ofOthers, stairs, waysOf).Ways();
}

std::vector<Reach_s> OtherRailingsOn(const Reach_s& bridge, const std::unordered_map<int, const Reach_s*>& known) {
    geometry::Extrema_c around = BoxOf(bridge.id);
    around.Grow(Railing);
    std::vector<Reach_s> found;
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        // The type is tested before the record is looked at. Parts that have a `father` are passed
        // over.
        if (known.contains(id) || typeOf(id) != DB_PART || find(id)->father || !BelongsToRailing(id)) continue;
        std::vector<Vector_c> points = PointsThatLie(id);
        // Both heights are copies, taken before `points` is moved into the new entry. That entry
        // shares the `shift` of the bridge.
        const auto [low, high] = std::ranges::minmax(points | std::views::transform(&Vector_c::z));
        found.push_back({id, std::move(points), low, high, bridge.shift});
    }
    return found;
}

}  // namespace model::objects
