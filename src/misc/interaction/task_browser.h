#pragma once

// The dialog of tasks and their objects. The name of a task is edited in its row.

int taskBrowserShow();              // 0
int taskBrowserGetTask();           // of the selected row or the one above it; 0: none, or the browser is closed
void taskBrowserRefresh(int task);  // after a change; that task's row is selected then. Nothing happens while it is closed
