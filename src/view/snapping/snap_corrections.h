#pragma once

// What may still move a point that was found in a 3-D view. It is in the current system; the base, from which it is measured, is global,
// and null for none. During a drag the place where that began is the base.

#include "view/selection/snap_records.h"

struct diaSnapSettings_t;

bool io_is_ortho_on();

// Onto an axis or a diagonal through the base; whether it has moved. A free point that was only allowed for this is lost otherwise.
bool io_apply_ortho_snap(const Vector_c* base, const diaSnapSettings_t&, ToleratedPoint_t&, bool& isFound);

// To a whole number of length steps from the base, when it is free to slide towards that.
void io_apply_creation_step(const Vector_c* base, const diaSnapSettings_t&, int view, bool isCorrected, ToleratedPoint_t&);
