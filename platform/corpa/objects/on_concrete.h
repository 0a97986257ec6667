#pragma once

#include "corpa/records/object.h"

namespace model::objects {

// Of these parts, the steel that rests on concrete or ends at its side, where nothing holds it.
Ids_t LooseOnConcrete(const Ids_t& parts);

}  // namespace model::objects
