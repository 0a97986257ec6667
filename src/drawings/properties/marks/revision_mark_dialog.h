#pragma once

// Revision marks: their dialog also tells, and begins, the revision of the open drawing that they stand for.

void grModifyRevision();                // as the dialog says, when a mark of a revision is selected
// In the dialog, if it is open: a revision has begun, so the next one can be chosen. 0: the one that it shows, as far as the open drawing
// has come.
void grShowRevisionNumber(int number);
