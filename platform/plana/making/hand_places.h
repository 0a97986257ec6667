#pragma once

#include <vector>

namespace drawings {

// Marks and dimension lines that somebody has moved: other settings of their drawing leave them where they are, until they are placed
// freely.
void keepHandPlace(int id, bool isKept);
bool hasHandPlace(int id);
// Lines of dimensions that the user has made himself; others that he has changed still tell what the program wanted to.
void noteMeasuredByHand(int set);
bool isMeasuredByHand(int set);
void placeAnew(const std::vector<int>& marks, int world);

}  // namespace drawings
