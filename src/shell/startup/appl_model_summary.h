#pragma once

// What the open model contains, for people who read it: its folder, then a line for each kind of part with its number of pieces.

#include <string>

std::string applGetModelSummary();  // empty without an open model
