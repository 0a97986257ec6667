#include "geometry/geo_polygon_record.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "geometry/geo_distance.h"
#include "geometry/geo_polygon.h"

namespace geometry {

Polygon_c::Polygon_c(std::vector<Vector_c> loop) : points(std::move(loop)) {
    const geoNormalAndSize_t found = geo_polygon_normal_and_size(points);
    normalMagnitude = found.size;
    normal = found.normal;
}

Polygon_c GetConvexHull(const geoPointArray_t& array) {
    std::vector<Vector_c> points(array.begin(), array.end());
    if (points.size() < 3) return Polygon_c(std::move(points));
    std::ranges::sort(points, {}, [](const Vector_c& p) { return std::tuple(p.x, p.y); });

    // The lower chain from left to right, then the upper one back; a corner that does not turn left goes.
    std::vector<Vector_c> hull;
    const auto add = [&hull](const Vector_c& p, size_t chain) {
        while (hull.size() > chain && geo_cross_2d(hull.back(), p, hull[hull.size() - 2]) <= 0) hull.pop_back();
        hull.push_back(p);
    };
    for (const Vector_c& p : points) add(p, 1);
    const size_t lower = hull.size();
    for (auto p = points.rbegin() + 1; p != points.rend(); ++p) add(*p, lower);
    hull.pop_back();  // the first point again
    if (hull.size() == 2 && hull[0].x == hull[1].x && hull[0].y == hull[1].y) hull.pop_back();
    return Polygon_c(std::move(hull));
}

}  // namespace geometry
