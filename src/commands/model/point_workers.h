#pragma once

// Construction points from what was picked in a view, and from the values of the point dialogs. Not 0 when there are new points; the caller
// completes the change. The current coordinate system stays as it is.

#include "corpa/records/object.h"
#include "geometry/plain.h"

int cmdVertexPoint(const Vector_c& point);
int cmdArcPoints(const Vector_c& centre, const Vector_c& start, int view);
int cmdArcPointsByThreePoints(const Vector_c& start, const Vector_c& between, const Vector_c& end, int view);  // from the end on
int cmdDivideLinePoints(const Vector_c& start, const Vector_c& end);
int cmdExtensionPoints(const Vector_c& start, const Vector_c& end);
int cmdParallelPoints(const Vector_c& start, const Vector_c& end, int view);
int cmdProjectionPoint(const Vector_c& start, const Vector_c& end, const Vector_c& point);
int cmdTangentPoint(const Vector_c& centre, const Vector_c& onCircle, const Vector_c& from, const Vector_c& side, int view);
int cmdScrewPoints(int bolts, int view);

int cmdLineLineIntersectionPoint(const Vector_c (&lines)[4], int view);
int cmdCircleLineIntersectionPoints(const Vector_c (&points)[4], int view);  // centre, a point on the circle, the line
int cmdPlaneLineIntersectionPoint(const Vector_c (&points)[5], int view);    // the plane, the line
int cmdPartLineIntersectionPoints(const Ids_t& parts, const Vector_c& start, const Vector_c& end, int view);
int cmdAxisIntersectionPoint(int first, int second, int view);  // lines of grids, in the plane of the view
