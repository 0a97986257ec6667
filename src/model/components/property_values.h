#pragma once

// Values of object properties, compared as users see them: numbers within the tolerance of the first value, points within a hundredth of a
// millimetre, texts with numbers by what they say.

#include "corpa/objects/co_object.h"

bool PropertyValuesAreEqual(const PropertyValue_s&, const PropertyValue_s&);
bool PointsDiffer(const Vector_c&, const Vector_c&);
