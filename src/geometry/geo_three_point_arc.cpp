/*
 * Works out the circle through three points once, in Set, and answers later questions from its
 * centre and two axes. The constructors and SetFromPointList lead to Set, and no other method here
 * writes the fields. Where no circle results, isStraight stays true and the path runs from centre
 * along axisY, with axisX and sweepAngle zero.
 */
#include "geometry/geo_three_point_arc.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/geo_circle.h"
#include "geometry/geo_relation.h"

namespace geometry {

using std::numbers::pi;

// From (0, 0, 0) to (10, 0, 0) a factor of 0.5 puts the middle at (5, -5, 0), which makes a half
// circle. A factor of 0 leaves the three points in line and so gives a straight path.
ThreePointArc_c::ThreePointArc_c(const Vector_c& start, const Vector_c& end, double factor) {
    const Vector_c left = Normalised(geoLeftInPlan(end - start));
    Set(start, (start + end) / 2 - left * (Distance(start, end) * factor), end);
}

bool ThreePointArc_c::Set(const Vector_c& first, const Vector_c& second, const Vector_c& third) {
    // Copied because the arguments may refer to members of this arc, which the reset clears.
    const Vector_c p1 = first, p2 = second, p3 = third, d1 = p2 - p1, d2 = p3 - p2;
    *this = {};
    chord = p3 - p1;
    const double turn = std::abs(Dot(d1.GetNormal(), d2.GetNormal()));
    // The limit is a bend of about 0.002 radians. Doubling back counts as collinear as well, so
    // equal first and last points give no full circle. The negated test also catches a NaN.
    const bool collinear = !(std::abs(turn - 1) > 2e-6);
    normal = collinear ? Vector_c{0, 0, 1} : Cross(d2, d1);

    // The perpendicular bisectors meet in the centre. They are made long: the smallest arc is one.
    constexpr double far = 1000;
    const auto bisector = [&](const Vector_c& d) { return Normalised(Cross(normal, d)) * far; };
    const Vector_c m1 = (p1 + p2) / 2, m2 = (p2 + p3) / 2;
    if (!geoSetLength(normal) || collinear || !geo_line_intersection(m1, m1 + bisector(d1), m2, m2 + bisector(d2), centre, 1e-6)) {
        centre = p1;
        axisY = chord;
        // Follows both pieces: points at 0, 10 and 4 on a line give a length of 16, though the
        // chord is 4.
        length = Length(d1) + Length(d2);
        return false;
    }
    isStraight = false;
    const Vector_c toStart = p1 - centre, toEnd = p3 - centre;
    const double radius = Length(toStart);
    // Points the way the arc leaves its start, which makes the signs below tell how far round the
    // end lies.
    Vector_c across = Cross(toStart, normal);
    geoSetLength(across, radius);
    // The arc cosine can't tell a quarter turn from three quarters; a negative share along
    // `across` means the longer one. An end opposite the start is settled first, since there that
    // sign is mere rounding. The clamp keeps rounding from producing a NaN.
    sweepAngle = std::acos(std::clamp(Dot(toStart, toEnd) / (radius * radius), -1.0, 1.0));
    if (geo_point_on_line(centre, p1, p3, 1e-6))
        sweepAngle = pi;
    else if (Dot(toEnd, across) < 0)
        sweepAngle = 2 * pi - sweepAngle;
    length = sweepAngle * radius;
    // Points to the half-way place of the sweep, which need not be the second point given.
    axisX = std::cos(sweepAngle / 2) * toStart + std::sin(sweepAngle / 2) * across;
    axisY = Cross(axisX, normal);
    geoSetLength(axisY, radius);
    start = p1;
    middle = p2;
    end = p3;
    return true;
}

bool ThreePointArc_c::SetFromPointList(int n, const Vector_c* points) {
    constexpr double tolerance = 1e-5;
    if (n < 3) return false;
    const Vector_c &first = points[0], &last = points[n - 1];
    // An inner point on the line through the ends defines no circle, so the first one off it is
    // taken. When another point then misses the circle the answer is false, but the arc has been
    // set.
    for (int i = 1; i < n - 1; ++i)
        if (!geo_point_on_line(points[i], first, last, tolerance)) return Set(first, points[i], last) && AreOnCircle(n, points);
    return false;
}

bool ThreePointArc_c::GetNormal(Vector_c& out) const {
    out = normal;
    // The normal is written either way; it is zero, and the answer false, for an arc that was
    // never set.
    return Length(normal) > 0.01;
}

Vector_c ThreePointArc_c::At(double angle) const { return centre + std::cos(angle) * axisX + std::sin(angle) * axisY; }

void ThreePointArc_c::GetPointAt(double t, Vector_c& point, bool byChord, const Vector_c* direction) const {
    if (isStraight) {
        point = centre + t * axisY;
        return;
    }
    if (!byChord) {
        point = At((t - 0.5) * sweepAngle);
        return;
    }
    // In units of the radius, s is the place along the chord and c the chord's distance from the
    // centre. A half circle has c = 0, and t = 0.25 gives s = -0.5.
    const double s = 2 * std::sin(sweepAngle / 2) * (t - 0.5), c = std::cos(sweepAngle / 2), radius = Length(axisX);
    if (std::abs(s) > 0.99999) {
        point = s < 0 ? start : end;
        return;
    }
    const Vector_c along = direction ? *direction : Vector_c{};
    // This point straight out from the chord also remains the answer when the given direction is
    // unusable below.
    point = centre + std::sqrt(1 - s * s) * axisX + s * axisY;
    if (!direction || !(radius > 1e-6)) return;
    // From the point (c, s) of the chord along (u, v) to the unit circle.
    const double u = Dot(along, axisX) / radius, v = Dot(along, axisY) / radius;
    // Putting (c + k u, s + k v) into the equation of the unit circle gives A k² + B k + c² + s² -
    // 1 = 0.
    const double A = u * u + v * v, B = 2 * (u * c + v * s), D = B * B - 4 * A * (c * c + s * s - 1);
    // A direction that is zero or square to the arc's plane has no usable share in it.
    if (!(radius * radius * A > 1e-6) || !(D >= 0)) return;
    // The sign follows u so that the crossing farther along axisX is taken; reversing a direction
    // with u not 0 leads to the same point.
    const double k = (-B + (u < 0 ? -1 : 1) * std::sqrt(D)) / (2 * A);
    point = centre + (c + k * u) * axisX + (s + k * v) * axisY;
}

bool ThreePointArc_c::AreOnCircle(int n, const Vector_c* points) const {
    // Points on the circle beyond the ends of the arc pass too; an empty list doesn't.
    return n > 0 && std::all_of(points, points + n, [radius = Length(axisX), this](const Vector_c& p) {
               return std::abs(Distance(p, centre) - radius) < 1e-5;
           });
}

bool ThreePointArc_c::ProjectPoint(const Vector_c& point, Vector_c& out) const {
    Vector_c found;
    if (!geo_project_point_to_circle(found, start, middle, end, point)) return false;
    const double angle = std::atan2(Dot(found - centre, axisY), Dot(found - centre, axisX));
    // The ends themselves are excluded, and a straight path, with its sweep of zero, fails here at
    // the latest.
    if (!(std::abs(angle) < sweepAngle / 2)) return false;
    out = found;
    return true;
}

void ThreePointArc_c::GetPlanMidPoint(Vector_c& point, bool counterClockwise) const {
    const Vector_c toStart = start - centre, toEnd = end - centre;
    point = {};
    if (Length(toStart) <= 0.01 || Length(toEnd) <= 0.01) return;
    double from = std::atan2(toStart.y, toStart.x), to = std::atan2(toEnd.y, toEnd.x);
    // Unwraps the angles so that their mean lies on the wanted side. From 170 to -170 degrees,
    // counterclockwise takes 190 for the end and gives 180; clockwise keeps both and gives 0.
    if (counterClockwise && to < from) to += 2 * pi;
    if (!counterClockwise && to > from) from += 2 * pi;
    const double angle = (from + to) / 2, radius = Length(axisX);
    point = centre + Vector_c{std::cos(angle), std::sin(angle), 0} * radius;
}

void ThreePointArc_c::GetPlanMiddle(Vector_c& point) const {
    Vector_c left, right;
    GetPlanMidPoint(left, true);
    GetPlanMidPoint(right, false);
    // The two candidates lie opposite each other on the circle. When the middle is as far from
    // both, the counterclockwise one wins in spite of rounding.
    point = Distance(left, middle) < Distance(right, middle) + 2e-6 ? left : right;
}

}  // namespace geometry
