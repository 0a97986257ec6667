#pragma once

// An elevation shows a column behind its plane with its base, or nothing of it.

#include <vector>

#include "plana/records/view.h"

namespace drawings {

// Without plates on main parts that lie beyond the depth of the view, but for those that hold something that it shows.
std::vector<int> withoutLoosePieces(std::vector<int> shown, const drView_s&);

// A plate, or another small piece on the main part. Treads, the second stringer and the like are seen for themselves.
bool isFitting(int piece, int main, const drCoordinateSystem_s& view);

bool isElevation(const drView_s&);  // it looks level

}  // namespace drawings
