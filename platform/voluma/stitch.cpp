/*
 * Makes faces that nearly fit share their points. Stitch first joins close points of the region,
 * then puts points that lie on an edge into the loops that pass them, and last rebuilds the loops
 * of faces that touch themselves. The order matters, since edges are divided only at points that
 * stayed after joining. MarkCrossings works on its own and gives two edges that cross away from
 * their ends a common new point. Loops hold indices into mesh.points, so the code here adds points
 * but does not move or remove them.
 */
#include "voluma/stitch.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <utility>

#include "geometry/vector_math.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;
using geometry::Extrema_c;
using geometry::Length;

namespace {

using Sorted_t = std::vector<std::pair<double, int>>;  // points by their place along a direction

Sorted_t sortedAlong(const Mesh_s& mesh, const std::vector<int>& points, const Vector_c& direction) {
    Sorted_t sorted;
    sorted.reserve(points.size());
    for (const int v : points) sorted.emplace_back(Dot(direction, mesh.points[size_t(v)]), v);
    std::ranges::sort(sorted);
    return sorted;
}

auto firstFrom(const Sorted_t& sorted, double place) { return std::ranges::lower_bound(sorted, place, {}, &Sorted_t::value_type::first); }

// Answers the points of the region that stay.
std::vector<int> joinPoints(Mesh_s& mesh, const Extrema_c& region, double within) {
    std::vector<char> used(mesh.points.size(), 0);
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (const int v : loop) used[size_t(v)] = 1;
    std::vector<int> points, staying, to(mesh.points.size());
    // to[v] is the point that takes the place of v, at first v itself.
    std::iota(to.begin(), to.end(), 0);
    for (const int v : to)
        if (used[size_t(v)] && region.Contains(mesh.points[size_t(v)])) points.push_back(v);

    // Its length is 1 (0.36 + 0.4096 + 0.2304), so two points are never further apart along it
    // than in space, and a window of within on both sides is wide enough.
    constexpr Vector_c skew{0.6, 0.64, 0.48};  // few faces are square to it
    const Sorted_t sorted = sortedAlong(mesh, points, skew);
    for (const int v : points) {
        const Vector_c& p = mesh.points[size_t(v)];
        double least = within;
        for (auto at = firstFrom(sorted, Dot(skew, p) - within); at != sorted.end() && at->first <= Dot(skew, p) + within; ++at) {
            const int other = at->second;
            // Points come in rising order, so a lower one is already settled, and only one that
            // stays may take others in; one step through to[] is then enough. With points 3, 5, 8
            // at 0, 0.8, 1.6 and within = 1, 5 joins 3, but 8 stays, being 1.6 from 3.
            if (other >= v || to[size_t(other)] != other) continue;
            if (const double d = geometry::Distance(p, mesh.points[size_t(other)]); d < least) {
                least = d;
                to[size_t(v)] = other;
            }
        }
        if (to[size_t(v)] == v) staying.push_back(v);
    }
    for (Polygon_s& polygon : mesh.polygons)
        for (auto& loop : polygon.loops) {
            for (int& v : loop) v = to[size_t(v)];
            // Joining can leave the same point twice in a row, an edge of no length; the next line
            // does the same across the end of the loop.
            loop.erase(std::unique(loop.begin(), loop.end()), loop.end());
            if (!loop.empty() && loop.front() == loop.back()) loop.pop_back();
        }
    return staying;
}

// Finds the points beside an edge without looking at all in its box, which for a long skew one are most.
class PointTree_c {
public:
    PointTree_c(const Mesh_s& mesh, std::vector<int> of) : mesh(mesh), points(std::move(of)) {
        if (!points.empty()) build(0, points.size());
    }

    // Hands over candidates only, in no useful order: whole leaves come through, so the caller has
    // to measure each point. Nodes lie parent first, so a near node goes on to n + 1 and a far one
    // jumps past all below it. Of 20 points, the first half is node 1 with next = 4.
    template <class Look>
    void Along(const Vector_c& from, const Vector_c& edge, double within, const Look& look) const {
        Extrema_c around;
        around.Add(from);
        around.Add(from + edge);
        around.Grow(within);
        for (size_t n = 0; n < nodes.size();) {
            const Node_s& node = nodes[n];
            const bool isNear = around.Overlaps(node.box) && meets(node.box, from, edge, within);
            if (isNear && node.next == n + 1)
                for (size_t i = node.begin; i < node.end; ++i) look(points[i]);
            n = isNear ? n + 1 : node.next;
        }
    }

private:
    struct Node_s {
        Extrema_c box;
        size_t begin, end, next;  // points; the node behind all below this one
    };

    void build(size_t begin, size_t end) {
        // An index, since the calls below grow nodes and would leave a reference hanging.
        const size_t own = nodes.size();
        nodes.push_back({{}, begin, end, 0});
        for (size_t i = begin; i < end; ++i) nodes[own].box.Add(mesh.points[size_t(points[i])]);
        if (end - begin > 8) {
            const Vector_c size = nodes[own].box.max - nodes[own].box.min;
            const auto axis = size.x >= size.y && size.x >= size.z ? &Vector_c::x : size.y >= size.z ? &Vector_c::y : &Vector_c::z;
            const size_t middle = (begin + end) / 2;
            // Halving by count, not by place, also ends when many points coincide.
            std::nth_element(points.begin() + long(begin), points.begin() + long(middle), points.begin() + long(end),
                             [&](int a, int b) { return mesh.points[size_t(a)].*axis < mesh.points[size_t(b)].*axis; });
            build(begin, middle);
            build(middle, end);
        }
        nodes[own].next = nodes.size();
    }

    // Narrows the share of the edge inside the box axis by axis. An edge from x = 0 to 10, a box
    // from 4 to 6 and within = 1 leave 0.3 to 0.7; an empty range at the end means a miss.
    static bool meets(const Extrema_c& box, const Vector_c& from, const Vector_c& edge, double within) {
        double first = 0, last = 1;  // where the edge is in the box
        for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
            const double low = box.min.*axis - within - from.*axis, high = box.max.*axis + within - from.*axis, along = edge.*axis;
            // Along this axis the edge hardly moves and may give a division by 0, so its start
            // alone decides.
            if (std::fabs(along) < 1e-12) {
                if (low > 0 || high < 0) return false;
                continue;
            }
            first = std::max(first, std::min(low / along, high / along));
            last = std::min(last, std::max(low / along, high / along));
        }
        return first <= last;
    }

    // The boxes are built once, so positions must stay while the tree is in use.
    const Mesh_s& mesh;
    std::vector<int> points;
    std::vector<Node_s> nodes;
};

class Divider_c {
public:
    Divider_c(Mesh_s& mesh, std::vector<int> points, double within) : mesh(mesh), within(within), tree(mesh, std::move(points)) {}

    bool Run() {  // false: there was nothing to divide
        bool any = false;
        std::vector<int> divided;
        for (Polygon_s& polygon : mesh.polygons)
            for (auto& loop : polygon.loops) {
                divided.clear();
                for (size_t i = 0; i < loop.size(); ++i) {
                    const int a = loop[i], b = loop[i + 1 < loop.size() ? i + 1 : 0];
                    findPassed(std::min(a, b), std::max(a, b));  // alike for both faces of the edge
                    if (a > b) std::ranges::reverse(passed);
                    divided.push_back(a);
                    for (const auto& [t, v] : passed) divided.push_back(v);
                }
                // Dividing only adds points, so an equal size means an equal loop.
                if (divided.size() != loop.size()) {
                    loop = divided;
                    any = true;
                }
            }
        return any;
    }

private:
    void findPassed(int a, int b) {
        passed.clear();
        const Vector_c from = mesh.points[size_t(a)], edge = mesh.points[size_t(b)] - from;
        const double square = Dot(edge, edge);
        tree.Along(from, edge, within, [&](int v) {
            const Vector_c d = mesh.points[size_t(v)] - from;
            const double along = Dot(d, edge);
            if (along <= 0 || along >= square || v == b) return;
            const Vector_c off = Cross(d, edge);
            // The cross product is as long as the edge times the distance, so squares are compared
            // without a root: edge (10, 0, 0) and d (4, 0.5, 0) give 25 against 100 at within = 1,
            // and the point counts as passed.
            if (Dot(off, off) < within * within * square) passed.emplace_back(along, v);
        });
        std::ranges::sort(passed);
    }

    Mesh_s& mesh;
    double within;
    PointTree_c tree;
    Sorted_t passed;
};

}  // namespace

bool Stitch(Mesh_s& mesh, const Extrema_c& region, double within) {
    Divider_c divider(mesh, joinPoints(mesh, region, within), within);
    // At most three passes; Run comes first, so even a closed mesh gets one.
    for (int pass = 0; pass < 3 && divider.Run() && !IsClosedMesh(mesh);) ++pass;  // a divided edge may pass further points

    std::vector<Polygon_s> faces;
    faces.reserve(mesh.polygons.size());
    // Keeps the last polygon that used each point; meeting the same polygon again means that the
    // face touches itself, as can happen after joining.
    std::vector<int> seenIn(mesh.points.size(), -1);
    for (int p = 0; p < int(mesh.polygons.size()); ++p) {
        Polygon_s& polygon = mesh.polygons[size_t(p)];
        std::vector<std::vector<int>> loops = std::exchange(polygon.loops, {});
        bool touching = false;
        for (const auto& loop : loops)
            for (const int v : loop) touching |= std::exchange(seenIn[size_t(v)], p) == p;
        if (touching) {
            std::vector<DirectedEdge_t> edges;
            for (const auto& loop : std::exchange(loops, {})) AddEdges(loop, edges);
            // On false, the polygons up to here have already given up their loops, so the mesh
            // can't be used further.
            if (!ChainLoops(mesh, WithoutOpposites(std::move(edges)), polygon.normal, loops)) return false;
        }
        GroupLoops(mesh, std::move(loops), polygon, faces);
    }
    mesh.polygons = std::move(faces);
    return true;
}

void MarkCrossings(Mesh_s& mesh, double within) {
    struct Side_s {
        DirectedEdge_t ends;
        Extrema_c box;
    };
    std::vector<DirectedEdge_t> edges;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops) AddEdges(loop, edges);
    std::vector<Side_s> sides;
    for (const auto& [a, b] : edges) {
        // An edge between two faces runs once each way; the copy with the lower index first stands
        // for both.
        if (a > b) continue;
        Side_s& side = sides.emplace_back(Side_s{{a, b}, {}});
        side.box.Add(mesh.points[size_t(a)]);
        side.box.Add(mesh.points[size_t(b)]);
        side.box.Grow(within);
    }
    // Sorted by their least x, so the search for partners can end at the first box that starts
    // beyond this one.
    std::ranges::sort(sides, {}, [](const Side_s& side) { return side.box.min.x; });

    std::map<DirectedEdge_t, std::map<double, int>> marks;  // by their share of the edge
    for (auto s = sides.begin(); s != sides.end(); ++s)
        for (auto t = std::next(s); t != sides.end() && t->box.min.x <= s->box.max.x; ++t) {
            if (!s->box.Overlaps(t->box)) continue;
            const Vector_c a = mesh.points[size_t(s->ends.first)], u = mesh.points[size_t(s->ends.second)] - a;
            const Vector_c b = mesh.points[size_t(t->ends.first)], v = mesh.points[size_t(t->ends.second)] - b;
            const Vector_c across = Cross(u, v);
            // Shares of the edges where their lines come closest. u = (10, 0, 0) from the origin
            // and v = (0, 10, 0) from (4, -5, 0) give onS = 0.4 and onT = 0.5. Parallel edges
            // divide by 0 here; the test of square drops them before the shares are used.
            const double square = Dot(across, across), onS = Dot(Cross(b - a, v), across) / square,
                         onT = Dot(Cross(b - a, u), across) / square;
            // The crossing must lie further than within from both ends, so edges that share an end
            // are not marked there.
            const auto isInner = [&](double share, const Vector_c& edge) { return std::min(share, 1 - share) * Length(edge) > within; };
            if (!(square > 1e-12) || !isInner(onS, u) || !isInner(onT, v) || geometry::Distance(a + u * onS, b + v * onT) >= within)
                continue;
            // The index is taken before the push, so it is that of the new point, the same for
            // both edges.
            marks[s->ends][onS] = marks[t->ends][onT] = int(mesh.points.size());
            mesh.points.push_back((a + u * onS + b + v * onT) / 2);
        }
    // Each loop is walked backwards, so that insertions don't shift the edges still to come.
    for (Polygon_s& polygon : mesh.polygons)
        for (auto& loop : polygon.loops)
            for (size_t i = loop.size(); i-- > 0;) {
                const int a = loop[i], b = loop[(i + 1) % loop.size()];
                const auto found = marks.find({std::min(a, b), std::max(a, b)});
                if (found == marks.end()) continue;
                size_t place = i + 1;
                // Shares count from the lower index. With 0.2 for point 20 and 0.7 for point 21, a
                // rising edge becomes a, 20, 21, b; for a falling one the place stands still, each
                // point pushes the earlier ones on, and a, 21, 20, b results.
                for (const auto& [share, v] : found->second) loop.insert(loop.begin() + long(a < b ? place++ : place), v);
            }
}

}  // namespace solids
