#pragma once

// The 4-D tool shows the project as it is at a chosen date: while it is open, rules on dates take that date for today.

#include <cstdint>

struct gr_resource_t;

bool diaGet4DCurrentDate(int64_t& seconds);  // false while it is closed

// Its values, for ".4d" files
void* diaGet4DToolRecord();
gr_resource_t dia4DToolLayout();
