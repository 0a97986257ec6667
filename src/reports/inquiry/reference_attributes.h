#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

using io_reference_group_map = std::map<int, std::vector<std::pair<std::string, std::string>>>;  // labels and values, by group
io_reference_group_map io_reference_get_row_groups(int id, int sub = 0);  // all that its file tells of the object; of a model: the project
int io_reference_content_group(int id, io_reference_group_map&);          // adds how many objects of each class a model has; the classes

// What is known of an object inside a reference model, by label. False: nothing.
bool io_reference_get_attributes(int id, int sub, bool withUnits, std::map<std::string, std::string>* labels);
