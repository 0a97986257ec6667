#pragma once

// Texts as lines, for those who draw by themselves: in the stroke font "romsim", and as outlines of the machine's font what that one lacks.
// At height 1, which is that of a capital letter, from the left end of the base line.

#include <string_view>
#include <vector>

#include "geometry/plain.h"

namespace lineara {

std::vector<std::vector<Vector_c>> TextStrokes(std::string_view utf8);
double StrokeTextLength(std::string_view utf8);

}  // namespace lineara
