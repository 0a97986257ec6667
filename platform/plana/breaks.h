#pragma once

#include "plana/graphics.h"

namespace drawings {

bool isAtBreak(const drSnapPoint_s&);  // of a shortened view, or where a detail or a section ends: its parts go on. Or of an extension line

}  // namespace drawings
