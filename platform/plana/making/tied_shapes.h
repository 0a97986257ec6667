#pragma once

// Clouds and other shapes that the user has drawn around something go along with it. For the library's own sources.

#include <optional>

#include "plana/records.h"

namespace drawings {

void tieShape(int graphic);  // to what of the parts lies in it now
void followWhatTheySurround(const drView_s&);
std::optional<Vector_c> placeInShape(int graphic);  // of something that it surrounds; none: nothing

}  // namespace drawings
