#pragma once

// The dialog with the views that have names, in two lists: those that are closed and those that are open.

#include <string>

void diaDisplayNamedViews();
bool diaIsNamedViewsDialogOpen();
int diaRefreshViewLists();  // after views were opened, closed, renamed or deleted. 0
void diaSelectVisibleView(int view);
int diaFindViewByName(const std::string& name);  // the number of the first one; 0 none
void diaReportTooManyViews();
