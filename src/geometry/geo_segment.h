#pragma once

// Segments clipped, crossed, split and sorted.

#include "geometry/geo_cursor_list.h"
#include "geometry/geo_shape_primitives.h"

namespace geometry {

// Clipping. A point within 0.01 of the box counts as inside. Outcode: 1 below min x, 2 beyond max x, 32 and 16 the same in y, 8 and 4 in z.
int GetExtremaOutcode(const Extrema_c&, const Vector_c& point);
bool ClipSegmentToExtrema(const Extrema_c&, Vector_c& start, Vector_c& end);  // false, and no change, when it lies outside

// Intersections answer 3 when the place lies on the segment, 1 when beyond its ends, 0 when there is none.
int IntersectSegmentWithPlane(const Vector_c& normal, double distance, const Vector_c& start, const Vector_c& end, Vector_c& point);
// With the plane through a point, perpendicular to the segment.
int IntersectSegmentWithNormalPlane(const Vector_c& point, const Vector_c& start, const Vector_c& end, Vector_c& out);
// The ends of the common perpendicular; 3 when one of them lies on its segment.
int GetSegmentsClosestPoints(const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2, Vector_c& footOnA,
                             Vector_c& footOnB);

// Negative when the point lies right of a to b, seen against the normal. The squared distance is that from the infinite line.
void SignedDistanceToSegment(const Vector_c& a, const Vector_c& b, const Vector_c& point, const Vector_c& normal, double& distance,
                             double& perpendicularSquared);

// Pairs. The tolerance is one of cross products.
bool SegmentsCross(double tolerance, const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2);
bool SegmentsOverlap(double tolerance, const Vector_c& a1, const Vector_c& a2, const Vector_c& b1, const Vector_c& b2);
// The first loop that a polyline makes by crossing itself, with the crossing at both ends. Empty when there is none.
bool FindPolylineSelfCrossings(const std::vector<Vector_c>& points, std::vector<Vector_c>& loop, double tolerance);
// By running along itself: the loop begins and ends where the second piece begins.
bool FindPolylineSelfOverlaps(const std::vector<Vector_c>& points, std::vector<Vector_c>& loop, double tolerance);

// Along a direction that a thread keeps until it sets another; the farthest point comes first.
void SetSortDirection(const Vector_c& from, const Vector_c& to);
void SortPointsAlongDirection(int n, Vector_c* points);

// Lists
bool SplitSegmentsAtIntersections(geo_segment_clist& segments, geo_segment_clist& pieces);  // appends
// Drops segments whose lines pass the point at more than the distance, in plan, but for those to which the caller gave a weight.
int RemoveFarSegments(const Vector_c& point, double distance, geo_segment_clist&);  // the number that is left

// The box lies in the system of the three points, of which the point's coordinates are turned out.
bool IsPointInTransformedBox(const Vector_c system[3], const Extrema_c&, const Vector_c& point, double tolerance);

}  // namespace geometry
