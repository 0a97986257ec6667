#pragma once

#include <string>

namespace model {

// Another program works in the model of this folder, be it of another user or a second one of the same. What is left of a program that has
// broken off doesn't count.
bool IsOpenElsewhere(const std::string& folder);

}  // namespace model
