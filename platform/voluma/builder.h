#pragma once

// From the description of a body to its solid. Building keeps no state, so a worker may build from a copied list of bodies.

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "voluma/solid.h"

namespace solids {

inline constexpr const char* NothingIsLeft = "the cuts leave nothing of the body";  // an error

// Corner chamfers of outlines and paths: 0 none, 1 line x by y, 2 rounding of radius x, 3 hollow arc of radius x, 4 arc through the corner,
// 5 square notch x by y, 6 square notch parallel to the edges, 7 line and arc. Sizes that do not fit between the neighbours are reduced.
struct OutlinePoint_s {
    double y = 0, z = 0;
    int chamfer = 0;
    double chamferX = 0, chamferY = 0;
    bool curve = false;  // the edge that begins here is already a chord of a curve
};

struct Outline_s {  // the outer loop first, then holes; in either direction
    std::vector<std::vector<OutlinePoint_s>> loops;
};

struct PathPoint_s {
    Vector_c p;
    int chamfer = 0;  // as above; polybeams know 0, 1, 2, 3
    double chamferX = 0, chamferY = 0;
};

struct Like_s {  // a solid that may lie where another body of its form does: `by` leads from there to its place
    Solid_t solid;
    Vector_c by;

    Like_s() = default;
    Like_s(Solid_t solid, const Vector_c& by = {}) : solid(std::move(solid)), by(by) {}
    explicit operator bool() const { return solid != nullptr; }
};

struct Cut_s {
    enum Kind_e {
        Plane,     // p: origin, x point, plane point. The side of positive z goes away
        Fitting,   // the same, but the part is lengthened first so that it reaches the plane
        Subtract,  // `body` is taken away
        Add,       // `body` is united with the part
        Hole,      // along the axis p[0] -> p[1]; p[2] shows the direction of the slot
        Chamfer,   // along the edge p[0] -> p[1]: `size` x by y, or a rounding of radius x when `round`; p[2] lies on the face of x
    } kind = Plane;
    Vector_c p[3];
    Like_s body;
    // A hole that would end in a wall goes through it.
    double size = 0, slotX = 0,
           slotY = 0;           // hole: diameter and how much longer it is in each direction. Chamfer: size is x or the radius, slotY is y
    bool round = true;          // false: a square hole, a straight chamfer
    double runOut[2] = {0, 0};  // chamfer: over which length it grows from nothing at its beginning, and vanishes at its end
    int source = 0;             // identifier of what cuts; names the faces
};

struct Body_s {
    int object = 0;
    Outline_s start, end;  // section at both ends, y and z as in the frame below; an empty `end` repeats the start
    std::vector<std::pair<double, Outline_s>> between;  // further sections of a straight part that changes: place 0…1, ascending
    std::vector<PathPoint_s> path;                      // global; two points: a straight part or a plate swept by its thickness
    Vector_c up{0, 0, 1};                               // the z axis of the section, made square to the path; the y axis is z x path
    double radius = 0;  // curved beam through path[0] and path[1]: not 0; it bends towards +y (up when `curveUp`), - away
    bool curveUp = false;
    int segments = 0;             // of the curve; 0: by accuracy
    double warp1 = 0, warp2 = 0;  // rotation of the ends about the axis, degrees
    double warpStep = 5;          // most between two sections on the way, degrees
    double cambering = 0;         // rise at the middle, towards +y (+z when `curveUp`)
    double shortening = 0;        // the body ends so much before its path
    std::vector<Solid_t> shapes;  // finished bodies in place of a sweep, or beside it: items
    std::vector<Body_s> pieces;   // the same, not built yet: bolts, welds, bars
    std::vector<Cut_s> cuts;      // in the order of creation
    int accuracy = 0;             // 0: chords within 1 mm, at least 8 to the circle; -1: 0.1 mm, at least 32
};

// From `low` to `high` along a line that a body meets at these places, in and out in turn: on to the other side of each wall that is no
// thicker than 100 mm.
void DrillThrough(const std::vector<double>& places, double& low, double& high);

// Null and the reason when there is no body (also when the cuts leave nothing). A cut that fails is left out: the solid carries the
// flag SolidCutLeftOut and `error` names the cut.
Solid_t Build(const Body_s&, std::string* error = nullptr);

}  // namespace solids
