#pragma once

// How deep bodies stand in each other, and how far apart. A building repeats its joints: each pair is measured once for all that are alike.
// User-interface thread only.

#include "voluma/form.h"

namespace solids {

struct Placed_s {
    const Like_s& solid;
    const Form_s& form;  // of the solid; without one it is measured each time
};

double DepthInEachOther(const Placed_s&, const Placed_s&);  // the width of what they have in common
constexpr double FarthestGap = 120;
double GapBetween(const Placed_s&, const Placed_s&);  // 0 when they meet. Beyond FarthestGap no more than that is told

}  // namespace solids
