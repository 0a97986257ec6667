/*
 * Cuts a polygon by two boolean operations instead of walking along its outline: the intersection
 * with the region of the cutting points first, then the difference. The raw-array form copies its
 * points and hands over to the array form, which first puts the cut at the height of the outline.
 * IsCuttingLineRejected has to agree before anything is computed, and it looks only at the segment
 * between the two ends of the cut.
 */
#include "geometry/geo_polygon_split.h"

#include "geometry/geo_boolean.h"
#include "geometry/geo_point_in_polygon.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_polygon_edit.h"

namespace geometry {

bool SplitPolygonByLine(int nPolygon, const Vector_c* polygon, int nLine, const Vector_c* line, geoAreaList_t& result) {
    if (!polygon || !line) return false;
    geoPointArray_t outline, cut;
    for (int i = 0; i < nPolygon; ++i) outline.Add(polygon[i]);
    for (int i = 0; i < nLine; ++i) cut.Add(line[i]);
    return SplitPolygonByLineArrays(outline, cut, result);
}

bool SplitPolygonByLineArrays(const geoPointArray_t& polygon, const geoPointArray_t& line, geoAreaList_t& result) {
    std::vector<Vector_c> outline(polygon.begin(), polygon.end()), cut(line.begin(), line.end());
    const int n = polygon.Count(), nCut = line.Count();
    if (n < 3 || nCut < 1 || !geo_polygon_is_planar_default(n, outline.data())) return false;
    for (Vector_c& p : cut) p.z = outline[0].z;
    if (IsCuttingLineRejected(polygon, cut.front(), cut.back())) return false;
    result = geo_polygon_boolean(n, outline.data(), nCut, cut.data(), geoIntersection);
    geoAreaList_t outside = geo_polygon_boolean(n, outline.data(), nCut, cut.data(), geoDifference);
    return geo_area_list_append(result, outside);
}

bool IsCuttingLineRejected(const geoPointArray_t& polygon, const Vector_c& start, const Vector_c& end) {
    constexpr double near = 0.02, same = 0.0002;
    const auto isIn = [&](const Vector_c& p) { return geo_point_in_or_on_polygon(polygon, p, near); };
    const auto isNear = [&](const Vector_c& p) { return geo_point_near_polygon_lines(polygon, p, near); };
    const bool startIn = isIn(start), endIn = isIn(end), startNear = startIn && isNear(start), endNear = endIn && isNear(end);
    // An end inside the polygon must lie within 0.02 of its outline: with a square from 0 to 10,
    // (5, 5) is rejected and (5, 0.01) goes on.
    if (startIn != startNear || endIn != endNear) return true;
    if (startNear && endNear) return !geo_points_near_same_edge(polygon, start, end, near);

    geoPointArray_t crossings;
    geo_segment_polygon_intersections(polygon, start, end, crossings);
    // The crossings come with z = 0, so without this the height would count in the distances
    // below.
    for (Vector_c& p : crossings) p.z = start.z;
    switch (crossings.Count()) {
        case 0: return false;
        // A single crossing is harmless only where the segment touches the outline with one of its
        // ends.
        case 1: return Distance(crossings[0], start) > same && Distance(crossings[0], end) > same;
        case 2: return !geo_points_near_same_edge(polygon, crossings[0], crossings[1], same);
        default: return true;
    }
}

}  // namespace geometry
