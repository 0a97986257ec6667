#pragma once

// Notes go along with their parts. For the library's own sources.

#include "plana/records.h"

namespace drawings {

void tieNote(int text);  // to the nearest corner of the object that it tells of; other texts stay free
void followNotes(const drView_s&);

}  // namespace drawings
