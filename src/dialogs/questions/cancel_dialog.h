#pragma once

// Whether long redraws of model views show the cancel dialog: 1 at first. Work that must not be interrupted sets 0, and then the old value.

int diaGetCancelDialogAllowed();
int diaSetCancelDialogAllowed(int value);  // answers it
