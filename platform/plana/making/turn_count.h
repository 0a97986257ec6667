#pragma once

// A radius tells how many equal roundings it stands for: "4x R 30". For the library's own sources.

#include <string>

namespace drawings {

constexpr const char* turnCountName = "__count";  // attribute of the dimension: the number that the program has written
inline std::string countPrefix(int count) { return count > 1 ? std::to_string(count) + "x R " : ""; }

}  // namespace drawings
