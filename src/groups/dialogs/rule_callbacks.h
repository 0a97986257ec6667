#pragma once

// What the cells and buttons of a table of rules do, by the name of the object group's dialog; panels of other dialogs pass theirs.

int diaObjectGroupTableCB(const char* group);  // another row is selected
int diaObjectGroupTableChangeCB(const char* group);
int diaObjectGroupCategoryColumnCB(const char* group);
int diaObjectGroupPropertyColumnCB(const char* group);
int diaObjectGroupConditionColumnCB(const char* group);
int diaObjectGroupSelectValuesCB(const char* group);
int diaObjectGroupAddBCB(const char* group);
int diaObjectGroupDeleteBCB(const char* group);
int diaObjectGroupMoveRowUpBCB(const char* group);
int diaObjectGroupMoveRowDownBCB(const char* group);
