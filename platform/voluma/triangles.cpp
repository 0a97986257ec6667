/*
 * Cuts a flat face into triangles over its own corners by working inward from the rim. An edge
 * leaves the rim, a free corner is found for it, and the two new sides cancel against rim edges or
 * join the rim, until none is left. An empty result also stands for failure, and the steps used
 * come off the caller's count.
 */
#include "voluma/triangles.h"

#include <algorithm>
#include <functional>

#include "geometry/vector_math.h"

namespace solids {

// The rim of what is left moves inward: each of its edges takes the corner that sees it under the widest angle.
std::vector<std::array<int, 3>> Triangles(const Mesh_s& mesh, const Polygon_s& polygon, int64_t& stepsLeft) {
    const auto at = [&](int v) -> const Vector_c& { return mesh.points[size_t(v)]; };
    // For a normal of unit length, twice the signed area: positive when a, b, c run
    // counter-clockwise with the normal towards the viewer.
    const auto turn = [&](int a, int b, int c) { return geometry::Dot(geometry::Cross(at(b) - at(a), at(c) - at(a)), polygon.normal); };
    constexpr double none = 1e-9;
    std::vector<DirectedEdge_t> rim;
    for (const auto& loop : polygon.loops) AddEdges(loop, rim);
    const auto isFree = [&](int a, int b, int c) {
        return std::ranges::none_of(rim, [&](const DirectedEdge_t& edge) {
            --stepsLeft;
            const auto [p, q] = edge;
            const auto crosses = [&, p = p, q = q](int from, int to) {
                return p != from && p != to && q != from && q != to && turn(from, to, p) * turn(from, to, q) < 0 &&
                       turn(p, q, from) * turn(p, q, to) < 0;
            };
            // A corner on side b-c or c-a blocks the triangle, one on the line a-b does not.
            const bool inside = p != a && p != b && p != c && turn(a, b, p) > none && turn(b, c, p) > -none && turn(c, a, p) > -none;
            return inside || crosses(b, c) || crosses(c, a);
        });
    };

    std::vector<std::array<int, 3>> triangles;
    std::vector<std::pair<double, int>> corners;  // by the cotangent of their angle
    // Crossing loops might not use up the rim, so the rounds are limited: a square starts with 8
    // and needs 2.
    for (size_t left = 2 * rim.size(); !rim.empty(); --left) {
        const int a = rim.back().first, b = rim.back().second;
        rim.pop_back();
        corners.clear();
        stepsLeft -= int64_t(rim.size());
        for (const auto& [c, next] : rim)
            if (const double area = turn(a, b, c); area > none) corners.emplace_back(geometry::Dot(at(a) - at(c), at(b) - at(c)) / area, c);
        std::ranges::make_heap(corners, std::greater());  // one of the first will do: sorting them all takes longer
        while (!corners.empty() && stepsLeft > 0 && !isFree(a, b, corners.front().second)) {
            std::ranges::pop_heap(corners, std::greater());
            corners.pop_back();
        }
        if (corners.empty() || !left || stepsLeft <= 0) return {};
        const int c = corners.front().second;
        triangles.push_back({a, b, c});
        // A side found in the rim is used up. Otherwise it bounds what is left, reversed because
        // that lies on its other side.
        for (const DirectedEdge_t& side : {DirectedEdge_t{b, c}, {c, a}})
            if (const auto known = std::ranges::find(rim, side); known != rim.end())
                rim.erase(known);
            else
                rim.emplace_back(side.second, side.first);
    }
    return triangles;
}

}  // namespace solids
