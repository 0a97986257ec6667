#pragma once

// The geometry of reinforcement: bent bars and their hooks, spacing, groups, meshes, strands. Pure functions on the values that the
// reinforcement objects of the model hold; sizes, grades and standard hooks come from the rebar catalog. Millimetres and degrees.

#include <memory>
#include <span>
#include <vector>

#include "geometry/plain.h"

namespace reinforcement {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);

struct Bar_s {
    std::vector<Vector_c> points;  // the axis as if it had sharp corners, hooks included
    std::vector<double> radii;     // inner radius at each corner: two fewer than points
    double diameter = 0;
};

struct Hook_s {
    int shape = 0;                             // 0 none, 1 90 degrees, 2 135, 3 180, 4 custom; the caller has put the values in
    double angle = 0, radius = 0, length = 0;  // the length is straight, behind the bend
    Vector_c side{};                           // to which it turns on a straight bar; none: upwards
};

Bar_s MakeBar(std::span<const Vector_c> points, std::span<const double> radii, double diameter, const Hook_s& start = {},
              const Hook_s& end = {});

enum Problem_e { BarFine = 0, LegTooShort = 1, PointsCoincide = 2, TooFewPoints = 3 };
Problem_e Check(const Bar_s&);

std::vector<Vector_c> CentreLine(const Bar_s&, double chordError = 1.0);
double Length(const Bar_s&);  // along the true arcs
geometry::Extrema_c Box(const Bar_s&);

struct Spacing_s {
    enum Method_e {
        ByNumber = 0,
        TargetSpacing = 1,
        ExactRestAtStart = 2,
        ExactRestAtEnd = 3,
        ExactRestHalved = 4,
        ExactRestInMiddle = 6,
        ByList = 5
    };
    int method = TargetSpacing;
    int number = 0;
    double spacing = 0;
    std::vector<double> list;  // distances from bar to bar
};
std::vector<double> Distribute(const Spacing_s&, double length);  // places from 0; never more than 10,000

struct GroupRequest_s {
    int type = 0;  // 0 normal, 1 tapered (2 sections), 2 ridge (3), 3 curved taper (3), 4 n sections, 5 spiral: one bar around a section,
                   // that can be closed, for each space
    std::vector<std::vector<Vector_c>> sections;  // bar axes with equally many corners, in order along the group
    Vector_c start, end;                          // range of a normal group: its one section is carried from start to end
    std::vector<double> radii;
    double diameter = 0;
    Hook_s startHook, endHook;
    Spacing_s spacing;
    double startOffset = 0, endOffset = 0;  // left free at the ends of the range
};
std::vector<Bar_s> MakeGroup(const GroupRequest_s&);  // empty when the sections do not fit together
double RangeOf(const GroupRequest_s&);                // from its first to its last possible place

// One section carried along the arc through three points; or around the circle through three points.
std::vector<Bar_s> MakeCurvedGroup(const GroupRequest_s&, const Vector_c& a, const Vector_c& b, const Vector_c& c);
std::vector<Bar_s> MakeCircularGroup(const GroupRequest_s&, const Vector_c& a, const Vector_c& b, const Vector_c& c);

struct MeshWires_s {
    double diameter = 0;
    std::vector<double> pitches;                // distances from wire to wire; the last one repeats
    double startOverhang = 0, endOverhang = 0;  // of these wires beyond the outermost ones of the other direction
};
struct MeshRequest_s {
    int type = 0;                             // 0 polygon, 1 rectangle, 2 bent
    Vector_c origin, x{1, 0, 0}, y{0, 1, 0};  // longitudinal wires run along x
    double length = 0, width = 0;             // of a rectangle
    std::vector<Vector_c> polygon;            // cuts the mesh; for a bent one the line of the bends, square to y
    std::vector<std::vector<Vector_c>> holes;
    std::vector<double> radii;  // of the bends
    MeshWires_s longitudinal, cross;
    bool crossAbove = true;
};
struct Mesh_s {
    std::vector<Bar_s> longitudinal, cross;
};
constexpr int mostWires = 10000;  // in each direction; those beyond are not made
Mesh_s MakeMesh(const MeshRequest_s&);

// Moves each corner of a bar's axis inward by the cover of its legs and half the diameter. One offset for each leg, the last one repeats;
// the inner side is left of the direction of travel about the polyline's normal, or about the one given. A ring ends where it begins, and
// has a corner there too.
void OffsetFromFaces(std::vector<Vector_c>& points, std::span<const double> offsets, double diameter, bool isRing = false,
                     const Vector_c& around = {});

}  // namespace reinforcement
