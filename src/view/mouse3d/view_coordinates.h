#pragma once

#include "geometry/plain.h"

bool glPointToViewDisplayCoordinates(Vector_c& point);  // of the view under the mouse; false: there is none
