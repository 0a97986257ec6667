#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

using io_reference_group_map = std::map<int, std::vector<std::pair<std::string, std::string>>>;  // labels and values, by group
io_reference_group_map io_reference_get_row_groups(int id);                                      // all that its file tells of the object

// What is known of an object inside a reference model, by label. False: nothing.
bool io_reference_get_attributes(int id, int sub, bool withUnits, std::map<std::string, std::string>* labels);
