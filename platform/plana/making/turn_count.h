#pragma once

// A radius tells how many equal roundings it stands for: "4x R 30". That of a circle tells its diameter: "Ø 300". For the library's own
// sources.

#include <string>

namespace drawings {

constexpr const char* turnCountName = "__count";  // attribute of the dimension: the number that the program has written
constexpr int diameterType = 2;                   // of radii; else 1
inline const char* signOfRadius(int type) { return type == diameterType ? "Ø " : "R "; }
inline std::string countPrefix(int count, int type) { return count > 1 ? std::to_string(count) + "x " + signOfRadius(type) : ""; }

}  // namespace drawings
