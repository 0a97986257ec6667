#pragma once

// The four small texts of the main frame's status bar. Its message: base/messages/status_message.h.

void diaUpdateStatusBar();   // all of them
void diaUpdatePickStatus();  // letters for switches and locked coordinates, and the hierarchic level
void diaUpdateMiddleButtonStatus();
void diaShowCurrentPhase(int phase);

// How much is selected. Counts again when there are no more objects; else adds, and shows only every hundredth.
void diaUpdateSelectedCount(int moreObjects, int morePieces);
void diaSetSelectedCountStatus(int moreObjects);
