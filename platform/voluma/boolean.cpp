// Booleans of meshes, face by face: in the plane of a face the other body is a section, and what remains of the face is a difference or an
// intersection of plane areas. Where faces of both bodies lie in one plane, the section just above or just below the plane tells which side
// counts, and only the first body's face is kept.
//
// Each face decides for itself what "in one plane" and "at one point" mean. Where something lies just about the tolerance away, two faces
// may decide differently, and the result does not close. With another tolerance the same case is a clear one: so there are several tries.

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/plane_areas.h"
#include "voluma/stitch.h"
#include "voluma/triangles.h"

namespace solids {

using geometry::Dot;

namespace {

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

// Where both bodies have a face in one plane, up to `within`, they must agree on that plane: the larger face gives it.
void agreeOnPlanes(Mesh_s& a, Mesh_s& b, double within) {
    geometry::Extrema_c boxA = BoxOf(a), boxB = BoxOf(b);
    boxA.Grow(2 * tolerance);
    boxB.Grow(2 * tolerance);
    std::vector<Side_s> sidesA = sidesOf(a, boxB), sidesB = sidesOf(b, boxA);
    const auto off = [](const Polygon_s& plane, const Vector_c& p) { return Dot(plane.normal, p) - plane.distance; };
    const auto liesIn = [&](const Polygon_s& plane, const Mesh_s& mesh, const Polygon_s& face) {
        return std::ranges::all_of(face.loops[0], [&](int v) { return std::fabs(off(plane, mesh.points[size_t(v)])) < within; });
    };
    const auto follow = [&](const Polygon_s& plane, Mesh_s& mesh, Polygon_s& face) {
        const double sign = Dot(plane.normal, face.normal) < 0 ? -1 : 1;
        face.normal = plane.normal * sign;
        face.distance = plane.distance * sign;
        for (const auto& loop : face.loops)
            for (const int v : loop) mesh.points[size_t(v)] -= plane.normal * off(plane, mesh.points[size_t(v)]);
    };
    std::vector<geometry::Extrema_c> boxesB;
    for (const Side_s& g : sidesB) boxesB.push_back(g.box);
    const geoBoxIndex_c near(std::move(boxesB));
    for (Side_s& f : sidesA)
        for (const uint32_t i : near.Find(f.box)) {
            Side_s& g = sidesB[i];
            if (std::fabs(Dot(f.face->normal, g.face->normal)) < 0.999) continue;
            if (f.size >= g.size ? liesIn(*f.face, b, *g.face) : liesIn(*g.face, a, *f.face)) {
                if (f.size >= g.size)
                    follow(*f.face, b, *g.face);
                else
                    follow(*g.face, a, *f.face);
            }
        }
}

// A body whose faces are flat to a fraction of `within`. Earlier cuts may have left corners up to the tolerance off their planes: such
// faces are worked on as triangles.
struct Operand_s : Mesh_s {
    std::vector<const Polygon_s*> faces;  // that each polygon belongs to
    std::optional<CutIndex_c> index;

    Operand_s(const Mesh_s& mesh, const geometry::Extrema_c& shared, double within) : Mesh_s{mesh.points, {}} {
        for (const Polygon_s& face : mesh.polygons) {
            const bool bent = within < tolerance && FarthestFrom(mesh, face, face) > within / 100 && boxOf(mesh, face).Overlaps(shared);
            const auto triangles = bent ? Triangles(mesh, face) : std::vector<std::array<int, 3>>();
            if (triangles.empty()) polygons.push_back(face);
            for (const auto& [a, b, c] : triangles) {
                polygons.emplace_back().loops = {{a, b, c}};
                SetPlane(mesh, polygons.back());
            }
            faces.resize(polygons.size(), &face);
        }
        index.emplace(*this);
    }

    Area_t SectionAt(const Polygon_s& plane, const Area_t& area, int side, double within) const {
        constexpr size_t many = 200;  // from here on it is worth looking only around the face
        if (polygons.size() >= many) return SectionAround(area[0], *this, *index, plane.normal, plane.distance, side, within);
        return AreaOf(Section(*this, plane.normal, plane.distance, side, within, &index->Polygons()));
    }

    bool HasPointsIn(const Polygon_s& plane, const geometry::Extrema_c& box, double within) const {
        return std::ranges::any_of(index->Polygons().Find(box), [&](uint32_t p) {
            return std::ranges::any_of(polygons[p].loops, [&](const auto& loop) {
                return std::ranges::any_of(
                    loop, [&](int v) { return std::fabs(Dot(plane.normal, points[size_t(v)]) - plane.distance) < within; });
            });
        });
    }
};

// What stays of the faces of both bodies, each with points of its own and its loops in any order.
class Pieces_c {
public:
    Pieces_c(const Mesh_s& a, const Mesh_s& b, const geometry::Extrema_c& shared, Boolean_e operation, double within)
        : a(a, shared, within), b(b, shared, within), shared(shared), operation(operation), within(within) {}

    Mesh_s Run() {
        result.points = a.points;
        result.points.insert(result.points.end(), b.points.begin(), b.points.end());
        for (const Vector_c& p : result.points) reach = std::max(reach, Dot(p, p));
        reach = std::sqrt(reach);
        for (size_t p = 0; p < a.polygons.size(); ++p) ofFirst(a.polygons[p], *a.faces[p]);
        const int surfaces = LastSurface(result);
        for (size_t p = 0; p < b.polygons.size(); ++p) {
            const Polygon_s& face = *b.faces[p];
            put(face, ofSecond(b.polygons[p]), face.surface ? face.surface + surfaces : 0, operation == BooleanSubtract);
        }
        return std::move(result);
    }

private:
    void ofFirst(const Polygon_s& piece, const Polygon_s& face) {
        const int side = operation == BooleanUnite ? 1 : -1;  // where the other body must be to matter
        const Area_t other = boxOf(a, piece).Overlaps(shared) ? b.SectionAt(piece, AreaOf(a, piece), side, within) : Area_t();
        const auto type = operation == BooleanCommon ? PlaneAreas_c::Common : PlaneAreas_c::Subtract;
        if (!other.empty())
            put(face, PlaneAreas_c(piece.normal, piece.distance, reach).Combine(AreaOf(a, piece), other, type), face.surface, false);
        else if (operation != BooleanCommon)
            result.polygons.push_back({piece.loops, face.normal, face.distance, face.type, face.surface, face.name});
    }

    Area_t ofSecond(const Polygon_s& piece) const {
        if (!boxOf(b, piece).Overlaps(shared)) return operation == BooleanUnite ? AreaOf(b, piece) : Area_t();
        const PlaneAreas_c plane(piece.normal, piece.distance, reach);
        const auto without = [&](const Area_t& area, int side) {
            const Area_t other = a.SectionAt(piece, AreaOf(b, piece), side, within);
            if (other.empty()) return operation == BooleanUnite ? area : Area_t();
            return plane.Combine(area, other, operation == BooleanUnite ? PlaneAreas_c::Subtract : PlaneAreas_c::Common);
        };
        geometry::Extrema_c box = boxOf(b, piece);
        box.Grow(2 * tolerance);
        const Area_t area = without(AreaOf(b, piece), -1);
        return !area.empty() && a.HasPointsIn(piece, box, within) ? without(area, 1) : area;
    }

    void put(const Polygon_s& face, const Area_t& area, int surface, bool turned) {
        if (area.empty()) return;
        const double sign = turned ? -1 : 1;
        Polygon_s piece{{}, face.normal * sign, face.distance * sign, face.type, surface, face.name};
        for (const std::vector<Vector_c>& outline : area) {
            std::vector<int>& loop = piece.loops.emplace_back(outline.size());
            std::iota(loop.begin(), loop.end(), int(result.points.size()));
            result.points.insert(result.points.end(), outline.begin(), outline.end());
            if (turned) std::ranges::reverse(loop);
        }
        result.polygons.push_back(std::move(piece));
    }

    const Operand_s a, b;
    geometry::Extrema_c shared;
    Boolean_e operation;
    double within, reach = 1;
    Mesh_s result;
};

bool finish(Mesh_s& mesh, double within) {
    Simplify(mesh, within);
    return IsSoundMesh(mesh);
}

std::optional<Mesh_s> combined(Mesh_s a, Mesh_s b, const geometry::Extrema_c& shared, Boolean_e operation, double within) {
    agreeOnPlanes(a, b, within);
    Mesh_s result = Pieces_c(a, b, shared, operation, within).Run();
    geometry::Extrema_c changed = BoxOf(a);
    changed.Add(BoxOf(b));
    changed.Grow(5 * tolerance);
    if (!Stitch(result, changed, within)) return std::nullopt;
    if (within >= tolerance) return finish(result, within) ? std::optional(std::move(result)) : std::nullopt;
    return JoinFaces(result, changed) ? std::optional(std::move(result)) : std::nullopt;
}

Mesh_s moved(Mesh_s mesh, const Vector_c& by) {
    for (Vector_c& p : mesh.points) p += by;
    for (Polygon_s& polygon : mesh.polygons) polygon.distance += Dot(polygon.normal, by);
    return mesh;
}

}  // namespace

bool JoinFaces(Mesh_s& mesh, const geometry::Extrema_c& region) {
    for (const double grain : {tolerance, 0.55 * tolerance, 1.5 * tolerance, 2.5 * tolerance}) {  // any may be unlucky in its turn
        Mesh_s coarse = mesh;
        for (int round = 0; round < 3 && Stitch(coarse, region, grain) && IsClosedMesh(coarse); ++round) {
            if (finish(coarse, grain)) {
                mesh = std::move(coarse);
                return true;
            }
            MarkCrossings(coarse, grain);
        }
    }
    return false;
}

bool Combine(Mesh_s& a, const Mesh_s& b, Boolean_e operation) {
    geometry::Extrema_c shared = BoxOf(a), boxB = BoxOf(b);
    shared.Grow(3 * tolerance);
    boxB.Grow(3 * tolerance);
    if (!shared.Overlaps(boxB)) {
        if (operation == BooleanUnite) Append(a, b);
        if (operation == BooleanCommon) a = {};
        return true;
    }
    shared.min = {std::max(shared.min.x, boxB.min.x), std::max(shared.min.y, boxB.min.y), std::max(shared.min.z, boxB.min.z)};
    shared.max = {std::min(shared.max.x, boxB.max.x), std::min(shared.max.y, boxB.max.y), std::min(shared.max.z, boxB.max.z)};

    constexpr size_t mostInVain = 400000;  // some seconds
    // At last `b` steps aside, by less than the tolerance: so no film can stay where it was flush.
    for (const Vector_c& aside : {Vector_c{}, {0.6, 0.64, 0.48}, {-0.48, 0.6, -0.64}, {0.64, -0.48, -0.6}, {-0.6, -0.64, 0.48}})
        for (const double within : {tolerance, tolerance / 10, tolerance / 1000, tolerance / 3}) {
            if (auto result = combined(a, moved(b, aside * (0.4 * tolerance)), shared, operation, within)) {
                result->inVain = a.inVain;
                a = std::move(*result);
                return true;
            }
            a.inVain += a.polygons.size() + b.polygons.size();
            if (a.inVain > mostInVain) return false;
        }
    return false;
}

}  // namespace solids
