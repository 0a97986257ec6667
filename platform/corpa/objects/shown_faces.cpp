/*
 * Finds the face of a solid in whose plane a picked polygon lies, and prefers one that has a
 * corner at the first point of the polygon.
 */
#include "corpa/objects/shown_faces.h"

#include <algorithm>
#include <cmath>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Dot;

const solids::Face_s* model::objects::FaceOfPick(const solids::Solid_t& solid, const FacePolygon_s& picked) {
    if (!solid || picked.points.size() < 3) return nullptr;
    std::vector<Vector_c> points;
    // The picked points are in the current system, the vertices of the solid in the global one.
    for (const Vector_c& p : picked.points) points.push_back(geometry::ToGlobal(p));
    Vector_c normal;
    // The cross products of a fan from the first point add up to the normal, also where the
    // polygon has inward corners.
    for (size_t i = 1; i + 1 < points.size(); ++i) normal += Cross(points[i] - points[0], points[i + 1] - points[0]);
    normal = geometry::Normalised(normal);
    const auto isCornerOf = [&](const solids::Face_s& face) {  // a part can have several faces in one plane
        const solids::Loop_s& loop = solid->loops[size_t(face.firstLoop)];
        return std::ranges::any_of(loop.vertices, [&](int v) { return geometry::Distance(solid->vertices[size_t(v)], points[0]) < 1; });
    };
    const solids::Face_s* found = nullptr;
    for (const solids::Face_s& face : solid->faces) {
        const auto isOn = [&](const Vector_c& p) { return std::abs(Dot(face.normal, p) - face.distance) < 0.1; };
        // The absolute value lets the polygon run round either way.
        if (std::abs(Dot(face.normal, normal)) < 0.999 || !std::ranges::all_of(points, isOn)) continue;
        // The first face in the plane is kept as a fallback, until one with the corner replaces
        // it.
        if (!found || isCornerOf(face)) found = &face;
    }
    return found;
}
