#pragma once

#include <span>

int drDrawSolidsInView(std::span<const int> objects, int view);  // with exact faces and edges; no objects: all that the view shows
