#pragma once

// Parts with others attached to them: one body in the model, several in a file, as these formats join none.

#include <vector>

#include "corpa/records/part.h"
#include "geometry/plain.h"

std::vector<int> qzWithAttached(const std::vector<int>& objects);  // each part with what is attached to it behind it; the session log tells
bool qzReadBody(int id, db_part_s&);                               // a part, or what is attached to one
bool qzIsCutPlate(const db_part_s&, bool alsoByParts = true);      // by planes and parts, which an outline alone doesn't tell

bool qzFindExtentOfBody(int part, geometry::Extrema_c&);  // in the current system, without what is attached

unsigned qzModeOfBody(int part);  // of solids: without what is attached, where anything is; such a part then lacks its cut parts, too
