#pragma once

#include "plana/records/grids.h"

void drSetLabelHeight(drDetailMark_s&, double height);  // also of the texts that tell its name
void drReshape(drDetailMark_s&, int shape);             // a circle becomes the square inside it, a rectangle the circle around it
