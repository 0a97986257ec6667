#pragma once

// The load group that new loads belong to. The model keeps it; two toolbars show it and let the user choose.

int diaGetCurrentLoadGroup();                // 0 none
int diaLoadMSetCurrentLoadGroup(int group);  // 1; 0 for 0. Shown by all dialogs of loads
int diaLoadMUseLoadGroup(int group);         // the same without a word to the dialogs: while they are filled
int diaLoadMRebuildLoadGroupToolbars();      // after a group came, went or was renamed. 1

int diaLoadMRestoreCurrentLoadGroup();  // of a model that was opened; one without load groups gets the usual ones
int diaLoadMStoreCurrentLoadGroup();    // in the model, before it is saved
void diaLoadMClearCurrentLoadGroup();
