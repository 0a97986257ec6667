#pragma once

// Beams that lie across an opening of a floor, as after a line has moved that takes only one of both along.

#include <span>
#include <utility>
#include <vector>

#include "corpa/objects/contacts.h"

namespace model::objects {

// Beams and floors that didn't lie so when they stood as these parts did.
std::vector<std::pair<int, int>> CrossedAnew(const std::vector<StandingPart_s>& then);

// The same by these changes, which have just been made: of a beam, a floor or an opening, or as one was cut.
std::vector<std::pair<int, int>> CrossedBy(std::span<const store::Change_s>);
bool IsCrossed(const std::pair<int, int>&);

}  // namespace model::objects
