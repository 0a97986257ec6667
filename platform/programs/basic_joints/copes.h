#pragma once

// Where a member that ends at a beam gives way to its flange.

#include <optional>

#include "meeting.h"

constexpr double DeepestRoot = 40;

// How far the face lies flat on one side of the axis, and what hangs over it behind that: of a beam's web, the flange.
// The flange of a sloping beam leans over the plate: at one of its edges it is so much nearer.
struct Reach_s {
    double flat;
    std::optional<double> overhang{};  // from where the axis meets the face, along the secondary; none: nothing is in the way
};
Reach_s ReachOf(Workshop_c&, const Meeting_s&, const Vector_c& normal, const Vector_c& side, double wanted, double lean);

double FlangeAtWeb(Workshop_c&, int member, double width);  // how thick it is there; 0: it has none

// How far a notch goes on behind the end: that of a sloping or skew member is long.
double BehindEnd(const Meeting_s&, const Vector_c& normal, const Section_s&);

// The secondary gives way to the flange: a notch from the edge of the plate to beyond its own flange.
void Cope(Workshop_c&, int secondary, const Meeting_s&, const Vector_c& normal, const Section_s&, const Vector_c& side,
          const Vector_c& edge, double overhang);
