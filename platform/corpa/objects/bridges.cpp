/*
 * Works out how far the ends of bridge beams, and the points of parts near them, go up when one
 * house moves. SplicedBridgeFrom walks from the first length to the far end and shares the rise
 * out among the lengths. Bridges_c collects beams with the ways of their ends; PartsAround then
 * finds candidates, and WaysOf interpolates for their points along a beam and between two. Beams
 * have to be added before either is asked.
 */
#include "corpa/objects/bridges.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

// Steepest is compared with the z of a member's axis: for a length of 1, 0.6 is a slope of about
// 37 degrees. It also keeps out upright members, whose run of 0 would end up as a divisor.
constexpr double Above = 1500, Below = 1000, Beside = 150, Widest = 6000, Steepest = 0.6;

Vector_c runOf(const std::vector<Vector_c>& points) { return {points[1].x - points[0].x, points[1].y - points[0].y, 0}; }

// What goes on from there in the same direction, as seen from above
std::optional<Reach_s> nextLength(const Reach_s& one, const Vector_c& joint) {
    geometry::Extrema_c around;
    around.Add(joint);
    around.Grow(Joint);
    const Vector_c run = geometry::Normalised(runOf(one.points));
    for (const int id : Model_i::Get()->ObjectsInBox(around)) {
        if (id == one.id || typeOf(id) != DB_PART || find(id)->father) continue;
        Reach_s next{.id = id, .points = PointsThatLie(id)};
        const std::optional<Member_s> member = MemberOf(next);
        if (!member || std::abs(member->axes.frame.x.z) > Steepest) continue;
        const Vector_c own = runOf(next.points);
        const size_t near = geometry::Distance(next.points[0], joint) < Joint ? 0 : 1;
        const bool goesOn = geometry::Dot(own, run) * (near ? -1 : 1) * geometry::Dot(joint - one.points[0], run) >= 0;
        // `run` has a length of 1, so this compares the sine of the angle between them with 0.01,
        // about half a degree.
        const bool isInLine = geometry::Length(geometry::Cross(own, run)) < 0.01 * geometry::Length(own);
        if (isInLine && goesOn && geometry::Distance(next.points[near], joint) < Joint) return next;
    }
    return std::nullopt;
}

}  // namespace

SplicedBridge_s SplicedBridgeFrom(const Reach_s& first, size_t near, double way) {
    const std::optional<Member_s> member = MemberOf(first);
    if (!member || std::abs(member->axes.frame.x.z) > Steepest) return {};
    // The first length counts too, so at most 19 are added, whatever stands in the model.
    constexpr size_t most = 20;
    SplicedBridge_s bridge{.lengths = {{first, {}}}, .end = first.points[1 - near]};
    // For each length, the index of its end that is nearer to the first house.
    std::vector<size_t> starts{near};
    while (bridge.lengths.size() < most) {
        std::optional<Reach_s> next = nextLength(bridge.lengths.back().own, bridge.end);
        if (!next) break;
        starts.push_back(geometry::Distance(next->points[0], bridge.end) < Joint ? 0 : 1);
        bridge.end = next->points[1 - starts.back()];
        bridge.lengths.push_back({std::move(*next), {}});
    }
    const auto slopes = [](const SplicedBridge_s::Length_s& one) {
        return std::abs(one.own.points[0].z - one.own.points[1].z) > PointTolerance;
    };
    const bool isLevel = std::ranges::none_of(bridge.lengths, slopes);
    const auto runAlong = [&](const SplicedBridge_s::Length_s& one) {
        // Once one length slopes, level ones count as 0 and take no share. If all are level, all
        // share by their length.
        return isLevel || slopes(one) ? geometry::Length(runOf(one.own.points)) : 0;
    };
    double whole = 0, from = 0;
    for (const SplicedBridge_s::Length_s& one : bridge.lengths) whole += runAlong(one);
    for (size_t i = 0; i < starts.size(); ++i) {
        SplicedBridge_s::Length_s& one = bridge.lengths[i];
        const double to = from + runAlong(one);
        // With sloping lengths of 4000 and 4000, a level one of 2000 between them and a way of
        // 100, the whole is 8000: the first goes from 100 to 50, the level one has 50 at both
        // ends, the last goes from 50 to 0.
        one.ways = {way * (1 - from / whole), way * (1 - to / whole)};
        // `ways` follows the order of the length's own points, which may run towards the first
        // house.
        if (starts[i]) std::swap(one.ways[0], one.ways[1]);
        from = to;
    }
    return bridge;
}

void Bridges_c::Add(const Reach_s& beam, const std::vector<double>& ways) {
    const std::optional<Member_s> member = MemberOf(beam);
    if (!member || std::abs(member->axes.frame.x.z) > Steepest) return;
    const bool isForward = beam.points[0].x < beam.points[1].x - 1 ||
                           (beam.points[0].x < beam.points[1].x + 1 && beam.points[0].y < beam.points[1].y);  // left is left for all
    const Vector_c &a = beam.points[isForward ? 0 : 1], &b = beam.points[isForward ? 1 : 0];
    const double length = std::hypot(b.x - a.x, b.y - a.y);
    beams.push_back({.a = a,
                     .run = Vector_c{b.x - a.x, b.y - a.y, 0} / length,
                     .length = length,
                     .rise = b.z - a.z,
                     .ways = {ways[isForward ? 0 : 1], ways[isForward ? 1 : 0]},
                     .halfWidth = std::max(member->axes.width, member->axes.height) / 2});
    around.Add(a);
    around.Add(b);
}

Ids_t Bridges_c::PartsAround() const {
    // One box spans all beams, so what lies between two of them is found as well.
    geometry::Extrema_c box = around;
    box.Grow(Above);
    Ids_t parts = beams.empty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box);
    std::erase_if(parts, [](int id) { return typeOf(id) != DB_PART || find(id)->father; });
    return parts;
}

std::vector<double> Bridges_c::WaysOf(const std::vector<Vector_c>& points) const {
    struct Side_s {
        double away = Widest, way = 0;
    };
    std::vector<double> ways;
    for (const Vector_c& p : points) {
        Side_s left, right;
        for (const Beam_s& beam : beams) {
            const Vector_c out = p - beam.a;
            // `above` is measured from the beam's sloping line at that place, not from its start.
            const double along = geometry::Dot(out, beam.run), share = along / beam.length, above = out.z - beam.rise * share;
            const double aside = beam.run.x * out.y - beam.run.y * out.x, away = std::max(0.0, std::abs(aside) - beam.halfWidth - Beside);
            if (along < -Beside || along > beam.length + Beside || above > Above || above < -Below) continue;
            const double way = std::lerp(beam.ways[0], beam.ways[1], share);
            // A negative `aside` means that the beam is to the left of the point. A point at the
            // beam itself has it on both sides, so it needs no second one.
            if (aside < 0 || away == 0)
                if (away < left.away) left = {away, way};
            if (aside > 0 || away == 0)
                if (away < right.away) right = {away, way};
        }
        // A side without a beam still has 6000, so this also refuses points that have a beam on
        // one side only.
        if (left.away + right.away >= Widest) return {};
        // With the left beam 1000 away going up 100, and the right one 3000 away going up 20, the
        // share is 0.25 and the point goes up 80.
        ways.push_back(left.away == 0    ? left.way
                       : right.away == 0 ? right.way
                                         : std::lerp(left.way, right.way, left.away / (left.away + right.away)));
    }
    return ways;
}

}  // namespace model::objects
