#pragma once

#include "corpa/records/object.h"

namespace model::objects {

// Deletes them, and joins each original to what held its duplicate. False when one could not be deleted.
bool ReplaceDuplicates(const Ids_t& duplicates, const Ids_t& originals);

}  // namespace model::objects
