#pragma once

// Labels of grid lines. Two grids may share a line: then their labels stand one behind the other.

#include "plana/records/grids.h"

namespace drawings {

double gridLabelLength(const drGridLine_s&);  // on paper, along the line
double gridLabelHeight(const drGridLine_s&);  // across it
bool areInOneLine(const drGridLine_s&, const drGridLine_s&);
bool doLabelsMeet(const drGridLine_s&, const drGridLine_s&);  // as far from the ends of their lines

}  // namespace drawings
