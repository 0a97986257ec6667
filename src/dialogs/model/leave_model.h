#pragma once

// Before the open model is left, to exit or for another one, the user is asked whether to save it. "save" and "forget" are the answers; the
// exit command asks with "forget", and then a question comes up here. 1 when the model was saved or given up and what waits may go on.
int diaConfirmedExitCB(const char* dialog, const char* field, int reason, const char* answer);

bool diaShowOpenModelDialog();  // false: the user is asked about the open model first, and the dialog comes after it
int diaShowNewModelDialog();
