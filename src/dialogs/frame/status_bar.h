#pragma once

// The five texts of the main frame's status bar.

// The message of commands: two parts, shown as "prompt -- info" and added to the message log. Null keeps a part as it is.
int diaPrintStatusMessage(const char* prompt, const char* info);
void diaKeepMessageBesidePrompt();  // the dialog kit has just written what a command expects next, over a message that nobody has read yet

void diaUpdateStatusBar();   // the other four
void diaUpdatePickStatus();  // letters for switches and locked coordinates, and the hierarchic level
void diaUpdateMiddleButtonStatus();
void diaShowCurrentPhase(int phase);

// How much is selected. Counts again when there are no more objects; else adds, and shows only every hundredth.
void diaUpdateSelectedCount(int moreObjects, int morePieces);
void diaSetSelectedCountStatus(int moreObjects);
