#pragma once

// Bodies made by carrying a section along a path. For the library's own sources.

#include "geometry/corner_chamfer.h"
#include "voluma/builder.h"
#include "voluma/mesh.h"

namespace solids {

// The body without its cuts, moved so that `origin` becomes 0. Fittings lengthen its ends. Without polygons when the description makes no
// body: `error` tells why. `note` takes a remark about what was ignored.
Mesh_s Sweep(const Body_s&, const Vector_c& origin, std::string& error, std::string& note);

// The end that a fitting belongs to: one that looks towards the side that goes away, and of two such the nearer to the fitting's origin.
bool FitsLastEnd(const Body_s&, const Cut_s&);

// The corners of the path that count, moved so that `origin` becomes 0.
std::vector<geometry::Corner_s> PathCorners(const Body_s&, const Vector_c& origin);

struct Accuracy_s {
    double chord;  // largest distance between a curve and its chords
    int circle;    // fewest facets to the full circle
};
Accuracy_s AccuracyOf(int accuracy);

struct Frame_s {  // of a section on its way
    Vector_c x, y, z;
};
Frame_s FrameAlong(const Vector_c& x, const Vector_c& up);  // z is `up` made square to x; for x along `up`, the global y axis
Frame_s CarriedTo(const Vector_c& x, const Frame_s&);       // into the next piece, without twist

// A straight prism: a flat outline with `corners` in the plane through its points, carried along `way`. The outline runs counter-clockwise
// seen against `way`.
Mesh_s Prism(const std::vector<Vector_c>& corners, const std::vector<char>& curved, const Vector_c& way, const std::string& name);

}  // namespace solids
