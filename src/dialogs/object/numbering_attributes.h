#pragma once

#include <string>
#include <vector>

#include "corpa/model/numbering.h"

std::vector<std::string> numGetNumberingAttributes(const char* objectType);  // "part", "steelassembly": those that count for numbering
std::vector<numFreeODAttribute_s> numGetFreeAttributes();                    // the user's own attributes of parts that numbering compares
