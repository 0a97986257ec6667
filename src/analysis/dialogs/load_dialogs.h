#pragma once

int diaLoadMRefreshLoadGroupTable();  // 1
int diaRefreshAllLoadGroupLists();    // 1
void diaClearObjectDialogCache();

// The load group chosen in the dialog of each load; 0 none.
int loadDialogPointLoadGroup();
int loadDialogLineLoadGroup();
int loadDialogAreaLoadGroup();
int loadDialogUniformLoadGroup();
int loadDialogTemperatureLoadGroup();
