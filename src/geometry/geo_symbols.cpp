/*
 * Turns simple shapes into segments for drawing. Both functions build a table of points and then
 * pick pairs of them by index; the pointer is laid out along the x axis first and turned into its
 * direction afterwards.
 */
#include "geometry/geo_symbols.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "geometry/geo_frame.h"

namespace geometry {

std::vector<Segment_t> GetUniqueEdgeSegments(const ShapePrimitive_t& shape) {
    std::set<std::pair<int, int>> edges;
    // Faces that share an edge may run along it in opposite ways; 5 to 1 and 1 to 5 both become
    // (1, 5), and the set keeps one.
    for (ShapeEdgeCursor edge(shape); !edge.IsAtEnd(); ++edge) edges.insert(std::minmax({edge.GetEdge().first, edge.GetEdge().second}));
    std::vector<Segment_t> segments;
    for (const auto& [from, to] : edges)
        AppendSegment(segments, shape.vertices.at(static_cast<size_t>(from)), shape.vertices.at(static_cast<size_t>(to)));
    return segments;
}

void AddPointerSymbol(const Vector_c& origin, const Vector_c& direction, double size, std::vector<Segment_t>& segments) {
    const double leader = 2 * std::abs(size);
    // Size 10 puts the leader's end at (20, 0), the tip at (20, 20) and the barbs at (25, 10) and
    // (15, 10). With -10 the leader stays and the arrow is mirrored to negative y.
    Vector_c points[] = {{}, {leader, 0, 0}, {leader, 2 * size, 0}, {leader + size / 2, size, 0}, {leader - size / 2, size, 0}};
    for (Vector_c& p : points) p += origin;
    geo_rotate_points_about_z(GetDirectionAngle(direction), origin, std::size(points), points);
    constexpr int lines[][2] = {{0, 1}, {1, 2}, {2, 3}, {2, 4}, {3, 4}};
    for (const auto& [from, to] : lines) AppendSegment(segments, points[from], points[to]);
}

}  // namespace geometry
