#pragma once

// A line that is loaded, or the border of an area on a wall, lies along a part, or along several that continue each other. It goes with
// them as a whole, whatever else ends or stands at its ends; a force goes with the part on which it acts.

#include <optional>
#include <vector>

#include "corpa/objects/load_carriers.h"

namespace model::objects {

struct WaysAlong_s {
    Points_t
        ways;    // of the points of the line. Empty: the parts have only got longer or shorter, or have stayed, or a force acts on several
    Ids_t torn;  // those of them that have left it, while others stay: the line does, too
};
std::optional<WaysAlong_s> WaysAlongParts(const Points_t& line, const std::vector<Carrier_s>&);  // none: it lies along no part

}  // namespace model::objects
