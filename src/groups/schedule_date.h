#pragma once

#include <cstdint>

bool diaGet4DCurrentDate(int64_t& seconds);  // the date that the schedule tool shows; false while it is closed
