#pragma once

// Global boxes for the work areas of views.

#include "geometry/plain.h"

int wrld_get_model_extents(geometry::Extrema_c&);  // all objects, with a margin. 0: there are none, and it is room for a first building
geometry::Extrema_c wrld_get_current_workarea();   // of the current view; without one the model's extents
