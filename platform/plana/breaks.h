#pragma once

#include "plana/graphics.h"

namespace drawings {

bool isAtBreak(const drSnapPoint_s&);  // of a shortened view: nothing ends there

}  // namespace drawings
