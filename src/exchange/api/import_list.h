#pragma once

// What an import leaves to the user stands in a list until he closes it: the line at the bottom soon tells of something else.

#include <string>
#include <vector>

#include "corpa/records/object.h"

struct qzToldParts_s {
    std::string sentence;
    Ids_t parts;
};
// Selects the parts that the user has to decide on, and lists them, with the others behind them. Each line selects its parts. Where
// nothing is to decide, the list of an earlier import closes.
std::string qzNameAndPlace(int part);  // "RAFTER IPE400 1-2/A/+5500", for when it is gone
void qzLeaveToUser(const std::vector<qzToldParts_s>& toDecide, const std::vector<qzToldParts_s>& others);
