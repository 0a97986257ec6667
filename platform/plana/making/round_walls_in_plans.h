#pragma once

// In plans round walls are set out by the radii of their faces. For the library's own sources.

#include "plana/records/view.h"

struct drDrawing_s;

namespace drawings {

void dimensionRoundWalls(const drView_s&, const drDrawing_s&, bool isNew);  // each once; plans of earlier releases stay as they are

}  // namespace drawings
