#pragma once

#include <string>

#include "fenestra/ail.h"

// Description files as objects of the tree.

namespace fenestra {

using CheckDefinition_t = int (*)(int object, const char* name);  // 0: the new object replaces the old one, 1: the old one stays

bool ReadDescription(const std::string& path, CheckDefinition_t check);  // a file counts as a whole; errors go to the kit's display handler
bool ReadDescriptions(const std::string& folder);  // every .ail file below it, once; true also when there is no such folder

}  // namespace fenestra
