/*
 * Moves purlins that rest on arches after an arch has changed, so that each keeps its distance
 * from the curve and its place in plan. ArchesAmong has to run before the change, as it stores
 * three points and the depth of each upright arch; KeepOnArches runs afterwards and reads the same
 * parts again. The old circle decides what rested on the arch, the new one gives height and tilt.
 * All shifts are worked out first and gathered in rows, and nothing moves until the last arch is
 * done.
 */
#include "corpa/objects/kept_on_arches.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/rolled_parts.h"
#include "geometry/current_system.h"
#include "voluma/unroll.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

// `x` and `z` are the centre's place along `level` and its height.
struct Arc_s {  // seen along its axis
    Vector_c level, normal;
    double x = 0, z = 0, radius = 0;  // of its middle, and how far it is away

    double Away(const Vector_c& p) const { return std::hypot(Dot(p, level) - x, p.z - z); }
    double Angle(const Vector_c& p) const { return std::atan2(Dot(p, level) - x, p.z - z); }  // from its crown
};

std::array<Vector_c, 3> pointsOn(const db_part_s& arch) {
    if (!arch.contour.empty()) return {arch.contour.at(0).p, arch.contour.at(1).p, arch.contour.at(2).p};
    const std::vector<Vector_c> curve = CurvePoints(arch, 2);
    return {curve.at(0), curve.at(1), curve.at(2)};
}

// None if the points lay out no circle or its axis isn't level, as `level` comes from crossing
// that axis with the vertical.
std::optional<Arc_s> arcThrough(const std::array<Vector_c, 3>& p) {
    solids::Arc_s arc;
    if (!solids::ArcThrough(p[0], p[1], p[2], arc) || std::abs(arc.up.z) > 1e-6) return std::nullopt;
    const Vector_c level = Normalised(Cross({0, 0, 1}, arc.up));
    const Vector_c centre = arc.middle - arc.out * arc.radius;
    return Arc_s{.level = level, .normal = arc.up, .x = Dot(centre, level), .z = centre.z, .radius = arc.radius};
}

}  // namespace

std::vector<Arch_s> ArchesAmong(const std::vector<int>& ids) {
    std::vector<Arch_s> arches;
    for (const int id : ids) {
        const db_part_s* const part = read<db_part_s>(id);
        if (!part || !ArcOf(*part)) continue;
        const Arch_s arch{id, pointsOn(*part), GetProfileSize(part->profile).height};
        if (arcThrough(arch.through)) arches.push_back(arch);
    }
    return arches;
}

void KeepOnArches(const std::vector<Arch_s>& arches, const std::vector<Reach_s>& before, const std::unordered_set<int>& moving) {
    struct Row_s {  // of purlins on one line
        Vector_c at, by, axis;
        double turn = 0;
        Ids_t ids;
    };
    std::vector<Row_s> rows;
    std::unordered_set<int> known(moving);
    for (const Arch_s& arch : arches) {
        const std::optional<Arc_s> was = arcThrough(arch.through), is = arcThrough(pointsOn(*read<db_part_s>(arch.id)));
        if (!was || !is) continue;
        constexpr double beside = 50;
        const double place = Dot(arch.through[0], was->normal);
        const auto [first, last] = std::minmax({Dot(arch.through[0], was->level), Dot(arch.through[2], was->level)});
        for (const Reach_s& one : before) {
            // Ids in `known` are passed over: what moves anyway, and purlins that an earlier arch
            // has taken, so none is moved twice.
            const db_part_s* const part = one.points.size() == 2 && !known.contains(one.id) ? read<db_part_s>(one.id) : nullptr;
            PartAxes_s axes;
            if (!part || part->radius != 0 || !part->contour.empty() || !PlacePart(*part, axes)) continue;
            const Vector_c& p = one.points[0];
            const auto [from, to] = std::minmax({Dot(p, was->normal), Dot(one.points[1], was->normal)});
            const double over = was->Away(p) - was->radius, along = Dot(p, was->level);
            const bool isThere = from < place + beside && to > place - beside && along > first - beside && along < last + beside;
            // Only the upper half of the circle counts, since the new height below takes the
            // positive root.
            if (!isThere || std::abs(Dot(axes.frame.x, was->normal)) < 1 - 1e-6 || p.z < was->z) continue;
            if (std::abs(over) > arch.depth / 2 + std::max(axes.height, axes.width) + beside) continue;
            // With a new radius of 4800 and a purlin 200 outside it, `radius` is 5000; at `out`
            // 3000 the purlin ends 4000 above the new centre.
            const double out = Dot(axes.a, is->level) - is->x, radius = is->radius + over;  // it keeps its place in plan
            // Too far out for the new curve to pass under it: it stays, and another arch may still
            // take it.
            if (std::abs(out) >= radius) continue;
            known.insert(one.id);
            const Vector_c by{0, 0, is->z + std::sqrt(radius * radius - out * out) - axes.a.z};
            const Vector_c outwards = was->level * std::sin(was->Angle(p)) + Vector_c{0, 0, std::cos(was->Angle(p))};
            const double upright = std::abs(Dot(axes.frame.y, outwards));
            const bool isSquare = upright > 1 - 1e-6 || upright < 1e-3;  // to the arch, else it stands as it did
            // From 30 degrees off the crown to 36 it rolls by 6.
            const double turn = isSquare ? is->Angle(axes.a + by) - was->Angle(p) : 0;
            const auto isOnLine = [&](const Row_s& row) {
                return geometry::Length(Cross(row.at - axes.a, row.axis)) < PointTolerance && std::abs(row.turn - turn) < 1e-9 &&
                       geometry::Distance(row.by, by) < PointTolerance;
            };
            // Up crossed with `level` gives an axis about which a right-handed turn leads from up
            // towards `level`, the way Angle counts.
            const auto row = std::ranges::find_if(rows, isOnLine);
            (row == rows.end() ? rows.emplace_back(axes.a, by, Cross({0, 0, 1}, is->level), turn, Ids_t()) : *row).ids.push_back(one.id);
        }
    }
    const geometry::SystemScope global{geoTransformation_t()};
    for (const Row_s& row : rows) {
        // The move comes first, as the roll turns about the line where the row then lies.
        if (geometry::Length(row.by) > PointTolerance) Model_i::Get()->MoveObjects(row.ids, row.by);
        if (std::abs(row.turn) > 1e-6) RollParts(row.ids, row.at + row.by, row.axis, row.turn);
    }
}

}  // namespace model::objects
