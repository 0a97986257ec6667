#pragma once

// Deleting what the user has selected. The caller closes the undo step.

#include "plana/selection.h"

struct DeleteResult {
    int count = 0;     // entries that were dealt with, also those that had to stay
    int refusal = -1;  // code of the command validator
};

bool mopDeleteObject(int id);  // what it has changed in others goes, too: the lap of spliced bars, the limits of pours

// Without objects the selected clip planes of the active 3-D view go. Asks first where that is wanted.
DeleteResult DeleteObjects(drSelection_t, bool skipValidation);
int DeleteSelectedObjects();  // the count; what stays, stays selected
