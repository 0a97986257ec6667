#pragma once

// Clouds and other shapes that the user has drawn around something go along with it. For the library's own sources.

#include "plana/records.h"

namespace drawings {

void tieShape(int graphic);  // to what of the parts lies in it now
bool surroundsSomething(int graphic);
void followWhatTheySurround(const drView_s& before, const drView_s&);

}  // namespace drawings
