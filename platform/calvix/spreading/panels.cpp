/*
 * Gathers into a panel what may carry a load on a surface: its directions, the bars near its
 * plane, those that leave the plane, and the sides of walls. PanelOf starts from the corners and
 * calls PanelAt, which takes the bars and then sorts out braces, joists, arches and roofs. The
 * order matters, because the later steps read and change the lists that the earlier ones filled.
 * Where joists are wanted and none were found, PanelAt starts again with a longer reach. PanelOf
 * finally drops other storeys and distant walls and lists the bars near the load.
 */
#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "calvix/state.h"
#include "corpa/records/load.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"

// The bars and walls under a load on a surface.

using geometry::Dot;

namespace analysis::spreading {

namespace {

// Touching boxes count, and heights are not compared. A slanting side may pass although it misses
// the box itself, so this is a coarse choice.
bool liesBeside(const Side_s& side, const Vector_c& low, const Vector_c& high) {  // of a box in plan
    const Vector_c from = leastOf(side.a, side.b), to = mostOf(side.a, side.b);
    return from.x <= high.x && from.y <= high.y && to.x >= low.x && to.y >= low.y;
}

// A bar that crosses the plane is 0 away. Otherwise the ends of the axis and the same ends moved
// to the middle of the part are compared: 300 above at both ends with the middle 200 lower gives
// 100.
double awayFromPlane(const Bar_s& bar, const Vector_c& origin, const Vector_c& n) {  // of its axis, or of the middle of the part
    const double a = Dot(bar.a - origin, n), b = Dot(bar.b - origin, n), beside = Dot(bar.toMiddle, n);
    return a * b < 0 ? 0 : std::min({std::abs(a), std::abs(b), std::abs(a + beside), std::abs(b + beside)});
}

}  // namespace

// Its directions, and how far from its plane bars may lie
Panel_s Spreader_c::PlaneOf(const db_load_s& load, const Vector_c& n, const Vector_c& edge) {
    Panel_s panel;
    panel.normal = n;
    const auto inPanel = [&n](const Vector_c& v) { return v - n * Dot(v, n); };
    // An axis that is zero or stands along the normal leaves nothing in the plane, and the next is
    // tried. Y and z cannot both stand along n, so one of them serves in the end.
    for (const Vector_c& way : {load.primaryAxis, edge, Vector_c{0, 1, 0}, Vector_c{0, 0, 1}})
        if (const Vector_c along = inPanel(way); geometry::Length(along) > 1e-3) {
            panel.primary = geometry::Normalised(along);
            break;
        }
    panel.secondary = geometry::Cross(n, panel.primary);
    // The reach of the load along the normal: a level plane takes the third value alone, while n =
    // (0.6, 0, 0.8) with 100 on each axis gives 60 + 80 = 140.
    panel.reach = std::abs(n.x) * load.reach[0] + std::abs(n.y) * load.reach[1] + std::abs(n.z) * load.reach[2];
    return panel;
}

void Spreader_c::TakeBars(Panel_s& panel, const db_load_s& load, const Vector_c& origin, const std::vector<int>& among) const {
    const Vector_c& n = panel.normal;
    const auto isUpright = [&n](const Bar_s& bar) { return std::abs(Dot(geometry::Normalised(bar.b - bar.a), n)) > 0.7; };
    double level = 1e300;  // what lies as near as one that the load reaches is reached, too, if it is less deep
    for (const int i : among) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        // Finds the nearest bar that is reached. With a reach of 200, a beam of reach 150 at 320
        // is within 350 and lifts the panel's reach to 320; a purlin of reach 50 at 340 is then
        // within 370, though it was outside 250 before.
        if (const double away = awayFromPlane(bar, origin, n);
            away < level && away <= panel.reach + bar.reach && !isUpright(bar) && Passes(load, bar.part))
            level = away;
    }
    if (level < 1e300) panel.reach = std::max(panel.reach, level);
    for (const int i : among) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const double a = Dot(bar.a - origin, n), b = Dot(bar.b - origin, n);
        if (isUpright(bar) || awayFromPlane(bar, origin, n) > panel.reach + bar.reach || !Passes(load, bar.part)) continue;
        // Keeps the order of `among`, which has to be ascending, as WayToJoists looks up
        // panel.bars by binary search.
        panel.bars.push_back(i);
        const bool isSloping = std::abs(a - b) > 0.1 * bar.Length();
        // A bar 6000 long that rises from 0 to 900 slopes by more than 600 and ends outside a
        // reach of 200 + 150, so it leaves.
        const bool isLeaving = isSloping && std::max(std::abs(a), std::abs(b)) > panel.reach + std::max(bar.reach, 0.0);
        const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
        const bool isRod = part && part->analysisType == ANALYSIS_TENSION;
        // These stay in panel.bars as well: the searches fall back on them where no other bar is
        // found.
        if (isLeaving || isRod || IsBraceWithin(load, n, bar)) panel.leaving.insert(i);
    }
}

// Who draws snow in the plane of the rafters, or wind in that of the columns, means the purlins on these and the rails before them. How far
// away they lie; 0: there are none
double Spreader_c::WayToJoists(const Panel_s& panel, const db_load_s& load, const Vector_c& origin, const std::vector<int>& among) const {
    const Vector_c &n = panel.normal, up = n.z > 0 ? n : -n;
    const auto isOnFallingRafter = [&](const Bar_s& bar) {  // of a roof above which the load was drawn
        return std::ranges::any_of(MetAt(bar.nodes.front().second), [&](const auto& met) {
            return panel.leaving.contains(met.first) && frame.bars[static_cast<size_t>(met.first)].reach > bar.reach;
        });
    };
    double farthest = 0;
    for (const int i : among) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        // On a steep plane both sides count, on a flatter one what lies above the load.
        const bool isAbove = std::abs(n.z) < 0.7 || Dot(bar.a - origin, up) > 0;
        const double away = awayFromPlane(bar, origin, n);
        if ((!isAbove && !isOnFallingRafter(bar)) || !liesIn(bar, n) || away <= panel.reach + bar.reach || !Passes(load, bar.part) ||
            !IsJoist(panel, i))
            continue;
        // The farthest one decides, so that one longer reach takes in the nearer joists, too.
        farthest = std::max(farthest, away);
        for (const auto& [k, at] : MetAt(bar.nodes.front().second))  // up to the ridge of a roof below which the load was drawn
            if (const Bar_s& rafter = frame.bars[static_cast<size_t>(k)];
                rafter.reach > bar.reach && std::ranges::binary_search(panel.bars, k))
                for (const Vector_c& end : {rafter.a, rafter.b})
                    farthest = std::max(farthest, std::abs(Dot(end - origin, n)) + rafter.reach + bar.reach);
    }
    return farthest;
}

Panel_s Spreader_c::PanelAt(const db_load_s& load, const Vector_c& origin, const Vector_c& n, const Vector_c& edge,
                            const std::vector<int>& among) const {
    Panel_s panel = PlaneOf(load, n, edge);
    TakeBars(panel, load, origin, among);
    FindBracesOfWall(panel);
    FindBracesBelow(panel, n);
    // A negative id leads to a slab: -7 looks up area 7 of the frame.
    if (const int slab = load.id < 0 ? frame.Area(-load.id) : -1; slab >= 0) FindBarsBelow(panel, frame.areas[static_cast<size_t>(slab)]);
    SpanAcrossJoists(panel, load);
    // Built afresh from a copy of the load, since the lists so far belong to the shorter reach.
    // The value goes on all three axes, which along a unit normal of whatever slope gives at least
    // that reach.
    if (isOnJoists(load, n) && panel.joists.empty())
        if (const double way = WayToJoists(panel, load, origin, among); way > 0) {
            db_load_s onJoists = load;
            onJoists.reach.fill(way);
            return PanelAt(onJoists, origin, n, edge, among);
        }
    TakeArches(panel);
    // If the load stays on the ceiling, the slope of the roof above must not be followed.
    if (ChooseRoofOrCeiling(panel, load)) FollowSlope(panel, load);
    panel.sides = SidesOf(load, panel, origin);
    return panel;
}

Panel_s Spreader_c::PanelOf(const db_load_s& load, const std::vector<Vector_c>& p, const std::vector<int>& among) const {
    Panel_s panel = PanelAt(load, p[0], geometry::NormalOf(p), p[1] - p[0], among);
    Vector_c low = p[0], high = p[0];
    for (const Vector_c& corner : p) {
        low = leastOf(low, corner);
        high = mostOf(high, corner);
    }
    // The diagonal of the box around the load: 3000 by 4000 gives 5000. It widens the box for the
    // near bars and limits how far TowardsWall looks.
    panel.margin = std::max(geometry::Length(high - low), 1000.0);
    // Before the near bars are listed, or bars of other storeys would remain among them.
    LeaveOtherStoreys(panel, low.z, high.z);
    const auto [first, last] = std::ranges::minmax(p, {}, [&panel](const Vector_c& corner) { return Dot(corner, panel.primary); });
    panel.ends = {Dot(first, panel.primary), Dot(last, panel.primary)};
    const Vector_c around{panel.margin, panel.margin, panel.margin};
    low = low - around;
    high = high + around;
    for (const int i : panel.bars) {
        const Bar_s& bar = frame.bars[static_cast<size_t>(i)];
        const Vector_c from = leastOf(bar.a, bar.b), to = mostOf(bar.a, bar.b);
        if (from.x <= high.x && from.y <= high.y && from.z <= high.z && to.x >= low.x && to.y >= low.y && to.z >= low.z)
            panel.near.push_back(i);
    }
    std::erase_if(panel.sides, [&](const Side_s& side) { return !liesBeside(side, low, high); });
    return panel;
}

}  // namespace analysis::spreading
