// Planes through meshes: sections, and what a plane cuts off.
//
// Points within the tolerance lie in the plane. For a section they count as above or below, as its side wants it; so every loop closes,
// however the plane touches the body.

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

uint64_t keyOf(int a, int b) { return (uint64_t(uint32_t(std::min(a, b))) << 32) | uint32_t(std::max(a, b)); }

// Distances of all points; those below `within` become 0.
std::vector<double> distancesFrom(const Mesh_s& mesh, const Vector_c& normal, double distance, double within) {
    std::vector<double> d(mesh.points.size());
    for (size_t i = 0; i < d.size(); ++i) {
        d[i] = Dot(normal, mesh.points[i]) - distance;
        if (std::fabs(d[i]) < within) d[i] = 0;
    }
    return d;
}

Vector_c between(const Vector_c& a, const Vector_c& b, double da, double db) { return a + (b - a) * (da / (da - db)); }

}  // namespace

MeshSection_s Section(const Mesh_s& mesh, const Vector_c& normal, double distance, int side, double within, const geoBoxIndex_c* index) {
    MeshSection_s section;
    const auto heightOf = [&](int v) {
        const double height = Dot(normal, mesh.points[size_t(v)]) - distance;
        return std::fabs(height) < within ? 0 : height;
    };
    const auto isAbove = [&](double height) { return side > 0 ? height > 0 : height >= 0; };

    struct Crossing_s {  // of an edge of the body, by the face on which it leads down and the one on which it leads up
        Vector_c point;
        int next = -1, polygon = -1;  // where the section goes on, and the polygon in between
        bool used = false, down = false, up = false;
        int another = -1;  // where bodies touch along an edge it has four faces and is crossed twice
    };
    struct Place_s {
        double along;
        int crossing;
    };
    std::vector<Crossing_s> crossings;
    std::unordered_map<uint64_t, int> numbers;
    std::vector<Place_s> up, down;
    const auto visit = [&](int p) {
        const Polygon_s& polygon = mesh.polygons[size_t(p)];
        up.clear(), down.clear();
        const Vector_c line = Cross(polygon.normal, normal);
        for (const auto& loop : polygon.loops) {
            double da = 0, db = heightOf(loop[0]);
            for (size_t i = 0; i < loop.size(); ++i) {
                const int a = loop[i], b = loop[i + 1 < loop.size() ? i + 1 : 0];
                da = db, db = heightOf(b);
                if (isAbove(da) == isAbove(db)) continue;
                const bool leadsUp = isAbove(db);
                const auto isTaken = [&](int c) { return leadsUp ? crossings[size_t(c)].up : crossings[size_t(c)].down; };
                const auto [found, made] = numbers.try_emplace(keyOf(a, b), int(crossings.size()));
                int number = found->second;
                if (made) {
                    const Vector_c &pa = mesh.points[size_t(a)], &pb = mesh.points[size_t(b)];
                    crossings.push_back({da == 0 ? pa : db == 0 ? pb : between(pa, pb, da, db)});
                }
                while (isTaken(number)) {
                    if (crossings[size_t(number)].another < 0) {
                        crossings[size_t(number)].another = int(crossings.size());
                        crossings.push_back({crossings[size_t(number)].point});
                    }
                    number = crossings[size_t(number)].another;
                }
                (leadsUp ? crossings[size_t(number)].up : crossings[size_t(number)].down) = true;
                (leadsUp ? up : down).push_back({Dot(line, crossings[size_t(number)].point), number});
            }
        }
        if (up.empty()) return;
        // Along the line in which the polygon meets the plane, it leaves downwards and comes up in turn.
        if (up.size() > 1) {
            std::ranges::stable_sort(up, {}, &Place_s::along);
            std::ranges::stable_sort(down, {}, &Place_s::along);
        }
        for (size_t i = 0; i < std::min(up.size(), down.size()); ++i)
            crossings[size_t(down[i].crossing)].next = up[i].crossing, crossings[size_t(down[i].crossing)].polygon = p;
    };
    if (index)
        for (const uint32_t p : index->FindAtPlane(normal, distance, 2 * tolerance)) visit(int(p));
    else
        for (int p = 0; p < int(mesh.polygons.size()); ++p) visit(p);
    for (size_t first = 0; first < crossings.size(); ++first) {
        MeshSection_s::Loop_s loop;
        for (int at = int(first); at >= 0 && !crossings[size_t(at)].used; at = crossings[size_t(at)].next) {
            crossings[size_t(at)].used = true;
            const Vector_c& p = crossings[size_t(at)].point;
            if (!loop.points.empty() && geometry::Distance(loop.points.back(), p) < 1e-6) {
                loop.polygons.back() = crossings[size_t(at)].polygon;
                continue;
            }
            loop.points.push_back(p);
            loop.polygons.push_back(crossings[size_t(at)].polygon);
        }
        if (loop.points.size() > 1 && geometry::Distance(loop.points.back(), loop.points.front()) < 1e-6)
            loop.points.pop_back(), loop.polygons.pop_back();
        if (loop.points.size() > 2) section.loops.push_back(std::move(loop));
    }
    return section;
}

namespace {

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
                if (d[b] <= 0) add(between(mesh.points[a], mesh.points[b], d[a], d[b]));
            }
    box.Grow(1);
    std::vector<Vector_c> corners;
    for (const auto& [y, z] : {std::pair(box.min.y, box.min.z), {box.max.y, box.min.z}, {box.max.y, box.max.z}, {box.min.y, box.max.z}})
        corners.push_back(normal * distance + frame.y * y + frame.z * z);
    return Prism(corners, {0, 0, 0, 0}, normal * (box.max.x - distance), name);
}

// The quick way, edge by edge. False, and the mesh as it was, when that gives nothing sound.
bool clipEdges(Mesh_s& mesh, const std::vector<double>& d, const Vector_c& normal, double distance, const std::string& name) {
    Mesh_s result;
    result.points = mesh.points;
    std::vector<char> inPlane(mesh.points.size());
    for (size_t i = 0; i < d.size(); ++i) inPlane[i] = d[i] == 0;
    std::unordered_map<uint64_t, int> made;  // points in the middle of edges
    const auto crossing = [&](int a, int b) {
        const double da = d[size_t(a)], db = d[size_t(b)];
        if (da == 0) return a;
        if (db == 0) return b;
        const auto [found, isNew] = made.try_emplace(keyOf(a, b), int(result.points.size()));
        if (isNew) {
            result.points.push_back(between(mesh.points[size_t(a)], mesh.points[size_t(b)], da, db));
            inPlane.push_back(1);
        }
        return found->second;
    };

    std::vector<DirectedEdge_t> rim;  // edges in the plane of all that stays, turned round
    const auto collectRim = [&](const Polygon_s& polygon) {
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) {
                const int a = loop[i], b = loop[i + 1 < loop.size() ? i + 1 : 0];
                if (inPlane[size_t(a)] && inPlane[size_t(b)]) rim.emplace_back(b, a);
            }
    };
    for (const Polygon_s& polygon : mesh.polygons) {
        bool over = false, under = false;
        for (const auto& loop : polygon.loops)
            for (const int v : loop) over |= d[size_t(v)] > 0, under |= d[size_t(v)] < 0;
        if (!over) {
            if (!under && Dot(polygon.normal, normal) < 0) continue;  // the underside of what goes away
            collectRim(polygon);
            result.polygons.push_back(polygon);
            continue;
        }
        if (!under) continue;

        std::vector<DirectedEdge_t> edges;
        std::vector<std::pair<double, int>> up, down;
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
                const int c = crossing(a, b);
                (overB ? up : down).emplace_back(Dot(line, result.points[size_t(c)]), c);
                if (overB && c != a) edges.emplace_back(a, c);
                if (overA && c != b) edges.emplace_back(c, b);
            }
        std::ranges::stable_sort(up, {}, &std::pair<double, int>::first);
        std::ranges::stable_sort(down, {}, &std::pair<double, int>::first);
        for (size_t i = 0; i < up.size(); ++i)
            if (up[i].second != down[i].second) edges.emplace_back(up[i].second, down[i].second);
        // an edge in the plane under a part that goes away is left there and back
        std::vector<std::vector<int>> loops;
        std::vector<Polygon_s> pieces;
        if (!ChainLoops(result, WithoutOpposites(std::move(edges)), polygon.normal, loops)) return false;
        GroupLoops(result, std::move(loops), polygon, pieces);
        for (Polygon_s& piece : pieces) {
            collectRim(piece);
            result.polygons.push_back(std::move(piece));
        }
    }

    // The new faces close the edges in the plane that have lost their neighbour.
    Polygon_s cap;
    cap.normal = normal, cap.distance = distance, cap.name = name;
    std::vector<std::vector<int>> loops;
    if (!ChainLoops(result, WithoutOpposites(std::move(rim)), normal, loops)) return false;
    GroupLoops(result, std::move(loops), cap, result.polygons);
    // Edges that lie in the plane may run along the new ones.
    if (std::ranges::find(d, 0.0) != d.end() && !Stitch(result, BoxOf(result), tolerance)) return false;
    Simplify(result);
    if (!IsSoundMesh(result)) return false;
    mesh = std::move(result);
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
