#pragma once

// Named sets of load combinations: the ".lco" files. Not 0 when it was done.
int diaLoadCombinationAttributes(const char* set);
int diaSaveCombinationAttributes(const char* set);
void diaRefreshCombinationFileMenu();
