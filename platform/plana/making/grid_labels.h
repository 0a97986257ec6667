#pragma once

// Labels of grid lines. Two grids may share a line: then their labels stand one behind the other.

#include <vector>

#include "plana/records/grids.h"
#include "plana/records/view.h"

struct drDrawing_s;

namespace drawings {

double gridLabelLength(const drGridLine_s&);  // on paper, along the line
double gridLabelHeight(const drGridLine_s&);  // across it
bool areInOneLine(const drGridLine_s&, const drGridLine_s&);
bool doLabelsMeet(const drGridLine_s&, const drGridLine_s&);  // as far from the ends of their lines
// How far from the end of its line (0 or 1) a label covers none of those that lie at an angle to it
double offsetBesideTurned(const drGridLine_s&, int end, const std::vector<drGridLine_s>& others);
void placeGridLabels(const drView_s&, const drDrawing_s&);  // of a plan: at a smaller scale they have less room beside each other

}  // namespace drawings
