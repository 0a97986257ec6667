#pragma once

#include <map>
#include <string>

// What is known of an object inside a reference model, by label. False: nothing.
bool io_reference_get_attributes(int id, int sub, bool withUnits, std::map<std::string, std::string>* labels);
