// Booleans of meshes, face by face: in the plane of a face the other body is a section, and what remains of the face is a difference or an
// intersection of plane areas. Where faces of both bodies lie in one plane, the section just above or just below the plane tells which side
// counts, and only the first body's face is kept.

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/plane_areas.h"

namespace solids {

using geometry::Dot;

namespace {

// Points by place, so that what each face computes for itself becomes one point again.
class Points_c {
public:
    explicit Points_c(std::vector<Vector_c>& points) : points(points) {
        cells.reserve(2 * points.size());
        for (size_t i = 0; i < points.size(); ++i) cells.emplace(key(cell(points[i])), int(i));
    }
    int Find(const Vector_c& p) {  // the nearest known point within the tolerance, or a new one
        const Cell_s c = cell(p);
        int best = -1;
        double least = tolerance;
        for (int64_t i = -1; i <= 1; ++i)
            for (int64_t j = -1; j <= 1; ++j)
                for (int64_t k = -1; k <= 1; ++k) {
                    const auto [from, to] = cells.equal_range(key({c.x + i, c.y + j, c.z + k}));
                    for (auto at = from; at != to; ++at)
                        if (const double d = geometry::Distance(points[size_t(at->second)], p); d < least) least = d, best = at->second;
                }
        if (best >= 0) return best;
        points.push_back(p);
        cells.emplace(key(c), int(points.size()) - 1);
        return int(points.size()) - 1;
    }

private:
    struct Cell_s {
        int64_t x, y, z;
    };
    static Cell_s cell(const Vector_c& p) {
        return {std::llround(p.x / (2 * tolerance)), std::llround(p.y / (2 * tolerance)), std::llround(p.z / (2 * tolerance))};
    }
    static uint64_t key(const Cell_s& c) {
        return uint64_t(c.x) * 73856093u ^ uint64_t(c.y) * 19349663u << 20 ^ uint64_t(c.z) * 83492791u << 40;
    }
    std::vector<Vector_c>& points;
    std::unordered_multimap<uint64_t, int> cells;
};

geometry::Extrema_c boxOf(const Mesh_s& mesh, const Polygon_s& polygon) {
    geometry::Extrema_c box;
    for (const int v : polygon.loops[0]) box.Add(mesh.points[size_t(v)]);
    return box;
}

struct Side_s {  // a face with what is asked of it again and again
    Polygon_s* face;
    geometry::Extrema_c box;
    double size;
};

std::vector<Side_s> sidesOf(Mesh_s& mesh, const geometry::Extrema_c& near) {
    std::vector<Side_s> sides;
    for (Polygon_s& polygon : mesh.polygons) {
        geometry::Extrema_c box = boxOf(mesh, polygon);
        box.Grow(2 * tolerance);
        if (box.Overlaps(near)) sides.push_back({&polygon, box, geometry::Length(box.max - box.min)});
    }
    return sides;
}

// Where both bodies have a face in one plane, up to the tolerance, they must agree on that plane: the larger face gives it. Corners that
// only touch a plane of the other body are moved into it.
void agreeOnPlanes(Mesh_s& a, Mesh_s& b) {
    geometry::Extrema_c boxA = BoxOf(a), boxB = BoxOf(b);
    boxA.Grow(2 * tolerance), boxB.Grow(2 * tolerance);
    std::vector<Side_s> sidesA = sidesOf(a, boxB), sidesB = sidesOf(b, boxA);
    const auto off = [](const Polygon_s& plane, const Vector_c& p) { return Dot(plane.normal, p) - plane.distance; };
    const auto liesIn = [&](const Polygon_s& plane, const Mesh_s& mesh, const Polygon_s& face) {
        return std::ranges::all_of(face.loops[0], [&](int v) { return std::fabs(off(plane, mesh.points[size_t(v)])) < tolerance; });
    };
    const auto follow = [&](const Polygon_s& plane, Mesh_s& mesh, Polygon_s& face) {
        const double sign = Dot(plane.normal, face.normal) < 0 ? -1 : 1;
        face.normal = plane.normal * sign, face.distance = plane.distance * sign;
        for (const auto& loop : face.loops)
            for (const int v : loop) mesh.points[size_t(v)] -= plane.normal * off(plane, mesh.points[size_t(v)]);
    };
    for (Side_s& f : sidesA)
        for (Side_s& g : sidesB) {
            if (std::fabs(Dot(f.face->normal, g.face->normal)) < 0.999 || !f.box.Overlaps(g.box)) continue;
            if (f.size >= g.size ? liesIn(*f.face, b, *g.face) : liesIn(*g.face, a, *f.face)) {
                if (f.size >= g.size)
                    follow(*f.face, b, *g.face);
                else
                    follow(*g.face, a, *f.face);
            }
        }
    const auto snap = [&](const std::vector<Side_s>& sides, Mesh_s& mesh) {
        for (Vector_c& p : mesh.points)
            for (const Side_s& side : sides)
                if (const double d = off(*side.face, p); d != 0 && std::fabs(d) < tolerance && side.box.Contains(p))
                    p -= side.face->normal * d;
    };
    snap(sidesA, b);
}

// Edges that pass through corners of other faces are divided there.
void divideEdges(Mesh_s& mesh) {
    geometry::Extrema_c box = BoxOf(mesh);
    const Vector_c size = box.max - box.min;
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const auto place = [&](const Vector_c& p) { return (&p.x)[axis]; };
    std::vector<char> used(mesh.points.size(), 0);
    std::vector<int> order;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (const int v : loop)
                if (!used[size_t(v)]) used[size_t(v)] = 1, order.push_back(v);
    std::ranges::sort(order, {}, [&](int v) { return place(mesh.points[size_t(v)]); });

    std::vector<std::pair<double, int>> on;
    for (Polygon_s& polygon : mesh.polygons)
        for (auto& loop : polygon.loops) {
            std::vector<int> divided;
            divided.reserve(loop.size());
            for (size_t i = 0; i < loop.size(); ++i) {
                const int a = loop[i], b = loop[i + 1 < loop.size() ? i + 1 : 0];
                const Vector_c &pa = mesh.points[size_t(a)], edge = mesh.points[size_t(b)] - pa;
                const double square = Dot(edge, edge);
                divided.push_back(a);
                const double from = std::min(place(pa), place(pa + edge)) - tolerance,
                             to = std::max(place(pa), place(pa + edge)) + tolerance;
                on.clear();
                for (auto v = std::ranges::lower_bound(order, from, {}, [&](int w) { return place(mesh.points[size_t(w)]); });
                     v != order.end() && place(mesh.points[size_t(*v)]) <= to; ++v) {
                    if (*v == a || *v == b) continue;
                    const Vector_c d = mesh.points[size_t(*v)] - pa;
                    const double t = Dot(d, edge) / square;
                    if (t <= 0 || t >= 1) continue;
                    const Vector_c off = d - edge * t;
                    if (Dot(off, off) < tolerance * tolerance) on.emplace_back(t, *v);
                }
                std::ranges::sort(on);
                for (const auto& [t, v] : on) divided.push_back(v);
            }
            loop = std::move(divided);
        }
}

// Two faces that compute a nearly common edge for themselves may leave a crack between them, some hundredths wide. It becomes a face.
bool closeCracks(Mesh_s& mesh) {
    std::vector<DirectedEdge_t> edges;
    for (const Polygon_s& polygon : mesh.polygons)
        for (const auto& loop : polygon.loops)
            for (size_t i = 0; i < loop.size(); ++i) edges.emplace_back(loop[i], loop[i + 1 < loop.size() ? i + 1 : 0]);
    std::ranges::sort(edges);
    std::vector<DirectedEdge_t> open;
    for (const DirectedEdge_t& e : edges)
        if (!std::ranges::binary_search(edges, DirectedEdge_t{e.second, e.first})) open.emplace_back(e.second, e.first);
    std::vector<std::vector<int>> loops;
    if (open.empty() || !ChainLoops(mesh, std::move(open), {0, 0, 1}, loops)) return false;
    for (auto& loop : loops) {
        Polygon_s patch;
        double around = 0;
        for (size_t i = 0; i < loop.size(); ++i)
            around += geometry::Distance(mesh.points[size_t(loop[i])], mesh.points[size_t(loop[(i + 1) % loop.size()])]);
        patch.loops.push_back(std::move(loop));
        SetPlane(mesh, patch);
        if (patch.loops[0].size() < 3 || AreaSize(AreaOf(mesh, patch), patch.normal) > 5 * tolerance * around) return false;
        patch.name = "crack";
        mesh.polygons.push_back(std::move(patch));
    }
    return true;
}

}  // namespace

static bool combineOnce(Mesh_s& a, const Mesh_s& other, Boolean_e operation) {
    Mesh_s b = other, before = a;
    agreeOnPlanes(a, b);
    geometry::Extrema_c boxA = BoxOf(a), boxB = BoxOf(b), whole = boxA;
    whole.Add(boxB);
    boxA.Grow(2 * tolerance), boxB.Grow(2 * tolerance);
    if (!boxA.Overlaps(boxB)) {
        if (operation == BooleanUnite) Append(a, other);
        if (operation == BooleanCommon) a = {};
        return true;
    }
    const double reach = std::max({geometry::Length(whole.min), geometry::Length(whole.max), 1.0});

    Mesh_s result;
    result.points = a.points;
    Points_c points(result.points);
    std::vector<int> ofB(b.points.size());  // where the corners of `b` stand in the result
    for (size_t i = 0; i < ofB.size(); ++i) ofB[i] = points.Find(b.points[i]);
    bool sound = true;
    // What an area leaves of a face.
    const auto put = [&](const Polygon_s& face, const Area_t& area, bool turned) {
        Polygon_s like = face;
        std::vector<std::vector<int>> loops;
        for (const std::vector<Vector_c>& outline : area) {
            loops.emplace_back();
            for (const Vector_c& p : outline) {
                const int v = points.Find(p);
                if (loops.back().empty() || loops.back().back() != v) loops.back().push_back(v);
            }
            while (loops.back().size() > 1 && loops.back().front() == loops.back().back()) loops.back().pop_back();
        }
        std::vector<Polygon_s> pieces;
        sound = sound && GroupLoops(result, std::move(loops), like, pieces);
        for (Polygon_s& piece : pieces) {
            if (turned) {
                for (auto& loop : piece.loops) std::ranges::reverse(loop);
                piece.normal = -piece.normal, piece.distance = -piece.distance;
            }
            result.polygons.push_back(std::move(piece));
        }
    };

    const int sideOfA = operation == BooleanUnite ? 1 : -1;  // where the other body must be to matter for a face of `a`
    for (const Polygon_s& face : a.polygons) {
        const bool near = boxOf(a, face).Overlaps(boxB);
        const MeshSection_s section = near ? Section(b, face.normal, face.distance, sideOfA) : MeshSection_s();
        if (section.loops.empty()) {
            if (operation != BooleanCommon) result.polygons.push_back(face);
            continue;
        }
        const PlaneAreas_c plane(face.normal, face.distance, reach);
        put(face,
            plane.Combine(AreaOf(a, face), AreaOf(section), operation == BooleanCommon ? PlaneAreas_c::Common : PlaneAreas_c::Subtract),
            false);
    }
    const int surfaces = LastSurface(a);
    for (const Polygon_s& given : b.polygons) {
        Polygon_s face = given;
        if (face.surface) face.surface += surfaces;
        const bool near = boxOf(b, face).Overlaps(boxA);
        const MeshSection_s under = near ? Section(a, face.normal, face.distance, -1) : MeshSection_s();
        const MeshSection_s over = near ? Section(a, face.normal, face.distance, 1) : MeshSection_s();
        if (operation == BooleanUnite && under.loops.empty() && over.loops.empty()) {
            for (auto& loop : face.loops)
                for (int& v : loop) v = ofB[size_t(v)];
            result.polygons.push_back(std::move(face));
            continue;
        }
        if (operation != BooleanUnite && (under.loops.empty() || over.loops.empty())) continue;
        const PlaneAreas_c plane(face.normal, face.distance, reach);
        const auto type = operation == BooleanUnite ? PlaneAreas_c::Subtract : PlaneAreas_c::Common;
        put(face, plane.Combine(plane.Combine(AreaOf(b, face), AreaOf(under), type), AreaOf(over), type), operation == BooleanSubtract);
    }
    if (sound) {
        divideEdges(result);
        Simplify(result);
        sound = IsClosedMesh(result) || (closeCracks(result) && IsClosedMesh(result));
        sound =
            sound && std::ranges::all_of(result.polygons, [&](const Polygon_s& p) { return AreaSize(AreaOf(result, p), p.normal) > 0; });
    }
    a = std::move(sound ? result : before);
    return sound;
}

bool Combine(Mesh_s& a, const Mesh_s& other, Boolean_e operation) {
    if (combineOnce(a, other, operation)) return true;
    for (const Vector_c& aside :
         {Vector_c{0.6, 0.64, 0.48}, Vector_c{-0.48, 0.6, -0.64}, Vector_c{0.64, -0.48, -0.6}}) {  // once more, a hair aside
        Mesh_s moved = other;
        const Vector_c by = aside * (2 * tolerance);
        for (Vector_c& p : moved.points) p += by;
        for (Polygon_s& polygon : moved.polygons) polygon.distance += Dot(polygon.normal, by);
        if (combineOnce(a, moved, operation)) return true;
    }
    return false;
}

}  // namespace solids
