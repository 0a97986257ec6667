#pragma once

// Which dimension lines of a view are still as the program has made them. For the library's own sources.

#include <array>
#include <vector>

namespace drawings {

// Views of the current drawing in which nobody has changed, moved or deleted a line since the program noted them. Lines added by hand
// don't count.
std::vector<int> viewsDimensionedByProgram();
void noteDimensioned(const std::vector<int>& views);  // those that are gone are passed over

using Told_t = std::vector<std::array<double, 5>>;
Told_t whatDimensionsTell(int world);  // distances, angles and radii, wherever their lines stand
bool tellSame(const Told_t&, const Told_t&);

}  // namespace drawings
