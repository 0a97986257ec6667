#pragma once

// A ramp, wall or footing of concrete that rises round corners stays level across, as its formwork does; a tube or a bar of steel is bent
// without twist, and leans there. Polybeams that were drawn before this was so stay as they are.

#include <vector>

#include "corpa/records/part.h"

namespace model::objects {

void KeepLevel(db_part_s& polybeam);  // from now on, if it is one of concrete
bool StaysLevel(const db_part_s&);    // and would lean without that: what turns only in one plane is level anyway
// The line through the place of the section that stands `atStart` off the first corner.
std::vector<Vector_c> BesideLevelLine(const std::vector<Vector_c>& line, const Vector_c& up, const Vector_c& atStart);

}  // namespace model::objects
