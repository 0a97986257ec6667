#pragma once

#include "corpa/objects/place.h"

namespace model::objects {

// A sloping beam on which posts of a railing stand, or that carries steps: no brace, whatever its section.
bool IsStringer(int id, const PartAxes_s&);

bool CarriesSteps(int id, const PartAxes_s&);  // of a stair, at least three

}  // namespace model::objects
