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
int diaSendCompositePointSave(int point);                     // the corner that a composite load asked for
int diaSetPrimaryAxisFromPick(const char* dialog, int part);  // loads follow its direction; 1 done

// After a set was loaded
void diaLoadFormRefresh(const char* dialog);  // of a line load
void diaLoadDialogsRefresh();
void loadDialogsResetState();  // what they keep of the model that is closed
