#pragma once

// The dialogs for numbers that the user assigns himself.

int numFillAssignDialog(const char* dialog);  // from the selected objects
