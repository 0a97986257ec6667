#pragma once

#include "corpa/records/object.h"

namespace model {

// What the record has in common with all objects of a model: null for views, phases, series and the like. Once a class is known, this
// takes no cast.
const db_object_s* CommonPart(const store::Record_s*);

}  // namespace model
