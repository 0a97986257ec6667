#pragma once

// Groups whose bars are arcs or circles.

#include <functional>

#include "corpa/records/rebar.h"

namespace model::objects {

// New ones: on the inner face of a round wall the concrete lies around them. Asks how much of it lies between two points.
void CoverRound(db_rebar_s&, const std::function<double(const Vector_c&, const Vector_c&)>& concreteBetween);

}  // namespace model::objects
