#pragma once

// Marks of levels by hand. For the library's own sources.

#include <string>

#include "plana/making/features.h"
#include "plana/records.h"

namespace drawings {

std::string levelText(const drText_s&);                                   // what the mark says
void markLevel(const drView_s&, const Feature_s&, const Vector_c& away);  // so far on paper, unless the part has one there
void tieLevel(int text);             // to the edge of the part that it points to, which it follows in an update
bool showsHeights(const drView_s&);  // the model's upright lines run up in it
int edgeOfLevel(int text);           // its word; 0: none
void takePartBelow(drText_s& copy);  // it belongs to the part on whose edge it stands now; beside all parts to the same as before

}  // namespace drawings
