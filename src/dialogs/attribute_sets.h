#pragma once

// Named sets of values for whole dialogs, kept as files in the attribute folders. Not 0 when it was done.

int diaLoadAllAttributes(const char* dialog, const char* set);
int diaSaveDialogAttributeSet(const char* dialog, const char* set);
bool diaLoadAttributeSetIntoAllDialogs(const char* set);
int diaInitAttributeSetFunctions();  // dialogs with files of their own kind; before the first set is loaded into a model
int diaCreateStandardGridAndView();  // of a new model
