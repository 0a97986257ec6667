#pragma once

// Which objects of the model a view shows, and which of those beside them: two rule tables. A view follows the filters of its drawing until
// it gets its own. When a changed view is stored, it takes in and leaves out what they want.

#include <string>

#include "plana/classes/view.h"

namespace drawings {

std::string filterOf(const grclaView_c&, bool ofNeighbours);
void setFilter(grclaView_c&, bool ofNeighbours, const std::string& rules);
bool followsFilter(const drView_s&, bool ofNeighbours);  // of its drawing
void setFollowsFilter(grclaView_c&, bool ofNeighbours, bool follows);

}  // namespace drawings
