#pragma once

// The message that belongs to a code of the analysis or the model library; none for unknown codes. The callback hears which button was
// pressed: 10, 11 or 12. 0.
int diaShowErrorDialog(int code, int (*answer)(int* button), const char* detail);
void diaShowDatabaseReadError(unsigned flags);  // why a model could not be read, or only with faults
