#pragma once

#include "geometry/plain.h"

int viewGetSelectedViewId();                       // 0 when no view is selected
int wrld_move_view(int view, const Vector_c& by);  // its plane, by a vector in the work plane
