/*
 * Cuts a face, given as an outline and its holes, into triangles. Triangles and convex quadrangles
 * without holes are fanned directly; other faces are flattened into the plane of the outline's
 * normal and go to the tessellator. When that doesn't succeed, points that all but touch an edge
 * of the outline are shifted inwards and it runs once more.
 */
#include "view/scene/polygon_meshes.h"

#include <algorithm>

#include "fundora/log.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "view/scene/tessellation.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

constexpr double leastArea = 1e-3;  // square millimetres

bool isConvexQuadrangle(const glLoop_t& loop, const Vector_c& normal) {
    if (loop.size() != 4) return false;
    // Each corner must turn left about the normal; a straight one gives 0 and is refused.
    for (int i = 0; i < 4; ++i)
        if (Dot(Cross(loop[(i + 1) % 4] - loop[i], loop[(i + 2) % 4] - loop[i]), normal) <= 0) return false;
    return true;
}

glTessStatus_e triangulate(std::span<const glLoop_t> loops, glMesh_t& mesh) {
    // The helper axis is chosen well away from the normal, because the cross product of nearly
    // parallel vectors all but vanishes.
    const Vector_c x = Normalised(Cross(std::abs(mesh.normal.z) < 0.7 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0}, mesh.normal));
    const Vector_c y = Cross(mesh.normal, x), origin = loops[0][0];
    std::vector<Vector_c> corners;
    std::vector<glTessContour_t> contours;
    for (const glLoop_t& loop : loops) {
        // The outline comes first and is always taken. A skipped loop adds no corners, so ids go
        // on matching their index.
        if (!contours.empty() && Dot(geometry::AreaVector(loop), mesh.normal) >= -leastArea) continue;
        glTessContour_t& contour = contours.emplace_back();
        for (const Vector_c& p : loop) {
            // The id leads back to the unflattened point, so the triangles keep the coordinates
            // that were given.
            contour.push_back({Dot(p - origin, x), Dot(p - origin, y), static_cast<int>(corners.size())});
            corners.push_back(p);
        }
    }
    std::vector<std::array<int, 3>> triangles;
    const glTessStatus_e status = glTessTriangleIds(contours, triangles);
    // The second try reuses the mesh, so the triangles of the first must go.
    mesh.triangles.clear();
    for (const auto& [a, b, c] : triangles)
        if (a != b && b != c && c != a) mesh.triangles.push_back({corners[a], corners[b], corners[c]});
    return status;
}

bool moveInsideOutline(Vector_c& point, const glLoop_t& outline, const Vector_c& normal) {  // when it all but lies on an edge of it
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()], along = Normalised(b - a);
        const double at = Dot(point - a, along);
        // Leaving out the ends of an edge keeps the outline's corners from being moved off their
        // own edges.
        if (at <= 0.01 || at >= geometry::Distance(a, b) - 0.01 || geometry::Distance(point, a + along * at) > 0.1) continue;
        // The cross product points inwards: with the normal along z and an edge along x, (5, 0.05)
        // becomes (5, 0.001).
        point = a + along * at + Cross(normal, along) * 0.001;
        return true;
    }
    return false;
}

}  // namespace

bool glIsWithinBounds(const Vector_c& p, double bound) {
    return std::abs(p.x) <= bound && std::abs(p.y) <= bound && std::abs(p.z) <= bound;
}

glMesh_t glTriangulateMesh(std::span<const glLoop_t> loops) {
    glMesh_t mesh;
    if (loops.empty()) return mesh;
    for (const glLoop_t& loop : loops)
        if (!std::ranges::all_of(loop, [](const Vector_c& p) { return glIsWithinBounds(p); })) return mesh;
    const glLoop_t& outline = loops[0];
    const Vector_c area = geometry::AreaVector(outline);
    if (geometry::Length(area) <= leastArea) {
        logPrintf(1, "WARNING: NORMALS ARE ZERO  (gl_mesh)\n");
        return mesh;
    }
    mesh.normal = Normalised(area);

    if (loops.size() == 1 && (outline.size() == 3 || isConvexQuadrangle(outline, mesh.normal))) {  // most faces
        // A quadrangle gives corners 0, 1, 2 and 0, 2, 3; in a concave one such a triangle could
        // lie outside the face.
        for (size_t i = 2; i < outline.size(); ++i) mesh.triangles.push_back({outline[0], outline[i - 1], outline[i]});
        return mesh;
    }
    if (triangulate(loops, mesh) == GL_TESSELLATED) return mesh;
    std::vector<glLoop_t> mended(loops.begin(), loops.end());
    // Collected with |= so that every point is visited; || would stop moving them after the first.
    bool hasMoved = false;
    for (glLoop_t& loop : mended)
        for (Vector_c& point : loop) hasMoved |= moveInsideOutline(point, outline, mesh.normal);
    // Without a move the input would be the same again, so whatever the first try left is kept.
    if (hasMoved) triangulate(mended, mesh);
    return mesh;
}
