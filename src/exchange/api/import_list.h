#pragma once

// What an import leaves to the user stands in a list until he closes it: the line at the bottom soon tells of something else.

#include <map>
#include <string>
#include <vector>

#include "base/messages/report_display.h"
#include "corpa/model/news.h"
#include "corpa/records/object.h"

struct qzToldParts_s {
    std::string sentence;
    Ids_t parts;
    std::vector<qzListLine_s> lines{};                      // none: the names of these parts
    std::map<int, std::vector<std::string>> differences{};  // below the name of a part
};
std::vector<std::string> qzDifferencesOf(int part, int other);     // "Profile: IPE180 -> IPE200"
std::string qzNameAndPlace(int part);                              // "RAFTER IPE400 1-2/A/+5500", for when it is gone
std::vector<qzListLine_s> qzLinesOfChanges(const model::News_s&);  // what has changed of each part, those with the same changes together

// Selects the parts that the user has to decide on, and lists them, with the others behind them. Each line selects its parts. Where
// nothing is to decide and nothing has changed, the list of an earlier import closes.
void qzLeaveToUser(const std::vector<qzToldParts_s>& toDecide, const std::vector<qzToldParts_s>& others);
