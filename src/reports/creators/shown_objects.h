#pragma once

// The model objects that the current drawing shows, once for each view. `view`: only those of this view or world; 0 all.

#include <vector>

std::vector<int> tplGetShownObjects(int view);
std::vector<int> CollectDrawingObjects(int view);  // parts, surface treatments, reinforcement and connections among them
