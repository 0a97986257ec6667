#pragma once

#include "voluma/builder.h"
#include "voluma/query_interface.h"

namespace model::objects {

void GiveSolids();  // makes the model's objects known to the solids library; once
bool DescribeBody(int id, solids::Body_s&, unsigned mode = solids::ModeUsual);  // as it is built, with its cuts; false: it has none

}  // namespace model::objects
