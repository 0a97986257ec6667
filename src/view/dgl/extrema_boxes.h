#pragma once

// Wire boxes around objects in the current 3-D view. Boxes are in the current coordinate system. Object types: 57, 70, 88 and 97.

#include <span>

#include "geometry/plain.h"

enum dglBoxMode_e { DGL_BOX_ATTACHED, DGL_BOX_TEMPORARY, DGL_BOX_MARKED };

struct dglExtremaBox_t {
    int object = 0, subId = 0;
    geometry::Extrema_c box;
};

void dglDrawExtremaBox(int object, int subId, int objectType, dglBoxMode_e, const geometry::Extrema_c&);
void dglDrawExtremaBoxes(std::span<const dglExtremaBox_t>, int objectType, dglBoxMode_e);
bool dglClearExtremaBoxes();  // the temporary ones. True
