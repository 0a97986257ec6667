#pragma once

// What drawings, lists and files that equal objects share have to know of them.

#include <span>
#include <string>

namespace model {

std::string ShapeText(int object);  // equal ones have the same, whatever their marks
// A mark may stand for objects that differ by less than the tolerance. This is the one by which lists and files tell how large they are:
// the same for all who share the model. The object itself where all are equal, or its mark is in doubt.
int PieceOfMark(int object);
bool DoLieAlike(std::span<const int> equals);  // in the model: none is turned against the others

}  // namespace model
