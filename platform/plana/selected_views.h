#pragma once

// What stands in a view goes wherever the view goes.

#include "plana/selection.h"

namespace drawings {

void leaveToViews(drSelection_t&);  // takes out what stands in a view that is selected as a whole, also in views of its own

}  // namespace drawings
