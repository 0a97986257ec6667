#pragma once

// Connections and macros by their name, in the model and among the definitions.

#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "corpa/store/store.h"

namespace model {

Ids_t componentsNamed(const store::Store_c&, const std::string& name);  // ascending; the case of letters doesn't count

std::vector<std::string> componentsContaining(int definition);  // those that can't be built without it, also by way of others

}  // namespace model
