#pragma once

// What rises round a curve stays level across: a ramp as its formwork does, a stringer or handrail as it is rolled. A folded plate leans
// there, and so does steel behind a sharp corner. Polybeams that were drawn before this was so stay as they are.

#include <vector>

#include "corpa/records/part.h"

namespace model::objects {

void KeepLevel(db_part_s& polybeam);  // from now on
bool StaysLevel(const db_part_s&);    // and would lean without that: what turns only in one plane is level anyway
// The line through the place of the section that stands `atStart` off the first corner.
std::vector<Vector_c> BesideLevelLine(const std::vector<Vector_c>& line, const Vector_c& up, const Vector_c& atStart);

}  // namespace model::objects
