#pragma once

// Boxes of objects, and objects in a box.

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace model {

class ObjectSearch_i {
public:
    // mode 0, 1 own body in the current system (1: from the profile, without a solid) · 2 current, from the solid when it is cached ·
    // 3 global · 4 current, 5 global: also assemblies, components and grids by their members · 20, 21 in the system of the current view.
    bool GetExtrema(int id, int mode, geometry::Extrema_c&);                          // false leaves the box as it was
    Ids_t ObjectsInBox(const geometry::Extrema_c& global, unsigned classMask = ~0u);  // ascending
};

}  // namespace model
