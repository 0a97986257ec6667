#pragma once

// Parts that follow one arc: curved beams, and polybeams of three points whose middle one lies on the arc.

#include <optional>
#include <vector>

#include "corpa/records/part.h"
#include "voluma/unroll.h"

namespace model::objects {

std::optional<solids::Arc_s> ArcOf(const db_part_s&);  // of its definition line; none: it follows no arc
double RadiusOf(const db_part_s&);                     // of that line; 0: it follows no arc
// Through the middle of the section, as GetCenterLine, which goes from corner to corner of a polybeam: this one follows its arc.
std::vector<Vector_c> MiddleLineOf(int part);
// The system of a polybeam lies on its first leg. One that is an arc has none: turned onto its chord, it is that of a curved beam. Of all
// other parts `x`, `y` and `z` stay as they are.
void LayOnChord(const db_part_s&, Vector_c& x, Vector_c& y, Vector_c& z);
// Walls and railings that go round corners are seen, and measured over all, from the front of their longest leg.
void LayOnLongestLeg(const db_part_s&, Vector_c& x, Vector_c& y, Vector_c& z);
// A stringer with its landing, or a rafter of both slopes, by the normal of its web: only as it is built its rises and runs can be read.
bool IsReadLevel(const db_part_s&, const Vector_c& normal);

}  // namespace model::objects
