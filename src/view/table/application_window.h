#pragma once

// The windows of views. A view has up to eight, each a row (db_applwindow_s) of the model; the windows on the screen follow the rows.

#include <string>
#include <vector>

#include "corpa/records/service_records.h"

std::string gr_make_window_name(int window, int view);   // "View_01 window_1"; windows 1 to 8, views 1 to 10
std::string applGetViewIndexName(int view, int window);  // the same, all views of drawings being 10; empty for wrong numbers
std::string applGetViewFirstWindowName(int view);
std::vector<int> applGetViewWindowNumbers(int view);  // ascending

// window 0: the first free number. The placement is that of the view when it has one. The number of the window, 0 when none was added.
int applAddViewWindow(int view, int window, const double (&area)[4], int (&placement)[4], const std::string& title);
int applWindowRowChanged(const db_applwindow_s* now, const db_applwindow_s* old);  // called by the model. 0
void applShowWindow(const db_applwindow_s&);
void applDeleteWindow(int window, int view);
void applAttachViewPopupMenu(int view, int kind);

std::string applMakeWindowTitle(const std::string& source, int view);  // "View_01" and the view's name: "View 1 - Plan"
void applSetViewWindowTitle(int view, const std::string& source);

// How new work areas appear: inside the parent frame of windows, or docked with a toolbar. Each answers the value before.
bool applIsMdiMode();
bool applSetMdiMode(bool);
std::string applExchangeWindowToolbar(const std::string& toolbar);

void applSetDeletingWorkAreaName(const char* name);  // which work area the dialog kit is deleting itself; "" afterwards
int applResetWindow();                               // forgets windows of the model that are not on the screen. 0
