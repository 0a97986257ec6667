#pragma once

// Marks of levels by hand. For the library's own sources.

#include "plana/records.h"

namespace drawings {

void tieLevel(int text);             // to the edge of the part that it points to, which it follows in an update
int edgeOfLevel(int text);           // its word; 0: none
void takePartBelow(drText_s& copy);  // it belongs to the part on whose edge it stands now; beside all parts to the same as before

}  // namespace drawings
