#pragma once

#include <string>

#include "plana/records/drawing.h"

namespace drawings {

std::string nameOfCut(const std::string& first, int group);  // sections and details count from what the drawing says: a letter or a number
// The number behind `last` for a section or detail (GR_V_SECTION, GR_V_GRABBED). Letters that have moved to or come from other drawings
// stay theirs.
int nextCut(int type, int last);
void passOnToDetails(const drDetailSet_s& before, const drDetailSet_s& now);  // what changed, also to those with a look of their own

}  // namespace drawings
