#pragma once

// In another storey a floor is one piece: what lies on others, stands on them or ends at their sides goes up and down as these do, whatever
// levels count beside it.

#include <functional>
#include <vector>

#include "corpa/objects/touching.h"

namespace model::objects {

// `mayChange`: no step, and not locked. Answers those that go another way now, as a whole.
std::vector<int> StayOnBearers(Ways_t&, const std::vector<Reach_s>& all, const std::function<bool(const Reach_s&)>& mayChange);

}  // namespace model::objects
