#pragma once

// Marks of levels by hand. For the library's own sources.

namespace drawings {

void tieLevel(int text);  // to the edge of the part that it points to, which it follows in an update

}  // namespace drawings
