/*
 * Turns drawn lines, rectangles, circles and clouds into a chain of vertices with bulges, and
 * measures, divides, crosses and cuts that chain. The constructor settles the vertices and whether
 * the path is closed; the other methods then work edge by edge, straight or curved, through Edge.
 * Nearest, Divide and Crossings give places, which At and Cut take. Clouds go two ways: outlineOf
 * brings one back to its plain outline, and arcsAlong sets arcs along an outline, using the steps
 * of a path.
 */
#include "plana/commands/path.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/state.h"
#include "plana/types.h"

using geometry::Distance;
using geometry::Dot;

namespace drawings {

// An option that is empty, no number or below 1 gives 10.
double cloudChord() {
    const double width = std::atof(option("QZ_ARC_WIDTH_OF_CLOUD").c_str());
    return width >= 1 ? width : 10;
}

std::vector<drVertex_s> outlineOf(const drGraphic_s& cloud) {
    std::vector<drVertex_s> outline = cloud.points;
    if (cloud.height != 0) return outline;
    // With a height of 0 the bulges go, and points in the middle of a straight side are dropped:
    // of (0,0), (10,0), (20,0) and (20,10) the second goes.
    for (drVertex_s& v : outline) v.bulge = 0;
    const auto isBetween = [&](size_t i) {  // two arcs of the same side
        const size_t n = outline.size();
        const Vector_c before = outline[i].point - outline[(i + n - 1) % n].point, after = outline[(i + 1) % n].point - outline[i].point;
        return std::abs(before.x * after.y - before.y * after.x) < 1e-6 * geometry::Length(before) * geometry::Length(after) &&
               Dot(before, after) > 0;
    };
    // Going backwards, an erased point shifts only points already looked at. At least three stay.
    for (size_t i = outline.size(); i-- > 0 && outline.size() > 3;)
        if (isBetween(i)) outline.erase(outline.begin() + static_cast<std::ptrdiff_t>(i));
    return outline;
}

std::vector<drVertex_s> arcsAlong(const std::vector<drVertex_s>& outline, double chord, double bulge) {
    drGraphic_s polygon;
    polygon.shape = GR_S_POLYGON;
    polygon.points = outline;
    std::vector<drVertex_s> arcs;
    // The sum becomes twice the signed area: 200 for the square (0,0), (10,0), (10,10), (0,10),
    // whose arcs then get a negative bulge. Run the other way round, the square gives -200 and a
    // positive bulge.
    double area = 0;
    for (const Vector_c& p : Path_c(polygon).Steps(chord)) {
        if (!arcs.empty()) area += arcs.back().point.x * p.y - arcs.back().point.y * p.x;
        arcs.push_back({p, 0});
    }
    if (!arcs.empty()) area += arcs.back().point.x * arcs.front().point.y - arcs.back().point.y * arcs.front().point.x;
    for (drVertex_s& v : arcs) v.bulge = std::copysign(bulge, -area);
    return arcs;
}

Path_c::Path_c(const drGraphic_s& graphic) : vertices(graphic.points) {
    const std::vector<drVertex_s>& p = graphic.points;
    switch (graphic.shape) {
        case GR_S_LINE:
        case GR_S_ARC:
        case GR_S_POLYLINE: break;
        case GR_S_POLYGON: closed = true; break;
        case GR_S_CLOUD:
            vertices = outlineOf(graphic);
            closed = true;
            break;
        case GR_S_RECTANGLE:
            closed = p.size() == 2;
            if (closed) vertices = {p[0], {{p[1].point.x, p[0].point.y, 0}, 0}, p[1], {{p[0].point.x, p[1].point.y, 0}, 0}};
            break;
        case GR_S_CIRCLE:  // two halves
            // A half circle has a bulge of 0.5 here. With base 10 and centre (0,0) the vertices
            // are (5,0) and (-5,0), and closing the path makes the second half.
            closed = p.size() == 1;
            if (closed)
                vertices = {{p[0].point + Vector_c{graphic.base / 2, 0, 0}, -0.5}, {p[0].point - Vector_c{graphic.base / 2, 0, 0}, -0.5}};
            break;
        default: vertices.clear();
    }
}

// The bulge belongs to the edge that starts at the vertex. The remainder leads the last edge of a
// closed path back to vertex 0.
Path_c::Edge_s Path_c::Edge(int i) const {
    const drVertex_s& v = vertices[static_cast<size_t>(i)];
    return {v.point, vertices[static_cast<size_t>(i + 1) % vertices.size()].point, v.bulge};
}

double Path_c::Edge_s::Length() const {
    if (IsStraight(bulge)) return Distance(a, b);
    const Arc_s arc = ArcOf(a, b, bulge);
    return std::abs(arc.sweep) * arc.radius;
}

Vector_c Path_c::Edge_s::At(double part) const {
    if (IsStraight(bulge)) return a + (b - a) * part;
    const Arc_s arc = ArcOf(a, b, bulge);
    return arc.At(arc.start + arc.sweep * part);
}

double Path_c::Edge_s::Part(const Vector_c& p) const {
    if (IsStraight(bulge)) return Dot(p - a, b - a) / std::max(Dot(b - a, b - a), 1e-12);
    const Arc_s arc = ArcOf(a, b, bulge);
    const double turn = 2 * std::numbers::pi;
    double angle = std::atan2(p.y - arc.centre.y, p.x - arc.centre.x) - arc.start;
    if (arc.sweep < 0) angle = -angle;
    const double sweep = std::abs(arc.sweep);
    // fmod keeps the sign, so it is taken twice to bring -30 degrees to 330. On an arc of 90
    // degrees the gap is halved at 225: a point at 300 becomes -60, a part of -0.67 before the
    // start, while 200 gives 2.22, beyond the end.
    angle = std::fmod(std::fmod(angle, turn) + turn, turn);
    if (angle > sweep + (turn - sweep) / 2) angle -= turn;  // nearer to the start
    return angle / sweep;
}

// Crosses the unlimited lines or full circles first, then drops the points that lie outside either
// edge. Parallel lines and circles with the same centre give nothing, even where they overlap.
std::vector<Vector_c> Path_c::Edge_s::Meet(const Edge_s& other) const {
    std::vector<Vector_c> found;
    const bool straight = IsStraight(bulge), otherStraight = IsStraight(other.bulge);
    if (straight && otherStraight) {
        const Vector_c d = b - a, e = other.b - other.a, between = other.a - a;
        const double cross = d.x * e.y - d.y * e.x;
        if (std::abs(cross) > 1e-9 * geometry::Length(d) * geometry::Length(e))
            found = {a + d * ((between.x * e.y - between.y * e.x) / cross)};
    } else if (straight != otherStraight) {
        const Edge_s& line = straight ? *this : other;
        const Edge_s& bow = straight ? other : *this;
        const Arc_s arc = ArcOf(bow.a, bow.b, bow.bulge);
        const Vector_c along = geometry::Normalised(line.b - line.a);
        const Vector_c foot = line.a + along * Dot(arc.centre - line.a, along);
        const double rest = arc.radius * arc.radius - Dot(foot - arc.centre, foot - arc.centre);
        if (rest >= 0) found = {foot - along * std::sqrt(rest), foot + along * std::sqrt(rest)};
    } else {
        const Arc_s one = ArcOf(a, b, bulge), two = ArcOf(other.a, other.b, other.bulge);
        const Vector_c between = two.centre - one.centre;
        const double d = geometry::Length(between);
        if (d < 1e-9) return found;
        // x runs from the first centre to the chord both circles share: radii of 5 and centres 6
        // apart give x = 3 and rest = 16, so the points lie 4 to each side.
        const double x = (d * d + one.radius * one.radius - two.radius * two.radius) / (2 * d), rest = one.radius * one.radius - x * x;
        const Vector_c along = between / d, across{-along.y, along.x, 0};
        if (rest >= 0) found = {one.centre + along * x + across * std::sqrt(rest), one.centre + along * x - across * std::sqrt(rest)};
    }
    std::erase_if(found, [&](const Vector_c& p) {
        const double here = Part(p), there = other.Part(p);
        return here < -1e-9 || here > 1 + 1e-9 || there < -1e-9 || there > 1 + 1e-9;
    });
    return found;
}

Vector_c Path_c::At(double place) const {
    // The end of a path with four edges is 4.0; the clamp makes it edge 3 with part 1. The path
    // must have an edge.
    const int edge = std::clamp(static_cast<int>(place), 0, Edges() - 1);
    return Edge(edge).At(place - edge);
}

double Path_c::Nearest(const Vector_c& p) const {
    double best = 0, least = 1e300;
    for (int i = 0; i < Edges(); ++i) {
        const double part = std::clamp(Edge(i).Part(p), 0.0, 1.0), distance = Distance(Edge(i).At(part), p);
        if (distance < least) {
            least = distance;
            best = i + part;
        }
    }
    return best;
}

std::vector<Vector_c> Path_c::Steps(double length) const {
    std::vector<Vector_c> steps;
    for (int i = 0; i < Edges(); ++i) {
        // An edge of 26 with length 10 gives 3 pieces. Only the starts of pieces are added, so the
        // end of an open path is not in the result.
        const int pieces = std::clamp(static_cast<int>(std::lround(Edge(i).Length() / length)), 1, 500);
        for (int n = 0; n < pieces; ++n) steps.push_back(Edge(i).At(double(n) / pieces));
    }
    return steps;
}

std::vector<double> Path_c::Divide(int parts) const {
    double whole = 0;
    for (int i = 0; i < Edges(); ++i) whole += Edge(i).Length();
    std::vector<double> places;
    double passed = 0;
    for (int i = 0; i < Edges(); ++i) {
        const double length = Edge(i).Length();
        while (static_cast<int>(places.size()) < parts - 1) {
            // Edges of 30 and 10 in 4 parts: the places wanted lie 10, 20 and 30 along, which
            // gives 0.33, 0.67 and 1.0.
            const double wanted = whole * static_cast<double>(places.size() + 1) / parts;
            if (wanted > passed + length) break;
            places.push_back(i + (wanted - passed) / length);
        }
        passed += length;
    }
    return places;
}

std::vector<double> Path_c::Crossings(const Path_c& other) const {
    std::vector<double> places;
    for (int i = 0; i < Edges(); ++i)
        for (int j = 0; j < other.Edges(); ++j)
            for (const Vector_c& p : Edge(i).Meet(other.Edge(j))) places.push_back(i + std::clamp(Edge(i).Part(p), 0.0, 1.0));
    std::ranges::sort(places);
    // A crossing at a corner is found on both edges and kept once. On a closed path 0 and End()
    // are the same point, yet both can stay.
    places.erase(std::unique(places.begin(), places.end(), [](double a, double b) { return b - a < 1e-9; }), places.end());
    return places;
}

std::vector<drVertex_s> Path_c::Cut(double from, double to) const {
    std::vector<drVertex_s> piece;
    while (to - from > 1e-9) {
        // The small addition lets 2.9999999999 start at edge 3 rather than leave a sliver of edge
        // 2. On a closed path of four edges, 3.5 to 4.5 takes half of edge 3 and half of edge 0.
        const int edge = static_cast<int>(std::floor(from + 1e-9));
        const double next = std::min(edge + 1.0, to);
        const Edge_s e = Edge(edge % Edges());
        const double first = std::max(from - edge, 0.0), last = next - edge;
        const double bulge = IsStraight(e.bulge) ? 0 : BulgeOfSweep(ArcOf(e.a, e.b, e.bulge).sweep * (last - first));
        piece.push_back({e.At(first), bulge});
        if (next >= to - 1e-9) piece.push_back({e.At(last), 0});
        from = next;
    }
    return piece;
}

}  // namespace drawings
