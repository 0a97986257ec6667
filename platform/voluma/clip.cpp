// What a plane cuts off. Points within the tolerance lie in the plane.

#include <algorithm>
#include <cmath>
#include <numeric>
#include <unordered_map>

#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/stitch.h"
#include "voluma/sweep.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;

namespace {

// Distances of all points; those below `within` become 0.
std::vector<double> distancesFrom(const Mesh_s& mesh, const Vector_c& normal, double distance, double within) {
    std::vector<double> d(mesh.points.size());
    for (size_t i = 0; i < d.size(); ++i) {
        d[i] = Dot(normal, mesh.points[i]) - distance;
        if (std::fabs(d[i]) < within) d[i] = 0;
    }
    return d;
}

// Points above the plane that do not hang together with the named faces there count as below it.
void spareOtherEnds(const Mesh_s& mesh, const std::vector<std::string>& end, std::vector<double>& d) {
    const auto isEnd = [&](const Polygon_s& polygon) { return std::ranges::find(end, polygon.name) != end.end(); };
    if (std::ranges::none_of(mesh.polygons, isEnd)) return;
    const int goes = int(d.size());
    std::vector<int> to(d.size() + 1);
    std::iota(to.begin(), to.end(), 0);
    const auto root = [&](int v) {
        while (to[size_t(v)] != v) v = to[size_t(v)] = to[size_t(to[size_t(v)])];
        return v;
    };
    const auto join = [&](int a, int b) {
        if (d[size_t(a)] > 0 && (b == goes || d[size_t(b)] > 0)) to[size_t(root(a))] = root(b);
    };
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops) {
            for (size_t i = 0; i < loop.size(); ++i) {
                join(loop[i], loop[(i + 1) % loop.size()]);
                if (isEnd(polygon)) join(loop[i], goes);
            }
            if (&loop == &polygon.loops[0]) continue;
            const int top = std::ranges::max(loop, {}, [&](int v) { return d[size_t(v)]; });  // a hole goes with the outline beside it
            join(top, std::ranges::min(polygon.loops[0], {}, [&](int v) {
                     return d[size_t(v)] > 0 ? geometry::Distance(mesh.points[size_t(v)], mesh.points[size_t(top)]) : HUGE_VAL;
                 }));
        }
    for (int v = 0; v < goes; ++v)
        if (d[size_t(v)] > 0 && root(v) != root(goes)) d[size_t(v)] = -d[size_t(v)];
}

// A block on the plane around all that goes away.
Mesh_s blockAround(const Mesh_s& mesh, const std::vector<double>& d, const Vector_c& normal, double distance, const std::string& name) {
    const Frame_s frame = FrameAlong(normal, {0, 0, 1});
    geometry::Extrema_c box;
    const auto add = [&](const Vector_c& p) { box.Add(Vector_c{Dot(p, frame.x), Dot(p, frame.y), Dot(p, frame.z)}); };
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const size_t a = size_t(loop[i]), b = size_t(loop[(i + 1) % loop.size()]);
                if (d[a] <= 0) continue;
                add(mesh.points[a]);
                if (d[b] <= 0) add(PointBetween(mesh.points[a], mesh.points[b], d[a], d[b]));
            }
    box.Grow(1);
    std::vector<Vector_c> corners;
    for (const auto& [y, z] : {std::pair(box.min.y, box.min.z), {box.max.y, box.min.z}, {box.max.y, box.max.z}, {box.min.y, box.max.z}})
        corners.push_back(normal * distance + frame.y * y + frame.z * z);
    return Prism(corners, {0, 0, 0, 0}, normal * (box.max.x - distance), name);
}

// The quick way, edge by edge: polygons are cut where they pass the plane, and new faces close what is open there.
class EdgeClip_c {
public:
    // `d`: how far each point lies above the plane; what is above goes away.
    EdgeClip_c(const Mesh_s& mesh, const std::vector<double>& d, const Vector_c& normal) : mesh(mesh), d(d), normal(normal) {
        result.points = mesh.points;
        result.inVain = mesh.inVain;
        inPlane.resize(mesh.points.size());
        for (size_t i = 0; i < d.size(); ++i) inPlane[i] = d[i] == 0;
    }

    // False when that gives nothing sound.
    bool Run(double distance, const std::string& name) {
        for (const Polygon_s& polygon : mesh.polygons)
            if (!Take(polygon)) return false;
        if (!Close(distance, name)) return false;
        // Edges that lie in the plane may run along the new ones.
        if (std::ranges::find(d, 0.0) != d.end() && !Stitch(result, BoxOf(result), tolerance)) return false;
        Simplify(result);
        return IsSoundMesh(result);
    }

    Mesh_s result;

private:
    bool Take(const Polygon_s& polygon) {
        bool over = false, under = false;
        for (const auto& loop : polygon.loops)
            for (const int v : loop) {
                over |= d[size_t(v)] > 0;
                under |= d[size_t(v)] < 0;
            }
        if (over) return !under || Cut(polygon);
        const bool isUnderside = !under && Dot(polygon.normal, normal) < 0;  // of what goes away
        if (!isUnderside) Keep(polygon);
        return true;
    }

    void Keep(Polygon_s polygon) {
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const int a = loop[i], b = loop[i + 1 < loop.size() ? i + 1 : 0];
                if (inPlane[size_t(a)] && inPlane[size_t(b)]) rim.emplace_back(b, a);
            }
        result.polygons.push_back(std::move(polygon));
    }

    bool Cut(const Polygon_s& polygon) {
        std::vector<DirectedEdge_t> edges;
        std::vector<std::pair<double, int>> up, down;  // where the outline passes the plane, along their common line
        const Vector_c line = Cross(polygon.normal, normal);
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const int a = loop[i], b = loop[i + 1 < loop.size() ? i + 1 : 0];
                const bool overA = d[size_t(a)] > 0, overB = d[size_t(b)] > 0;
                if (overA && overB) continue;
                if (!overA && !overB) {
                    edges.emplace_back(a, b);
                    continue;
                }
                const int c = Crossing(a, b);
                (overB ? up : down).emplace_back(Dot(line, result.points[size_t(c)]), c);
                if (overB && c != a) edges.emplace_back(a, c);
                if (overA && c != b) edges.emplace_back(c, b);
            }
        std::ranges::stable_sort(up, {}, &std::pair<double, int>::first);
        std::ranges::stable_sort(down, {}, &std::pair<double, int>::first);
        for (size_t i = 0; i < up.size(); ++i)
            if (up[i].second != down[i].second) edges.emplace_back(up[i].second, down[i].second);
        // An edge in the plane under a part that goes away is left there and back.
        std::vector<std::vector<int>> loops;
        std::vector<Polygon_s> pieces;
        if (!ChainLoops(result, WithoutOpposites(std::move(edges)), polygon.normal, loops)) return false;
        GroupLoops(result, std::move(loops), polygon, pieces);
        for (Polygon_s& piece : pieces) Keep(std::move(piece));
        return true;
    }

    int Crossing(int a, int b) {
        const double da = d[size_t(a)], db = d[size_t(b)];
        if (da == 0) return a;
        if (db == 0) return b;
        const auto [found, isNew] = made.try_emplace(EdgeKey(a, b), int(result.points.size()));
        if (isNew) {
            result.points.push_back(PointBetween(mesh.points[size_t(a)], mesh.points[size_t(b)], da, db));
            inPlane.push_back(1);
        }
        return found->second;
    }

    // The new faces close the edges in the plane that have lost their neighbour.
    bool Close(double distance, const std::string& name) {
        Polygon_s cap;
        cap.normal = normal;
        cap.distance = distance;
        cap.name = name;
        std::vector<std::vector<int>> loops;
        if (!ChainLoops(result, WithoutOpposites(std::move(rim)), normal, loops)) return false;
        GroupLoops(result, std::move(loops), cap, result.polygons);
        return true;
    }

    const Mesh_s& mesh;
    const std::vector<double>& d;
    const Vector_c normal;
    std::vector<char> inPlane;
    std::unordered_map<uint64_t, int> made;  // points in the middle of edges
    std::vector<DirectedEdge_t> rim;         // edges in the plane of all that stays, turned round
};

// The mesh stays as it was when this fails.
bool clipEdges(Mesh_s& mesh, const std::vector<double>& d, const Vector_c& normal, double distance, const std::string& name) {
    EdgeClip_c clip(mesh, d, normal);
    if (!clip.Run(distance, name)) return false;
    mesh = std::move(clip.result);
    return true;
}

}  // namespace

Clip_e ClipByPlane(Mesh_s& mesh, const Vector_c& normal, double distance, const std::string& name, const std::vector<std::string>& end) {
    std::vector<double> d = distancesFrom(mesh, normal, distance, tolerance);
    spareOtherEnds(mesh, end, d);
    if (std::ranges::none_of(d, [](double off) { return off > 0; })) return ClipNothing;
    if (std::ranges::none_of(d, [](double off) { return off < 0; })) return ClipAll;
    if (!clipEdges(mesh, d, normal, distance, name) && !Combine(mesh, blockAround(mesh, d, normal, distance, name), BooleanSubtract))
        return ClipFailed;
    return mesh.polygons.empty() ? ClipAll : ClipDone;
}

}  // namespace solids
