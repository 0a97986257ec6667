/*
 * Finds the segments at a point or in an area and keeps them as a sorted list that is then read
 * hit by hit. A pick empties the list, takes candidates from the spatial index of each visible
 * group and lets Explode break their records into strips and regions, which a shape receiver
 * measures. Results are merged by pick id and sorted, and ziv_p_nextpic hands them out. The list
 * and the read position are shared by the whole process, so a new pick ends the reading of the one
 * before.
 */
#include "lineara/pick.h"

#include <map>

#include "lineara/explode.h"

using namespace lineara;

namespace {

// The segment is borrowed, not owned, and may be deleted while the hit waits in the list. The
// distance is in world units, and 0 for area picks.
struct Hit_s {
    int segmentClass, pickId, layer;
    dxksegment_s* segment;
    double distance;
};
std::vector<Hit_s> hits;
size_t next = 0;

// The foot of the perpendicular is clamped to the ends of the line. For a (0,0), b (10,0) and p
// (13,4), t is 130 / 100, cut to 1, which leaves (3,4) and distance 5. A line of no length takes t
// = 0 and so measures to a.
double distanceToLine(Point_s p, Point_s a, Point_s b) {
    const Point_s way = b - a, to = p - a;
    const double length = way.x * way.x + way.y * way.y;
    const double t = length > 0 ? std::clamp((to.x * way.x + to.y * way.y) / length, 0.0, 1.0) : 0;
    const Point_s off = to - way * t;
    return std::hypot(off.x, off.y);
}

// Even-odd over all contours together, so a contour within another makes a hole. The edge from the
// last point to the first isn't added: a contour must repeat its first point. Comparing with > on
// both ends counts a shared vertex once and skips level edges, which would divide by zero.
bool isInside(Point_s p, std::span<const std::vector<Point_s>> contours) {
    bool inside = false;
    for (const auto& c : contours)
        for (size_t i = 1; i < c.size(); ++i)
            if ((c[i - 1].y > p.y) != (c[i].y > p.y) &&
                p.x < c[i - 1].x + (p.y - c[i - 1].y) / (c[i].y - c[i - 1].y) * (c[i].x - c[i - 1].x))
                inside = !inside;
    return inside;
}

// From a (-5,5) to b (15,5) with a box from 0 to 10 both ways, x leaves t from 0.25 to 0.75 and y
// removes nothing, so they touch.
bool crosses(const Box_s& box, Point_s a, Point_s b) {  // does the line touch the box? Cut off side by side
    double from = 0, to = 1;
    const Point_s way = b - a;
    for (const auto [start, step, low, high] : {std::array{a.x, way.x, box.x0, box.x1}, {a.y, way.y, box.y0, box.y1}}) {
        // Parallel to this pair of sides there is nothing to divide by: the line is wholly between
        // them or misses the box.
        if (step == 0) {
            if (start < low || start > high) return false;
            continue;
        }
        const double t0 = (low - start) / step, t1 = (high - start) / step;
        // Min and max are needed because a negative step swaps t0 and t1.
        from = std::max(from, std::min(t0, t1));
        to = std::min(to, std::max(t0, t1));
    }
    return from <= to;
}

// Keeps the minimum over all it receives, so the user must reset distance before measuring
// something new.
struct PointPick_s : Shapes_i {  // the smallest distance
    Point_s at;
    double tolerance = 0, distance = Box_s::big;

    void Strip(const Look_s&, std::span<const Point_s> points) override {
        for (size_t i = 1; i < points.size(); ++i) distance = std::min(distance, distanceToLine(at, points[i - 1], points[i]));
    }
    void Region(const Look_s& look, Region_e kind, std::span<const std::vector<Point_s>> contours) override {
        for (const auto& contour : contours) Strip(look, contour);
        // On a filled area the lines come first.
        const bool solid = kind != Region_e::Fill || look.fillStyle != 0;
        if (solid && isInside(at, contours)) distance = std::min(distance, kind == Region_e::TextBox ? 0 : tolerance / 2);
    }
};

// Both flags gather over several records: one touching line sets touched for good, one point
// outside clears inside for good.
struct AreaPick_s : Shapes_i {
    Box_s area;
    bool touched = false, inside = true;

    void Strip(const Look_s&, std::span<const Point_s> points) override {
        for (const Point_s p : points) inside = inside && area.Contains({p.x, p.y, p.x, p.y});
        for (size_t i = 1; i < points.size() && !touched; ++i) touched = crosses(area, points[i - 1], points[i]);
    }
    void Region(const Look_s& look, Region_e kind, std::span<const std::vector<Point_s>> contours) override {
        for (const auto& contour : contours) Strip(look, contour);
        const bool solid = kind != Region_e::Fill || look.fillStyle != 0;
        // One corner is enough: if no outline crosses the area, all of it is on the same side.
        touched = touched || (solid && isInside({area.x0, area.y0}, contours));  // the area lies within the region
    }
};

// Calls use(segment, group) for each segment that may be hit in this world area.
template <class Use>
void eachCandidate(dxkworld_s* world, const Box_s& area, double unitsPerPixel, const int* types, int count, Use&& use) {
    // Without a window unitsPerPixel is 0 and the search area stays as it is.
    const Box_s reached = area.Grown(world->reach * unitsPerPixel);
    for (const auto& group : world->groups) {
        if (!group->visible) continue;
        for (dxksegment_s* segment : group->index.Find(group->FromWorld(reached)))
            if (segment->visible && segment->detectable &&
                (count <= 0 || std::find(types, types + count, segment->segmentClass) != types + count))
                use(segment, group.get());
    }
}

void sortHits() {
    std::ranges::sort(hits, [](const Hit_s& a, const Hit_s& b) {
        // Negated layer and swapped order sort downwards: on equal layer and distance the higher
        // order comes first. This reads the segments, so it must run while they are all alive.
        return std::tuple(-a.layer, a.distance, a.segment->order, a.pickId) < std::tuple(-b.layer, b.distance, b.segment->order, b.pickId);
    });
}

// Dividing by the group's scale turns world units per pixel into group units. Without a window
// both the pixel size and the visible range are 0.
Seen_s seenIn(const dxkwindow_s* window, const dxkgroup_s* group) {
    return {(window ? window->UnitsPerPixel() : 0) / group->scale.x, 4, window ? window->VisibleRange() : 0, false};
}

}  // namespace

int dxp_pick_window(dxkwindow_s* window, const int* types, int count, double x, double y, double tolerance) {
    return ziv_p_picworld(IsLive(window) ? window->world : nullptr, window, x, y, types, count, tolerance);
}

int ziv_p_picworld(dxkworld_s* world, dxkwindow_s* window, double x, double y, const int* types, int count, double tolerance) {
    // Emptied before the checks, so a failed pick leaves no old hits to read.
    hits.clear();
    next = 0;
    if (!IsLive(world) || (window && !IsLive(window))) return 1;
    const double unitsPerPixel = window ? window->UnitsPerPixel() : 0;
    eachCandidate(world, {x - tolerance, y - tolerance, x + tolerance, y + tolerance}, unitsPerPixel, types, count,
                  [&](dxksegment_s* segment, const dxkgroup_s* group) {
                      const Seen_s seen = seenIn(window, group);
                      PointPick_s pick;
                      // The point moves into the segment's own coordinates, so the geometry
                      // needn't be transformed. With scale 4 a tolerance of 2 becomes 0.5, and a
                      // distance of 0.3 found there is stored as 1.2.
                      pick.at = group->FromWorld(Point_s{x, y}) - segment->offset;
                      pick.tolerance = tolerance / group->scale.x;
                      std::map<int, double> nearest;  // by pick id
                      for (const Record_s& record : segment->graphics.records) {
                          const Look_s& look = segment->graphics.looks[record.look];
                          if (!IsInRange(look, seen)) continue;
                          // Without this reset a near record would lend its distance to later ones
                          // with another pick id.
                          pick.distance = Box_s::big;
                          Explode(segment->graphics, record, seen, pick);
                          if (pick.distance > pick.tolerance) continue;
                          const auto [found, isNew] = nearest.try_emplace(look.pickId, pick.distance);
                          if (!isNew) found->second = std::min(found->second, pick.distance);
                      }
                      for (const auto& [pickId, distance] : nearest)
                          hits.push_back({segment->segmentClass, pickId, segment->layer, segment, distance * group->scale.x});
                  });
    sortHits();
    return 0;
}

int dxp_pickarea_window(dxkwindow_s* window, const int* types, int count, int crossing, double x0, double y0, double x1, double y1) {
    hits.clear();
    next = 0;
    if (!IsLive(window) || !window->world) return 1;
    Box_s area;
    // The corners are added one by one, so they may be given in any order.
    area.Add(Point_s{x0, y0});
    area.Add(Point_s{x1, y1});
    eachCandidate(window->world, area, window->UnitsPerPixel(), types, count, [&](dxksegment_s* segment, const dxkgroup_s* group) {
        const Seen_s seen = seenIn(window, group);
        // One receiver serves all records of a pick id, so with crossing 0 a single part outside
        // rules out the whole id.
        std::map<int, AreaPick_s> pieces;  // by pick id
        for (const Record_s& record : segment->graphics.records) {
            const Look_s& look = segment->graphics.looks[record.look];
            if (!IsInRange(look, seen)) continue;
            AreaPick_s& piece = pieces[look.pickId];
            piece.area = group->FromWorld(area).Moved(-segment->offset.x, -segment->offset.y);
            Explode(segment->graphics, record, seen, piece);
        }
        for (const auto& [pickId, piece] : pieces)
            if (crossing ? piece.touched : piece.inside) hits.push_back({segment->segmentClass, pickId, segment->layer, segment, 0});
    });
    sortHits();
    return 0;
}

int ziv_p_nextpic(int* kind, int* pickId, dxksegment_s** segment, double* distance) {
    while (next < hits.size() && !IsLive(hits[next].segment)) ++next;  // deleted since the pick
    // At the end the four outputs stay unwritten, and further calls return -1 again until the next
    // pick.
    if (next == hits.size()) return -1;
    const Hit_s& hit = hits[next++];
    *kind = hit.segmentClass;
    *pickId = hit.pickId;
    *segment = hit.segment;
    *distance = hit.distance;
    return 0;
}
