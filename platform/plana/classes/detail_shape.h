#pragma once

#include "plana/records/grids.h"

void drReshape(drDetailMark_s&, int shape);  // a circle becomes the square inside it, a rectangle the circle around it
