#pragma once

// The load group that new loads belong to.

int diaGetCurrentLoadGroup();           // 0 none
int diaLoadMRestoreCurrentLoadGroup();  // of a model that was opened; one without load groups gets the usual ones
int diaLoadMStoreCurrentLoadGroup();    // in the model, before it is saved
void diaLoadMClearCurrentLoadGroup();
