#pragma once

// Polygons with their normal, as polymeshes and unions of coplanar faces pass them around.

#include <vector>

#include "geometry/geo_point_array.h"

namespace geometry {

struct Polygon_c {  // closed implicitly
    std::vector<Vector_c> points;
    double normalMagnitude = 0;  // twice the area
    Vector_c normal;             // of length 1, or shorter than 1e-9; not a number for fewer than 3 points. Zero as made

    Polygon_c() = default;
    explicit Polygon_c(std::vector<Vector_c>);  // Polygon_c({a, b, c}) too
    explicit Polygon_c(const geoPointArray_t& points) : Polygon_c(std::vector<Vector_c>(points.begin(), points.end())) {}
    Polygon_c(int n, const Vector_c* points) : Polygon_c(std::vector<Vector_c>(points, points + n)) {}
};

struct PolygonWithHoles_c {
    Polygon_c outer;
    std::vector<Polygon_c> holes;
};

// In plan, counter-clockwise from the lowest of the leftmost points, without points in the middle of an edge. Fewer than 3 points stay as
// they are.
Polygon_c GetConvexHull(const geoPointArray_t& points);

}  // namespace geometry
