#pragma once

// While an analysis model is active, its view of results follows the selection of parts.

#include "corpa/records/object.h"

void adSynchroniseSelection();             // listens to the selection
bool adSetSelectionSynchronised(bool on);  // off while a program changes the selection; the state before
void adSelectObjectIds(const Ids_t&);      // in addition to what is selected
