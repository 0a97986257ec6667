/*
 * Finds which stretch of a cut part is worth drawing, by comparing its box with that of the part
 * it cuts. The comparison is made in a system whose x runs along the cut part's axis from its
 * start, so that x values are distances along the axis. The boxes are read after that system has
 * become current, and the overlap is turned back to the display system at the end. An early return
 * moves neither end and gives no overlap.
 */
#include "view/drawers/grafo/cut_shortening.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "base/model_library.h"
#include "geometry/geo_transformation.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/part_drawer.h"

namespace {

// Where the edges of a box pass through the strip between two values of y.
geometry::Extrema_c withinStrip(const std::vector<Vector_c>& corners, double low, double high) {
    geometry::Extrema_c found;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c& a = corners[i];
        if (a.y >= low && a.y <= high) found.Add(a);
        // The bits of a corner's index tell its side in three directions, so adding 1, 2 or 4
        // leads to a neighbour. Skipping set bits visits an edge once: corner 1 goes to 3 and 5,
        // not back to 0.
        for (const size_t step : {1, 2, 4}) {
            if (i & step) continue;
            const Vector_c along = corners[i + step] - a;
            // An edge along the strip has no crossing, and its rise would be a divisor near 0; its
            // corners have been tested already.
            if (geometry::Length(along) < 1 || std::abs(along.y) < 1e-9) continue;
            for (const double y : {low, high})
                if (const double t = (y - a.y) / along.y; t > -0.0001 && t < 1.0001) found.Add(a + along * t);
        }
    }
    return found;
}

}  // namespace

drPartBox_t drPartBoxInFrame(int id) {
    drPartBox_t result;
    db_part_s part;
    drPoints_t p;
    geoMatrix4x3_t own;
    if (!drReadRecord(id, part) || !models().GetCoordinateSystem(id, p.data()) || !geo_matrix_from_three_points(p[0], p[1], p[2], own))
        return result;
    const posGeometryData_c profile = gdGeometryDataProvider_c(part.type, part.kind).GetData(part.profile).geometry.data;
    const double length = geometry::Distance(p[0], p[1]);
    const double y = std::ranges::max(profile.values[0]) / 2, z = std::ranges::max(profile.values[1]) / 2;
    // Bit 1 is the end of the part, bits 2 and 4 the sides of the profile, centred on the axis:
    // corner 5 is (length, -y, z). withinStrip relies on this order.
    for (int i = 0; i < 8; ++i)
        result.box.Add(result.corners.emplace_back(geometry::TransformPoint(own, {i & 1 ? length : 0, i & 2 ? y : -y, i & 4 ? z : -z})));
    return result;
}

drCutShortening_t drComputeCutShortening(int id) {
    drCutShortening_t result;
    db_part_s cut;
    drPoints_t p;
    if (!drReadRecord(id, cut) || !models().GetCoordinateSystem(id, p.data())) return result;
    // Printed and no more. A part that can not be read has no corners, so met stays empty and
    // nothing moves.
    if (!models().dbGetObjectType(cut.part)) std::printf("database error: beam to cut not found\n");

    const std::array<double, 3> measures = drViewAxisMeasures(p);
    result.isEdgeOn = std::abs(measures[0]) <= 10 && std::abs(measures[1]) <= 10;
    const Vector_c along = p[1] - p[0];
    if (result.isEdgeOn || (std::abs(along.x) < 1 && std::abs(along.y) < 1)) return result;

    const geoTransformation_t display = geometry::Current();
    const geometry::SystemScope restored(display);
    if (!geo_set_transformation_by_three_points(p[0], p[1], p[0] + geoLeftInPlan(along).GetNormal() * 1000)) return result;
    const geometry::Extrema_c own = drPartBoxInFrame(id).box, met = withinStrip(drPartBoxInFrame(cut.part).corners, own.min.y, own.max.y);
    if (met.IsEmpty() || met.min.x > own.max.x || own.min.x > met.max.x) return result;

    const double x1 = std::max(own.min.x, met.min.x), x2 = std::min(own.max.x, met.max.x);
    const double y1 = std::max(own.min.y, met.min.y), y2 = std::min(own.max.y, met.max.y);
    const double length = geometry::Length(along), shortest = 100;
    // On an axis of 1000 crossed from 300 to 500, start becomes 301 and end -501. The limits keep
    // more than 99 of the length: a crossing that begins at 950 does not move the start.
    if (x1 > 0 && x1 < length - shortest) result.start = x1 + 1;
    if (x2 > result.start + shortest && x2 < length) result.end = x2 - length - 1;
    result.overlap = {{x1, y1, 0}, {x2, y1, 0}, {x2, y2, 0}, {x1, y2, 0}};
    geo_change_transformation(display, 4, result.overlap.data());
    return result;
}
