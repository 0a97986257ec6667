#pragma once

// How much a plan shows. On the sheet of a plant bolts and their holes are less than dots, and there are millions of lines in them.

#include "plana/records/view.h"

namespace drawings {

bool isLessThanDot(double diameter, const drView_s&);
bool isOverview(const drView_s&);       // so small that marks of parts would only blacken it
unsigned solidModeIn(const drView_s&);  // what the solids that it shows are made of

}  // namespace drawings
