#pragma once

// Equal plates that climb along a bent member, as treads do from the landing of their stringer. For the library's own sources.

#include <set>
#include <vector>

#include "plana/records.h"

namespace drawings {

std::set<int> climbingAmong(const std::vector<int>& objects, const drCoordinateSystem_s& front);  // the main one first

}  // namespace drawings
