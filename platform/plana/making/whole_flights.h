#pragma once

// A plan shows the flight that comes up to its floor wholly, however deep it looks.

#include <string>
#include <vector>

#include "plana/records/view.h"

namespace drawings {

// With the steps below those in the list, beyond the depth of the box; in views from above alone. `filter`: of the view
std::vector<int> withWholeFlights(std::vector<int> shown, const drCoordinateSystem_s&, const drBox_s&, const std::string& filter);

bool isOfDeepFlight(const drView_s&, int part);  // one of these steps, or a stringer beside them

}  // namespace drawings
