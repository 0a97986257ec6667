#pragma once

// The dialog of load groups.

constexpr char loadGroupsDialog[] = "diaLoadMLoadGroups", loadGroupsTable[] = "diaLoadMGroupTable";

int diaDisplayLoadMLoadGroupDialog();
int diaLoadMRefreshLoadGroupTable();  // 1
void diaLoadMShowCurrentRow();        // when the dialog is displayed: marks the current group, and scrolls there
bool diaLoadMCheckLoadGroupTypes();   // no group's type is undefined. Else the user is told, and sees the groups
int diaLoadMOptionsApplied();         // after the options dialog has applied its values. 1
int diaSortLoadGroups();              // by the column that the user chose. 1 when sorted
