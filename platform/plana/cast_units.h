#pragma once

// Additional cast units: neighbour parts that the user has made parts of the open drawing.

#include "plana/records/objects.h"

namespace drawings {

inline bool isAdditional(const drPart_s& part) { return part.flags & DR_PART_SHOWN_AS_CAST_UNIT; }
inline bool isNeighbour(const drPart_s& part) { return part.neighbour && !isAdditional(part); }  // looks like one, and is in no list

// In all views that show it as a neighbour, with its bars. They take other looks and marks; what was set for one alone stays.
bool SetAdditional(int part, bool on);

}  // namespace drawings
