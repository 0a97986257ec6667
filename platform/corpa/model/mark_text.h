#pragma once

// The mark of an object: prefix, separator and number, as the options order them.

#include <string>

#include "corpa/records/object.h"

namespace model {

// Kinds as in db_numbering_s. Without the object an assembly counts as one of steel. Empty: not numbered.
// An option may hold a printf format for the number, for families one for both: %d or %03d for digits, %s for letters.
std::string markText(int kind, const db_number_s&, int object);

}  // namespace model
