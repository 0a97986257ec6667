/*
 * Splits plane faces with holes into triangles and adds them to an object of the kit. The contours
 * are flattened into a plane of their own, the tessellation returns triples of corner numbers, and
 * these lead back to the corners in space with their normals and texture coordinates. The type of
 * the layer decides which of two functions adds the triangles.
 */
#include "view/mouse3d/mesh_contours.h"

#include <algorithm>

#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_objects.h"
#include "view/scene/kit_calls.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"
#include "view/scene/tessellation.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace {

struct Corner_s {
    Vector_c metres, normal;
    // Points into the caller's contour, so corners must not outlive it; null without coordinates.
    const std::array<float, 2>* uv;
};

bool addToLibrary(int layer, int object, const Corner_s (&corners)[3]) {
    // One corner without coordinates makes the triangle plain: 9 numbers instead of 15.
    const bool isTextured = std::ranges::all_of(corners, &Corner_s::uv);
    std::vector<float> numbers;
    for (const auto& [p, normal, uv] : corners) {
        numbers.insert(numbers.end(), {float(p.x), float(p.y), float(p.z)});
        if (isTextured) numbers.insert(numbers.end(), uv->begin(), uv->end());
    }
    const auto add = isTextured ? dzx_layerobjlibobjectsettexturedtriangles : dzx_layerobjlibobjectsettriangles;
    return !add(glGetCurrentGlWorld(), layer, object, 1, numbers.data());
}

bool addToModelObject(int layer, int object, const Corner_s (&c)[3]) {
    const DxPoint_s points[]{c[0].metres, c[1].metres, c[2].metres}, normals[]{c[0].normal, c[1].normal, c[2].normal};
    return !dzx_layeraddtriangle(glGetCurrentGlWorld(), layer, object, points, normals);
}

}  // namespace

int glMeshPointCount(std::span<const glMeshContour_t> contours) {
    size_t count = 0;
    for (const glMeshContour_t& contour : contours) count += contour.points.size();
    return static_cast<int>(count);
}

bool glMeshPointsInRange(std::span<const glMeshContour_t> contours) {
    return std::ranges::all_of(contours, [](const glMeshContour_t& contour) {
        return std::ranges::all_of(contour.points, [](const Vector_c& point) { return glIsWithinBounds(point); });
    });
}

Vector_c glMeshVertexOffset(std::span<const Vector_c> contour, int index, const Vector_c& point, const Vector_c& normal,
                            const Vector_c& base) {
    if (index < 0 || index >= std::ssize(contour)) return {};
    // The neighbours wrap around: for index 0 of 4 points they are 3 and 1. Edges are measured
    // from the given point, which need not be the contour's own.
    const Vector_c back = contour[(index + contour.size() - 1) % contour.size()] - point,
                   on = contour[(index + 1) % contour.size()] - point;
    // Lies in the plane of the two edges and square to the direction. With back (0, 10, 0), on
    // (10, 0, 0) and direction (0, 1, 0) it is (1, 0, 0).
    const Vector_c offset = Normalised(Cross(Cross(back, on), normal - base));
    for (const Vector_c& edge : {back, on})
        if (const double along = Dot(offset, edge); std::abs(along) >= 0.0001) return offset * (along < 0 ? -0.001 : 0.001);
    return {};
}

bool glMeshTessellate(const GlLayerRow& layer, int object, std::span<const glMeshContour_t> contours, const Vector_c& defaultNormal) {
    // Only the outline is tested for three points; one point out of bounds in any contour refuses
    // the whole face.
    if (contours.empty() || contours[0].points.size() < 3 || !glMeshPointsInRange(contours)) return false;
    const Vector_c z = Normalised(defaultNormal), origin = contours[0].points[0];
    // The helper axis is chosen well away from the normal, as a parallel one would give a zero
    // product. For z (0, 0, 1) this makes x (0, -1, 0) and y (1, 0, 0).
    const Vector_c x = Normalised(Cross(std::abs(z.z) < 0.7 ? Vector_c{0, 0, 1} : Vector_c{1, 0, 0}, z)), y = Cross(z, x);
    std::vector<Corner_s> corners;
    std::vector<glTessContour_t> flat;
    for (const auto& [points, normals, uv] : contours) {
        glTessContour_t& contour = flat.emplace_back();
        for (size_t i = 0; i < points.size(); ++i) {
            // The size before the corner is added below is its number; the numbers run on through
            // all contours.
            contour.push_back({Dot(points[i] - origin, x), Dot(points[i] - origin, y), static_cast<int>(corners.size())});
            corners.push_back({glToKit(points[i]), i < normals.size() ? normals[i] : defaultNormal, i < uv.size() ? &uv[i] : nullptr});
        }
    }
    std::vector<std::array<int, 3>> triangles;
    glTessTriangleIds(flat, triangles);
    const auto add = glIsLibraryLayerType(layer.GlLayerType) ? addToLibrary : addToModelObject;
    bool isAdded = false;
    // Triangles that name a corner twice have no area and are left out. One that was added makes
    // the result true.
    for (const auto& [a, b, c] : triangles)
        if (a != b && b != c && c != a) isAdded |= add(layer.GlLayer, object, {corners[a], corners[b], corners[c]});
    return isAdded;
}
