#pragma once

#include <vector>

// A new general arrangement drawing of these model views, by the identifiers of their rows; without one it is an empty sheet. The drawing,
// 0: none was made, and the user knows why.
int gr_make_general_drawing(const std::vector<int>& views);
