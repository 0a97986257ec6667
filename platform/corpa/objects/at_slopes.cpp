/*
 * Lets parts follow sloping members whose lines have changed. StayOnRafters works in two passes:
 * level parts that cross a slope are raised whole and then count as slopes themselves, after which
 * inclined parts get each end raised by the slope it met. StayAtLeaning deals with steep members
 * and shifts ends in plan only. Both compare the former points in `before` with the points the
 * model holds now, so a part that has already gone along is corrected only by what is still
 * lacking.
 */
#include "corpa/objects/at_slopes.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/stairs.h"
#include "geometry/current_system.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

// What lies upright on a rafter or ends at it goes on doing so in another bay, where only its slope has changed.
class AtSlopes_c {
public:
    // The slopes are taken over because Keep adds to them; `moving` is only referred to and has to
    // outlive the object.
    AtSlopes_c(std::vector<Slope_s> slopes, const std::unordered_set<int>& moving) : slopes(std::move(slopes)), moving(moving) {}

    // A raised level part serves as a slope for level parts later in `before` and for the inclined
    // ones that end at it. Level parts whose two ends have shifted differently are passed over,
    // since one move of the whole could not suit both.
    void Keep(const std::vector<const Reach_s*>& before) {
        std::map<double, Ids_t> level;  // by how far they rise
        AlikeMeasures_c alike(0.05);
        for (const Reach_s* one : before) {
            PartAxes_s axes;
            if (!IsStraightPart(*one, axes) || !CanMoveWhole(one->id, moving) || std::abs(axes.frame.x.z) > 1e-6) continue;
            const Vector_c &a = one->points[0], &b = one->points[1], by = PointsThatLie(one->id)[0] - a;
            if (Distance(PointsThatLie(one->id)[1], b + by) > PointTolerance) continue;
            const std::optional<double> rise = riseOfLevel(a, b, by, MiddleOfSection(axes), std::max(axes.height, axes.width) / 2);
            if (!rise || std::abs(*rise) < PointTolerance) continue;
            level[alike(*rise)].push_back(one->id);
            const Vector_c to = by + Vector_c{0, 0, *rise};
            // The new line holds the shift already made and the rise still to come, because
            // nothing is moved until this loop is over.
            slopes.push_back(
                {.a = a, .b = b, .newA = a + to, .newB = b + to, .id = one->id, .height = axes.height, .middle = MiddleOfSection(axes)});
        }
        const geometry::SystemScope global{geoTransformation_t()};
        // The level parts have to move before the second pass reads its points, or ends that went
        // along with them would be raised from an outdated height.
        for (const auto& [rise, ids] : level) Model_i::Get()->MoveObjects(ids, {0, 0, rise});
        for (const Reach_s* one : before) {
            PartAxes_s axes;
            if (!IsStraightPart(*one, axes) || std::abs(axes.frame.x.z) < 1e-6) continue;
            const std::vector<Vector_c> now = PointsThatLie(one->id);
            const double rises[] = {riseOfEnd(one->id, one->points[0], now[0]), riseOfEnd(one->id, one->points[1], now[1])};
            if (std::max(std::abs(rises[0]), std::abs(rises[1])) < PointTolerance) continue;
            DragPoints(
                one->id,
                [&](const Vector_c& p) {
                    // Ends are told apart by exact comparison with `now`; a point that is not the
                    // first one takes the second rise.
                    return p + Vector_c{0, 0, rises[p == now[0] ? 0 : 1]};
                },
                moving);
        }
    }

private:
    static constexpr double Beside = 50;

    static double shareOf(const Vector_c& p, const Vector_c& from, const Vector_c& to) {  // seen from above
        const Vector_c run{to.x - from.x, to.y - from.y, 0}, out{p.x - from.x, p.y - from.y, 0};
        // Beyond either end the share stays at 0 or 1, so a point past the end takes the height of
        // the end itself.
        return std::clamp(Dot(out, run) / Dot(run, run), 0.0, 1.0);
    }

    // A web member 100 high and 2000 long is at a node within 150 of either end: share 0.05 lies
    // 100 away and counts, share 0.1 lies 200 away and does not.
    static bool isAtNode(const Slope_s& slope, double share) {
        return slope.isWeb && std::min(share, 1 - share) * Distance(slope.a, slope.b) < slope.height + Beside;
    }

    static bool isNear(const Slope_s& slope, const Vector_c& a, const Vector_c& b) {  // most are far away, and there may be thousands
        // Only the plan is compared here; the callers test heights themselves.
        const double reach = slope.height + Beside;
        const auto overlap = [reach](double a, double b, double c, double d) {
            return std::max(a, b) > std::min(c, d) - reach && std::min(a, b) < std::max(c, d) + reach;
        };
        return overlap(a.x, b.x, slope.a.x, slope.b.x) && overlap(a.y, b.y, slope.a.y, slope.b.y);
    }

    // Crosses both lines in plan and answers from the first slope that fits, so the order of
    // `slopes` decides where several do.
    std::optional<double> riseOfLevel(const Vector_c& a, const Vector_c& b, const Vector_c& by, const Vector_c& middle, double half) const {
        for (const Slope_s& slope : slopes) {
            if (!isNear(slope, a, b)) continue;
            const Vector_c run = slope.b - slope.a, way = b - a, out = slope.a - a;
            const double turn = way.x * run.y - way.y * run.x;
            // The cross product divided by both lengths is the sine of the angle in plan, so lines
            // less than 30 degrees apart are passed over.
            if (std::abs(turn) < 0.5 * std::hypot(way.x, way.y) * std::hypot(run.x, run.y)) continue;  // along it
            const double along = (out.x * run.y - out.y * run.x) / turn, share = (out.x * way.y - out.y * way.x) / turn;
            // The part may end short of the slope: with a slope 200 high and a part 3000 long the
            // margin is 150 / 3000 = 0.05 of its length.
            const double margin = (slope.height / 2 + Beside) / Distance(a, b);
            if (along < -margin || along > 1 + margin || share < 0 || share > 1 || isAtNode(slope, share)) continue;
            const Vector_c at = a + way * along, on = slope.a + run * share;
            constexpr double mostGap = 20;
            const double above = at.z + middle.z - on.z - slope.middle.z, touching = slope.height / 2 + half;
            // With a slope 200 high and `half` 50, touching is 150. A bracing takes only what
            // rests on top of it, with `above` between 130 and 170; other slopes take what lies
            // less than 200 above or below.
            if (slope.isBracing ? std::abs(above - touching) < mostGap : std::abs(above) < touching + Beside)
                return riseAt(slope, at, at + by);
        }
        return std::nullopt;
    }

    // Finds the slope that the end met at its former place; without one the answer is 0 and the
    // end stays.
    double riseOfEnd(int id, const Vector_c& was, const Vector_c& is) const {
        const Slope_s* best = nullptr;
        double inside = -1;  // where diagonals meet at a chord, that is the one that goes on; at its splice, the deepest
        for (const Slope_s& slope : slopes) {
            if (slope.id == id || slope.isBracing || !isNear(slope, was, was)) continue;
            const double share = shareOf(was, slope.a, slope.b);
            const Vector_c on = slope.a + (slope.b - slope.a) * share;
            const bool isThere = std::hypot(on.x - was.x, on.y - was.y) < slope.height / 2 + Beside && !isAtNode(slope, share);
            if (!isThere || std::abs(on.z - was.z) > slope.height + Beside) continue;
            const double within = std::min(share, 1 - share) * Distance(slope.a, slope.b);
            // With `inside` at -1 the first candidate passes the first test as long as
            // PointTolerance is below 1, so `best` is set before its height is read.
            if (within > inside + PointTolerance || (within > inside - PointTolerance && slope.height > best->height)) {
                inside = within;
                best = &slope;
            }
        }
        return best ? riseAt(*best, was, is) : 0;
    }

    // Keeps the vertical gap. A point at 1200 over an old line at 1000, still at 1200 where the
    // new line is at 1300, rises by 1300 - 1000 + 0 = 300, and is again 200 above.
    static double riseAt(const Slope_s& slope, const Vector_c& was, const Vector_c& is) {
        const auto height = [](const Vector_c& p, const Vector_c& from, const Vector_c& to) {
            return from.z + (to.z - from.z) * shareOf(p, from, to);
        };
        return height(is, slope.newA, slope.newB) - height(was, slope.a, slope.b) + was.z - is.z;
    }

    std::vector<Slope_s> slopes;
    const std::unordered_set<int>& moving;
};

}  // namespace

void StayOnRafters(std::vector<Slope_s> slopes, const std::vector<const Reach_s*>& before, const std::unordered_set<int>& moving) {
    AtSlopes_c(std::move(slopes), moving).Keep(before);
}

void StayAtLeaning(const std::vector<Slope_s>& slopes, const std::unordered_map<int, const Reach_s*>& before,
                   const std::unordered_set<int>& moving) {
    constexpr double steep = 0.8, beside = 50;
    const auto axisAt = [](const Vector_c& a, const Vector_c& b, double z) { return a + (b - a) * ((z - a.z) / (b.z - a.z)); };
    for (const Slope_s& slope : slopes) {
        // axisAt divides by the difference in height, which a steep axis keeps well away from
        // zero.
        if (std::abs(slope.x.z) < steep) continue;
        geometry::Extrema_c box;
        // The box spans the old and the new axis, so parts are found whether or not they have gone
        // along already.
        for (const Vector_c& p : {slope.a, slope.b, slope.newA, slope.newB}) box.Add(p);
        box.Grow(slope.height);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = id == slope.id || moving.contains(id) ? before.end() : before.find(id);
            if (known == before.end() || known->second->points.size() != 2 || !read<db_part_s>(id)) continue;
            // `now` is a copy, so ends can still be matched while DragPoints changes the part. It
            // is read anew for each slope, which lets a part between two leaning members have each
            // end corrected in turn.
            const std::vector<Vector_c>&was = known->second->points, now = PointsThatLie(id);
            const auto placeOf = [&](const Vector_c& p) {
                const Vector_c& former = was[p == now[0] ? 0 : 1];
                const Vector_c on = axisAt(slope.a, slope.b, former.z);
                const double along = Dot(former - slope.a, slope.x), length = Distance(slope.a, slope.b);
                if (Distance(former, slope.a + slope.x * along) > slope.height / 2 + beside) return p;
                if (along < slope.height || along > length - slope.height) return p;
                // The offset from the axis in plan is kept. If an axis from (0,0,0) to
                // (1000,0,4000) now ends at (1000,0,5000), an end at height 2000 goes from x 500
                // to 400, a shift of -100.
                const Vector_c by = axisAt(slope.newA, slope.newB, p.z) - on - (p - former);
                return p + Vector_c{by.x, by.y, 0};
            };
            if (std::ranges::any_of(now, [&](const Vector_c& p) { return Distance(placeOf(p), p) > PointTolerance; }))
                DragPoints(id, placeOf, moving);
        }
    }
}

}  // namespace model::objects
