/*
 * Finds the edges worth drawing on a triangulated body and, separately, places stored coordinates.
 * Each triangle that has an area gives three sides; sorting brings equal edges together, and the
 * normals beside an edge decide whether it is kept.
 */
#include "view/drawers/reference_edges.h"

#include <algorithm>
#include <cstdint>

#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"

namespace {

// A bend of more than about 20 degrees (cosine below 0.94) is always seen. From there down to
// about 0.8 degrees it counts only where one normal points up z and the other does not.
bool isSeen(const Vector_c& a, const Vector_c& b) {  // between faces with these normals
    constexpr double flat = 0.9999, round = 0.94;
    const double cosine = geometry::Dot(a, b);
    return cosine < round || (cosine < flat && (a.z > 0) != (b.z > 0));
}

}  // namespace

std::vector<std::pair<int, int>> drEdgesOf(std::span<const Vector_c> points, std::span<const int> triangles) {
    struct Side_s {
        uint64_t edge;  // both corners
        int face;
    };
    std::vector<Side_s> sides;
    std::vector<Vector_c> normals;
    sides.reserve(triangles.size());
    normals.reserve(triangles.size() / 3);
    for (size_t i = 2; i < triangles.size(); i += 3) {
        const int* corner = &triangles[i - 2];
        const Vector_c &a = points[size_t(corner[0])], &b = points[size_t(corner[1])], &c = points[size_t(corner[2])];
        const Vector_c normal = geometry::Cross(b - a, c - a);
        const double area = geometry::Length(normal);
        // Skipped triangles get no normal, so face numbers count only the kept ones.
        if (area < 1e-9) continue;
        for (int k = 0; k < 3; ++k) {
            const auto [low, high] = std::minmax(corner[k], corner[(k + 1) % 3]);
            // Corners 7, 3 and 3, 7 both give 3 << 32 | 7, so neighbours meet in one key whichever
            // way they run.
            sides.push_back({uint64_t(low) << 32 | uint32_t(high), int(normals.size())});
        }
        normals.push_back(normal / area);
    }
    std::ranges::sort(sides, {}, &Side_s::edge);
    std::vector<std::pair<int, int>> edges;
    for (size_t i = 0, next; i < sides.size(); i = next) {
        for (next = i + 1; next < sides.size() && sides[next].edge == sides[i].edge;) ++next;
        // Only two faces can be compared; an edge with one, or with three and more, is kept.
        if (next - i != 2 || isSeen(normals[size_t(sides[i].face)], normals[size_t(sides[i + 1].face)]))
            edges.emplace_back(int(sides[i].edge >> 32), int(uint32_t(sides[i].edge)));
    }
    return edges;
}

std::vector<Vector_c> drPlacePoints(const model::ReferenceShape_s& shape, const std::vector<float>& xyz, const geoMatrix4x3_t& fromGlobal) {
    const geoMatrix4x3_t place = geometry::After(fromGlobal, shape.place.toGlobal);
    std::vector<Vector_c> points;
    points.reserve(xyz.size() / 3);
    // The origin is added before scaling, so it is in the units of the stored numbers.
    for (size_t i = 2; i < xyz.size(); i += 3)
        points.push_back(geometry::TransformPoint(place, (Vector_c{xyz[i - 2], xyz[i - 1], xyz[i]} + shape.origin) * (shape.scale * 1000)));
    return points;
}
