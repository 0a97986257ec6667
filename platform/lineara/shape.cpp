/*
 * Turns arcs and circles into chords and boxes. ArcThrough makes centre, radius and sweep out of
 * two ends and an arc value; AppendArc cuts the result into points by the count from pieces(), and
 * AddArc extends a box by its outermost points.
 */
#include "lineara/shape.h"

#include <numbers>

namespace lineara {

namespace {

constexpr double pi = std::numbers::pi;

int pieces(double radius, double sweep, double tolerance) {
    const double least = std::ceil(std::abs(sweep) / (pi / 4)), most = 2000;
    // Written as a negation so that a radius that is not a number ends here too, with one piece
    // for each eighth of a turn.
    if (!(radius > tolerance)) return int(least);
    // A chord over this angle is radius * (1 - cos(step / 2)) away from the arc. Radius 100 and
    // tolerance 0.1 give about 0.0894, so 71 pieces for a full circle, which AppendCircle rounds
    // up to 72.
    const double step = 2 * std::acos(1 - tolerance / radius);
    return int(step > 0 ? std::clamp(std::ceil(std::abs(sweep) / step), least, most) : most);
}

}  // namespace

Transform_s Transform_s::Placed(Point_s at, double width, double height, double angle, double slant) {
    const double c = std::cos(angle), s = std::sin(angle), shear = std::tan(slant) * height;
    return {c * width, c * shear - s * height, s * width, s * shear + c * height, at.x, at.y};
}

Arc_s ArcThrough(Point_s from, Point_s to, double arc) {
    // For arc 0.5 this is 1: the centre falls on the middle of the chord and the sweep is half a
    // turn.
    const double bulge = 2 * arc;  // the tangent of a quarter of the sweep
    const Point_s chord = to - from, left{-chord.y, chord.x};
    const Point_s centre = (from + to) * 0.5 + left * ((1 - bulge * bulge) / (4 * bulge));
    const Point_s spoke = from - centre;
    return {centre, std::hypot(spoke.x, spoke.y), std::atan2(spoke.y, spoke.x), 4 * std::atan(bulge)};
}

void AppendArc(std::vector<Point_s>& points, Point_s from, Point_s to, double arc, double tolerance) {
    if (std::abs(arc) > straight && from != to) {
        const Arc_s a = ArcThrough(from, to, arc);
        const int count = pieces(a.radius, a.sweep, tolerance);
        for (int i = 1; i < count; ++i) points.push_back(a.At(a.start + a.sweep * i / count));
    }
    points.push_back(to);
}

void AppendCircle(std::vector<Point_s>& points, Point_s centre, double radius, double tolerance) {
    const int count = (pieces(std::abs(radius), 2 * pi, tolerance) + 3) / 4 * 4;  // with the outermost points
    for (int i = 0; i < count; ++i)
        points.push_back({centre.x + radius * std::cos(2 * pi * i / count), centre.y + radius * std::sin(2 * pi * i / count)});
    points.push_back({centre.x + radius, centre.y});
}

void AddArc(Box_s& box, Point_s from, Point_s to, double arc) {
    box.Add(from);
    box.Add(to);
    if (std::abs(arc) <= straight || from == to) return;
    const Arc_s a = ArcThrough(from, to, arc);
    const double low = std::min(a.start, a.start + a.sweep), high = std::max(a.start, a.start + a.sweep);
    // A circle is outermost at whole quarter turns, so the ends and the quarters within the sweep
    // suffice.
    for (double turn = std::ceil(low / (pi / 2)); turn * pi / 2 <= high; ++turn) box.Add(a.At(turn * pi / 2));
}

}  // namespace lineara
