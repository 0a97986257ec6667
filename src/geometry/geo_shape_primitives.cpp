/*
 * Measures and grows extrema boxes and builds small shapes as points. MakeBox gives vertices with
 * faces as loops of indices, which ShapeEdgeCursor can walk, while the arrowhead and the corner
 * arcs are bare points whose order carries the meaning. Nothing is kept between calls: results go
 * back by value or into the caller's storage.
 */
#include "geometry/geo_shape_primitives.h"

#include <algorithm>
#include <cmath>

#include "geometry/geo_circle.h"

namespace geometry {

bool AddPoint(Extrema_c& box, const Vector_c& point) {
    constexpr double deadBand = 0.001;
    bool grown = false;
    for (const auto c : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        if (point.*c - box.max.*c > deadBand) {
            box.max.*c = point.*c;
            grown = true;
        }
        // Tested even when the max side has grown, so a box whose min lies beyond its max takes
        // both sides from one point.
        if (point.*c - box.min.*c < -deadBand) {
            box.min.*c = point.*c;
            grown = true;
        }
    }
    return grown;
}

bool IsFlat(const Extrema_c& box) {
    const Vector_c size = box.max - box.min;
    // A negative size, from a min beyond the max, counts as flat too.
    return std::min({size.x, size.y, size.z}) < 0.001;
}

bool HasSameSizeWithin(const Extrema_c& a, const Extrema_c& b, double tolerance) {
    const Vector_c difference = (a.max - a.min) - (b.max - b.min);
    return std::max({std::abs(difference.x), std::abs(difference.y), std::abs(difference.z)}) < tolerance;
}

ShapePrimitive_t MakeBox(const Vector_c& origin, const Vector_c& a, const Vector_c& b, const Vector_c& c) {
    // Vertices 0 to 3 go round the base and 4 to 7 repeat them shifted by c. Three faces meet in
    // vertex 0, the other three in vertex 6 opposite.
    return {{origin, origin + a, origin + a + b, origin + b, origin + c, origin + a + c, origin + a + b + c, origin + b + c},
            {{0, 1, 2, 3}, {0, 1, 5, 4}, {0, 4, 7, 3}, {6, 2, 1, 5}, {6, 7, 3, 2}, {6, 5, 4, 7}}};
}

bool MakeArrowhead(const Vector_c* direction, double length, double width, const Vector_c* tip, geoPointArray_t& out) {
    if (!direction) return false;
    const Vector_c at = tip ? *tip : Vector_c{};
    Vector_c back = -*direction;
    geoSetLength(back, length);
    // Quarter turns of the shaft in plan. Direction (1, 0, 0), length 3, width 2 and a tip at the
    // origin give barbs ending at (-3, 1, 0) and (-3, -1, 0).
    Vector_c right{back.y, -back.x, back.z}, left{-back.y, back.x, back.z};
    geoSetLength(right, width / 2);
    geoSetLength(left, width / 2);
    out.RemoveAll();
    for (const Vector_c& p : {at, at + back + right, at + back + left}) out.Add(p);
    return true;
}

bool MakeCornerArcs(const Vector_c& corner, const Vector_c& first, const Vector_c& second, Vector_c points[6]) {
    geoMatrix4x3_t toLocal, toGlobal;
    if (!geo_inverse_matrix_from_three_points(corner, first, second, toLocal) ||
        !geo_matrix_from_three_points(corner, first, second, toGlobal))
        return false;
    // The corner is the origin of the local system.
    Vector_c far = TransformPoint(toLocal, first), near = TransformPoint(toLocal, second);
    if (Length(near) > Length(far)) std::swap(far, near);
    Vector_c arcs[6] = {far, far, near, near, near, far};
    // Each arc ends on the other point's direction at its own radius: with points 5 and 3 from the
    // corner, the first arc has radius 5 and the second 3.
    geoSetLength(arcs[2], Length(far));
    geoSetLength(arcs[5], Length(near));
    for (int start : {0, 3}) geo_arc_mid_point_from_centre(arcs[start + 1], arcs[start], arcs[start + 2], {});
    geo_transform_points_by_matrix(6, arcs, toGlobal);
    std::ranges::copy(arcs, points);
    return Length(near) > 0.01;
}

double GetDirectionAngle(const Vector_c& vector) {
    const double angle = geo_vector_angle({1, 0, 0}, vector);
    return vector.y < 0 ? -angle : angle;
}

}  // namespace geometry
