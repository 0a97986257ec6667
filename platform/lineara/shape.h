#pragma once

// Plane geometry of the kit: points, boxes, arcs. For its own sources and those of the drawing library.

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

struct dxkworld_s;
struct dxkwindow_s;
struct dxkgroup_s;
struct dxksegment_s;

namespace lineara {

struct Point_s {
    double x = 0, y = 0;
    friend bool operator==(const Point_s&, const Point_s&) = default;
    friend Point_s operator+(Point_s a, Point_s b) { return {a.x + b.x, a.y + b.y}; }
    friend Point_s operator-(Point_s a, Point_s b) { return {a.x - b.x, a.y - b.y}; }
    friend Point_s operator*(Point_s a, double f) { return {a.x * f, a.y * f}; }
};

struct Box_s {  // as made it holds nothing
    static constexpr double big = std::numeric_limits<double>::max();
    double x0 = big, y0 = big, x1 = -big, y1 = -big;

    bool IsEmpty() const { return !(x0 <= x1 && y0 <= y1); }
    void Add(Point_s p) {
        x0 = std::min(x0, p.x);
        y0 = std::min(y0, p.y);
        x1 = std::max(x1, p.x);
        y1 = std::max(y1, p.y);
    }
    void Add(const Box_s& b) {
        x0 = std::min(x0, b.x0);
        y0 = std::min(y0, b.y0);
        x1 = std::max(x1, b.x1);
        y1 = std::max(y1, b.y1);
    }
    Box_s Grown(double margin) const { return IsEmpty() ? *this : Box_s{x0 - margin, y0 - margin, x1 + margin, y1 + margin}; }
    Box_s Moved(double dx, double dy) const { return IsEmpty() ? *this : Box_s{x0 + dx, y0 + dy, x1 + dx, y1 + dy}; }
    bool Overlaps(const Box_s& b) const { return x0 <= b.x1 && b.x0 <= x1 && y0 <= b.y1 && b.y0 <= y1; }  // touching counts
    bool Contains(const Box_s& b) const { return x0 <= b.x0 && b.x1 <= x1 && y0 <= b.y0 && b.y1 <= y1; }
    double Width() const { return x1 - x0; }
    double Height() const { return y1 - y0; }
};

struct Transform_s {  // a linear map and a shift
    double xx = 1, xy = 0, yx = 0, yy = 1, x = 0, y = 0;
    Point_s operator()(Point_s p) const { return {xx * p.x + xy * p.y + x, yx * p.x + yy * p.y + y}; }
    static Transform_s Placed(Point_s at, double width, double height, double angle, double slant);  // of the unit square, sheared first
};

struct Arc_s {  // of the circle through both ends whose height over the chord is `arc` times the chord
    Point_s centre;
    double radius, start, sweep;  // sweep above 0: counter-clockwise
    Point_s At(double angle) const { return {centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)}; }
};
Arc_s ArcThrough(Point_s from, Point_s to, double arc);  // arc other than 0

constexpr double straight = 1e-9;  // arc values below count as lines

// The points of the arc behind its start, so that no chord is further away than the tolerance.
void AppendArc(std::vector<Point_s>&, Point_s from, Point_s to, double arc, double tolerance);
void AppendCircle(std::vector<Point_s>&, Point_s centre, double radius, double tolerance);  // closed
void AddArc(Box_s&, Point_s from, Point_s to, double arc);                                  // exactly

}  // namespace lineara
