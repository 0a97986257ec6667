#pragma once

// Which component the rules of the user choose for a meeting, and with which values.

#include <string>
#include <vector>

#include "corpa/objects/connections.h"

namespace model::objects {

struct Choice_s {
    int component = 0;               // 0: none
    std::vector<std::string> files;  // parameter files; empty: the component's own values
    std::string set, node;           // what decided
};
Choice_s Choose(const Meeting_s&);  // by the current settings and rules

// Files with the automatic defaults for a component, by the current group of rules or another one; empty: no match. The second is for parts
// that may be joined already.
std::vector<std::string> DefaultFiles(const Meeting_s&, int component, const std::string& rules = {});
std::vector<std::string> DefaultFiles(int main, const Ids_t& secondaries, int component, const std::string& rules);

struct EndValues_s {                          // how the first secondary part meets the main one
    int end = 1;                              // 1 its start, 2 its end
    double skew = 0, slope = 0, cant = 0;     // degrees
    double offset = 0;                        // between the tops
    double shear = 0, axial = 0, moment = 0;  // that the end has to take
};
EndValues_s EndValues(const Meeting_s&);

}  // namespace model::objects
