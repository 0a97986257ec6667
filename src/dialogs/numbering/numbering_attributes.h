#pragma once

#include <string>
#include <vector>

#include "corpa/model/numbering.h"

std::vector<std::string> numGetNumberingAttributes(int objectType);  // that count for numbering, of any dialog of DB_PART, DB_ASSEMBLY…
std::vector<numFreeODAttribute_s> numGetFreeAttributes();  // the user's own attributes of parts, and holes in them, that numbering compares
