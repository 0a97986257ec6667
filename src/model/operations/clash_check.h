#pragma once

#include <span>
#include <vector>

#include "corpa/model/callbacks.h"

enum ClashKind_e {    // of a ClashRecord_s
    ClashInside = 1,  // the first object lies inside the second
    ClashExactMatch = 2,
    ClashOverlap = 3,
    ClashAtPoints = 4,
    ClashFailedSolid = 5,
    ClashCutThrough = 6,
    ClashOther = 7
};

// Clashes between the objects; of bolts and bars only, unless allPairs. How many were found, appended to the records.
// The solids are made by `solidOptions`; progress and cancelling are those of the cancel dialog.
int ClashCheckObjectList(std::span<const int> ids, int solidOptions, bool showProgress, bool allPairs, std::vector<model::ClashRecord_s>&);

int GetClashColour();  // of clashing objects in views
