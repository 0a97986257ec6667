/*
 * Lays a solid that follows an arc out flat: way along the arc becomes straight length, while the
 * distance from the arc and the place along its axis stay. ArcThrough makes the arc from three
 * points. Unroll cuts the solid into narrow wedges about the arc's centre, and addPiece sends
 * their corners through Arc_s::Flat into one shared mesh. The mesh to be cut counts its points
 * from the arc's centre, the flat one from the arc's middle.
 */
#include "voluma/unroll.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"
#include "voluma/mesh.h"
#include "voluma/triangles.h"

namespace solids {

using geometry::Cross;
using geometry::Dot;
using geometry::Length;
using geometry::Normalised;

Vector_c Arc_s::Flat(const Vector_c& p) const {
    const Vector_c from = p - (middle - out * radius);
    // The angle is counted from `out`, so the middle maps to itself. At radius 100, a point of the
    // arc 90 degrees ahead lands 157.08 along and 0 out.
    const double ahead = Dot(from, along), away = Dot(from, out);
    return middle + along * (radius * std::atan2(ahead, away)) + out * (std::hypot(ahead, away) - radius) + up * Dot(from, up);
}

bool ArcThrough(const Vector_c& start, const Vector_c& between, const Vector_c& end, Arc_s& arc) {
    const Vector_c a = between - start, b = end - start, normal = Cross(a, b);
    const double area = Dot(normal, normal);
    // Tests the squared sine of the angle at `start`: below about 0.002 degrees it is a line.
    // Coinciding points give 0 > 0 and are refused too, so the division below never meets a zero.
    if (!(area > 1e-9 * Dot(a, a) * Dot(b, b))) return false;
    const Vector_c toCentre = (Cross(normal, a) * Dot(b, b) + Cross(b, normal) * Dot(a, a)) / (2 * area), centre = start + toCentre;
    arc.radius = Length(toCentre);
    arc.up = Normalised(normal);  // the way around it is counter-clockwise
    const Vector_c first = Normalised(start - centre), side = Cross(arc.up, first);
    double angle = std::atan2(Dot(end - centre, side), Dot(end - centre, first));
    // An arc of 270 degrees comes out of atan2 as -90.
    if (angle < 0) angle += 2 * std::numbers::pi;
    arc.out = first * std::cos(angle / 2) + side * std::sin(angle / 2);
    arc.along = Cross(arc.up, arc.out);
    arc.middle = centre + arc.out * arc.radius;
    arc.half = arc.radius * angle / 2;
    return true;
}

namespace {

const char* const seam = "~";  // between two pieces

// A piece of the arc that is short enough to lay its faces flat corner by corner.
bool addPiece(Mesh_s piece, const Arc_s& arc, double from, double to, bool isFirst, bool isLast, Mesh_s& flat) {
    const auto across = [&](double angle) { return arc.along * std::cos(angle) - arc.out * std::sin(angle); };
    // Both planes pass through the centre, with normals pointing out of the wedge. Each alone
    // leaves half a turn; together they leave what lies between `from` and `to`.
    for (const auto& [normal, isEnd] : {std::pair(across(to), isLast), std::pair(-across(from), isFirst)}) {
        const Clip_e clip = ClipByPlane(piece, normal, 0, isEnd ? "" : seam);
        if (clip == ClipFailed) return false;
        if (clip == ClipAll) return true;
    }
    // Cuts between pieces would stay as walls inside the solid; those at the arc's two ends close
    // it.
    std::erase_if(piece.polygons, [](const Polygon_s& polygon) { return polygon.name == seam; });

    const Vector_c centre = arc.middle - arc.out * arc.radius;
    std::vector<int> numbers;  // where two pieces meet they share their corners
    for (const Vector_c& p : piece.points) {
        const Vector_c at = arc.Flat(p + centre) - arc.middle;
        const auto same = std::ranges::find_if(flat.points, [&](const Vector_c& q) { return geometry::Distance(at, q) < tolerance / 2; });
        // Taken before push_back: for a new point this is the size, which is the index it is about
        // to get.
        numbers.push_back(int(same - flat.points.begin()));
        if (same == flat.points.end()) flat.points.push_back(at);
    }
    std::vector<Polygon_s> polygons;
    for (const Polygon_s& polygon : piece.polygons) {
        if (std::abs(Dot(polygon.normal, arc.up)) > 1 - 1e-9) {
            polygons.push_back(polygon);
            continue;
        }
        // The corners of these faces leave their common plane when laid flat, but three corners
        // always have one. Faces square to the axis keep their height along it and stay whole.
        for (const auto& [a, b, c] : Triangles(piece, polygon)) {
            Polygon_s& triangle = polygons.emplace_back(polygon);
            triangle.loops = {{a, b, c}};
        }
    }
    for (Polygon_s& polygon : polygons) {
        for (auto& loop : polygon.loops)
            for (int& corner : loop) corner = numbers[size_t(corner)];
        SetPlane(flat, polygon);
        flat.polygons.push_back(std::move(polygon));
    }
    return true;
}

}  // namespace

Solid_t Unroll(const Solid_t& solid, const Arc_s& arc) {
    if (!solid || !(arc.radius > 0) || !(arc.half > 0)) return nullptr;
    Mesh_s whole = MeshOf(*solid, arc.middle - arc.out * arc.radius);
    int surface = LastSurface(whole);
    for (Polygon_s& polygon : whole.polygons)  // bent, each face is one curved surface
        if (!polygon.surface && std::abs(Dot(polygon.normal, arc.up)) <= 1 - 1e-9) polygon.surface = ++surface;

    constexpr double longest = 5 * std::numbers::pi / 180;
    // An angle, unlike arc.half. An arc of 92 degrees gives 92 / 5 = 18.4, so 19 pieces.
    const double half = arc.half / arc.radius;
    const int count = int(std::ceil(2 * half / longest));
    Mesh_s flat;
    for (int i = 0; i < count; ++i)
        if (!addPiece(whole, arc, -half + 2 * half * i / count, -half + 2 * half * (i + 1) / count, i == 0, i + 1 == count, flat))
            return nullptr;
    Simplify(flat);
    return SolidOf(std::move(flat), arc.middle, solid->object, solid->flags, nullptr);
}

}  // namespace solids
