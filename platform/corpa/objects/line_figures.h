#pragma once

// What objects without a body look like: loads, construction planes, and the objects of other libraries. Global coordinates.

#include <span>
#include <vector>

#include "corpa/model/callbacks.h"

namespace model::objects {

bool AddFigure(DrawnObject_s&);  // of the object that it names. False: objects of its type have none

using FigureMaker_t = void (*)(DrawnObject_s&);
void RegisterFigure(int type, FigureMaker_t);
std::vector<Vector_c> RegisteredFigurePoints(int id);  // by which such an object is found in a box

void AddPolyline(DrawnObject_s&, std::span<const Vector_c>, bool isClosed = false, int lineType = 1);

}  // namespace model::objects
