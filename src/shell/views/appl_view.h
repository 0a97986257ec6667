#pragma once

// Views of the open model.

void applSyncViewWindows();                 // after opening: no views without a window, right titles
int applRegisterViewCompactingCallbacks();  // 1
int applViewFrameMayClose(int view);        // 0: it shows a sketch that has to be closed first
int applViewFrameIsFree(int view);          // 0: it shows a cross section that is being edited
