#pragma once

// From the lines of a report back to the model: a line names objects by "GUID: …" or "ID: 123 (4)", and places by "Position: 1, 2, 3".

#include <string_view>
#include <vector>

#include "geometry/plain.h"

struct qzObjectReference_s {
    int id = 0, sub = 0;
    bool operator==(const qzObjectReference_s&) const = default;
};
std::vector<qzObjectReference_s> qzObjectsOfLine(std::string_view line);  // up to the first GUID that the model doesn't know
std::vector<Vector_c> qzPositionsOfLine(std::string_view line);

int qzListLinesSelected(const char* dialog, const char* list);  // selects and marks what the chosen lines name. 0
