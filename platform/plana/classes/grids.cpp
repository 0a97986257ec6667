/*
 * Works out where a grid line and its labels lie in a view, and the extent of detail marks.
 * CreateNewInstance takes the ends from GetEndPoints, lengthens them in view coordinates and then
 * sets the handles off by distances converted from paper. Detail marks store a centre and one
 * boundary point, which halfOf turns into half a width and height for both extremes.
 */
#include "plana/classes/grids.h"

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Normalised;

bool grclaGridLine_c::GetEndPoints(Vector_c& start, Vector_c& end) const {
    start = Fields().points[0];
    end = Fields().points[1];
    // The points are filled in even when they coincide; false says that the line has no direction.
    return !(start == end);
}

double grclaGridLine_c::GetLabelDistance(int end) const {
    const drGridLine_s& g = Fields();
    return (end ? g.offset2 : g.offset) + g.end_offset[static_cast<size_t>(end)];
}

// Extensions lengthen the line in the model, offsets set the labels off on paper.
std::unique_ptr<grgrGridLinePointsCalculator_c> grgrGridLinePointsCalculator_c::CreateNewInstance(const grclaGridLine_c& line) {
    auto points = std::make_unique<grgrGridLinePointsCalculator_c>();
    Vector_c a, b;
    line.GetEndPoints(a, b);
    const Vector_c along = Normalised(b - a);
    const drawings::ViewMap_c map = drawings::mapOf(line.GetViewId());
    const double paper = drawings::all().GetDistanceFactor(0, line.GetViewId());
    points->start = a - along * line.GetStartExtension();
    points->end = b + along * line.GetEndExtension();
    // The start goes against the direction of the line and the end along it. With a line from
    // (0,0) to (100,0), an extension of 5, a label distance of 10 and a factor of 50, the start is
    // (-5,0) and its handle (-505,0), before the pulled offset is added.
    points->startHandle = points->start - along * (line.GetLabelDistance(0) * paper) + map.VectorFromPaper(line.GetStartOffset());
    points->endHandle = points->end + along * (line.GetLabelDistance(1) * paper) + map.VectorFromPaper(line.GetEndOffset());
    return points;
}

bool grgrGridLinePointsCalculator_c::IsOnLine(const Vector_c& p, double tolerance) const {
    const Vector_c along = Normalised(end - start);
    // Drops p onto the endless line through both ends. For a line from (0,0) to (10,0), the point
    // (15,3) lands on (15,0) and is 3 away.
    return geometry::Distance(p, start + along * Dot(p - start, along)) <= tolerance;
}

bool grclaDetailMark_c::SetCircleBoundary(const Vector_c& centre, const Vector_c& point) {
    if (geometry::Distance(centre, point) < 0.01) return false;
    Fields().shape = 0;
    Fields().centre = centre;
    Fields().boundary = point;
    return true;
}

bool grclaDetailMark_c::SetBoxBoundary(const Vector_c& a, const Vector_c& b) {
    if (a.x == b.x || a.y == b.y) return false;
    Fields().shape = 1;
    Fields().centre = (a + b) / 2;
    // The boundary is the upper right corner, whichever corners came in: (10,0) and (0,4) give
    // centre (5,2) and boundary (10,4).
    Fields().boundary = {std::max(a.x, b.x), std::max(a.y, b.y), 0};
    return true;
}

namespace {

Vector_c halfOf(const drDetailMark_s& mark) {
    const Vector_c to = mark.boundary - mark.centre;
    // A circle's boundary may be any point on it. Centre (10,10) and boundary (13,14) give radius
    // 5, so the extent runs from (5,5) to (15,15).
    const double radius = std::hypot(to.x, to.y);
    return mark.shape == 1 ? Vector_c{std::abs(to.x), std::abs(to.y), 0} : Vector_c{radius, radius, 0};
}

}  // namespace

Vector_c grclaDetailMark_c::GetMinimum() const { return Fields().centre - halfOf(Fields()); }
Vector_c grclaDetailMark_c::GetMaximum() const { return Fields().centre + halfOf(Fields()); }
