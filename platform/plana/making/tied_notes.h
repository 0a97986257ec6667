#pragma once

// Notes go along with their parts, and texts with what their leader lines point to. For the library's own sources.

#include <optional>

#include "plana/records.h"

namespace drawings {

void tieNote(int text);  // to the nearest corner of the object that it tells of; without a leader line only notes are
void followNotes(const drView_s&);
std::optional<Vector_c> tipOfTied(int text);  // none: it goes along with nothing

}  // namespace drawings
