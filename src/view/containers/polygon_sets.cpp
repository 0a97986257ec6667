/*
 * Tests polygons for their direction as they arrive and makes triangles of them. As long as their
 * signed areas are above 0 they are cut one at a time by ear clipping; a single clockwise or
 * degenerate one sends the whole set to the tessellator. The predicates compare twice the area of
 * a triangle with an absolute tolerance, so how strict they are depends on the size of the
 * coordinates.
 */
#include "view/containers/polygon_sets.h"

#include <algorithm>
#include <cmath>

namespace {

using Point_t = glTessPoint_t;
constexpr double tolerance = 1e-12;

bool isSame(const Point_t& a, const Point_t& b) { return a.x == b.x && a.y == b.y; }
double turn(const Point_t& p, const Point_t& q, const Point_t& r) { return (q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x); }
bool isLeft(const Point_t& p, const Point_t& q, const Point_t& r) { return turn(p, q, r) > tolerance; }
bool isLeftOrOn(const Point_t& p, const Point_t& q, const Point_t& r) { return turn(p, q, r) >= -tolerance; }

bool isBetween(const Point_t& a, const Point_t& b, const Point_t& p) {
    if (std::abs(turn(a, b, p)) > tolerance) return false;
    const auto axis = std::abs(a.x - b.x) > tolerance ? &Point_t::x : &Point_t::y;
    return std::min(a.*axis, b.*axis) <= p.*axis && p.*axis <= std::max(a.*axis, b.*axis);
}

bool straddles(const Point_t& a, const Point_t& b, const Point_t& p, const Point_t& q) {
    return (isLeft(a, b, p) && isLeft(b, a, q)) || (isLeft(b, a, p) && isLeft(a, b, q));
}

// Whether p lies strictly within the angle of the polygon at the corner. At a reflex corner the
// angle outside is tested and the answer turned round.
bool isInCone(const Point_t& before, const Point_t& corner, const Point_t& after, const Point_t& p) {
    if (isLeftOrOn(corner, after, before)) return isLeft(corner, p, before) && isLeft(p, corner, after);
    return !(isLeftOrOn(corner, p, after) && isLeftOrOn(p, corner, before));
}

// The tip may go if the line from its neighbour a to its neighbour c leaves both into the polygon
// and no edge crosses or touches it. Edges that end in a or c are passed over, since they meet the
// line there anyway.
bool isEar(const glTessContour_t& ring, size_t tip) {
    const size_t n = ring.size();
    if (n == 3) return true;
    const auto at = [&](size_t i) -> const Point_t& { return ring[i % n]; };
    const Point_t &a = at(tip + n - 1), &b = at(tip), &c = at(tip + 1);
    if (!isInCone(at(tip + n - 2), a, b, c) || !isInCone(b, c, at(tip + 2), a)) return false;
    for (size_t i = 0; i < n; ++i) {
        const Point_t &p = at(i), &q = at(i + 1);
        if (isSame(p, a) || isSame(p, c) || isSame(q, a) || isSame(q, c)) continue;
        if (straddles(a, c, p, q) && straddles(p, q, a, c)) return false;
        if (isBetween(a, c, p) || isBetween(a, c, q) || isBetween(p, q, a) || isBetween(p, q, c)) return false;
    }
    return true;
}

void clipEars(glTessContour_t ring, std::vector<std::array<double, 6>>& triangles) {  // as far as there are any
    size_t tip = ring.size() == 3;                                                    // so a triangle comes out as it was given
    // tried counts refusals in a row: after a full round without an ear the rest stays uncut.
    // Erasing brings the next corner to tip, or puts tip past the end, hence the remainder.
    for (size_t tried = 0; ring.size() > 2 && tried < ring.size(); tip %= ring.size()) {
        if (!isEar(ring, tip)) {
            ++tip;
            ++tried;
            continue;
        }
        const Point_t &a = ring[(tip + ring.size() - 1) % ring.size()], &b = ring[tip], &c = ring[(tip + 1) % ring.size()];
        triangles.push_back({a.x, a.y, b.x, b.y, c.x, c.y});
        ring.erase(ring.begin() + tip);
        tried = 0;
    }
}

}  // namespace

double glSignedDoubleArea(std::span<const glTessPoint_t> points) {
    const size_t n = points.size();
    double sum = 0;
    for (size_t i = 0; n >= 3 && i < n; ++i) {
        const Point_t &p = points[i], &next = points[(i + 1) % n];
        if (isSame(p, next) || isSame(p, points[(i + 2) % n])) return 0;
        sum += turn(points[0], p, next);  // not about the origin, which may be far away
    }
    return sum;
}

void glPolygonSet_c::Add(glTessContour_t polygon) {
    // The negation catches 0 and NaN as well, and isGeneral stays set from then on.
    isGeneral |= !(glSignedDoubleArea(polygon) > 0);
    polygons.push_back(std::move(polygon));
}

glTessStatus_e glPolygonSet_c::Triangulate(std::vector<std::array<double, 6>>& triangles) const {
    triangles.clear();
    if (isGeneral) return glTessTriangles(polygons, triangles);
    for (const glTessContour_t& polygon : polygons) clipEars(polygon, triangles);
    return GL_TESSELLATED;
}
