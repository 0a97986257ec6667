#pragma once

namespace drawings {

// Marks and dimension lines that somebody has moved: other settings of their drawing leave them where they are, until they are placed
// freely.
void keepHandPlace(int id, bool isKept);
bool hasHandPlace(int id);

}  // namespace drawings
