#pragma once

// Connections and macros by their name, in the model and among the definitions.

#include <string>

#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

Ids_t componentsNamed(const store::Store_c&, const std::string& name);  // ascending; the case of letters doesn't count

}  // namespace model
