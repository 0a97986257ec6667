#pragma once

// Equal gaps in a row are told in one figure, "16x625=10000", where even upright figures have no room one by one.

#include <cstddef>
#include <vector>

struct drDrawing_s;
struct drView_s;

namespace drawings {

constexpr int withSum = 2, fewestEqual = 3;  // how such a chain combines them

std::vector<double> stretchesBetween(const std::vector<double>& places, double scale);  // each with a figure
bool haveNoRoomAlone(const std::vector<double>& places, double scale);                  // then the chain combines them

// ---- dimensions.cpp
void combineNarrowGaps(const drView_s& before, const drView_s& now, const drDrawing_s&);  // in a view that has got another scale

}  // namespace drawings
