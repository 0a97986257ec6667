/*
 * Measures, reverses, compares and edits closed polygons in arrays that the caller owns, so that
 * attributes travel with their points. The orientation check takes the sign of the area and hands
 * a clockwise polygon to the reversal. Removing short edges works on a copy and writes back only
 * when at least three records remain, while insertion shifts both arrays in place and needs room
 * for one more element in each.
 */
#include "geometry/geo_vertex_polygon.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "geometry/geo_distance.h"
#include "geometry/geo_offset.h"

namespace {

constexpr double shortSquared = 0.1;

double squaredDistance(const geoVertexRecord_t& a, const geoVertexRecord_t& b) { return geo_distance_squared_3d(a.point, b.point); }

}  // namespace

double geo_vertex_polygon_signed_area(int n, const geoVertexRecord_t* records) {
    std::vector<Vector_c> points;
    for (int i = 0; i < n; ++i) points.push_back(records[i].point);
    return geo_polygon_signed_area_xy(n, points.data());
}

bool geo_vertex_polygon_make_counter_clockwise(int n, geoVertexRecord_t* records) {
    // The margin leaves nearly flat polygons alone: an area of -0.0005 becomes 0.0005 and nothing
    // is reversed.
    if (n < 3 || geo_vertex_polygon_signed_area(n, records) + 0.001 > 0) return false;
    geo_vertex_polygon_reverse(n, records);
    return true;
}

void geo_vertex_polygon_reverse(int n, geoVertexRecord_t* records) {
    if (n < 2) return;
    // The edge between the first two vertices stays in front, walked the other way: A B C D E
    // becomes B A E D C.
    std::swap(records[0], records[1]);
    std::reverse(records + 2, records + n);
}

void geo_swap_vertex_records(geoVertexRecord_t& a, geoVertexRecord_t& b) { std::swap(a, b); }

bool geo_vertex_records_match(const geoVertexRecord_t& a, const geoVertexRecord_t& b, double positionTolerance, double attributeTolerance) {
    return squaredDistance(a, b) <= positionTolerance * positionTolerance && a.first == b.first && a.second == b.second &&
           std::ranges::equal(a.real, b.real, [=](double x, double y) { return std::abs(x - y) <= std::abs(attributeTolerance); });
}

bool geo_vertex_polygon_insert(int32_t* values, geoVertexRecord_t* records, int& n, int position, const Vector_c& point, int32_t second,
                               int maximum) {
    if (n >= maximum) return true;
    // Position -1 inserts in front; a position past the end appends.
    const int at = std::clamp(position + 1, 0, n);
    const geoVertexRecord_t added{.point = point, .second = second};  // `point` may belong to a record that moves
    std::copy_backward(records + at, records + n, records + n + 1);
    std::copy_backward(values + at, values + n, values + n + 1);
    records[at] = added;
    values[at] = at > 0 ? values[at - 1] : 0;
    ++n;
    return false;
}

bool geo_vertex_polygon_remove_short_edges(int& n, geoVertexRecord_t* records) {
    std::vector<geoVertexRecord_t> kept;
    // Compares with the last record kept, not the previous one, so a run of tiny steps cannot add
    // up unnoticed.
    for (int i = 0; i < n; ++i)
        if (kept.empty() || squaredDistance(kept.back(), records[i]) > shortSquared) kept.push_back(records[i]);
    // The closing edge counts too; here the last record goes and the first stays.
    if (kept.size() > 1 && squaredDistance(kept.back(), kept.front()) < shortSquared) kept.pop_back();
    if (kept.size() < 3) return false;
    n = static_cast<int>(kept.size());
    std::ranges::copy(kept, records);
    return true;
}

bool geo_points_flatten(int n, double tolerance, geoVertexRecord_t* records, double Vector_c::*coordinate) {
    if (n < 1) return false;
    // Written as a negation so that a NaN tolerance also becomes 0.1.
    if (!(tolerance >= 0 && tolerance <= 10)) tolerance = 0.1;
    const double level = records[0].point.*coordinate;
    for (int i = 1; i < n; ++i)
        if (!(std::abs(records[i].point.*coordinate - level) <= tolerance)) return false;
    for (int i = 1; i < n; ++i) records[i].point.*coordinate = level;
    return true;
}
