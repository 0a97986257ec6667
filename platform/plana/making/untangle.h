#pragma once

// Marks whose leader lines cross. For the library's own sources.

#include <vector>

#include "plana/records/view.h"

namespace drawings {

// Two of these marks that stand crosswise to what they point to change places.
void untangle(const std::vector<int>& marks, const drView_s&);

}  // namespace drawings
