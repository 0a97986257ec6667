#pragma once

#include "plana/selection.h"

// After Ctrl has taken some of these out of the selection: what hangs on them, such as bars, bolts, connections and their plates, goes,
// too, where the current view doesn't draw it. Nobody could take that out there. What also hangs on something that is selected stays.
void sel_unselect_hanging_unseen(const drSelection_t& toggled);
