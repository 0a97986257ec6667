#pragma once

// In plans round walls and strip footings are set out by the radii of their faces, and their doors are told. For the library's own sources.

#include <vector>

#include "plana/making/features.h"
#include "plana/making/shapes.h"

struct drDrawing_s;

namespace drawings {

struct RoundDoor_s {               // or a window that the plan cuts
    std::vector<Feature_s> jambs;  // on the outer face
    Vector_c out;
};
std::vector<RoundDoor_s> doorsInRoundWall(const drView_s&, int wall);

void tellRadius(const drView_s&, int part, const Turn_s& face, bool isInner, const drDimension_s& pattern);
void dimensionRoundWalls(const drView_s&, const drDrawing_s&, bool isNew);  // each once; plans of earlier releases stay as they are

}  // namespace drawings
