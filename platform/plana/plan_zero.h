#pragma once

#include <optional>

#include "geometry/plain.h"

namespace drawings {

// Where on the sheet x and y of the model begin. None: the view is no plan with north up, or leaves something out between its parts.
std::optional<Vector_c> zeroOnSheet(int view);

}  // namespace drawings
