#pragma once

#include "geometry/plain.h"

struct db_weld_s;
struct glObject_t;

// The mark that a drawing would give the weld, as a symbol of this view that points at the position. False: the drawing library made none.
bool dglDrawWeldMark(const db_weld_s&, glObject_t&, const Vector_c& position);
