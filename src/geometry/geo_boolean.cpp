/*
 * Combines two lists of plane areas by union, intersection or difference, and tells how two areas
 * lie to each other. Both operands get vertices where their boundaries meet, linked in pairs
 * through pNeighbour; then the edges are marked as inside, along or outside the other operand.
 * Collector_c follows the wanted edges, changes rings at linked vertices and sorts the loops into
 * outlines and holes. In doubtful cases geo_boolean repeats the work on an integer grid and
 * compares the areas. The steps pass their findings on in the vertices' scratch fields, status and
 * cornersMeet, so their order must stay.
 */
#include "geometry/geo_boolean.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdio>
#include <utility>

#include "geometry/geo_box_index.h"
#include "geometry/geo_offset.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_segment.h"
#include "polyboolean/polyboolean.h"

namespace {

// Shared by all calls: geo_boolean sets it to 1, a walk that gets stuck sets it to -1, and a
// result taken from the grid sets it back to 1. Read it before the next operation.
int status = 1;

constexpr double reach = 0.100123456;  // of boxes, when candidates are looked for

// A default box is empty, turned inside out: joined with another box it leaves that one as it is,
// and it meets no ordinary box.
struct Box_s {
    double left = geometry::Extrema_c::big, bottom = left, right = -left, top = -left;

    static Box_s Of(const geo_vertex_a* edge) {
        const Vector_c &a = edge->point, &b = edge->pNext->point;
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }
    bool Meets(const Box_s& o, double margin = reach) const {
        return !(left - o.right > margin || o.left - right > margin || bottom - o.top > margin || o.bottom - top > margin);
    }
    Box_s With(const Box_s& o) const {
        return {std::min(left, o.left), std::min(bottom, o.bottom), std::max(right, o.right), std::max(top, o.top)};
    }
};

// The edges of a ring with a tree of boxes over them, so that a few of many are looked at. Vertices that are inserted later lie on the
// edges as they were: the tree stays valid.
class Ring_c {
public:
    // The tree is an array with a power of two of leaves. 5 edges give 8 leaves and 16 nodes: the
    // edges sit in nodes 8 to 12, and 13 to 15 keep empty boxes. The ring keeps pointers only, so
    // the loop must outlive it.
    explicit Ring_c(geo_loop_a& loop) : entry(loop.pPolygon), outer(loop.pArea->pOuterLoop == &loop) {
        if (!entry) return;
        geo_vertex_a* vertex = entry;
        do edges.push_back(vertex);
        while ((vertex = vertex->pNext) != entry);
        leaves = std::bit_ceil(edges.size());
        boxes.resize(2 * leaves);
        for (size_t i = 0; i < edges.size(); ++i) boxes[leaves + i] = Box_s::Of(edges[i]);
        // Runs from the last parent down to the root, node 1, so both children are ready when they
        // are joined. Node 0 stays unused.
        for (size_t i = leaves; --i > 0;) boxes[i] = boxes[2 * i].With(boxes[2 * i + 1]);
    }

    // Edges whose boxes meet, in the order of the ring, until the visitor answers true.
    template <class Visit>
    bool FindNear(const Box_s& box, Visit visit) const {
        return edges.empty() ? false : Find(1, box, visit);
    }
    template <class Visit>
    void ForEachVertex(Visit visit) const {  // also those inserted during the walk
        geo_vertex_a* vertex = entry;
        if (vertex) do
                visit(vertex);
            while ((vertex = vertex->pNext) != entry);
    }
    // Needs a ring with vertices, since without them there is no node 1; ringsOf leaves such loops
    // out.
    const Box_s& GetBox() const { return boxes[1]; }
    // The corners that the ring had when it was built; vertices inserted later don't count.
    size_t GetCorners() const { return edges.size(); }

    geo_vertex_a* entry;
    bool outer;

private:
    template <class Visit>
    bool Find(size_t node, const Box_s& box, Visit& visit) const {
        // Nodes get twice the margin of the edges, which leaves room for inserted vertices that
        // stray a little from the old box. Unused leaves have empty boxes and end here, so the
        // index below stays within the edges.
        if (!boxes[node].Meets(box, 2 * reach)) return false;
        if (node < leaves) return Find(2 * node, box, visit) || Find(2 * node + 1, box, visit);
        const size_t i = node - leaves;
        // An original edge may have been split since. Walking up to the next original corner looks
        // at all its pieces.
        const geo_vertex_a* const end = edges[i + 1 == edges.size() ? 0 : i + 1];
        geo_vertex_a* edge = edges[i];
        do
            if (Box_s::Of(edge).Meets(box) && visit(edge)) return true;
        while ((edge = edge->pNext) != end);
        return false;
    }

    std::vector<geo_vertex_a*> edges;
    std::vector<Box_s> boxes;  // node i has the children 2i and 2i + 1
    size_t leaves = 0;
};

using Rings_t = std::vector<Ring_c>;

Rings_t ringsOf(const geo_area_list_a& list) {
    Rings_t rings;
    for (const geo_area_a* area = list.pAreas; area; area = area->pPrev)
        for (geo_loop_a* loop = area->pLoops; loop; loop = loop->pPrev)
            if (loop->pPolygon) rings.emplace_back(*loop);
    return rings;
}

// Vertices where boundaries meet

bool cornersMeet = false;     // somewhere two corners nearly are one, or two edges run along each other
constexpr int isCorner = -1;  // in `Taken`, while vertices are added to the corners

// Always true, so that a visitor can return it to end the search at the first vertex found.
bool link(geo_vertex_a* a, geo_vertex_a* b) {
    a->pNeighbour = b;
    b->pNeighbour = a;
    return true;
}

// A vertex that lies on a vertex or an edge of the other ring.
bool linkToEdge(geo_vertex_a* v, geo_vertex_a* w) {
    if (geoAtSamePlace(v->point, w->point)) return link(v, w);
    if (geoAtSamePlace(v->point, w->pNext->point)) return link(v, w->pNext);
    const Vector_c d = w->pNext->point - w->point, from = v->point - w->point;
    const double inPlan = std::hypot(d.x, d.y), length = geometry::Length(d), along = geometry::Dot(from, d) / length;
    // An edge that is almost a point in plan has no usable direction. The negated comparison also
    // turns away a NaN.
    if (!(inPlan >= 0.01)) return false;
    const double distance = std::abs(d.x * from.y - d.y * from.x) / inPlan;
    if (!(std::sqrt(distance) < geoSamePlace && along > 0 && along < length)) return false;
    // The new vertex goes to the foot of the perpendicular and not to the place of v, so the other
    // ring keeps its course.
    return link(v, geo_vertex_insert_after(w, w->point + d * (along / length)));
}

// Only original corners carry isCorner; a vertex inserted meanwhile doesn't make a place doubtful.
bool areNearCorners(const geo_vertex_a* a, const geo_vertex_a* b) {
    return a->Taken == isCorner && b->Taken == isCorner && std::abs(a->point.x - b->point.x) < 0.5 &&
           std::abs(a->point.y - b->point.y) < 0.5;
}

// Cuts edge u with edge w. For u from (0,-2) to (0,6) and w from (-5,0) to (5,0), the ends of u
// lie 2 and 6 away on opposite sides of w: tu = 2 / 8 = 0.25, x = (0,0) and tw = 50 / 100 = 0.5,
// so both rings get a vertex there.
void linkCrossing(geo_vertex_a* u, geo_vertex_a* w) {
    cornersMeet = cornersMeet || areNearCorners(u, w) || areNearCorners(u, w->pNext) || areNearCorners(u->pNext, w) ||
                  areNearCorners(u->pNext, w->pNext);
    // Ends that already coincide are the meeting place; a second vertex beside them would only
    // make a tiny edge.
    for (geo_vertex_a* const a : {u, u->pNext})
        for (geo_vertex_a* const b : {w, w->pNext})
            if (geoAtSamePlace(a->point, b->point)) {
                link(a, b);
                return;
            }
    const Vector_c du = u->point - u->pNext->point, dw = w->pNext->point - w->point;
    Vector_c normal = geoLeftInPlan(dw);
    if (!(geometry::Dot(du, du) >= 0.001) || !geoSetLength(normal)) return;
    const double before = geometry::Dot(normal, u->point - w->point), behind = geometry::Dot(normal, u->pNext->point - w->point);
    // Nearly parallel edges have no reliable crossing, and the difference is the divisor of tu.
    if (!(std::abs(before - behind) >= 0.001)) return;
    const double tu = before / (before - behind);
    const Vector_c x = u->point - du * tu;
    const double tw = geometry::Dot(x - w->point, dw) / geometry::Dot(dw, dw);
    const double lengthU = geometry::Length(du), lengthW = geometry::Length(dw);
    const bool onU = tu > 0 && tu<1, onW = tw> 0 && tw < 1;
    // The parameter times the length is the distance from an end. When the crossing falls on an
    // end of one edge, that corner is linked and only the other edge is split.
    const auto isEnd = [](double t, double length) { return std::abs(t * length) < geoSamePlace; };
    if (onW && isEnd(tu, lengthU))
        link(u, geo_vertex_insert_after(w, x));
    else if (onW && isEnd(1 - tu, lengthU))
        link(u->pNext, geo_vertex_insert_after(w, x));
    else if (onU && isEnd(tw, lengthW))
        link(w, geo_vertex_insert_after(u, x));
    else if (onU && isEnd(1 - tw, lengthW))
        link(w->pNext, geo_vertex_insert_after(u, x));
    else if (onU && onW)
        link(geo_vertex_insert_after(u, x), geo_vertex_insert_after(w, x));
}

void linkRings(const Rings_t& all, const Rings_t& others, bool crossings) {
    for (const Ring_c& ring : all)
        for (const Ring_c& other : others) {
            if (!ring.GetBox().Meets(other.GetBox())) continue;
            // First the vertices that lie on the other ring, each linked once. The crossings
            // follow, so that they find these links and vertices instead of making new ones close
            // by.
            ring.ForEachVertex([&](geo_vertex_a* v) {
                if (!v->pNeighbour) other.FindNear(Box_s::Of(v), [v](geo_vertex_a* w) { return linkToEdge(v, w); });
            });
            if (!crossings) continue;
            // The walk also reaches vertices inserted on the way, so the rest of a split edge is
            // searched as an edge of its own. The visitor answers false because one edge can cross
            // many.
            ring.ForEachVertex([&](geo_vertex_a* u) {
                other.FindNear(Box_s::Of(u), [u](geo_vertex_a* w) {
                    if (Box_s::Of(u).Meets(Box_s::Of(w))) linkCrossing(u, w);  // u gets shorter with each crossing
                    return false;
                });
            });
        }
}

// Where the edges run

double cross(const geo_vertex_a* a, const geo_vertex_a* b, const geo_vertex_a* c) {  // positive when c lies left of the way from a to b
    return (b->point.x - a->point.x) * (c->point.y - a->point.y) - (b->point.y - a->point.y) * (c->point.x - a->point.x);
}

// Both ends are linked, and to neighbours in the other ring. The direction may be the same or the
// opposite; settle tells them apart.
bool runsAlongOther(const geo_vertex_a* v) {
    const geo_vertex_a *n = v->pNeighbour, *m = v->pNext->pNeighbour;
    return n && m && (m == n->pNext || m == n->pPrev);
}

void classify(geo_vertex_a* v) {
    geo_vertex_a* const n = v->pNeighbour;
    if (!n) return;
    if (runsAlongOther(v)) {
        v->Going = 2;
        cornersMeet = true;
        return;
    }
    const geo_vertex_a *vn = v->pNext, *vp = v->pPrev, *nn = n->pNext, *np = n->pPrev;
    // The inner side of a ring is on its left. Where the other ring turns left, the edge has to
    // lie left of both its edges; otherwise left of one is enough. With np (0,0), n (4,0), nn
    // (4,4) and vn (2,2), s1 and s2 are both 8, so the edge runs inside.
    const double s1 = cross(n, nn, vn), s2 = cross(np, n, vn);
    const bool inside = cross(np, n, nn) > 0 ? s1 > 0 && s2 > 0 : s1 > 0 || s2 > 0;
    v->Going = inside ? 1 : 3;
    // The other vertex has already been classified as a mere touch and gave up its link, so this
    // side drops its own too.
    if (!n->pNeighbour) {
        v->pNeighbour = nullptr;
        return;
    }
    // The boundaries count as crossing when each has an end on the left of the other here. Such
    // links stay, as do those next to a common edge, because the collector changes rings there.
    const bool crossesOther = s1 > 0 || s2 > 0 || cross(n, nn, vp) > 0 || cross(np, n, vp) > 0;
    const bool isCrossed = cross(n, vn, nn) > 0 || cross(vp, n, nn) > 0 || cross(n, vn, np) > 0 || cross(vp, n, np) > 0;
    if ((crossesOther && isCrossed) || runsAlongOther(vp) || runsAlongOther(vn)) return;
    // A vertex without Going is still to be classified and needs its link for that. It drops the
    // link itself when its turn comes.
    if (n->Going) n->pNeighbour = nullptr;  // they only touch here
    v->pNeighbour = nullptr;
}

// Counts the edges to the right of the point: the box reaches from it to the far right at its
// height. An end exactly at that height counts as below, so a corner passed by the boundary counts
// once, and level edges are left out before the division.
bool isInside(const Vector_c& p, const Ring_c& ring) {
    bool inside = false;
    ring.FindNear({p.x, p.y, geometry::Extrema_c::big, p.y}, [&](const geo_vertex_a* edge) {
        const Vector_c &a = edge->point, &b = edge->pNext->point;
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
        return false;
    });
    return inside;
}

// A ring that doesn't meet the others: any of its points tells whether it lies in their region.
bool isInRegion(const Ring_c& ring, const Rings_t& others) {
    return std::ranges::count_if(others, [&](const Ring_c& other) { return isInside(ring.entry->point, other); }) % 2;
}

// Every vertex of the ring gets 1 or 3.
void settle(const Ring_c& ring, const Rings_t& others, int operation, bool isFirst) {
    geo_vertex_a* first = ring.entry;
    while (!(first->Going & 1) && first->pNext != ring.entry) first = first->pNext;
    // Of two edges that coincide, those in the same direction get the wanted mark, 3 for a union
    // and 1 otherwise; opposite ones get the other value, 4 - 3 = 1 or 4 - 1 = 3, and vanish from
    // the result.
    const int alongSame = operation == geoUnion ? 3 : 1, alongOpposite = 4 - alongSame;
    if (first->Going & 1) {
        int running = first->Going;
        geo_vertex_a* v = first;
        do {
            if (v->Going == 2 && runsAlongOther(v))
                v->Going = v->pNext->pNeighbour == v->pNeighbour->pNext ? alongSame : alongOpposite;
            else if (v->Going == 2)
                std::fputs("reclassify error\n", stdout);
            // Vertices without a link take over the mark of the last one that had it: 1, 0, 0, 3,
            // 0 becomes 1, 1, 1, 3, 3. That is why the walk begins at a vertex with an odd mark.
            if (v->Going == 0) v->Going = running;
            if (v->Going & 1) running = v->Going;
        } while ((v = v->pNext) != first);
        return;
    }
    int going;
    if (ring.entry->Going == 2 && ring.entry->pNeighbour) {
        // The marks stay 2 here. The collector begins only at 1 in a difference, so no loop starts
        // from this ring.
        if (operation == geoDifference) return;
        going = geoAtSamePlace(ring.entry->pNext->point, ring.entry->pNeighbour->pNext->point) ? alongSame : alongOpposite;
    } else {
        // What is subtracted is built clockwise: its inside lies around it.
        const bool inside = isInRegion(ring, others) != (operation == geoDifference && isFirst);
        // In a difference, a ring of the first operand away from the second is not in its region,
        // which is turned into 1, and it is kept. A ring of the second inside the first gets 1
        // directly and becomes a hole.
        going = inside ? 1 : 3;
    }
    ring.ForEachVertex([going](geo_vertex_a* v) { v->Going = going; });
}

// The wanted edges

bool isClearlyInside(const Vector_c& p, const Ring_c& ring) {
    const Vector_c inPlan{p.x, p.y, 0};
    // The box of the search below is the bare point. Its margin, reach, is larger than
    // geoSamePlace, so no edge that is near enough is missed.
    const auto isNear = [&](const geo_vertex_a* edge) {
        const Vector_c &a = edge->point, &b = edge->pNext->point;
        double distance, unused;
        geometry::SignedDistanceToSegment({a.x, a.y, 0}, {b.x, b.y, 0}, inPlan, {}, distance, unused);
        return distance < geoSamePlace;
    };
    return isInside(p, ring) && !ring.FindNear({p.x, p.y, p.x, p.y}, isNear);
}

// Each into the smallest area around it. A hole may touch the outline: one of its vertices lies clearly inside.
void placeHoles(std::vector<geoArea_t> holes, geo_area_list_a& list) {
    // Areas, outlines and boxes share one order, from the smallest area on, so an index from the
    // box search serves all three.
    std::vector<std::pair<double, geo_area_a*>> areas;
    for (geo_area_a* area = list.pAreas; area; area = area->pPrev) areas.emplace_back(geo_loop_signed_area(*area->pOuterLoop), area);
    std::ranges::stable_sort(areas, {}, [](const auto& sized) { return sized.first; });
    Rings_t outlines;
    std::vector<geometry::Extrema_c> boxes;
    for (const auto& [size, area] : areas) {
        outlines.emplace_back(*area->pOuterLoop);
        boxes.push_back({area->min, area->max});
    }
    const geoBoxIndex_c index(boxes);

    std::vector<Vector_c> points;
    for (geoArea_t& hole : holes) {
        geo_loop_to_points(points, *hole->pOuterLoop);
        // The boxes only preselect. A hole must fit into the box of the outline and have at least
        // one point clearly inside the outline itself.
        const std::vector<uint32_t> near = index.Find({hole->min, hole->max});
        const auto around = std::ranges::find_if(near, [&](uint32_t i) {
            return geo_extrema_inside({hole->min, hole->max}, boxes[i], reach) &&
                   std::ranges::any_of(points, [&](const Vector_c& p) { return isClearlyInside(p, outlines[i]); });
        });
        if (around != near.end())
            geo_area_add_hole(*areas[*around].second, *hole->pOuterLoop);
        else
            geoAddArea(list, std::move(hole));
    }
}

class Collector_c {
public:
    // Outer loops of both operands come first as starting points. They are entered again in the
    // second round, which does no harm as vertices already taken are skipped. Construct this after
    // markEdges, so that the inserted vertices are included.
    Collector_c(const Rings_t& a, const Rings_t& b, int operation) : wanted(operation == geoUnion ? 3 : 1) {
        for (const bool outerOnly : {true, false})
            for (const Rings_t* rings : {&a, &b})
                for (const Ring_c& ring : *rings)
                    if (ring.outer || !outerOnly) ring.ForEachVertex([this](geo_vertex_a* v) { starts.push_back(v); });
    }

    geoAreaList_t Collect() {
        std::vector<geoArea_t> holes;
        geoAreaList_t list;
        for (geo_vertex_a* start : starts) {
            if (start->Taken || start->Going != wanted) continue;
            geoArea_t area = CollectArea(start);
            const geo_vertex_a* const entry = area->pOuterLoop->pPolygon;
            if (!entry || entry->pNext->pNext == entry) continue;  // fewer than 3 vertices
            geo_area_update_extrema(*area);
            // A clockwise loop bounds a hole. It waits until all outlines are known, since the one
            // around it may be collected later.
            if (!geo_loop_is_counter_clockwise(*area->pOuterLoop)) {
                holes.push_back(std::move(area));
                continue;
            }
            if (!list) list = geo_area_list_new();
            geoAddArea(*list, std::move(area));
        }
        // Holes without any outline still need a list; placeHoles then adds them as areas of their
        // own.
        if (!list && !holes.empty()) list = geo_area_list_new();
        if (!holes.empty()) placeHoles(std::move(holes), *list);
        return list;
    }

private:
    // Follows wanted edges from the start and appends each vertex that it leaves. Where the edge
    // ahead is not wanted, it goes on along the other ring from the linked vertex.
    geoArea_t CollectArea(geo_vertex_a* const start) {
        auto area = std::make_unique<geo_area_a>();
        geo_loop_a* const loop = geo_loop_new(*area, false, start->pLoop->Type);
        for (geo_vertex_a* v = start; !v->Taken;) {
            geo_vertex_a *const n = v->pNeighbour, *next = v->pNext;
            v->Taken = 1;
            // Where boundaries only touch, the other one is still to be walked; a common edge is walked once.
            const bool touches = n && v->Going == wanted && n->Going == wanted && n->pNext->pNeighbour != v->pNext;
            if (n && !touches) n->Taken = 1;
            if (n && v->Going != wanted) {
                // Neither ring leads on. The area keeps the points gathered so far, and the status
                // makes geo_boolean turn to the grid.
                if (n->Going != wanted) {
                    status = -1;
                    break;
                }
                next = n->pNext;
            }
            geoAppendVertex(*loop, v->point, v->type);
            // The loop is closed at the start or at its partner in the other ring, as the walk may
            // come back on either.
            if (next == start || next->pNeighbour == start) break;
            v = next;
        }
        return area;
    }

    int wanted;
    std::vector<geo_vertex_a*> starts;
};

// With isCorner this also tells the present vertices from those inserted afterwards.
void clearMarks(const Rings_t& rings, int taken) {
    for (const Ring_c& ring : rings)
        ring.ForEachVertex([taken](geo_vertex_a* v) {
            v->pNeighbour = nullptr;
            v->Going = 0;
            v->Taken = taken;
        });
}

// Crossings are sought in the first pass only, because it handles both edges at once. The second
// pass finds the vertices of b that lie on edges of a.
void markEdges(const Rings_t& a, const Rings_t& b, int operation) {
    clearMarks(a, isCorner);
    clearMarks(b, isCorner);
    cornersMeet = false;
    linkRings(a, b, true);
    linkRings(b, a, false);
    // The corner marks have done their work; left in place, they would look like taken vertices to
    // the collector.
    for (const Rings_t* rings : {&a, &b})
        for (const Ring_c& ring : *rings) ring.ForEachVertex([](geo_vertex_a* v) { v->Taken = 0; });
    for (const auto& [rings, others] : {std::pair(&a, &b), std::pair(&b, &a)})
        for (const Ring_c& ring : *rings) {
            // The whole ring is classified before it is settled, as settling carries marks along
            // from vertex to vertex.
            ring.ForEachVertex(classify);
            settle(ring, *others, operation, rings == &a);
        }
}

// Works on a copy because cleaning and turning happen in place. Cleaning lowers n, so n and not
// the size of the vector counts from there on.
geoAreaList_t listOf(int n, const Vector_c* points, bool clockwise) {  // null when too little is left of the polygon
    std::vector<Vector_c> polygon(points, points + std::max(n, 0));
    if (!geo_polygon_clean(n, polygon.data())) return nullptr;
    geo_polygon_make_counter_clockwise(n, polygon.data());
    geoAreaList_t list = clockwise ? geo_area_list_from_polygon_reversed(n, polygon.data()) : geo_area_list_from_polygon(n, polygon.data());
    geo_area_list_update_extrema(*list);
    return list;
}

// The same operation on the polygon library's grid of integers, which knows no special cases but rounds.
class Grid_c {
public:
    // Needs current extrema of both lists. For a box from (0,0) to (100,60) the origin is (50,30)
    // and half is 51; 500000 / 51 is about 9804, so the scale is 8192 and the farthest point lands
    // at 409600.
    Grid_c(const geo_area_list_a& a, const geo_area_list_a& b, double height) {
        geometry::Extrema_c box{a.min, a.max};
        geo_extrema_extend({b.min, b.max}, box);
        origin = {std::round((box.min.x + box.max.x) / 2), std::round((box.min.y + box.max.y) / 2), height};
        // The 1 that is added makes up for the rounding of the centre, so that the side of the
        // minimum fits too.
        const double half = std::max({box.max.x - origin.x, box.max.y - origin.y, 1.0}) + 1;
        // A power of two scales without rounding of its own, so whole coordinates of ordinary size
        // come back from the grid unchanged.
        scale = std::exp2(std::floor(std::log2(500000 / half)));
    }

    // On failure it returns false and leaves out alone. Success with a null out means that nothing
    // is left.
    bool Combine(const geo_area_list_a& a, const geo_area_list_a& b, int operation, geoAreaList_t& out) {
        const polyboolean::AreaRing_s first = ToGrid(a), second = ToGrid(b);
        polyboolean::AreaRing_s* found = nullptr;
        if (polyboolean::Boolean(&first, &second, &found, operation - 1)) return false;
        const std::unique_ptr<polyboolean::AreaRing_s> owned(found);
        out.reset();
        if (found)
            for (const polyboolean::Area_s& area : found->areas) FromGrid(area, out);
        return true;
    }
    double GetSnapped() const { return geoSamePlace * length; }  // the area that may go to corners that become one

private:
    polyboolean::AreaRing_s ToGrid(const geo_area_list_a& list) {
        polyboolean::AreaRing_s ring;
        std::vector<Vector_c> points;
        geo_area_cursor_a cursor = geo_area_cursor_new(&list);
        while (geo_area_cursor_next_area(cursor)) {
            polyboolean::Area_s& area = ring.areas.emplace_back();
            while (geo_area_cursor_next_loop(cursor, points)) {
                auto contour = std::make_unique<polyboolean::Contour_s>();
                for (size_t i = 0; i < points.size(); ++i) {
                    const Vector_c p = (points[i] - origin) * scale;
                    contour->points.push_back({static_cast<int32_t>(std::lround(p.x)), static_cast<int32_t>(std::lround(p.y))});
                    length += geometry::Distance(points[i], points[i ? i - 1 : points.size() - 1]);
                }
                if (!polyboolean::PrepareContour(contour.get())) continue;
                // The first contour of an area is made counter-clockwise and the later ones
                // clockwise. A subtracted polygon, built clockwise, is thus turned back: here the
                // operation alone says that it is taken away.
                if (contour->counterClockwise != area.contours.empty()) polyboolean::InvertContour(contour.get());
                area.contours.push_back(std::move(contour));
            }
        }
        return ring;
    }
    void FromGrid(const polyboolean::Area_s& area, geoAreaList_t& out) const {
        geo_area_a* made = nullptr;
        for (const auto& contour : area.contours) {
            std::vector<Vector_c> points;
            double around = 0;
            for (const polyboolean::GridPoint_s p : contour->points) points.push_back(origin + Vector_c{p.x / scale, p.y / scale, 0});
            for (size_t i = 0; i < points.size(); ++i) around += geometry::Distance(points[i], points[i ? i - 1 : points.size() - 1]);
            int n = static_cast<int>(points.size());
            // Drops strips narrower than about 0.1: one of 10 by 0.04 has area 0.4, below 0.0501 *
            // 20.08 = 1.006. A square of side 1 stays, with 1 against 0.2.
            const bool sliver =
                !geo_polygon_clean(n, points.data()) || std::abs(geo_polygon_signed_area_xy(n, points.data())) < geoSamePlace * around;
            // A sliver as outline takes its holes with it, while a sliver among the holes is left
            // out alone.
            if (sliver && !made) return;
            if (sliver) continue;
            if (!out) out = geo_area_list_new();
            const bool inner = made;
            if (!made) made = geo_area_new(*out);
            geo_loop_fill(*geo_loop_new(*made, inner), n, points.data());
        }
    }

    Vector_c origin;
    double scale = 1, length = 0;
};

// Bounds that hold wherever the operands lie. Areas of 100 and 30 allow 100 to 130 for a union, 70
// to 100 for a difference and 0 to 30 for an intersection, each widened by the slack.
bool isPossible(double area, double a, double b, int operation) {
    const double slack = 1, smallest = operation == geoUnion ? std::max(a, b) : operation == geoDifference ? a - b : 0;
    const double largest = operation == geoUnion ? a + b : operation == geoDifference ? a : std::min(a, b);
    return area > smallest - slack && area < largest + slack;
}

bool boxesMeet(const geo_area_a& a, const geo_area_a& b) {
    return Box_s{a.min.x, a.min.y, a.max.x, a.max.y}.Meets({b.min.x, b.min.y, b.max.x, b.max.y});
}

}  // namespace

int geo_boolean_status_get() { return status; }
int geo_boolean_status_set(int value) {
    status = value;
    return 1;
}

// Both lists need current extrema, and both are altered: vertices are inserted and marks stay
// behind. A null a returns 0 and leaves the result alone, a null b counts as empty, and the result
// is null when nothing remains.
int geo_boolean(geo_area_list_a* a, geo_area_list_a* b, int operation, geoAreaList_t& result) {
    status = 1;
    if (!a) return 0;
    const Rings_t ringsA = ringsOf(*a), ringsB = b ? ringsOf(*b) : Rings_t();
    markEdges(ringsA, ringsB, operation);
    result = Collector_c(ringsA, ringsB, operation).Collect();
    const auto areaOf = [](const geo_area_list_a* list) { return list ? geo_area_list_net_area(*list) : 0; };
    const double area = areaOf(result.get());
    size_t corners = 0;
    for (const Rings_t* rings : {&ringsA, &ringsB})
        for (const Ring_c& ring : *rings) corners += ring.GetCorners();
    // Both need rings: b may be null, and the height is taken from the first ring of a. The area
    // of b is made positive because a subtracted list is clockwise.
    if (!ringsA.empty() && !ringsB.empty() &&
        (corners < 200 || cornersMeet || status == -1 || !isPossible(area, areaOf(a), std::abs(areaOf(b)), operation))) {
        // Where corners meet corners or edges, boundaries can be taken for crossing that only touch. The area tells; for small outlines
        // that costs too little to look for a reason.
        Grid_c grid(*a, *b, ringsA.front().entry->point.z);
        geoAreaList_t sure;
        // Combine has to run first, as it adds up the edge lengths that GetSnapped uses. Two
        // squares of side 10 have 80 of boundary, so areas may differ by about 4.01 before the
        // grid's result replaces the walked one.
        if (grid.Combine(*a, *b, operation, sure) && (status == -1 || std::abs(area - areaOf(sure.get())) > grid.GetSnapped())) {
            result = std::move(sure);
            status = 1;
        }
    }
    if (status == -1) std::printf("ERROR in boolean - collect_area, operation: %d\n", operation);
    if (result) geo_area_list_update_extrema(*result);
    return status;
}

geoAreaSpatialRelation_e SolveAreaSpatialRelation(const geo_area_a& a, const geo_area_a& b) {
    if (!a.pOuterLoop || !a.pOuterLoop->pPolygon || !b.pOuterLoop || !b.pOuterLoop->pPolygon) return geoRelationUnknown;
    if (!geo_extrema_overlap({a.min, a.max}, {b.min, b.max})) return geoRelationApart;
    // Linking inserts vertices, so the work is done on copies and the given areas stay as they
    // are.
    const geoAreaList_t listA = geo_area_list_from_area(geo_area_copy(a)), listB = geo_area_list_from_area(geo_area_copy(b));
    const Rings_t ringsA = ringsOf(*listA), ringsB = ringsOf(*listB);
    linkRings(ringsA, ringsB, true);
    linkRings(ringsB, ringsA, false);
    bool meet = false, common = false;
    // Links are made in pairs, so looking at the rings of one side is enough.
    for (const Ring_c& ring : ringsA) ring.ForEachVertex([&](const geo_vertex_a* v) { meet = meet || v->pNeighbour; });
    if (meet) {
        // Clears the links and makes them anew together with the marks. A single edge of either
        // area with mark 1 means common ground, so an area inside the other that touches its
        // boundary counts as overlapping.
        markEdges(ringsA, ringsB, geoIntersection);
        for (const Rings_t* rings : {&ringsA, &ringsB})
            for (const Ring_c& ring : *rings) ring.ForEachVertex([&](const geo_vertex_a* v) { common = common || v->Going == 1; });
        return common ? geoRelationOverlapping : geoRelationTouching;
    }
    // No boundary meets another: one area lies in the other when all its loops do, and none of the other's in it.
    const auto inside = [](const Rings_t& rings, const Rings_t& others) {
        return std::ranges::count_if(rings, [&](const Ring_c& ring) { return isInRegion(ring, others); });
    };
    const auto aInB = inside(ringsA, ringsB), bInA = inside(ringsB, ringsA);
    // The boxes overlap but neither area holds a ring of the other. An island in a hole gets here:
    // it lies within the outline and within the hole, two rings, and an even count is outside.
    if (!aInB && !bInA) return geoRelationTouching;
    if (!bInA) return geoRelationFirstInside;
    return aInB ? geoRelationOverlapping : geoRelationSecondInside;
}

bool geometry::AreaListBoolean(geoAreaList_t& a, geoAreaList_t& b, geoAreaList_t& result, int operation) {
    if (operation < geoUnion || operation > geoDifference) {
        std::fputs("Unknown Operation in geometry::AreaListBoolean\n", stdout);
        return false;
    }
    if (!a) {
        if (operation != geoUnion) result.reset();
        return true;
    }
    if (!b) return operation == geoIntersection;
    geo_area_list_update_extrema(*a);
    geo_area_list_update_extrema(*b);
    // Collected apart from result, so that a caller may pass the pointer of an operand for it. The
    // operands are released unless the operation failed.
    geoAreaList_t found;
    if (geo_boolean(a.get(), b.get(), operation, found) != -1) {
        a.reset();
        b.reset();
    }
    result = std::move(found);
    return result != nullptr;
}

bool geo_area_list_add_polygon(geoAreaList_t& list, int n, const Vector_c* points, int operation) {
    geoAreaList_t added = listOf(n, points, operation == geoDifference);
    // A polygon that cleaning leaves with too little changes nothing. The return value tells
    // whether the list has areas, not whether the polygon had an effect.
    if (!added || (!list && operation != geoUnion)) return list && list->pAreas;
    if (!list || !list->pAreas) {
        if (operation == geoUnion) list = std::move(added);
        return list && list->pAreas;
    }
    geo_area_list_update_extrema(*list);
    bool apart = true;
    for (const geo_area_a* area = list->pAreas; area; area = area->pPrev) apart = apart && !boxesMeet(*area, *added->pAreas);
    if (apart) {
        // Away from all areas nothing has to be cut, so the polygon simply joins the list as one
        // more area.
        if (operation == geoUnion) geo_area_list_append(list, added);
        return true;
    }
    geoAreaList_t found;
    // After a failure the list remains in place. After success it may be null, when the whole of
    // it was taken away.
    if (geo_boolean(list.get(), added.get(), operation, found) != -1) list = std::move(found);
    return list != nullptr;
}

// Only the outer loop is used, so what lies in the holes of the area is taken away too. An area
// without outer loop gives no points and leaves the list unchanged.
bool geo_area_list_subtract_area(const geo_area_a& area, geoAreaList_t& list) {
    std::vector<Vector_c> points;
    if (area.pOuterLoop) geo_loop_to_points(points, *area.pOuterLoop);
    return geo_area_list_add_polygon(list, static_cast<int>(points.size()), points.data(), geoDifference);
}

// The areas of other become the newest: B2, B1 appended to A2, A1 read B2, B1, A2, A1 along pPrev.
// When it returns false, both lists are untouched.
bool geo_area_list_append(geoAreaList_t& list, geoAreaList_t& other) {
    if (!list || !other || !other->pAreas) return false;
    geo_area_a* oldest = other->pAreas;
    while (oldest->pPrev) oldest = oldest->pPrev;
    oldest->pPrev = list->pAreas;
    if (list->pAreas) list->pAreas->pNext = oldest;
    // Other must let go of its areas before it is released, or its destructor would delete what
    // the list now owns.
    list->pAreas = std::exchange(other->pAreas, nullptr);
    other.reset();
    geo_area_list_update_extrema(*list);
    return true;
}

// Null when either polygon is too small after cleaning or when the operation leaves nothing.
geoAreaList_t geo_polygon_boolean(int n1, const Vector_c* points1, int n2, const Vector_c* points2, int operation) {
    geoAreaList_t a = listOf(n1, points1, false), b = listOf(n2, points2, operation == geoDifference), result;
    if (a && b) geometry::AreaListBoolean(a, b, result, operation);
    return result;
}

// Returns the first loop with 3 points or more, beginning with the oldest area and its outer loop.
// When the intersection falls into several pieces, the others are left out.
std::vector<Vector_c> geo_polygon_intersection(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b) {
    const geoAreaList_t common =
        geo_polygon_boolean(static_cast<int>(a.size()), a.data(), static_cast<int>(b.size()), b.data(), geoIntersection);
    std::vector<Vector_c> points;
    geo_area_cursor_a cursor = geo_area_cursor_new(common.get());
    while (geo_area_cursor_next_area(cursor))
        while (geo_area_cursor_next_loop(cursor, points))
            if (points.size() > 2) return points;
    return {};
}
