#pragma once

// Text fields that hold lists of numbers, with blanks between them and n*value for repetitions. What can't be read is left out of these
// answers; the format callbacks of the fields refuse a typed text that has such a thing, and tell the user.

#include <string>

std::string dia_format_repetition_list(const std::string&);  // "2*100 50" gives "2*100.0 50.0"; at least "0.0"
std::string dia_format_integer_list(const std::string&);     // at least "0"
// In the user's units, each with a blank behind it; what stands before a ':' stays. The user is told of what doesn't fit into 79
// characters.
std::string dia_format_distance_list(const std::string&);
