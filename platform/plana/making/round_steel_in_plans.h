#pragma once

// Platforms round a tank: plans tell the radius of the rim, and the angles of the beams that run towards its centre. For the library's own
// sources.

struct drDrawing_s;
struct drView_s;

namespace drawings {

void dimensionRoundSteel(const drView_s&, const drDrawing_s&, bool isNew);  // plans of earlier releases stay as they are

}  // namespace drawings
