#pragma once

#include "corpa/records/part.h"

// A part is placed by the section at its start. Set beside its line, one of changing size leaves that line towards its end: the user is
// told which offset brings it there, too.
void diaTellOfTaper(const db_part_s&);
