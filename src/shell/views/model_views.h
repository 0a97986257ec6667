#pragma once

// The views of a model that is opened, reloaded, read in from others, or saved.

#include "corpa/records/service_records.h"

void applOpenModelViews();      // those that the user had open; offers the list of named views when there was none
int applReloadViews();          // after rows came from elsewhere. The number of rows
int applStoreViewGeometries();  // before a save
void applSyncViewWindows();     // closes views whose window is gone, corrects titles
void applCloseRemovedViews();   // whose rows are gone
bool applRegisterViewCompactingCallbacks();

void applReapplyFlaggedViews();  // views that depend on object groups, after a change of the groups
int applReapplyView(applView_t row);

// Before the user closes the window of a view. 0: something in it must be finished first.
int applViewFrameMayClose(int view);
int applViewFrameIsFree(int view);
