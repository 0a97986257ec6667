/*
 * Rotates points, builds and turns frames, and meets lines with planes. A frame is held as points:
 * an origin and points lying along its axes. The tilt and turn functions first get unit axes from
 * geo_frame_axes, rotate those, and put the points back 1000 from the origin, so earlier distances
 * are lost. Angles are in radians for the rotations about y and z, and in degrees elsewhere.
 */
#include "geometry/geo_frame.h"

#include <cmath>
#include <numbers>

using geometry::Cross;
using geometry::Dot;

namespace {

constexpr double degree = std::numbers::pi / 180;

Vector_c at1000(const Vector_c& origin, const Vector_c& direction) { return origin + direction.GetNormal() * 1000; }

}  // namespace

void geo_rotate_points_about_y(double angle, const Vector_c& centre, int n, Vector_c* points) {
    // Copied because the centre may be one of the points being moved.
    const Vector_c about = centre;
    const double c = std::cos(angle), s = std::sin(angle);
    for (int i = 0; i < n; ++i) {
        const Vector_c p = points[i] - about;
        // A positive quarter turn takes +X to +Z.
        points[i] = about + Vector_c{p.x * c - p.z * s, p.y, p.x * s + p.z * c};
    }
}

void geo_rotate_points_about_z(double angle, const Vector_c& centre, int n, Vector_c* points) {
    const Vector_c about = centre;
    const double c = std::cos(angle), s = std::sin(angle);
    for (int i = 0; i < n; ++i) {
        const Vector_c p = points[i] - about;
        // A positive quarter turn takes +X to +Y.
        points[i] = about + Vector_c{p.x * c - p.y * s, p.x * s + p.y * c, p.z};
    }
}

bool geo_rotate_points_about_axis(double degrees, const Vector_c& axis, const Vector_c& axisPoint, int n, Vector_c* points) {
    Vector_c a = axis;
    // The rotation formula holds only for an axis of length 1, so the copy is brought to length
    // before use.
    if (n == 0 || !points || !geoSetLength(a)) return false;
    const Vector_c about = axisPoint;
    const double c = std::cos(degrees * degree), s = std::sin(degrees * degree);
    for (int i = 0; i < n; ++i) {
        const Vector_c p = points[i] - about;
        // The sine term is subtracted, so a positive angle turns clockwise seen against the axis:
        // 90 degrees about +Z take +X to -Y, opposite to geo_rotate_points_about_z.
        points[i] = about + p * c - Cross(a, p) * s + a * (Dot(a, p) * (1 - c));
    }
    return true;
}

bool geo_frame_axes(const Vector_c& origin, const Vector_c& p1, const Vector_c& p2, Vector_c& x, Vector_c& y, Vector_c& z) {
    // Computed before anything is written, so the outputs may share storage with the inputs. y
    // keeps the direction of p2 and is perpendicular to x only if p2 was placed so.
    const Vector_c first = (p1 - origin).GetNormal(), second = (p2 - origin).GetNormal();
    x = first;
    y = second;
    // Zero when the three points lie in one line, which leaves no z axis.
    z = Cross(first, second);
    return geoSetLength(z);
}

void geo_frame_tilt_about_x(const Vector_c& origin, const Vector_c& p1, Vector_c& p2, double degrees) {
    Vector_c x, y, z;
    geo_frame_axes(origin, p1, p2, x, y, z);
    const double angle = -degrees * degree;
    // p1 stays where it is, being on the axis of rotation. At 90 degrees p2 ends up along -z.
    p2 = at1000(origin, y * std::cos(angle) + z * std::sin(angle));
}

void geo_frame_turn_about_z(const Vector_c& origin, Vector_c& p1, Vector_c& p2, double degrees) {
    Vector_c x, y, z;
    geo_frame_axes(origin, p1, p2, x, y, z);
    const double c = std::cos(-degrees * degree), s = std::sin(-degrees * degree);
    // Both points come from the old axes: at 90 degrees p1 goes to -y and p2 to the old x.
    p1 = at1000(origin, x * c + y * s);
    p2 = at1000(origin, y * c - x * s);
}

void geo_frame_tilt_about_y(const Vector_c& origin, Vector_c& p1, Vector_c& p2, double degrees) {
    Vector_c x, y, z;
    geo_frame_axes(origin, p1, p2, x, y, z);
    const double c = std::cos(-degrees * degree), s = std::sin(-degrees * degree);
    const Vector_c newX = x * c - z * s, newZ = z * c + x * s;
    p1 = at1000(origin, newX);
    // The cross product makes p2 perpendicular to the new x, even if it was not before.
    p2 = at1000(origin, Cross(newZ, newX));
}

geoFrame_t geo_polygon_frame(const std::vector<Vector_c>& points) {
    if (points.size() < 3) return {};
    const Vector_c &origin = points[0], &x = points[1];
    const Vector_c first = (x - origin).GetNormal();
    // Walks back from the last point to the first one that is clearly off the line through points
    // 0 and 1. A cosine beyond 0.98 either way, about 11.5 degrees, counts as in line. In the
    // square (0,0,0), (10,0,0), (10,10,0), (0,10,0) the last point serves, giving z at (0,0,1000)
    // and y at (0,1000,0).
    for (size_t k = points.size() - 1; k >= 2; --k) {
        const double cosine = Dot(first, (points[k] - origin).GetNormal());
        if (std::abs(cosine - 1) < 0.02 || std::abs(cosine + 1) < 0.02) continue;
        const Vector_c z = at1000(origin, Cross(x - origin, points[k] - origin));
        return {origin, x, at1000(origin, Cross(z - origin, x - origin)), z};
    }
    return {};
}

void geo_project_point_to_plane(Vector_c& out, const Vector_c& point, const Vector_c& origin, const Vector_c& a, const Vector_c& b,
                                double* distance) {
    const Vector_c normal = Cross(a - origin, b - origin).GetNormal();
    // Signed: positive on the side from which origin, a, b run counterclockwise.
    const double above = Dot(point - origin, normal);
    out = point - normal * above;
    if (distance) *distance = above;
}

bool geo_line_plane_intersection_snap(Vector_c& out, const Vector_c& a, const Vector_c& b, const Vector_c& planePoint,
                                      const Vector_c& normal, double* t, double lengthTolerance, double snap) {
    if (t) *t = 0;
    const Vector_c along = b - a;
    // How much the height above the plane drops from a to b, scaled by the normal's length. It
    // must exceed 1 either way, so nearly parallel lines are refused, and so are short ones.
    const double length = geometry::Length(along), fall = -Dot(normal, along);
    if (!(length > lengthTolerance) || !(Dot(normal, normal) > 0.01) || !(std::abs(fall) > 1)) return false;
    // Height at `a` over the drop: from z = 4 to z = -6 through z = 0 that is 4 / 10 = 0.4. Values
    // outside 0 to 1 are allowed, as the line is infinite.
    double at = Dot(normal, a - planePoint) / fall;
    // Multiplied by the length, the parameter becomes a distance; a hit closer than `snap` to an
    // end becomes that end exactly.
    if (std::abs(at) * length < snap)
        at = 0;
    else if (std::abs(at - 1) * length < snap)
        at = 1;
    out = a + along * at;
    if (t) *t = at;
    return true;
}

double geo_ray_plane_distance(const Vector_c& point, const Vector_c& direction, const Vector_c& planePoint, const Vector_c& normal) {
    Vector_c hit;
    // The direction's length matters, as the height must change by more than 1 over it. Hits
    // within 0.1 of the point snap to it and give 0.
    const bool meets = geo_line_plane_intersection_snap(hit, point, point + direction, planePoint, normal, nullptr, 0.001, 0.1);
    return meets ? geometry::Distance(hit, point) : -1;
}
