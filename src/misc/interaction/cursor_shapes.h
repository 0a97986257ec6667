#pragma once

// What rubber-band cursors show while a command collects points. Points are those of the current group of the 2-D kit, the last one under
// the pointer.

#include <span>
#include <string_view>

#include "geometry/plain.h"

// pixelSize: in the units of the points, for symbols. False: the kind has no shape here ("hardware_cursor", dimensions …).
bool curDrawShape(std::string_view kind, std::span<const Vector_c> points, double pixelSize);

void drArcThroughThreePoints(const Vector_c& start, const Vector_c& between, const Vector_c& end);
void drCurvedBand(const Vector_c (&corners)[6]);  // between two arcs of three points each
