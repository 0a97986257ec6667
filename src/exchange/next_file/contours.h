#pragma once

// All corners of a slab or plate are one word. When one firm has moved it and the other has given it another shape, both hold all the same.

#include <optional>
#include <vector>

#include "exchange/next_file/words.h"

namespace next_file {

// `part` of the file gets what was only changed here of the `earlier` one. `states`: in which its sender may have had it, the last one
// first. The answer is what both know of it then; none: nothing was joined.
std::optional<Words_t> joinContours(int part, int earlier, const std::vector<Words_t>& states);

}  // namespace next_file
