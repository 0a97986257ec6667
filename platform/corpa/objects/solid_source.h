#pragma once

#include "voluma/builder.h"

namespace model::objects {

void GiveSolids();                           // makes the model's objects known to the solids library; once
bool DescribeBody(int id, solids::Body_s&);  // as it is built, with all its cuts; false: it has none

}  // namespace model::objects
