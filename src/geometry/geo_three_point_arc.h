#pragma once

// An arc given by its start, a point on it and its end, with what drawers and contours ask of it worked out once. Three points that make no
// circle are a straight path.

#include "geometry/geo_matrix.h"

namespace geometry {

struct ThreePointArc_c {
    // P(phi) = centre + cos(phi) * axisX + sin(phi) * axisY, from -sweepAngle / 2 at the start to sweepAngle / 2 at the end
    bool isStraight = true;
    Vector_c axisX, axisY;  // as long as the radius; of a straight path: zero, and its chord
    Vector_c centre;        // of a straight path its start
    Vector_c normal;        // the arc turns clockwise, seen from its tip
    Vector_c chord;
    double length = 0;
    double sweepAngle = 0;
    Vector_c start, middle, end;  // zero for a straight path

    ThreePointArc_c() = default;
    ThreePointArc_c(const Vector_c& start, const Vector_c& middle, const Vector_c& end) { Set(start, middle, end); }
    // Bulges in plan by the factor times the chord, to the right for a positive one.
    ThreePointArc_c(const Vector_c& start, const Vector_c& end, double factor);
    // From the ends and an inner point. True when all points lie on the arc's circle; without a usable inner point nothing changes.
    bool SetFromPointList(int n, const Vector_c* points);

    void GetPoints(Vector_c& first, Vector_c& second, Vector_c& third) const {
        first = start;
        second = middle;
        third = end;
    }
    bool GetNormal(Vector_c& out) const;
    // t from 0 to 1, along the arc or along its chord. By chord the point lies straight out from there, or in the direction given.
    void GetPointAt(double t, Vector_c& point, bool byChord = false, const Vector_c* direction = nullptr) const;
    bool AreOnCircle(int n, const Vector_c* points) const;
    bool ProjectPoint(const Vector_c& point, Vector_c& out) const;  // radially; false when that doesn't lead to the arc
    void GetPlanMidPoint(Vector_c& point, bool counterClockwise) const;
    void GetPlanMiddle(Vector_c& point) const;  // the one that lies on the arc

private:
    bool Set(const Vector_c& p1, const Vector_c& p2, const Vector_c& p3);
    Vector_c At(double angle) const;
};

}  // namespace geometry
