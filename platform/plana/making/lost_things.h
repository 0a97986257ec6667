#pragma once

// Dimensions and notes by hand that an update takes away with a part come back with it when the user undoes its deletion. For the library's
// own sources.

#include "plana/records.h"

namespace drawings {

void rememberLost(int id);            // a set of dimensions, or a note, of the current drawing, before the update changes or deletes it
void bringBackLost(const drView_s&);  // whose parts are there again

}  // namespace drawings
