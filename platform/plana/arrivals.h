#pragma once

#include <vector>

namespace drawings {

// An import of a copy of this model has brought these. Before FollowNumbersOfOthers, which knows by itself what a read-in brings.
void NoteArrivals(const std::vector<int>& objects);

}  // namespace drawings
