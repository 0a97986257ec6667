#pragma once

#include <set>
#include <string>

namespace drawings {

int FindTemplateTable(double x, double y);  // of the open drawing's sheet, at this place; 0 none

// Key plans in the model's layouts of earlier releases are known by the name of their drawing alone. From now on they follow it: to be
// called before a drawing gets another name.
void tieKeyPlans();
void emptyKeyPlans(const std::set<std::string>& guids);  // of drawings that are gone for good

}  // namespace drawings
