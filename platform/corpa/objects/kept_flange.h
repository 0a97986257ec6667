#pragma once

#include "corpa/records/part.h"

namespace model::objects {

// For a part that has got another profile where it was. Its position tells how far the corners of its section stand off the line. So one
// that is turned about its axis, as a purlin on a slope, has an offset by which its flange lies on something: that flange stays there.
void KeepFlange(const db_part_s& before, db_part_s& part);

}  // namespace model::objects
