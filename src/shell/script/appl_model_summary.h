#pragma once

// What the open model contains, for people who read it. Global coordinates in millimetres. Both are empty without an open model.

#include <string>

std::string applGetModelSummary();  // its folder in the first line, its grids, then each kind of part with its pieces and their weight
std::string applGetPartPlaces();    // a line for each part with its ends, their grid crossings, and its identifier
