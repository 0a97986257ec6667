#pragma once

// Layouts of drawings: sizes of paper and what stands on it. One dialog lists them; those below it edit the sizes, the sheets and the
// tables on a sheet of the layout that is chosen there. Each commits what it has, and the layout is saved with Apply or OK of the first.

#include <vector>

int gr_show_layout_dialog();

void gr_layout_open_child_dialog(const char* parent, const char* dialog, void* record, void (*closed)());
bool gr_layout_switch(const char* name);  // closes the layout that is open, without saving

// Of the dialogs below, when they are displayed: another layout is open.
void grRefreshFixedSizes();
void grRefreshCalculatedSize();
void grRefreshSheets();
void grRefreshSheetTables();

void grSheetsChanged(const std::vector<int>& deleted);  // the sizes offer and name them
