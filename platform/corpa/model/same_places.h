#pragma once

// What stands twice in one place. Only for the sources of this folder.

#include <map>
#include <span>

namespace model {

// Of each object the one among the others that is the same in the same place
std::map<int, int> TwinsAmong(std::span<const int> objects, std::span<const int> others);

}  // namespace model
