#pragma once

// A box around a part, or around each of its legs, before and after a change: what lies in it or beside it follows its faces.

#include <array>
#include <vector>

#include "corpa/objects/section_faces.h"
#include "corpa/records/part.h"
#include "geometry/plain.h"
#include "geometry/vector_math.h"

namespace model::objects {

struct Shape_s {  // a box around a part, or around one of its legs, in axes of its own
    Vector_c origin, x, y, z, low, high;
    std::vector<Vector_c> corners = {};      // of a plate, in these axes
    Section_s section = {};                  // of a concrete beam or column
    Vector_c lowSlant = {}, highSlant = {};  // of the ends at which the next leg begins: how far they move along x for each mm aside

    double From(const Vector_c& local) const { return low.x + geometry::Dot(lowSlant, local); }
    double To(const Vector_c& local) const { return high.x + geometry::Dot(highSlant, local); }
    // Where the other leg begins at a corner, with its inner face
    double InnerFrom() const { return low.x + std::abs(lowSlant.y) * high.y + std::abs(lowSlant.z) * high.z; }
    double InnerTo() const { return high.x - std::abs(highSlant.y) * high.y - std::abs(highSlant.z) * high.z; }
    Vector_c ToLocal(const Vector_c& p) const {
        return {geometry::Dot(p - origin, x), geometry::Dot(p - origin, y), geometry::Dot(p - origin, z)};
    }
    Vector_c DirectionToGlobal(const Vector_c& d) const { return x * d.x + y * d.y + z * d.z; }
    bool operator==(const Shape_s&) const = default;
};
using Shapes_t = std::vector<Shape_s>;  // of the legs

// None for items. Its definition points stand, or stood, at `start` and `end`.
Shapes_t ShapeOf(const db_part_s&, const Vector_c& start, const Vector_c& end);
bool AreAlike(const Shapes_t& before, const Shapes_t& now);  // false when it has got or lost a corner
bool IsTurned(const Shape_s&, const Shape_s&);

Vector_c AcrossPlate(const Shapes_t&);  // or across a flat bar, by its box; null: it is neither

size_t NearestLeg(const Shapes_t&, const Vector_c& global);
bool IsInside(const Shapes_t&, const Vector_c& global, double tolerance = 1);
geometry::Extrema_c BoxOf(const Shapes_t&, const Shape_s& axes);
geometry::Extrema_c BoxAround(const Shapes_t&);  // what touches them lies in it, too

Vector_c FollowShape(const Vector_c& global, const Shape_s& before, const Shape_s& now, int adaptivity);
Vector_c FollowShape(const Vector_c& global, const Shapes_t& before, const Shapes_t& now, int adaptivity);

using Axis_t = double Vector_c::*;

struct Edge_s {  // of a plate, in its axes
    Vector_c from, along;
    double length = 0;

    Vector_c Aside() const { return {-along.y, along.x, 0}; }
    double At(const Vector_c& p) const { return geometry::Dot(p - from, along); }
    double Beside(const Vector_c& p) const { return geometry::Dot(p - from, Aside()); }
};
Edge_s EdgeOf(const std::vector<Vector_c>& corners, size_t);
bool IsRectangle(const Shape_s& plate);

struct InLeg_s {  // a place of a part, in the axes of the leg in which it lies
    InLeg_s(const Shapes_t& part, const Vector_c& global);

    const Shape_s& leg;
    Vector_c at;
    geometry::Extrema_c box;  // of the leg
};

constexpr std::array<Axis_t, 3> Axes{&Vector_c::x, &Vector_c::y, &Vector_c::z};
Vector_c Unit(Axis_t);
bool KeepsSquareEdges(const Shape_s& plate, const Shape_s& now);                     // those that run along its axes go on doing so
double ToEdgeAcross(const Vector_c&, const std::vector<Vector_c>& corners, Axis_t);  // of those that bound a plate in this direction
Vector_c EdgeBeside(const Vector_c&, const Shape_s& plate, const Shape_s& now);      // where the nearest one runs now
double ToNearest(double at, double a, double b);

enum Reached_e { OF_ITS_UNIT, OPENING, CAST_AROUND };
struct Change_s {  // of a part
    Shapes_t before, now;
    Reached_e as = OF_ITS_UNIT;
    int id = 0;
    double reach = 0;       // so far from an edge of the opening what belongs to bars goes with it
    Axis_t flat = nullptr;  // in this direction the bars have no room: each handle goes with the opening that it belongs to
    bool isItsOwn = false;
    std::vector<Change_s> openings = {};  // of concrete into which bars reach
};

// In axes along which most of its edges run, whichever corner was drawn first. The underside of a corbel may be its longest edge.
void LayAlongMostEdges(Change_s& plate);
void LayAlongPart(Change_s& opening, const Shape_s& part);  // one that isn't a rectangle, however it was drawn

}  // namespace model::objects
