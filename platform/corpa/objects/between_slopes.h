#pragma once

// A level beam between two chords or rafters that slope: these alone hold it, whatever level is near.

#include <array>
#include <optional>
#include <unordered_map>

#include "corpa/objects/straight_member.h"

namespace model::objects {

// At its two ends. None: something else is there, too, as a column or a level girder.
std::optional<std::array<const Reach_s*, 2>> SlopesAtEnds(const Member_s& beam, const std::unordered_map<int, const Reach_s*>& among);

}  // namespace model::objects
