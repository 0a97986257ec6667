/*
 * Turns the last leg of the picked path by a right angle and finds the point on that line at which
 * the pointer's ray aims. Picks and ray are first taken into the local frame of the snap plane, so
 * the turn needs only x and y, and the result is taken back to global. The point and the indicator
 * are written after the last refusal.
 */
#include "view/scene/perpendicular_snap.h"

#include <algorithm>
#include <optional>

#include "commands/acmd_command_stack.h"
#include "geometry/geo_line_plane.h"
#include "geometry/vector_math.h"
#include "view/mouse3d/toleration.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/world/world_views.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

int startOfLastLeg() {  // the index of a pick; those with a flag only helped to find another
    const int secondLast = acmd_stack_pick_count() - 2;
    // With ids 0, 1, 0 the search starts at index 1, passes over it and answers 0.
    if (acmd_stack_get_pick_id(-1) != 1)
        for (int i = secondLast; i >= 0; --i)
            if (!acmd_stack_get_pick_id(i)) return i;
    return secondLast;
}

std::optional<Vector_c> crossingInPlan(const Vector_c& origin, const Vector_c& way, const Vector_c& a, const Vector_c& b) {
    const double across = Cross(way, b - a).z;
    if (std::abs(a.z - origin.z) > 0.0001 || std::abs(b.z - origin.z) > 0.0001 || std::abs(across) < 1e-9) return std::nullopt;
    // From (0, 0) along (1, 0), a segment from (3, -1) to (3, 1) gives 6 / 2 = 3, so (3, 0).
    return origin + way * (Cross(a - origin, b - a).z / across);
}

}  // namespace

bool glSnapPerpendicularToPicks(Vector_c& point, const Vector_c (&ray)[2], double tolerance, int view, const Vector_c* segment) {
    Vector_c corner, before;
    if (acmd_stack_pick_count() < 2 || !acmd_stack_get_pick(-1, corner) || !acmd_stack_get_pick(startOfLastLeg(), before)) return false;
    geoTransformation_t plane;
    if (diaGetSnapPlane() != 1 || !wrld_get_view_transformation(view, plane)) wrld_get_work_plane(plane);
    const auto local = [&](const Vector_c& p) { return geometry::TransformPoint(plane.toLocal, p); };
    const auto global = [&](const Vector_c& p) { return geometry::TransformPoint(plane.toGlobal, p); };

    corner = local(corner);
    const Vector_c leg = corner - local(before), from = local(ray[0]), to = local(ray[1]);
    // A leg of (3, 4) gives (0.8, -0.6). One along local z has no direction in the plane, so x is
    // taken.
    const Vector_c way = std::abs(leg.x) < 0.0001 && std::abs(leg.y) < 0.0001 ? Vector_c{1, 0, 0} : Normalised({leg.y, -leg.x, 0});
    const Vector_c between = Cross(way, Normalised(to - from));
    // The gap between the two lines is measured along their common normal, which parallel lines
    // lack. The negated comparison also refuses a NaN.
    if (Length(between) < 1e-6 || !(std::abs(Dot(from - corner, Normalised(between))) < tolerance)) return false;

    Vector_c hit;
    // A ray parallel to the snap plane misses it, so the upright plane through the perpendicular
    // is tried next.
    if (!geo_line_intersect_triangle_plane(hit, from, to, corner, corner + Vector_c{1000, 0, 0}, corner + Vector_c{0, 1000, 0}) &&
        !geo_line_intersect_triangle_plane(hit, from, to, corner, corner + way * 1000, corner + Vector_c{0, 0, 1000}))
        return false;
    const auto crossing = segment ? crossingInPlan(corner, way, local(segment[0]), local(segment[1])) : std::nullopt;
    const Vector_c found = crossing && Distance(*crossing, hit) <= tolerance ? *crossing : corner + way * Dot(hit - corner, way);

    // The right-angle mark is a fifth of the distance: 400 at 2000, but 1000 at 8000.
    const double size = std::min(Distance(found, corner) / 5, 1000.0);
    const Vector_c on = Normalised(found - corner) * size, back = Normalised(leg) * -size;
    point = global(found);
    glSnapIndicator() = {
        2, {global(corner), point, global(corner + on), global(corner + on + back), global(corner + back), global(corner + back)}};
    return true;
}
