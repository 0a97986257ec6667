#pragma once

// Columns round a tower, say, that stand on lines of the grid which lie askew and cross in its middle: anchor plans tell how far they stand
// from there along their lines, and the angles between these. For the library's own sources.

struct drDrawing_s;
struct drView_s;

namespace drawings {

void dimensionRadialBases(const drView_s&, const drDrawing_s&, bool isNew);  // plans of earlier releases stay as they are

}  // namespace drawings
