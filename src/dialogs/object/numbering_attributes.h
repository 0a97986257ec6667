#pragma once

#include <vector>

#include "corpa/model/numbering.h"

std::vector<numFreeODAttribute_s> numGetFreeAttributes();  // the user's own attributes of parts that numbering compares
