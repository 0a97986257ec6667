#pragma once

// Drawing objects as a selection holds them.

#include <vector>

struct drSelected_s {
    int id = 0;   // of a view (type 260) its identifier, not the world that the selection rows keep
    int sub = 0;  // handle, 0 the whole object
    int type = 0;
    friend bool operator==(const drSelected_s&, const drSelected_s&) = default;
};
using drSelection_t = std::vector<drSelected_s>;

struct grseSelectSwitches_s {  // which kinds the user can pick
    int all = 1, line = 1, text = 1, mark = 1, drawingPart = 1, dimension = 0, dimensionSet = 1;
    int cut = 1, weld = 1, drawingView = 1, grid = 1, gridLine = 0, detail = 1, plugin = 1;
};
