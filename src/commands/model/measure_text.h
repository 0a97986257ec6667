#pragma once

#include "geometry/plain.h"

int cmdShowMeasureText(const char* kind, const Vector_c& a, const Vector_c& b, int view);  // in the status line; "x", "y" or "free"
