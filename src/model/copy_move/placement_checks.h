#pragma once

// Objects that were placed outside of what the views show.

#include <span>

int cmdGetPlacementFlags(std::span<const int> ids);  // 1 outside the work area, 2 outside the depth of the view
void cmdAskExpandForObjects(std::span<const int> ids, int flags);
