#pragma once

// What drawings, lists and files that equal objects share have to know of them.

#include <span>
#include <string>

#include "geometry/plain.h"

namespace model {

std::string ShapeText(int object);  // equal ones have the same, whatever their marks
// Where the corners of a part or steel assembly lie, as seen from its own system: to be kept with what is issued of it. Empty: only its
// shape tells what it is.
std::string SizesText(int object, const geoMatrix4x3_t& toLocal);
// It lies as that one, and differs from it by less than the tolerance of the numbering.
bool HasSizes(int object, const geoMatrix4x3_t& toLocal, const std::string& text);
double ToleranceOfNumbering();  // for steel
// A mark may stand for objects that differ by less than the tolerance. This is the one by which lists and files tell how large they are:
// the same for all who share the model. The object itself where all are equal, or its mark is in doubt.
int PieceOfMark(int object);
bool DoLieAlike(std::span<const int> equals);  // in the model: none is turned against the others

}  // namespace model
