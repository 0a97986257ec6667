#include "polyboolean/polyboolean.h"

#include <algorithm>
#include <limits>
#include <polyclipping/clipper.hpp>
#include <stdexcept>
#include <utility>

namespace polyboolean {

namespace {

constexpr int32_t gridLow = -524288, gridHigh = 524287;  // both ends excluded

bool isOnGrid(GridPoint_s p) { return std::min(p.x, p.y) > gridLow && std::max(p.x, p.y) < gridHigh; }

int64_t cross(GridPoint_s a, GridPoint_s b, GridPoint_s c) {  // positive when c lies left of the way from a to b
    return (int64_t(b.x) - a.x) * (int64_t(c.y) - a.y) - (int64_t(b.y) - a.y) * (int64_t(c.x) - a.x);
}

bool isSpike(GridPoint_s a, GridPoint_s b, GridPoint_s c) {  // the way turns back at b
    return cross(a, b, c) == 0 && (int64_t(b.x) - a.x) * (int64_t(c.x) - b.x) + (int64_t(b.y) - a.y) * (int64_t(c.y) - b.y) < 0;
}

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
        if ((a.y > p.y) != (b.y > p.y) && (side > 0) == (b.y > a.y)) inside = !inside;
    }
    return inside;
}

bool isBoxInside(const Contour_s& a, const Contour_s& b) {
    return a.left >= b.left && a.right <= b.right && a.bottom >= b.bottom && a.top <= b.top;
}

bool contains(const Contour_s& outline, const Contour_s& hole) {
    return isBoxInside(hole, outline) && std::ranges::all_of(hole.points, [&](GridPoint_s p) { return isInside(p, outline); });
}

bool addPaths(ClipperLib::Clipper& clipper, const AreaRing_s* ring, ClipperLib::PolyType type) {
    if (!ring) return true;
    for (const Area_s& area : ring->areas)
        for (const auto& contour : area.contours) {
            if (!std::ranges::all_of(contour->points, isOnGrid)) return false;
            ClipperLib::Path path;
            path.reserve(contour->points.size());
            for (const GridPoint_s p : contour->points) path.emplace_back(p.x, p.y);
            clipper.AddPath(path, type, true);  // refuses paths without an area, which change nothing
        }
    return true;
}

std::unique_ptr<Contour_s> toContour(const ClipperLib::Path& path) {
    auto contour = std::make_unique<Contour_s>();
    contour->points.reserve(path.size());
    for (const ClipperLib::IntPoint& p : path) contour->points.push_back({int32_t(p.X), int32_t(p.Y)});
    return PrepareContour(contour.get()) ? std::move(contour) : nullptr;
}

constexpr size_t noArea = std::numeric_limits<size_t>::max();

// The tree tells which area a hole belongs to. Where contours touch it may take a hole for an outline, or put it under a wrong one; the
// direction in which a contour runs is always right.
void collectAreas(const ClipperLib::PolyNode& parent, size_t outline, AreaRing_s& ring, std::vector<std::unique_ptr<Contour_s>>& strays) {
    for (const ClipperLib::PolyNode* node : parent.Childs) {
        auto contour = toContour(node->Contour);
        size_t area = noArea;
        if (contour && contour->counterClockwise) {
            area = ring.areas.size();
            ring.areas.emplace_back().contours.push_back(std::move(contour));
        } else if (contour && outline != noArea && isBoxInside(*contour, *ring.areas[outline].contours.front())) {
            ring.areas[outline].contours.push_back(std::move(contour));
        } else if (contour) {
            strays.push_back(std::move(contour));
        }
        collectAreas(*node, area, ring, strays);
    }
}

// Into the smallest area around it. A hole that touches the outline may stick out of it by what its corners were rounded; one that lies
// outside of all is nothing but such a rounding.
void placeHole(std::unique_ptr<Contour_s> hole, AreaRing_s& ring) {
    Area_s* best = nullptr;
    int64_t mostInside = 0, smallest = 0;
    for (Area_s& area : ring.areas) {
        const Contour_s& outline = *area.contours.front();
        const int64_t inside = std::ranges::count_if(hole->points, [&](GridPoint_s p) { return isInside(p, outline); });
        const int64_t size = doubleArea(outline.points);
        if (inside > mostInside || (best && inside == mostInside && size < smallest)) best = &area, mostInside = inside, smallest = size;
    }
    if (best) best->contours.push_back(std::move(hole));
}

}  // namespace

void AppendVertex(Contour_s** contour, GridPoint_s p) {
    if (!*contour) *contour = new Contour_s;
    (*contour)->points.push_back(p);
    (*contour)->prepared = false;
}

void DeleteContour(Contour_s** contour) { delete std::exchange(*contour, nullptr); }

bool PrepareContour(Contour_s* contour) {
    if (!contour) return false;
    // The kept points are a stack: a doubled point is not added, a spike takes its tip off again, also across the seam.
    std::vector<GridPoint_s> kept;
    for (const GridPoint_s p : contour->points) {
        while (kept.size() > 1 && isSpike(kept[kept.size() - 2], kept.back(), p)) kept.pop_back();
        if (kept.empty() || kept.back() != p) kept.push_back(p);
    }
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
    const int64_t area = points.size() < 3 ? 0 : doubleArea(points);
    contour->prepared = area != 0;
    if (!contour->prepared) return false;
    const auto [left, right] = std::ranges::minmax(points, {}, &GridPoint_s::x);
    const auto [bottom, top] = std::ranges::minmax(points, {}, &GridPoint_s::y);
    contour->left = left.x, contour->right = right.x, contour->bottom = bottom.y, contour->top = top.y;
    contour->counterClockwise = area > 0;
    return true;
}

void InvertContour(Contour_s* contour) {
    std::ranges::reverse(contour->points);
    contour->counterClockwise = !contour->counterClockwise;
}

void IncludeContour(AreaRing_s** ring, Contour_s* taken) {
    std::unique_ptr<Contour_s> contour(taken);
    if (!contour || (!contour->prepared && !PrepareContour(contour.get()))) throw std::invalid_argument("a contour without an area");
    if (contour->counterClockwise) {
        if (!*ring) *ring = new AreaRing_s;
        (*ring)->areas.emplace_back().contours.push_back(std::move(contour));
        return;
    }
    Area_s* smallest = nullptr;
    int64_t smallestSize = 0;
    if (*ring)
        for (Area_s& area : (*ring)->areas) {
            const Contour_s& outline = *area.contours.front();
            if (!contains(outline, *contour)) continue;
            if (const int64_t size = doubleArea(outline.points); !smallest || size < smallestSize) smallest = &area, smallestSize = size;
        }
    if (!smallest) throw std::invalid_argument("a hole outside of all areas");
    smallest->contours.push_back(std::move(contour));
}

void DeleteAreaRing(AreaRing_s** ring) { delete std::exchange(*ring, nullptr); }

int Boolean(const AreaRing_s* a, const AreaRing_s* b, AreaRing_s** result, int operation) {
    *result = nullptr;
    if (operation < 0 || operation > 2) return 1;
    constexpr ClipperLib::ClipType types[] = {ClipperLib::ctUnion, ClipperLib::ctIntersection, ClipperLib::ctDifference};
    try {
        ClipperLib::Clipper clipper;
        clipper.StrictlySimple(true);
        if (!addPaths(clipper, a, ClipperLib::ptSubject) || !addPaths(clipper, b, ClipperLib::ptClip)) return 2;
        ClipperLib::PolyTree tree;
        if (!clipper.Execute(types[operation], tree, ClipperLib::pftNonZero, ClipperLib::pftNonZero)) return 3;
        auto ring = std::make_unique<AreaRing_s>();
        std::vector<std::unique_ptr<Contour_s>> strays;
        collectAreas(tree, noArea, *ring, strays);
        for (auto& hole : strays) placeHole(std::move(hole), *ring);
        if (!ring->areas.empty()) *result = ring.release();
        return 0;
    } catch (const std::exception&) {  // clipperException among them
        return 3;
    }
}

}  // namespace polyboolean
