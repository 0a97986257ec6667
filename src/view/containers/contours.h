#pragma once

// Closed plane outlines of lines, polylines and arcs, and regions of one outline with holes. All are values: copy them as they are.
// Points have no z; angles are radians.

#include <optional>
#include <variant>
#include <vector>

#include "geometry/plain.h"

namespace GeometryObjectLib {

struct ContourEdgeInvalid {};

struct ContourEdgeLine {
    Vector_c start, end, startTangent, endTangent;
};

struct ContourEdgePolyline {
    std::vector<Vector_c> points;
};

struct ContourEdgeArc {
    Vector_c centre;
    double radius = 0, startAngle = 0, sweep = 0;  // above 0 counter-clockwise
    Vector_c start, end;
};

struct ContourEdgeEllipticArc {
    struct Affine_s {  // x' = a x + c y + e, y' = b x + d y + f; of all that follows
        double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;
    } transform;
    Vector_c centre;
    double radius1 = 0, radius2 = 0, startAngle = 0, sweep = 0;
    Vector_c start, end;
};

// Its index is its kind.
using ContourEdge = std::variant<ContourEdgeInvalid, ContourEdgeLine, ContourEdgePolyline, ContourEdgeArc, ContourEdgeEllipticArc>;

Vector_c StartOf(const ContourEdge&);  // as it is stored; (0, 0) when there is none
Vector_c EndOf(const ContourEdge&);
void Reverse(ContourEdge&);

class Contour {
public:
    bool Add(ContourEdge);  // an invalid one is refused
    void Clear() { edges.clear(); }
    const std::vector<ContourEdge>& Edges() const { return edges; }

    void Flatten(double stepAngle);  // into lines. With a step that isn't from 1 to 90 degrees arcs are left out
    bool IsClockwise() const;

private:
    std::vector<ContourEdge> edges;
};

class ContourRegion {
public:
    bool SetOuter(const Contour&);  // refused when clockwise
    bool AddHole(const Contour&);   // refused unless clockwise
    const std::optional<Contour>& Outer() const { return outer; }
    const std::vector<Contour>& Holes() const { return holes; }

private:
    std::optional<Contour> outer;
    std::vector<Contour> holes;
};

}  // namespace GeometryObjectLib
