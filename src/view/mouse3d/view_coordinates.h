#pragma once

#include "geometry/plain.h"

// A global point in the systems of the view under the mouse; false: there is none.
bool glPointToViewDisplayCoordinates(Vector_c& point);
bool glPointToViewCoordinates(Vector_c& point);
