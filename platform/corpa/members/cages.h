#pragma once

// The cage of a ladder: hoops of flat bars lie on the stiles, straps on the hoops. The workshop welds what touches there, as it lies.

#include <utility>
#include <vector>

#include "corpa/objects/place.h"

namespace model::objects {

std::vector<std::pair<int, Vector_c>> BarsAtHoop(int hoop);  // stiles and straps, and where. Empty: it is no hoop
bool EndsAtHoop(int strap, const PartAxes_s&, const Vector_c& end);

}  // namespace model::objects
