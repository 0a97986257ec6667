#pragma once

// Bar joists, light trusses and masts: round bars, flats or angles that the workshop welds to the legs of their chords.

#include "corpa/objects/place.h"

namespace model::objects {

// The bar leads from this chord to another one, and a diagonal beside it goes back. It may miss the leg: then the user is told.
bool IsWebAtLeg(int web, const PartAxes_s& bar, int chord);

// The chords at which it ends there: one, or a pair with the bar between them. Empty: it is no such web.
Ids_t LegsAt(int web, const PartAxes_s& bar, const Vector_c& end);

}  // namespace model::objects
