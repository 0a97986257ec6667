#pragma once

// Bent parts laid flat along their first leg. Lengths are kept on the neutral line: at half the section's depth, or, for the arcs and
// without `neutralAxis`, on their inner face.

#include <vector>

#include "voluma/builder.h"

namespace solids {

// With its cuts. False, and the body as it was, when it has no bends.
bool Unfold(Body_s&, bool neutralAxis);

struct Bend_s {
    double place = 0;   // of its middle, from the start of the flat part as it is cut
    double angle = 0;   // degrees; positive when it turns about the section's y or z
    double radius = 0;  // of the inner face; 0 at a mitre
    double width = 0;   // of the section along y, where the bend line runs so; else 0
};
std::vector<Bend_s> BendsOf(const Body_s&, bool neutralAxis);

}  // namespace solids
