#pragma once

#include <span>
#include <vector>

#include "corpa/model/callbacks.h"

// Clashes between the objects; between bolts and bars only, unless allPairs. How many were found, appended to the records.
int ClashCheckObjectList(std::span<const int> ids, int solidOptions, bool showProgress, bool allPairs, std::vector<model::ClashRecord_s>&);
