/*
 * Puts the ends of straight bars back onto the bars at which they ended before everything moved.
 * Bars_c pairs the former points of each bar with the present ones and picks the legs: leaning
 * bars at which others end. Returned works outwards from these in waves, correcting what ended on
 * a leg, then what ended on that, and so on. Who ends at whom is read from the former places,
 * while corrections gather in `wanted`; EndOnLegs drags the parts only when all are known.
 */
#include "corpa/objects/ends_on_legs.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "corpa/objects/access.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"
#include "geometry/geo_box_index.h"
#include "geometry/segments.h"

using geometry::Distance;

namespace model::objects {

namespace {

constexpr double onAxis = 1;

struct Bar_s {
    int id;
    std::array<Vector_c, 2> then, now, wanted = now;
    double reach = onAxis;  // from its axis, to where others end at it
    bool isLeg = false;

    // The sine of the slope: 0 is level, 1 upright, and the 0.7 of IsSteep about 44 degrees.
    // Bars_c leaves out bars shorter than onAxis, so the length isn't 0.
    double Steepness() const { return std::abs(then[1].z - then[0].z) / Distance(then[0], then[1]); }
    bool IsPlumb() const { return std::hypot(then[1].x - then[0].x, then[1].y - then[0].y) < onAxis; }
    bool Carries(const Vector_c& end) const { return geometry::DistanceToSegment(end, then[0], then[1]) < reach; }
    bool IsSteep() const {
        constexpr double steep = 0.7;
        return Steepness() > steep;
    }
    bool RisesBeside(const Bar_s& other) const {  // it doesn't carry that on its head, as a footing does
        const auto [low, high] = std::minmax(then[0].z, then[1].z);
        const auto [from, to] = std::minmax(other.then[0].z, other.then[1].z);
        return std::min(high, to) - std::max(low, from) > Joint;
    }
    // Keeps the offset that the end had from the axis. A leg is compared at the end's own height,
    // so the shift is level: where its axis went from x 50 to 100 and the end is still at 50, that
    // goes 50 along x. On other bars the nearest point counts.
    Vector_c WayOf(const Bar_s& other, size_t end) const {  // back to this one
        const auto atHeight = [](const std::array<Vector_c, 2>& axis, double z) {
            return axis[0] + (axis[1] - axis[0]) * ((z - axis[0].z) / (axis[1].z - axis[0].z));
        };
        const Vector_c &was = other.then[end], &is = other.wanted[end];
        if (isLeg) return atHeight(wanted, is.z) - is + (was - atHeight(then, was.z));
        const auto nearest = [](const std::array<Vector_c, 2>& axis, const Vector_c& p) {
            return axis[0] + (axis[1] - axis[0]) * geometry::PlaceOnSegment(p, axis[0], axis[1]);
        };
        return nearest(wanted, is) - is + (was - nearest(then, was));
    }
};

class Bars_c {
public:
    explicit Bars_c(const std::vector<Reach_s>& before) {
        std::vector<geometry::Extrema_c> boxes;
        for (const Reach_s& one : before) {
            const auto* const part = one.points.size() == 2 ? read<db_part_s>(one.id) : nullptr;
            const std::vector<Vector_c> now = part ? PointsThatLie(one.id) : std::vector<Vector_c>();
            if (!part || typeOf(one.id) != DB_PART || part->radius != 0 || now.size() != 2) continue;
            if (Distance(one.points[0], one.points[1]) < onAxis) continue;
            PartAxes_s axes;
            Bar_s& bar = bars.emplace_back(Bar_s{one.id, {one.points[0], one.points[1]}, {now[0], now[1]}});
            if (bar.IsSteep() && PlacePart(*part, axes)) bar.reach = std::max(axes.height, axes.width) / 2 + Joint;  // some end at its side
            // One box for each bar, in the same order, as what the index finds is used as a place
            // in `bars`.
            geometry::Extrema_c& box = boxes.emplace_back();
            for (const Vector_c& p : one.points) box.Add(p);
            box.Grow(onAxis);
        }
        index = geoBoxIndex_c(std::move(boxes));
        findLegs();
    }

    std::vector<Bar_s> Returned(const std::unordered_set<int>& staying) {
        std::set<size_t> carrying, returned;
        for (size_t i = 0; i < bars.size(); ++i)
            if (bars[i].isLeg) carrying.insert(i);
        std::set<std::pair<size_t, size_t>> known;  // bars with their ends
        while (!carrying.empty()) {
            std::set<size_t> next;
            for (const size_t carrier : carrying)
                forEachEndOn(bars[carrier], [&](size_t i, size_t end) {
                    Bar_s& bar = bars[i];
                    // The first carrier to reach an end settles it, which also stops the waves
                    // where bars carry each other in a circle. Those in `staying` pass nothing on.
                    if (bar.isLeg || staying.contains(bar.id) || !known.emplace(i, end).second) return;
                    // Ahead of the check on the shift, as a bar that needs no correction may still
                    // carry others that do.
                    next.insert(i);
                    const Vector_c by = bars[carrier].WayOf(bar, end);
                    if (geometry::Length(by) < PointTolerance) return;
                    bar.wanted[end] += by;
                    // The other end of a plumb bar follows sideways, so the bar stays plumb.
                    if (bar.IsPlumb()) bar.wanted[1 - end] += Vector_c{by.x, by.y, 0};
                    returned.insert(i);
                });
            carrying = std::move(next);
        }
        std::vector<Bar_s> found;
        for (const size_t i : returned) found.push_back(bars[i]);
        return found;
    }

private:
    template <class Do>
    void forEachEndOn(const Bar_s& carrier, const Do& act) const {
        geometry::Extrema_c box;
        for (const Vector_c& p : carrier.then) box.Add(p);
        box.Grow(carrier.reach);
        for (const uint32_t i : index.Find(box))
            for (const size_t end : {0, 1})
                if (&bars[i] != &carrier && carrier.Carries(bars[i].then[end])) act(i, end);
    }

    // They lean, and others end at them. What ends at a steeper one is a brace: what only touches its side belongs to the floor there.
    void findLegs() {
        constexpr double steeper = 0.01;
        std::set<size_t> braces;
        for (size_t i = 0; i < bars.size(); ++i)
            if (bars[i].IsSteep())
                forEachEndOn(bars[i], [&](size_t other, size_t) {
                    bars[i].isLeg = !bars[i].IsPlumb();
                    // Two legs of equal slope that meet at the top differ by less than 0.01, so
                    // neither becomes a brace; a bar of 0.8 that ends beside a post of 1.0 does.
                    if (bars[other].Steepness() < bars[i].Steepness() - steeper && bars[i].RisesBeside(bars[other])) braces.insert(other);
                });
        // Only after the loop: a later turn could make a brace a leg again, and a smaller reach
        // would change what it is found to carry.
        for (const size_t i : braces) {
            bars[i].isLeg = false;
            bars[i].reach = onAxis;
        }
    }

    std::vector<Bar_s> bars;
    geoBoxIndex_c index{std::vector<geometry::Extrema_c>()};
};

}  // namespace

void EndOnLegs(const std::vector<Reach_s>& before, const std::unordered_set<int>& staying,
               const std::function<void(int part, const PlaceOfPoint_t&)>& drag) {
    for (const Bar_s& bar : Bars_c(before).Returned(staying)) {
        if (IsLocked(bar.id)) continue;
        // Each point gets the wanted place of the end that it is nearer to now, so the part must
        // not have moved since Bars_c read it.
        drag(bar.id, [&bar](const Vector_c& p) { return bar.wanted[Distance(p, bar.now[0]) < Distance(p, bar.now[1]) ? 0 : 1]; });
    }
}

}  // namespace model::objects
