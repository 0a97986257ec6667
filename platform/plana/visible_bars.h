#pragma once

#include <optional>

namespace drawings {

// How many bars of a group a view shows, if only a piece of each. None: there is no such view, or the object is no group of bars.
std::optional<int> CountVisibleBars(int bars, int view);

}  // namespace drawings
