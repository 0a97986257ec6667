#pragma once

#include "geometry/plain.h"

// The point under the pointer's ray that continues the picked path at a right angle in the snap plane; with a segment in that plane,
// where the perpendicular crosses it when that is near. All global. Fills the snap indicator. False, and nothing changed, when the ray is
// not within the tolerance or there are fewer than two picks.
bool glSnapPerpendicularToPicks(Vector_c& point, const Vector_c (&ray)[2], double tolerance, int view, const Vector_c* segment = nullptr);
