#pragma once

// An elevation shows a column behind its plane with its base, or nothing of it.

#include <vector>

#include "plana/records/view.h"

namespace drawings {

// Without pieces of assemblies whose main part lies beyond the depth of the view, but for those that hold something that it shows.
std::vector<int> withoutLoosePieces(std::vector<int> shown, const drView_s&);

bool isElevation(const drView_s&);  // it looks level

}  // namespace drawings
