#pragma once

// What lies in a view. For the sources of this folder.

#include <vector>

#include "plana/records.h"

namespace drawings {

// area.cpp
bool overlap(const geometry::Extrema_c& a, const drBox_s& b);
std::vector<int> within(std::vector<int> objects, const drCoordinateSystem_s&, const drBox_s&);
std::vector<int> seenWithin(std::vector<int> objects, const drCoordinateSystem_s&, const drBox_s& area);

// content.cpp
bool isSeen(int type);
void leaveOutFiltered(std::vector<int>& objects, const drView_s&);

}  // namespace drawings
