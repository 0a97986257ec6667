#pragma once

#include "corpa/model/callbacks.h"

// An object as the model library describes it, into the 2-D view that is being drawn, in place of what that showed of it before. Of solids
// the edges are drawn, and where they are round their silhouette. 1 when drawn.
int drDrawLibraryObjectGrafo(const model::DrawnObject_s&);
