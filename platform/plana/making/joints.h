#pragma once

// Connections have no look of their own: a view holds those whose marks say something.

#include <optional>

#include "plana/records.h"

namespace drawings {

void followConnections(const drView_s&);  // after its parts have changed, or what marks of connections say
// In the middle of what a connection has made, as far as the view reaches. None: it lies beyond.
std::optional<Vector_c> placeOfConnection(int joint, const drView_s&);

}  // namespace drawings
