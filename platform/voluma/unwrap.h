#pragma once

#include <string>

#include "voluma/builder.h"

namespace solids {

// A straight round tube with its cuts as the plate that it is rolled from: centred on the tube's axis, x along it, the outside up (z). Its
// width is the circumference at half the wall; the seam lies below. Everything else is built as it is.
Solid_t BuildUnwrapped(Body_s, std::string* error);

}  // namespace solids
