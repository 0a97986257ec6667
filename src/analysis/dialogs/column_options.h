#pragma once

#include <string>
#include <utility>
#include <vector>

// The choices of an option column, in place of those it has. Labels as shown.
void adSetColumnOptions(const char* dialog, const char* table, const char* column, const std::vector<std::pair<int, std::string>>&);
void adSetColumnOptions(const char* dialog, const char* table, const char* column,
                        const std::vector<std::pair<std::string, std::string>>&);  // values and labels
