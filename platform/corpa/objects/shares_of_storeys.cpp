/*
 * Keeps level members at their share of a storey, and parts that meet at a node halfway up
 * together there. A reach points to its shift in `levels`; what needs another rule is pointed to a
 * copy appended there. shareOutRails alters shifts in place and sets apart what doesn't hang
 * together with the rails, then Nodes_c gathers the parts at the nodes and gives them copies that
 * hold those heights. References into `levels` outlive emplace_back because it is a deque, and
 * `all` must not grow meanwhile, as both classes keep pointers into it.
 */
#include "corpa/objects/shares_of_storeys.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

using Place_t = std::array<double, 4>;  // in plan

// Both ends go through `alike` since the result is a key of maps, which compare doubles exactly.
Place_t placeOf(const Reach_s& rail, AlikeMeasures_c& alike) {
    const Vector_c &a = rail.points[0], &b = rail.points[1];
    return {alike(a.x), alike(a.y), alike(b.x), alike(b.y)};
}

bool isRail(const Reach_s& one) { return one.points.size() == 2 && one.high - one.low < PointTolerance; }

bool isBrace(const Reach_s& one, const Stairs_c& stairs) {
    if (one.points.size() != 2) return false;
    constexpr double flat = 0.15;  // as the roof of a lean-to
    const double run = std::hypot(one.points[1].x - one.points[0].x, one.points[1].y - one.points[0].y);
    // With a run of 4000 the rise must exceed 600. An upright member has no run and is no brace.
    return run > PointTolerance && one.high - one.low > std::max(flat * run, PointTolerance) && !stairs.IsAlongFlight(one);
}

// Whether parts hang together with one of these rails, not only by the floor on which both stand, as a rack in a hall does
class HeldByRails_c {
public:
    HeldByRails_c(const std::vector<Reach_s>& all, const std::set<int>& rails) : held(rails.begin(), rails.end()) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    // Goes from part to part until it meets a rail or a part known to hang together with one. What
    // it has seen is then remembered in `held`, or in `free` when the search runs out without a
    // rail, so that later calls can stop early.
    bool Has(int first) {
        std::unordered_set<int> known{first};
        std::vector<int> found{first};
        for (size_t i = 0; i < found.size(); ++i) {
            if (held.contains(found[i])) {
                held.merge(known);
                return true;
            }
            if (free.contains(found[i])) return false;
            for (const int next : beside(found[i]))
                if (known.insert(next).second) found.push_back(next);
        }
        free.merge(known);
        return false;
    }

private:
    static bool isFloor(int id) {
        const db_part_s* const part = read<db_part_s>(id);
        return part && isPlate(*part) && isConcretePart(*part);
    }

    Ids_t beside(int id) const {
        const std::optional<Member_s> own = MemberOf(*reaches.at(id));
        geometry::Extrema_c box = BoxOf(id);
        box.Grow(Joint);
        Ids_t there = box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box);
        // Floors aren't passed on, which keeps a search from spreading over a whole storey. Two
        // straight members must touch; where MemberOf gives none for either, it is enough that the
        // other was found in the box.
        std::erase_if(there, [&](int other) {
            const auto reach = reaches.find(other);
            if (reach == reaches.end() || isFloor(other)) return true;
            const std::optional<Member_s> member = own ? MemberOf(*reach->second) : std::nullopt;
            return member && !member->Touches(*own);
        });
        return there;
    }

    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_set<int> held, free;
};

// If all levels that count for one of them do so for the others: else they would part. What hangs together with none of them goes its own
// way, though it may lie as high.
void shareOutRails(std::vector<Reach_s>& all, std::deque<BayShift_c>& levels) {
    std::map<const BayShift_c*, std::map<Place_t, std::vector<const Reach_s*>>> walls;
    AlikeMeasures_c alike;
    for (const Reach_s& one : all)
        if (isRail(one)) walls[one.shift][placeOf(one, alike)].push_back(&one);
    // The count is taken first: copies appended below are not to be shared out themselves.
    for (size_t i = 0, count = levels.size(); i < count; ++i) {
        BayShift_c& own = levels[i];
        // Copied before ShareOut changes the shift, as the rule for parts that hang together with
        // none of its rails.
        const BayShift_c without = own;
        std::map<double, std::set<int>> sharing;  // rails by their height
        for (const auto& [place, rails] : walls[&own]) {
            std::vector<double> heights;
            std::ranges::transform(rails, std::back_inserter(heights), &Reach_s::low);
            // Rails within 1 of an even height are noted under it. They are where HeldByRails_c
            // starts from when it decides who shares that height.
            for (const BayShift_c::Even_s& even : own.EvenAmong(heights))
                for (const Reach_s* const rail : rails)
                    if (std::abs(rail->low - even.at) < 1) sharing[alike(even.at)].insert(rail->id);
            own.ShareOut(heights);
        }
        std::map<double, HeldByRails_c> held;
        for (const auto& [height, rails] : sharing) held.emplace(height, HeldByRails_c(all, rails));
        const BayShift_c* ofOthers = nullptr;
        for (Reach_s& one : all) {
            // An end is apart if it lies at a shared height with noted rails but no chain of
            // neighbours leads to one of them. One such end moves the whole reach to the copy,
            // which is made once per level and only when needed.
            const auto isApart = [&](double at) {
                const auto there = one.shift == &own && own.IsShared(at) ? held.find(alike(at)) : held.end();
                return there != held.end() && !there->second.Has(one.id);
            };
            if (!isApart(one.low) && !isApart(one.high)) continue;
            if (!ofOthers) ofOthers = &levels.emplace_back(without);
            one.shift = ofOthers;
        }
    }
}

class Nodes_c {  // halfway up
public:
    Nodes_c(const std::vector<Reach_s>& all, const Stairs_c& stairs) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
        for (const Reach_s& one : all) {
            // Adds 0 for a rail that isn't between levels, so that it has an entry too when findAt
            // asks for its place.
            if (isRail(one)) rails[placeOf(one, alike)] += one.shift->IsBetween(one.low);
            constexpr double atFloor = 700;  // its other end is; diagonals of a truss between the levels are no braces
            const auto isAtFloor = [&one](const Vector_c& end) { return one.shift->IsOnLine(end.z, atFloor); };
            if (!isBrace(one, stairs) || std::ranges::none_of(one.points, isAtFloor)) continue;
            for (const Vector_c& end : one.points)
                if (one.shift->IsInMiddle(end.z) && !isRaker(one, end)) {
                    heights.insert(alike(end.z));
                    there.insert(one.id);
                    next.push_back({end, end});
                }
        }
        // findAt appends to `next`, so this goes on until no rail leads further. An index outlasts
        // the growth of the vector, an iterator would not.
        for (size_t i = 0; i < next.size(); ++i) findAt(next[i]);
    }

    void KeepInMiddle(std::vector<Reach_s>& all, std::deque<BayShift_c>& levels) const {
        std::map<const BayShift_c*, const BayShift_c*> withNodes;
        for (Reach_s& one : all) {
            if (!there.contains(one.id)) continue;
            const BayShift_c*& own = withNodes[one.shift];
            if (!own) {
                // One copy for each shift in use, made from its present state and then given the
                // heights of all nodes. Parts of a node that had the same shift so go on sharing
                // one.
                BayShift_c& added = levels.emplace_back(*one.shift);
                for (const double height : heights) added.KeepInMiddle(height);
                own = &added;
            }
            one.shift = own;
        }
    }

private:
    // Rakers of a stand slope as little, but none goes on from there.
    bool isRaker(const Reach_s& one, const Vector_c& end) const {
        constexpr double steepest = 0.6, inPlane = 0.9;
        const auto alongPlan = [](const Reach_s& bar) {
            const Vector_c run = bar.points[1] - bar.points[0];
            return geometry::Normalised({run.x, run.y, 0});
        };
        const Vector_c along = alongPlan(one);
        // Compares rise with length: 3000 over a run of 4000 gives 0.6 and may still be a raker,
        // 3500 gives about 0.66 and can't be one.
        if (IsOfBracing(one.id) || std::abs(geometry::Normalised(one.points[1] - one.points[0]).z) > steepest) return false;
        // A brace has a partner at its end, neither level nor upright, whose direction in plan
        // differs by at most about 26 degrees, the angle with cosine 0.9. Without one it is a
        // raker.
        return std::ranges::none_of(MembersAt(end, reaches, one.id, Near), [&](const Member_s& other) {
            return !isRail(*other.reach) && !other.IsAlong({0, 0, 1}) && std::abs(geometry::Dot(alongPlan(*other.reach), along)) > inPlane;
        });
    }

    // Takes the place by value, since adding to `next` may move the element that it came from.
    void findAt(geometry::Extrema_c place) {
        // Read before Grow, which moves min.z away from the height of the node.
        const double height = place.min.z;
        place.Grow(Near);
        for (const int id : Model_i::Get()->ObjectsInBox(place)) {
            const auto found = there.contains(id) ? reaches.end() : reaches.find(id);
            if (found == reaches.end()) continue;
            const Reach_s& one = *found->second;
            // One end must lie at the height of the node, so a column that runs past it isn't
            // taken.
            if (std::min(std::abs(one.low - height), std::abs(one.high - height)) > PointTolerance) continue;
            const bool endsHere = std::ranges::any_of(one.points, [&place](const Vector_c& p) { return place.Contains(p); });
            // Skipped only if it ends here; a rail that runs through the place is taken, even with
            // others above it.
            if (isRail(one) && endsHere && rails.at(placeOf(one, alike)) > 1) continue;  // of a wall, at the same column
            there.insert(id);
            if (!isRail(one)) continue;
            // Only rails lead on: the search continues along their whole length, while other parts
            // are taken without looking further from them.
            geometry::Extrema_c& line = next.emplace_back();
            for (const Vector_c& p : one.points) line.Add(p);
        }
    }

    static constexpr double Near = 150;
    AlikeMeasures_c alike;
    std::unordered_map<int, const Reach_s*> reaches;
    std::map<Place_t, int> rails;  // how many lie above each other
    std::set<double> heights;
    std::vector<geometry::Extrema_c> next;  // places from which to look for more
    std::set<int> there;
};

}  // namespace

void KeepShares(std::vector<Reach_s>& all, const Stairs_c& stairs, std::deque<BayShift_c>& levels) {
    // Has to come first: Nodes_c reads and copies the shifts as this leaves them, with their
    // shares.
    shareOutRails(all, levels);
    Nodes_c(all, stairs).KeepInMiddle(all, levels);
}

}  // namespace model::objects
