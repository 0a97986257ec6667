#pragma once

#include "corpa/objects/place.h"

namespace model::objects {

// Is the beam held at that end alone? A hinge would let it turn there, however strong it is.
bool IsCantilever(int beam, const Vector_c& heldAt);

}  // namespace model::objects
