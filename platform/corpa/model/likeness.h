#pragma once

// What drawings that equal objects share have to know of them.

#include <span>
#include <string>

namespace model {

std::string ShapeText(int object);             // equal ones have the same, whatever their marks
bool DoLieAlike(std::span<const int> equals);  // in the model: none is turned against the others

}  // namespace model
