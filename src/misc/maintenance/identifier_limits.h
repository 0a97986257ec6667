#pragma once

// For models that run out of identifiers.

void idLimitShowDialog();
void idLimitFindLargestBelow();  // the limit typed there
void idLimitFindSmallestAbove();
