#pragma once

#include <optional>

#include "geometry/plain.h"

namespace drawings {

struct PlanZero_s {
    Vector_c at;       // where on the sheet x and y of the model begin
    double angle = 0;  // by which its x axis is turned there
};

// None: the view is no plan, or leaves something out between its parts.
std::optional<PlanZero_s> zeroOnSheet(int view);

}  // namespace drawings
