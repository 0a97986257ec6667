#pragma once

#include <string_view>

// Moves the selected objects and views of the open drawing until their edges or middles lie in a line, as the outermost one does, or until
// their middles are equally far apart. False: there are too few, or they lie so already.
bool gr_align_selected(std::string_view method);  // AlignLeft, AlignCenter, AlignRight, AlignTop, … EqualHorizontalDistance, …
