#pragma once

#include "corpa/records/object.h"

// After Modify: what of the selection the dialog was not for, such as bars among beams. Says nothing where it has reached nothing.
void diaTellOtherObjects(const Ids_t& modified);
