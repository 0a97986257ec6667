#pragma once

int diaLoadMRefreshLoadGroupTable();  // 1
int diaRefreshAllLoadGroupLists();    // 1
void diaClearObjectDialogCache();
