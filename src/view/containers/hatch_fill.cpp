/*
 * Clips dashed line families to an area with holes and hands the visible pieces to a callback, one
 * straight piece per call. The contours answer with signed distances, above 0 in the area, and a
 * family becomes one transformed tile that the hatcher repeats over the bounding box of the area.
 * A distance found once serves the following tiles and dashes as a lower bound. The hatcher refers
 * to the area and the callback without copying them, so both must outlive it.
 */
#include "view/containers/hatch_fill.h"

#include <algorithm>
#include <cmath>
#include <vector>

// One period of a line with its dashes is a tile, and tiles stand in a lattice. Most of them lie wholly inside or outside of the area,
// which its distance from the middle of the tile tells; only those at the boundary are cut dash by dash.

namespace {

struct Point_s {
    double x = 0, y = 0;
    friend Point_s operator+(Point_s a, Point_s b) { return {a.x + b.x, a.y + b.y}; }
    friend Point_s operator-(Point_s a, Point_s b) { return {a.x - b.x, a.y - b.y}; }
    friend Point_s operator*(Point_s a, double f) { return {a.x * f, a.y * f}; }
    friend bool operator==(Point_s, Point_s) = default;
};
double dot(Point_s a, Point_s b) { return a.x * b.x + a.y * b.y; }
double cross(Point_s a, Point_s b) { return a.x * b.y - a.y * b.x; }
double length(Point_s a) { return std::hypot(a.x, a.y); }

struct Line_s {
    Point_s start, end;
};

// --- The area

class Contour_c {
public:
    // Needs at least two corners and no edge of length 0, because the direction is divided by the
    // length. Area_c sees to both when it drops repeated corners and short loops.
    Contour_c(const std::vector<Point_s>& corners, bool isHole) {
        double area = 0;
        for (size_t i = 0; i < corners.size(); ++i) {
            const Point_s from = corners[i], to = corners[(i + 1) % corners.size()];
            const double size = length(to - from);
            edges.push_back({from, (from + to) * 0.5, (to - from) * (1 / size), size});
            area += cross(from - corners[0], to - corners[0]) / 2;
        }
        // With side 1 the left of an edge is positive. A counter-clockwise outer contour has its
        // inside there; a hole that runs the same way gets -1, as its outside must be positive. So
        // contours may run either way round.
        side = (isHole ? area < 0 : area >= 0) ? 1 : -1;
    }

    double Distance(Point_s q) const {  // above 0 inside an outer contour, and outside of a hole
        double best = 9e25;             // squared, with the sign of the distance
        const auto offer = [&](double squared, double sign) {
            if (squared < std::abs(best)) best = std::copysign(squared, sign);
        };
        Place_s before = PlaceAt(edges.back(), q);
        for (const Edge_s& edge : edges) {
            const Place_s here = PlaceAt(edge, q);
            if (here.along >= 0 && here.along <= 2) offer(here.across * here.across, here.across);
            // The point is past the end of one edge and before the start of the next, so the
            // corner between them is nearest. The two edges may disagree about the side there; the
            // one whose line is further away decides.
            if (before.along > 2 && here.along < 0) {
                const Point_s away = q - edge.start;
                offer(dot(away, away), std::abs(before.across) > std::abs(here.across) ? before.across : here.across);
            }
            before = here;
        }
        return std::copysign(std::sqrt(std::abs(best)), best);
    }

private:
    struct Edge_s {
        Point_s start, middle, direction;
        double size;
    };
    struct Place_s {
        double along, across;  // 0 at the start of the edge, 2 at its end
    };
    // Measured from the middle of the edge: on one of length 10, a point 3 beyond the middle has
    // along = 2 * 3 / 10 + 1 = 1.6.
    Place_s PlaceAt(const Edge_s& edge, Point_s q) const {
        const Point_s away = q - edge.middle;
        return {2 * dot(away, edge.direction) / edge.size + 1, side * cross(edge.direction, away)};
    }

    std::vector<Edge_s> edges;
    double side;
};

class Area_c {
public:
    Area_c(std::span<const int> loops, std::span<const double> x, std::span<const double> y) {
        Point_s low{9e25, 9e25}, high{-9e25, -9e25};
        size_t next = 0;
        for (size_t loop = 0; loop < loops.size(); ++loop) {
            std::vector<Point_s> corners;
            for (const size_t end = std::min(next + std::max(loops[loop], 0), x.size()); next < end; ++next) {
                const Point_s p{x[next], y[next]};
                if (!corners.empty() && (p == corners.front() || p == corners.back())) continue;
                corners.push_back(p);
                low = {std::min(low.x, p.x), std::min(low.y, p.y)};
                high = {std::max(high.x, p.x), std::max(high.y, p.y)};
            }
            if (corners.size() > 1) contours.emplace_back(corners, loop > 0);
        }
        centre = (low + high) * 0.5;
        half = (high - low) * 0.5;
    }

    // The nearest contour decides the sign: in a hole, the hole's own boundary is nearer than the
    // outer one, and its answer is below 0.
    double Distance(Point_s q) const {  // from the boundary, above 0 inside
        double best = 9.9e26;
        for (const Contour_c& contour : contours)
            if (const double distance = contour.Distance(q); std::abs(distance) < std::abs(best)) best = distance;
        return best;
    }

    // Walks along the line in steps as long as the distance just found, since the boundary can't
    // be nearer. The least step keeps it from creeping where the distance goes to 0. The walk
    // begins and ends outside, so the number of places is even.
    std::vector<double> Crossings(const Line_s& line) const {  // places of the boundary, 0 to 1; in between it is in and out by turns
        const double size = length(line.end - line.start), leastStep = 0.01 * std::max(half.x, half.y);
        std::vector<double> places;
        double last = 0, lastDistance = -1;  // both ends count as outside
        for (double t = 0;;) {
            const bool isBehind = last == 1;
            const double distance = isBehind ? -1 : Distance(line.start + (line.end - line.start) * t);
            // Between two samples the distance is taken as linear: 3 at 0.2 and -1 at 0.6 give (3
            // * 0.6 + 1 * 0.2) / 4 = 0.5. At the ends of the line t equals last, which gives 0 or
            // 1.
            if ((lastDistance < 0) != (distance < 0)) places.push_back((lastDistance * t - distance * last) / (lastDistance - distance));
            if (isBehind) return places;
            last = t;
            lastDistance = distance;
            t = std::min(t + std::max(std::abs(distance), leastStep) / size, 1.0);
        }
    }

    std::vector<Contour_c> contours;
    Point_s centre, half;
};

// --- The pattern

struct Tile_s {
    std::vector<Line_s> dashes;
    Point_s along, across;  // to the next tile of the line, and to that of the next line
    Point_s origin;
};

class Transform_c {
public:
    explicit Transform_c(const gcHatchTransform_t& t) : t(t), shearX(Tangent(t.shearX)), shearY(Tangent(t.shearY)) {}

    // Dashes above 0 are drawn, those below 0 are gaps, and 0 is a dot. {5, -2, 0, -2} gives a
    // line from 0 to 5, a dot at 7 and a period of 9. Without dashes, one of 1000 is repeated end
    // to end.
    Tile_s MakeTile(const grprHatchFamily_s& family) const {
        static const std::vector<double> solid{1000};
        constexpr double dot = 1e-5;
        const auto place = [&, c = std::cos(family.angle), s = std::sin(family.angle)](double along, double across) {
            return Apply({along * c - across * s, along * s + across * c});
        };
        Tile_s tile;
        double at = 0;
        for (const double dash : family.dashes.empty() ? solid : family.dashes) {
            if (dash >= 0) tile.dashes.push_back({place(at - (dash == 0 ? dot : 0), 0), place(at + (dash == 0 ? dot : dash), 0)});
            at += std::abs(dash);
        }
        tile.along = place(at, 0);
        tile.across = place(family.dx, family.dy);
        tile.origin = Apply({t.originX + family.x0, t.originY + family.y0});
        return tile;
    }

private:
    // Near 90 degrees the cosine is held at 0.01745 with its sign, so the tangent stays within
    // about 57.3 instead of growing without end.
    static double Tangent(double angle) {
        constexpr double least = 0.01745;
        const double c = std::cos(angle);
        return std::sin(angle) / (std::abs(c) < least ? std::copysign(least, c) : c);
    }

    Point_s Apply(Point_s p) const {
        p = {p.x * t.scaleX * t.scale, p.y * t.scaleY * t.scale};
        p = {p.x + shearX * p.y, p.y + shearY * p.x};
        const double c = std::cos(t.angle), s = std::sin(t.angle);
        return {p.x * c - p.y * s, p.x * s + p.y * c};
    }

    const gcHatchTransform_t& t;
    double shearX, shearY;
};

// --- Both together

class Hatcher_c {
public:
    Hatcher_c(const Area_c& area, const std::function<void(double, double, double, double)>& line) : area(area), line(line) {}

    void Fill(const Tile_s& tile) {
        const double det = cross(tile.along, tile.across);
        if (!std::isnormal(det)) return;  // lines without distance, or dashes without length
        isKnown = false;
        const Point_s first = tile.origin + tile.along * 0.5, way = area.centre - first;
        // The middle of the area counted in tiles: way = along * u0 + across * v0, solved by cross
        // products.
        const double u0 = cross(way, tile.across) / det, v0 = cross(tile.along, way) / det;
        // How far the tiles must go from there. With along (10, 0), across (0, 5) and a half size
        // of 50 by 20, reach is 60 by 20, so u = 5 * 60 / 50 = 6 and v = 10 * 20 / 50 = 4 to
        // either side.
        const Point_s reach{area.half.x + std::abs(tile.along.x), area.half.y + std::abs(tile.along.y)};
        const double u = (std::abs(tile.across.y) * reach.x + std::abs(tile.across.x) * reach.y) / std::abs(det);
        const double v = (std::abs(tile.along.y) * reach.x + std::abs(tile.along.x) * reach.y) / std::abs(det);
        // Negated, so that NaN is refused too. The second limit keeps row and column where a
        // double can still count in ones.
        if (!((2 * u + 1) * (2 * v + 1) < 1e7 && std::abs(u0) + std::abs(v0) < 1e15)) return;  // nobody would wait for the rest
        for (double row = std::ceil(v0 - v); row < v0 + v; ++row)
            for (double column = std::ceil(u0 - u); column < u0 + u; ++column) Place(tile, first + tile.along * column + tile.across * row);
    }

private:
    // Beyond `enough` only the sign counts: an area of thousands of edges isn't asked again while its boundary must still be further away.
    double DistanceOrMore(Point_s centre, double enough) {
        // The distance changes by no more than the way moved: 50 found and then 10 further on
        // leaves at least 40. lastCentre stays where the area was really asked. At the start
        // lastDistance is 0, which forces a question.
        if (const double least = std::abs(lastDistance) - length(centre - lastCentre); least > enough)
            return std::copysign(least, lastDistance);
        lastCentre = centre;
        return lastDistance = area.Distance(centre);
    }

    void Place(const Tile_s& tile, Point_s centre) {
        const double extent = length(tile.along), distance = DistanceOrMore(centre, extent);
        if (distance < -extent) return;
        const Point_s corner = centre - tile.along * 0.5;
        for (const Line_s& dash : tile.dashes) {
            const Line_s placed{corner + dash.start, corner + dash.end};
            distance > extent ? HandOut(placed, 0, 1) : Cut(placed);
        }
    }

    void Cut(const Line_s& dash) {
        const Point_s middle = (dash.start + dash.end) * 0.5, size = dash.end - dash.start, step = middle - probe;
        // Sums of absolute coordinates are no shorter than the straight way, so this is an upper
        // bound without a root. With 10 known, a step of (3, 0) and a dash of (2, 0), way is 3 + 1
        // = 4: the dash stays whole and 6 remain known.
        const double way = std::abs(step.x) + std::abs(step.y) + (std::abs(size.x) + std::abs(size.y)) / 2;
        probe = middle;
        if (isKnown && std::abs(known) > way) {  // the boundary is further away than this dash from the one before
            if (known > 0) HandOut(dash, 0, 1);
            known -= std::copysign(way, known);
            return;
        }
        known = area.Distance(middle);
        isKnown = true;
        const std::vector<double> places = area.Crossings(dash);
        for (size_t i = 1; i < places.size(); i += 2)
            if (places[i - 1] < places[i]) HandOut(dash, places[i - 1], places[i]);  // not where it only touches
    }

    void HandOut(const Line_s& dash, double from, double to) const {
        const Point_s way = dash.end - dash.start, start = dash.start + way * from, end = dash.start + way * to;
        line(start.x, start.y, end.x, end.y);
    }

    const Area_c& area;
    const std::function<void(double, double, double, double)>& line;
    Point_s lastCentre;  // of a tile
    double lastDistance = 0;
    Point_s probe;  // where the distance was asked last, and what is certain of it since
    double known = 0;
    bool isKnown = false;
};

}  // namespace

int gc_hatch_lines(const gcHatchTransform_t& transform, std::span<const grprHatchFamily_s> families, std::span<const int> loops,
                   std::span<const double> x, std::span<const double> y, const std::function<void(double, double, double, double)>& line) {
    if (!line) return -1;
    const Area_c area(loops, x, y);
    if (area.contours.empty()) return 0;
    Hatcher_c hatcher(area, line);
    const Transform_c pattern(transform);
    for (const grprHatchFamily_s& family : families) hatcher.Fill(pattern.MakeTile(family));
    return 0;
}
