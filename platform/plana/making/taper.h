#pragma once

// Parts whose section changes along them, as tapered girders and cones: their box tells neither the small end nor where there is steel.
// For the library's own sources.

#include <optional>
#include <utility>

#include "plana/making/shapes.h"

namespace drawings {

// The corners of their outline, whatever is notched out of it. None: this view sees no change, or the part askew.
std::optional<Cut_s> taperOf(int part, const drCoordinateSystem_s&);
std::optional<std::pair<double, double>> heightAt(int part, const drCoordinateSystem_s&, double x);  // from below to above

}  // namespace drawings
