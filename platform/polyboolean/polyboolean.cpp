/*
 * Combines two sets of areas with holes by handing their contours to Clipper and building areas
 * again from the paths it returns. Boolean checks the points against the grid, runs the clipper
 * and cleans each path with PrepareContour; counter-clockwise paths become areas at once, the
 * others wait as holes. The holes are placed when the outlines are complete: a sweep takes one
 * probe point of each from the bottom up, and a count of corners settles what the sweep can't. The
 * first contour of an area is read as its outline throughout, so outlines have to be included
 * before their holes.
 */
#include "polyboolean/polyboolean.h"

#include <algorithm>
#include <functional>
#include <polyclipping/clipper.hpp>
#include <stdexcept>
#include <utility>

namespace polyboolean {

namespace {

constexpr int32_t gridLow = -524288, gridHigh = 524287;  // both ends excluded

// One test for both coordinates: (-524287, 0) passes, (-524288, 0) does not. Between points on the
// grid, differences stay below 2^20 and their products below 2^40, far within int64_t.
bool isOnGrid(GridPoint_s p) { return std::min(p.x, p.y) > gridLow && std::max(p.x, p.y) < gridHigh; }

// Twice the signed area of the triangle: (0,0), (4,0), (0,3) give 4 * 3 - 0 * 0 = 12. Zero means
// that the three lie on one line.
int64_t cross(GridPoint_s a, GridPoint_s b, GridPoint_s c) {  // positive when c lies left of the way from a to b
    return (int64_t(b.x) - a.x) * (int64_t(c.y) - a.y) - (int64_t(b.y) - a.y) * (int64_t(c.x) - a.x);
}

// On one line, the product of both steps is negative when they oppose each other: (0,0), (5,0),
// (2,0) give 5 * -3 = -15. Going straight on gives more than 0 and a doubled point exactly 0, so
// neither counts as a spike.
bool isSpike(GridPoint_s a, GridPoint_s b, GridPoint_s c) {  // the way turns back at b
    return cross(a, b, c) == 0 && (int64_t(b.x) - a.x) * (int64_t(c.x) - b.x) + (int64_t(b.y) - a.y) * (int64_t(c.y) - b.y) < 0;
}

// Left doubled so that it stays a whole number; callers need just the sign or a comparison. j
// trails i and starts at the last point, which brings in the closing edge. A square of side 2
// gives 8.
int64_t doubleArea(const std::vector<GridPoint_s>& points) {  // positive when counter-clockwise
    int64_t sum = 0;
    for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++)
        sum += int64_t(points[j].x) * points[i].y - int64_t(points[i].x) * points[j].y;
    return sum;
}

bool isInside(GridPoint_s p, const Contour_s& c) {  // points on the boundary count as inside
    bool inside = false;
    for (size_t i = 0, j = c.points.size() - 1; i < c.points.size(); j = i++) {
        const GridPoint_s a = c.points[j], b = c.points[i];
        const int64_t side = cross(a, b, p);
        if (side == 0 && p.x >= std::min(a.x, b.x) && p.x <= std::max(a.x, b.x) && p.y >= std::min(a.y, b.y) && p.y <= std::max(a.y, b.y))
            return true;
        // Counts the edges to the right of p. An end at the height of p belongs to the lower side,
        // so a corner shared by two edges isn't counted twice; that rule also leaves out level
        // edges.
        if ((a.y > p.y) != (b.y > p.y) && (side > 0) == (b.y > a.y)) inside = !inside;
    }
    return inside;
}

bool isBoxInside(const Contour_s& a, const Contour_s& b) {
    return a.left >= b.left && a.right <= b.right && a.bottom >= b.bottom && a.top <= b.top;
}

// Each corner costs a walk round the whole outline, so the boxes are compared first. Both contours
// must be prepared, or their boxes mean nothing.
bool contains(const Contour_s& outline, const Contour_s& hole) {
    return isBoxInside(hole, outline) && std::ranges::all_of(hole.points, [&](GridPoint_s p) { return isInside(p, outline); });
}

// False stands for a point off the grid; the clipper is then half filled and must not be run. A
// null ring adds nothing and is no error.
bool addPaths(ClipperLib::Clipper& clipper, const AreaRing_s* ring, ClipperLib::PolyType type, bool& hasEdges) {
    if (!ring) return true;
    for (const Area_s& area : ring->areas)
        for (const auto& contour : area.contours) {
            if (!std::ranges::all_of(contour->points, isOnGrid)) return false;
            ClipperLib::Path path;
            path.reserve(contour->points.size());
            for (const GridPoint_s p : contour->points) path.emplace_back(p.x, p.y);
            hasEdges |= clipper.AddPath(path, type, true);  // refuses paths without an area, which change nothing
        }
    return true;
}

// The cleaning may leave a path without an area; the null pointer tells Boolean to drop it.
std::unique_ptr<Contour_s> toContour(const ClipperLib::Path& path) {
    auto contour = std::make_unique<Contour_s>();
    contour->points.reserve(path.size());
    for (const ClipperLib::IntPoint& p : path) contour->points.push_back({int32_t(p.X), int32_t(p.Y)});
    return PrepareContour(contour.get()) ? std::move(contour) : nullptr;
}

using Contours_t = std::vector<std::unique_ptr<Contour_s>>;

// A level line half a step above the grid row `y` meets no corner.
bool spans(GridPoint_s a, GridPoint_s b, int32_t y) { return (a.y > y) != (b.y > y); }
// Only for edges that span the line, which keeps the divisor from being 0. From (0,0) to (4,2)
// with y = 0 it gives 0 + 0.5 * 4 / 2 = 1.
double crossing(GridPoint_s a, GridPoint_s b, int32_t y) { return a.x + (y + 0.5 - a.y) * (b.x - a.x) / (b.y - a.y); }

struct Probe_s {  // a point well inside a hole, on such a line
    size_t hole;
    double x;
    int32_t y;
};

// The hole has an area, so top is above bottom and the row chosen meets bottom <= y < top: 0 and 5
// give y = 2, a line at 2.5. That line crosses the closed contour at least twice, and an even
// number of times.
Probe_s probeOf(const Contour_s& hole, size_t index) {
    const int32_t y = hole.bottom + (hole.top - hole.bottom) / 2;
    std::vector<double> ends;
    for (size_t i = 0, j = hole.points.size() - 1; i < hole.points.size(); j = i++)
        if (spans(hole.points[j], hole.points[i], y)) ends.push_back(crossing(hole.points[j], hole.points[i], y));
    std::ranges::sort(ends);
    size_t widest = 0;
    // Sorted crossings pair up as way in and way out, so a stretch inside the hole starts at an
    // even index. With 1, 3, 4, 9 the widest is 4 to 9 and the probe stands at 6.5, as far from
    // the edges as this line allows.
    for (size_t i = 2; i < ends.size(); i += 2)
        if (ends[i + 1] - ends[i] > ends[widest + 1] - ends[widest]) widest = i;
    return {index, (ends[widest] + ends[widest + 1]) / 2, y};
}

// Tells which outlines lie around points that come from the bottom up, looking only at the edges of their height.
class Sweep_c {
public:
    explicit Sweep_c(const AreaRing_s& ring) : inside(ring.areas.size()) {
        for (size_t area = 0; area < ring.areas.size(); ++area) {
            const auto& points = ring.areas[area].contours.front()->points;
            for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++)
                waiting.push_back(points[i].y < points[j].y ? Edge_s{points[i], points[j], area} : Edge_s{points[j], points[i], area});
        }
        // Descending, so that the edge that starts lowest is at the back, where pop_back takes it
        // off cheaply.
        std::ranges::sort(waiting, std::greater(), [](const Edge_s& edge) { return edge.low.y; });
    }

    // The heights must not decrease from call to call, since edges that end at or below p.y are
    // dropped for good. What stays active spans the line above p.y; level edges go out in the same
    // call that brought them in, before crossing could divide by their height of 0.
    std::vector<size_t> AreasAround(const Probe_s& p) {
        for (; !waiting.empty() && waiting.back().low.y <= p.y; waiting.pop_back()) active.push_back(waiting.back());
        std::erase_if(active, [&](const Edge_s& edge) { return edge.high.y <= p.y; });
        for (const Edge_s& edge : active)
            if (crossing(edge.low, edge.high, p.y) > p.x) inside[edge.area] ^= 1;
        std::vector<size_t> areas;
        // An odd number of edges to the right means that the point is inside. The exchange reports
        // such an area once and sets its mark back to 0 for the next point.
        for (const Edge_s& edge : active)
            if (std::exchange(inside[edge.area], 0)) areas.push_back(edge.area);
        return areas;
    }

private:
    struct Edge_s {
        GridPoint_s low, high;
        size_t area;
    };
    std::vector<Edge_s> waiting, active;
    std::vector<char> inside;  // of each area; all 0 between two points
};

// Into the area that holds most of its corners. A hole that touches the outline may stick out of it by what its corners were rounded; one
// that lies outside of all is nothing but such a rounding.
void placeStrayHole(std::unique_ptr<Contour_s> hole, AreaRing_s& ring) {
    Area_s* best = nullptr;
    int64_t mostInside = 0, smallest = 0;
    for (Area_s& area : ring.areas) {
        const Contour_s& outline = *area.contours.front();
        // With boxes apart no corner can be inside, so the walk over the corners is spared.
        if (hole->left > outline.right || hole->right < outline.left || hole->bottom > outline.top || hole->top < outline.bottom) continue;
        const int64_t inside = std::ranges::count_if(hole->points, [&](GridPoint_s p) { return isInside(p, outline); });
        const int64_t size = doubleArea(outline.points);
        // Without `best` an outline that holds no corner would win the tie at 0. Between equal
        // counts the smaller outline is taken; if nothing is found, the hole is freed on return.
        if (inside > mostInside || (best && inside == mostInside && size < smallest)) {
            best = &area;
            mostInside = inside;
            smallest = size;
        }
    }
    if (best) best->contours.push_back(std::move(hole));
}

// Each into the smallest area around it. The library can tell that too, but in a time that grows with the square of the holes, and
// wrongly where contours touch.
void placeHoles(Contours_t holes, AreaRing_s& ring) {
    if (holes.empty()) return;
    std::vector<int64_t> sizes;
    for (const Area_s& area : ring.areas) sizes.push_back(doubleArea(area.contours.front()->points));
    std::vector<Probe_s> probes;
    for (size_t i = 0; i < holes.size(); ++i) probes.push_back(probeOf(*holes[i], i));
    // Sweep_c needs its points from the bottom up; each probe keeps the index of its hole, so the
    // holes themselves stay in place.
    std::ranges::stable_sort(probes, {}, &Probe_s::y);

    Sweep_c sweep(ring);
    for (const Probe_s& probe : probes) {
        std::unique_ptr<Contour_s>& hole = holes[probe.hole];
        std::vector<size_t> around = sweep.AreasAround(probe);
        // Holes run clockwise, hence the minus. A hole of 10 by 10 has size 200: an island of 4 by
        // 4 around the probe, size 32, is dropped, while an outline of 20 by 20, size 800, stays.
        std::erase_if(around, [&, size = -doubleArea(hole->points)](size_t area) {  // islands in the hole
            return sizes[area] < size || !isBoxInside(*hole, *ring.areas[area].contours.front());
        });
        // Outlines left over are nested in each other, and the smallest is the one directly around
        // the hole.
        if (around.empty())
            placeStrayHole(std::move(hole), ring);
        else
            ring.areas[std::ranges::min(around, {}, [&](size_t area) { return sizes[area]; })].contours.push_back(std::move(hole));
    }
}

}  // namespace

void AppendVertex(Contour_s** contour, GridPoint_s p) {
    if (!*contour) *contour = new Contour_s;
    (*contour)->points.push_back(p);
    (*contour)->prepared = false;
}

// When it answers false, the points have been thinned out already, but box and orientation are
// still the old ones.
bool PrepareContour(Contour_s* contour) {
    if (!contour) return false;
    // The kept points are a stack: a doubled point is not added, a spike takes its tip off again, also across the seam.
    std::vector<GridPoint_s> kept;
    for (const GridPoint_s p : contour->points) {
        while (kept.size() > 1 && isSpike(kept[kept.size() - 2], kept.back(), p)) kept.pop_back();
        // Compared after the spikes are gone: for (0,0), (4,0), (0,0) the tip (4,0) is popped
        // first, and then the last point equals the one kept and is not added.
        if (kept.empty() || kept.back() != p) kept.push_back(p);
    }
    // The seam between the last and the first point is tested from both sides until neither
    // changes, as one removal can lay open another spike. The front is cut by moving `first`,
    // erased once at the end; more than two points must remain for the neighbours to exist.
    size_t first = 0;
    for (bool changed = true; changed && kept.size() - first > 2;) {
        const size_t last = kept.size() - 1;
        if (changed = kept[last] == kept[first] || isSpike(kept[last - 1], kept[last], kept[first]); changed)
            kept.pop_back();
        else if (changed = isSpike(kept[last], kept[first], kept[first + 1]); changed)
            ++first;
    }
    kept.erase(kept.begin(), kept.begin() + first);
    contour->points = std::move(kept);

    const auto& points = contour->points;
    // Also 0 when loops of opposite direction cancel out; such a contour has no orientation and is
    // turned down.
    const int64_t area = points.size() < 3 ? 0 : doubleArea(points);
    contour->prepared = area != 0;
    if (!contour->prepared) return false;
    const auto [left, right] = std::ranges::minmax(points, {}, &GridPoint_s::x);
    const auto [bottom, top] = std::ranges::minmax(points, {}, &GridPoint_s::y);
    contour->left = left.x;
    contour->right = right.x;
    contour->bottom = bottom.y;
    contour->top = top.y;
    contour->counterClockwise = area > 0;
    return true;
}

// The box doesn't depend on the direction, so the contour stays prepared.
void InvertContour(Contour_s* contour) {
    std::ranges::reverse(contour->points);
    contour->counterClockwise = !contour->counterClockwise;
}

void IncludeContour(AreaRing_s** ring, Contour_s* taken) {
    // Owned from the first line, so that each throw below frees the contour.
    std::unique_ptr<Contour_s> contour(taken);
    if (!contour || (!contour->prepared && !PrepareContour(contour.get()))) throw std::invalid_argument("a contour without an area");
    if (contour->counterClockwise) {
        if (!*ring) *ring = new AreaRing_s;
        (*ring)->areas.emplace_back().contours.push_back(std::move(contour));
        return;
    }
    // Only areas that are in the ring already are searched; a hole that comes before its outline
    // throws, as does any hole while the ring is null.
    Area_s* smallest = nullptr;
    int64_t smallestSize = 0;
    if (*ring)
        for (Area_s& area : (*ring)->areas) {
            const Contour_s& outline = *area.contours.front();
            if (!contains(outline, *contour)) continue;
            if (const int64_t size = doubleArea(outline.points); !smallest || size < smallestSize) {
                smallest = &area;
                smallestSize = size;
            }
        }
    if (!smallest) throw std::invalid_argument("a hole outside of all areas");
    smallest->contours.push_back(std::move(contour));
}

void DeleteAreaRing(AreaRing_s** ring) { delete std::exchange(*ring, nullptr); }

int Boolean(const AreaRing_s* a, const AreaRing_s* b, AreaRing_s** result, int operation) {
    *result = nullptr;
    // Tested before `operation` serves as index into the table.
    if (operation < 0 || operation > 2) return 1;
    constexpr ClipperLib::ClipType types[] = {ClipperLib::ctUnion, ClipperLib::ctIntersection, ClipperLib::ctDifference};
    try {
        ClipperLib::Clipper clipper;
        // Asks the library for paths that don't touch themselves at a corner, at the price of more
        // time.
        clipper.StrictlySimple(true);
        bool hasEdges = false;
        if (!addPaths(clipper, a, ClipperLib::ptSubject, hasEdges) || !addPaths(clipper, b, ClipperLib::ptClip, hasEdges)) return 2;
        if (!hasEdges) return 0;  // which the library takes for a failure
        ClipperLib::Paths paths;
        // With the non-zero rule an outline counts 1 and a clockwise hole takes it back to 0,
        // while two overlapping areas of one operand count 2 and stay filled.
        if (!clipper.Execute(types[operation], paths, ClipperLib::pftNonZero, ClipperLib::pftNonZero)) return 3;
        auto ring = std::make_unique<AreaRing_s>();
        Contours_t holes;
        for (const ClipperLib::Path& path : paths)
            if (auto contour = toContour(path))
                (contour->counterClockwise ? ring->areas.emplace_back().contours : holes).push_back(std::move(contour));
        // Not before the loop is through: the sweep needs the complete set of outlines.
        placeHoles(std::move(holes), *ring);
        if (!ring->areas.empty()) *result = ring.release();
        return 0;
    } catch (const std::exception&) {  // clipperException among them
        return 3;
    }
}

}  // namespace polyboolean
