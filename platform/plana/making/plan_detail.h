#pragma once

// How much of bolts and holes a plan shows. On the sheet of a plant they are less than dots, and there are millions of lines in them.

#include "plana/records/view.h"

namespace drawings {

bool isLessThanDot(double diameter, const drView_s&);
unsigned solidModeIn(const drView_s&);  // what the solids that it shows are made of

}  // namespace drawings
