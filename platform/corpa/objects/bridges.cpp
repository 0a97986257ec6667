#include "corpa/objects/bridges.h"

#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/straight_member.h"

namespace model::objects {

namespace {

constexpr double Above = 1500, Below = 1000, Beside = 150, Widest = 6000;

}  // namespace

void Bridges_c::Add(const Reach_s& beam, const std::vector<double>& ways) {
    constexpr double steepest = 0.6;
    const std::optional<Member_s> member = MemberOf(beam);
    if (!member || std::abs(member->axes.frame.x.z) > steepest) return;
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
            const double along = geometry::Dot(out, beam.run), share = along / beam.length, above = out.z - beam.rise * share;
            const double aside = beam.run.x * out.y - beam.run.y * out.x, away = std::max(0.0, std::abs(aside) - beam.halfWidth - Beside);
            if (along < -Beside || along > beam.length + Beside || above > Above || above < -Below) continue;
            const double way = std::lerp(beam.ways[0], beam.ways[1], share);
            if (aside < 0 || away == 0)
                if (away < left.away) left = {away, way};
            if (aside > 0 || away == 0)
                if (away < right.away) right = {away, way};
        }
        if (left.away + right.away >= Widest) return {};
        ways.push_back(left.away == 0    ? left.way
                       : right.away == 0 ? right.way
                                         : std::lerp(left.way, right.way, left.away / (left.away + right.away)));
    }
    return ways;
}

}  // namespace model::objects
