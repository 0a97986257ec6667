#pragma once

// A low roof beside a building slopes through the depth of a plan, and no other one shows its upper part. For the library's own sources.

#include <string>
#include <vector>

#include "plana/records/view.h"

namespace drawings {

constexpr double steepestRafter = 0.84;  // 40 degrees
std::vector<int> purlinsOn(int rafter);  // of steel; none: the part is no rafter
// Those of rafters which the plan shows wholly
std::vector<int> withWholeRoofs(std::vector<int> shown, const drView_s&, const std::string& filter);
bool isOnWholeRafter(const drView_s&, int purlin);

}  // namespace drawings
