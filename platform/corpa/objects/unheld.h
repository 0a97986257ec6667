#pragma once

#include <functional>

#include "corpa/records/object.h"

namespace model::objects {

// Of these parts, the bars that end at others, or lie across them, where nothing holds them: whatever the reason, somebody has to be told.
Ids_t Unheld(const Ids_t& parts, const std::function<bool(int)>& mayCarry);

}  // namespace model::objects
