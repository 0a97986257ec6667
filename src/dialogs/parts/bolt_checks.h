#pragma once

#include "corpa/records/object.h"

// They stay, as the parts may follow, but the workshop would get them: bolts through nothing, or through not all that they are to hold, and
// those that the catalog hasn't. True: the user is told.
bool dia_screw_tell_if_useless(int id);

void dia_screw_tell_of_steel(const Ids_t& groups);  // in which holes are too near to an edge, or flat washers lie on a slope, all at once
