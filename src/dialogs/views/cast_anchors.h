#pragma once

#include <functional>

// Call it before lines of the grid move, and what it returns after it. That names the members whose anchors have got other distances from
// each other, as the feet of stairs do when these get steeper: anchors that are cast already don't fit any more.
std::function<void()> diaWatchAnchors();
