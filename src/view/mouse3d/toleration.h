#pragma once

#include "geometry/plain.h"

void glSetSnappingReferencePoint(const Vector_c* point, bool isSet);
