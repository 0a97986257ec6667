#pragma once

// Revision marks: their dialog also tells, and begins, the revision of the open drawing that they stand for.

void grShowRevisionNumber(int number);  // in the dialog, if it is open: a revision has begun, so the next one can be chosen
