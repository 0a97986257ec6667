#pragma once

// What plans and elevations of a given size have lost since they were last updated.

#include <string>
#include <vector>

namespace drawings {

// Of the drawing that was updated last: "PLAN +0: TREAD, STRINGER". Who asks takes them.
std::vector<std::string> TakePartsCutOff();

}  // namespace drawings
