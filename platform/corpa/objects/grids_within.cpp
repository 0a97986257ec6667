/*
 * Sorts out which objects of the model belong to a grid that stands inside others, and with which
 * of their points. The search starts from what lies over the inner plan between its levels, and
 * spreads from the objects taken to what they hold. Then the ends of those taken are checked: a
 * member held by others at both ends is given up, one held so at a single end becomes a bridge.
 * Such a finding is kept and the search starts afresh, until a pass brings no new one. A separate
 * test tells whether one plan lies within another.
 */
#include "corpa/objects/grids_within.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"
#include "geometry/matrix_math.h"

using geometry::Extrema_c;

namespace model::objects {

namespace {

constexpr double Overhang = 500, Grout = 100, Endless = 1e9;
const Vector_c up{0, 0, 1};

Extrema_c extentOf(const GridPlan_s& plan) {  // along its axes; without levels: of any height
    Extrema_c extent;
    for (const double x : plan.at[0])
        for (const double y : plan.at[1]) extent.Add(Vector_c{x, y, 0});
    const std::vector<double>& levels = plan.at[2];
    // A single level is only a floor: at 3000 the extent runs from 3000 to Endless.
    extent.min.z = levels.empty() ? -Endless : std::ranges::min(levels);
    extent.max.z = levels.size() < 2 ? Endless : std::ranges::max(levels);
    return extent;
}

// Only turned, not shifted: the coordinates of a plan count from the model's origin, along the
// plan's axes.
Vector_c ownOf(const GridPlan_s& plan, const Vector_c& p) { return geometry::TransformDirection(plan.axes.toLocal, p); }

// Counts directions, not lines: 2 means that the point is on a crossing, 1 that it is on a line of
// one direction only.
int linesAt(const GridPlan_s& plan, const Vector_c& p) {
    const Vector_c own = ownOf(plan, p);
    const auto isOn = [](const std::vector<double>& lines, double at) {
        return std::ranges::any_of(lines, [at](double line) { return std::abs(line - at) < PointTolerance; });
    };
    return isOn(plan.at[0], own.x) + isOn(plan.at[1], own.y);
}

class Belonging_c {
public:
    Belonging_c(const GridPlan_s& inner, const std::vector<GridPlan_s>& others, bool isInHeight)
        : inner(inner), others(others), isInHeight(isInHeight), extent(extentOf(inner)), around(extent), territory(extent) {
        growInPlan(around, Overhang);
    }

    PointsOfInner_t Find() {
        do {
            own.clear();
            begin();
            // By index, as takeHeldBy appends to the list while it is walked; what is added gets
            // its turn in the same pass.
            for (size_t i = 0; i < own.size(); ++i)
                if (!own[i]->isBridge) takeHeldBy(*own[i]);
        } while (findHeldByOthers());
        PointsOfInner_t found;
        for (const Thing_s* one : own) {
            std::vector<bool>& points = found[one->reach.id];
            points.assign(one->reach.points.size(), true);
            // Index 1 if the second end is held by others, otherwise 0. The remaining points stay
            // with the inner grid.
            if (one->isBridge) points[endsOf(*one).IsOfOthers(1)] = false;
        }
        return found;
    }

private:
    struct Thing_s {
        Reach_s reach;
        Extrema_c box;
        std::optional<Member_s> member;
        bool isOwn = false, isOfOthers = false, isBridge = false;  // the last: one end of it
    };

    static void growInPlan(Extrema_c& box, double by) {
        box.min = box.min - Vector_c{by, by, 0};
        box.max = box.max + Vector_c{by, by, 0};
    }

    Thing_s* thingOf(int id) {  // null: nothing that lies on lines
        const int bearer = BearerOf(id);
        if (!bearer) return nullptr;
        const auto [place, isNew] = things.try_emplace(bearer);
        Thing_s& thing = place->second;
        if (isNew) {
            thing.reach = {bearer, PointsThatLie(bearer), 0, 0};
            // Without a box the points are dropped. The entry stays in the map and yields null
            // from then on, so it is not worked out again.
            if (!Model_i::Get()->GetExtrema(bearer, GlobalBox, thing.box)) thing.reach.points.clear();
            thing.member = MemberOf(thing.reach);
            thing.isOfOthers = standsOnOthers(thing);
        }
        return thing.reach.points.empty() ? nullptr : &thing;
    }

    std::vector<Thing_s*> thingsIn(Extrema_c box, double beside = 0) {
        box.Grow(beside);
        std::vector<Thing_s*> found;
        for (const int id : Model_i::Get()->ObjectsInBox(box))
            if (Thing_s* const thing = thingOf(id); thing && std::ranges::find(found, thing) == found.end()) found.push_back(thing);
        return found;
    }

    // A column of the hall, say, around which the platform was built, or a beam from one to the next
    bool standsOnOthers(const Thing_s& thing) const {
        const auto standsOn = [&thing](const GridPlan_s& plan) {
            return std::ranges::all_of(thing.reach.points, [&plan](const Vector_c& p) { return linesAt(plan, p) == 2; });
        };
        // On crossings shared by both plans the height decides: with the top level at 4000, a
        // column up to 9000 is of the others, one up to 4400 is not.
        const bool isAbove = thing.box.max.z > extent.max.z + Overhang;
        return std::ranges::any_of(others, standsOn) && (isAbove || !standsOn(inner));
    }

    bool isOver(const Extrema_c& area, const Thing_s& thing) const {
        return std::ranges::all_of(thing.reach.points, [&](const Vector_c& p) {
            const Vector_c at = ownOf(inner, p);
            return at.x > area.min.x && at.x < area.max.x && at.y > area.min.y && at.y < area.max.y;
        });
    }

    void take(Thing_s& thing) {
        if (thing.isOwn || thing.isOfOthers) return;
        thing.isOwn = true;
        own.push_back(&thing);
        // A bridge is own, yet must not widen the territory, or its far end would draw in what
        // stands outside.
        if (thing.isBridge) return;
        for (const Vector_c& p : thing.reach.points) {
            Extrema_c at;
            at.Add(ownOf(inner, p));
            growInPlan(at, Overhang);
            territory.Add(Vector_c{at.min.x, at.min.y, extent.min.z});
            territory.Add(Vector_c{at.max.x, at.max.y, extent.min.z});
        }
    }

    void begin() {
        // The marks isOfOthers and isBridge outlast the pass; if they were cleared too, the same
        // findings would come back without end.
        for (auto& [id, thing] : things) thing.isOwn = false;
        territory = around;
        geoMatrix4x3_t toGlobal = inner.axes.toGlobal;
        // Plan coordinates have no shift in them, so the box may only be turned.
        toGlobal.t = {};
        constexpr double above = 1;  // the floor on which it stands
        for (Thing_s* const thing : thingsIn(geometry::TransformBox(toGlobal, around))) {
            // With levels at 0 and 4000, a beam from 3700 to 4000 passes. A slab from -200 to 0 is
            // the floor beneath and fails, as does a column that reaches 4500 or higher.
            const bool isBetweenLevels = thing->box.max.z > extent.min.z + above && thing->box.min.z < extent.max.z + above &&
                                         thing->box.max.z < extent.max.z + Overhang;
            if (isBetweenLevels && isOver(around, *thing)) take(*thing);
        }
    }

    void takeHeldBy(const Thing_s& holder) {
        for (Thing_s* const thing : thingsIn(holder.box, Grout))
            if (!thing->isOwn && !thing->isOfOthers && (isFootingOf(*thing, holder) || holds(holder, *thing))) take(*thing);
    }

    static bool isFootingOf(const Thing_s& block, const Thing_s& post) {
        const db_part_s* const part = read<db_part_s>(block.reach.id);
        constexpr double widest = 3000;
        const Vector_c size = block.box.max - block.box.min;
        // With the foot of the post at 0, the block may reach up to 90 but not to 100. Only its
        // narrower side is limited, so one of 2000 by 5000 passes.
        return part && isConcretePart(*part) && block.box.max.z < post.box.min.z + Grout && std::min(size.x, size.y) < widest &&
               isPost(block) && isPost(post);
    }

    // With an end at it, or over it and not far from all the rest. What lies under a post holds it.
    bool holds(const Thing_s& holder, const Thing_s& thing) const {
        if (!isPost(thing) && thing.box.max.z < holder.box.min.z + 1) return false;
        if (!thing.member || !holder.member) {
            // Without axes on both sides the nearness of the boxes has to do, and here an end at
            // the holder does not make up for points outside the territory.
            Extrema_c near = holder.box;
            near.Grow(Joint);
            return near.Overlaps(thing.box) && isOver(territory, thing);
        }
        return thing.member->Touches(*holder.member) && (isOver(territory, thing) || endAt(thing, holder));
    }

    // The number of the end that is at it, from 1; 0: none.
    static int endAt(const Thing_s& thing, const Thing_s& holder) {
        const PartAxes_s& axes = thing.member->axes;
        // Each end is measured at two points, and the closer one counts. Distances of 120 and 4000
        // give 1, 600 and 4000 give 0, and a tie goes to the first end. Both things must have a
        // member.
        const std::array<double, 2> away{std::min(holder.member->DistanceTo(axes.a), holder.member->DistanceTo(axes.frame.start)),
                                         std::min(holder.member->DistanceTo(axes.b), holder.member->DistanceTo(axes.frame.end))};
        const int nearer = away[1] < away[0];
        return away[size_t(nearer)] < Overhang ? nearer + 1 : 0;
    }

    struct Ends_s {
        std::array<bool, 2> own{}, others{};
        bool IsOfOthers(size_t end) const { return others[end] && !own[end]; }
    };

    Ends_s endsOf(const Thing_s& thing) {
        Ends_s ends;
        constexpr double level = 0.3;
        if (!thing.member || std::abs(thing.member->axes.frame.x.z) > level) return ends;  // it stands on a floor
        const bool maySlide = isInHeight && isOver(around, thing) && liesOnLevel(thing);
        // A bridge counts among the others, so what it holds at one end can become a bridge in
        // turn. Posts that are not own are passed over where the member may slide.
        for (const Thing_s* const next : thingsIn(thing.box, Joint))
            if (const int end = next == &thing || (maySlide && !next->isOwn && isPost(*next)) ? 0 : endHeldBy(*next, thing))
                (next->isOwn && !next->isBridge ? ends.own : ends.others)[size_t(end - 1)] = true;
        return ends;
    }

    // Up and down the columns of the hall, to which it is bolted
    bool liesOnLevel(const Thing_s& thing) const {
        constexpr double screed = 150;
        return std::ranges::any_of(inner.at[2], [&](double level) {
            // For a level at 3000 a top at 2900 is enough; with the top at 2800 the first point
            // itself has to lie at 3000.
            return std::abs(thing.box.max.z - level) < screed || std::abs(thing.reach.points[0].z - level) < PointTolerance;
        });
    }
    static bool isPost(const Thing_s& thing) { return thing.member && thing.member->IsAlong(up); }

    static int endHeldBy(const Thing_s& holder, const Thing_s& thing) {
        if (holder.member) return holder.member->Touches(*thing.member) ? endAt(thing, holder) : 0;
        const db_part_s* const wall = read<db_part_s>(holder.reach.id);
        if (!wall || isPlate(*wall)) return 0;
        Extrema_c near = holder.box;
        near.Grow(Joint);
        return near.Contains(thing.member->axes.frame.start) ? 1 : near.Contains(thing.member->axes.frame.end) ? 2 : 0;
    }

    // Beams of the hall that were taken for own ones, and those that lead there: on these lies what belongs to both. All the rest is then
    // looked at anew.
    bool findHeldByOthers() {
        bool isAny = false;
        // Marks are only ever added, and take refuses what is of others, so the passes come to an
        // end.
        for (Thing_s* const thing : own) {
            const Ends_s ends = endsOf(*thing);
            const bool areBoth = ends.IsOfOthers(0) && ends.IsOfOthers(1), isOne = ends.IsOfOthers(0) != ends.IsOfOthers(1);
            if (areBoth) isAny = thing->isOfOthers = true;
            // A known bridge is no news; if it counted as such, Find would not stop.
            if (isOne && !thing->isBridge) isAny = thing->isBridge = true;
        }
        return isAny;
    }

    const GridPlan_s& inner;
    const std::vector<GridPlan_s>& others;
    const bool isInHeight;
    // Has to stay declared before the next two, which are initialised from it.
    const Extrema_c extent;
    Extrema_c around;     // with what overhangs
    Extrema_c territory;  // over which all that belongs to it reaches
    // A map, because its entries keep their addresses while others are added: own and the lists
    // from thingsIn point at them.
    std::map<int, Thing_s> things;
    std::vector<Thing_s*> own;
};

}  // namespace

bool IsWithin(const GridPlan_s& inner, const GridPlan_s& outer) {
    const Extrema_c own = extentOf(inner), around = extentOf(outer);
    if (own.IsEmpty() || around.IsEmpty()) return false;
    double least = Extrema_c::big, most = 0;  // from its corners to the lines around
    for (const double x : {own.min.x, own.max.x})
        for (const double y : {own.min.y, own.max.y}) {
            const Vector_c p = ownOf(outer, geometry::TransformDirection(inner.axes.toGlobal, {x, y, 0}));
            for (const double gap : {p.x - around.min.x, around.max.x - p.x, p.y - around.min.y, around.max.y - p.y}) {
                least = std::min(least, gap);
                most = std::max(most, gap);
            }
        }
    const double length = std::max(own.max.x - own.min.x, own.max.y - own.min.y);
    // Corners may stand out by less than 1, and some border must be farther off than the inner
    // grid is long. A plan of 6000 by 4000 is thus not within its equal, where the largest gap is
    // 6000; in one of 20000 by 10000 with a common corner the gap is 20000. Levels play no part.
    return least > -1 && most > length + 1;
}

// Entries are under the id of the bearer, with a flag for each of its points: true where the point
// goes with the inner grid.
PointsOfInner_t WhatBelongsTo(const GridPlan_s& inner, const std::vector<GridPlan_s>& others, bool isInHeight) {
    return Belonging_c(inner, others, isInHeight).Find();
}

}  // namespace model::objects
