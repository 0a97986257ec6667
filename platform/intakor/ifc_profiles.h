#pragma once

// Curves and profiles of IFC files as points. For the library's own sources.

#include <optional>
#include <string>
#include <vector>

#include "geometry/plain.h"
#include "intakor/step.h"

namespace Intakor {

struct IfcLoop_s {
    std::vector<Vector_c> points;
    std::vector<char> curve;  // the edge that begins at this point is a chord of a curve

    void Add(const Vector_c& point, bool isCurve) {
        points.push_back(point);
        curve.push_back(isCurve);
    }
    void DropLast() {  // if there is one
        if (points.empty()) return;
        points.pop_back();
        curve.pop_back();
    }
};
struct IfcArea_s {  // the outer loop first, counter-clockwise; holes clockwise
    std::vector<IfcLoop_s> loops;
};
struct IfcUnits_s {
    double length = 1000;  // the file's unit in millimetres
    double angle = 1;      // in radians
};

class IfcCurves_c {
public:
    IfcCurves_c(const step::File_c& file, IfcUnits_s units, double tolerance) : file(file), units(units), tolerance(tolerance) {}

    // All in millimetres. Nothing where the file has something else, or nonsense.
    std::optional<Vector_c> Point(int id) const;
    Vector_c Direction(int id, const Vector_c& missing) const;
    geoMatrix4x3_t Axes(int id) const;                                               // IfcAxis2Placement2D or 3D
    std::optional<geoMatrix4x3_t> Operator(int id, bool* isScaled = nullptr) const;  // IfcCartesianTransformationOperator
    std::optional<IfcLoop_s> Curve(int id, int depth = 0) const;                     // a closed one doesn't repeat its first point
    // Of a swept body's path the part from one parameter to another; a null one is the end. isLonger: it may be more than that part.
    std::optional<IfcLoop_s> Part(int id, const step::Value_s& from, const step::Value_s& to, bool* isLonger) const;
    std::optional<std::vector<IfcArea_s>> Profile(int id, int depth = 0) const;
    std::vector<Vector_c> PointList(int id) const;

    const step::File_c& file;
    const IfcUnits_s units;
    const double tolerance;

private:
    struct End_s {
        std::optional<Vector_c> point;
        std::optional<double> parameter;
    };
    mutable int leftInProfile = 0;
    void arc(IfcLoop_s&, const geoMatrix4x3_t& axes, double a, double b, double from, double to) const;
    bool arcThrough(IfcLoop_s&, const std::vector<Vector_c>& threePoints) const;
    std::optional<IfcLoop_s> polyline(const step::Entity_s&) const;
    std::optional<IfcLoop_s> ellipse(const step::Entity_s&) const;
    std::optional<IfcLoop_s> trimmed(const step::Entity_s&, int depth) const;
    std::optional<IfcLoop_s> between(const step::Entity_s& basis, const End_s&, const End_s&, bool isForward) const;
    std::optional<IfcLoop_s> composite(const step::Entity_s&, int depth) const;
    std::optional<IfcLoop_s> indexed(const step::Entity_s&) const;
    std::optional<IfcArea_s> shaped(const step::Entity_s&) const;
};

void Drop(IfcLoop_s&, double within);  // doubled points, also the last when it is the first again

}  // namespace Intakor
