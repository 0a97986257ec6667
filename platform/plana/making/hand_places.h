#pragma once

#include <vector>

namespace drawings {

// Marks and dimension lines that somebody has moved: other settings of their drawing leave them where they are, until they are placed
// freely.
void keepHandPlace(int id, bool isKept);
bool hasHandPlace(int id);
void placeAnew(const std::vector<int>& marks, int world);

}  // namespace drawings
