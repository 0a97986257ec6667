#pragma once

// Graphics in the current 3-D view that belong to no object. 1 drawn

#include <span>
#include <string>

#include "geometry/plain.h"

int dglTemporaryAddPolyline(std::span<const Vector_c>, int colour);
int dglTemporaryAddPolygonSurface(std::span<const Vector_c>, int colour, double size);
int dglTemporaryAddText(const Vector_c& at, const std::string& text, int colour);
bool dglRemoveTemporaryGraphic(int id, int sub);  // also what was shown with an object, such as its dimensions; false: there was none
