#pragma once

// While a drawing is made, each object of a plan is asked some ten times how far it reaches in the view. What such a view has been told is
// kept until the drawing is finished. For the library's own sources.

#include "geometry/plain.h"
#include "plana/records/own.h"

namespace drawings {

void beginKeepingExtents();  // nests
void endKeepingExtents();
void keepExtentsIn(const drCoordinateSystem_s& view);
unsigned modeOfExtents();  // of solids: bolt holes change no extent, and most plans draw none. Other drawings have solids with them

struct KeptExtent_s {
    bool isKnown = false, hasBody = false;
    geometry::Extrema_c box;
};
struct KeptIn_s {
    KeptExtent_s* extent = nullptr;  // null: it is not kept there. It may move when another one is asked for
    drCoordinateSystem_s view;       // of the extent: it may lie elsewhere, but is turned as the one that was asked for
};
KeptIn_s keptExtent(const drCoordinateSystem_s&, int object);  // under the present mode of solids

}  // namespace drawings
