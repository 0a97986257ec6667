#pragma once

// Drawings, NC files and reports need numbers that are up to date. Their commands ask here when they aren't.

int numCheckNumberingBeforeDrawing(int selected, int modified);  // 1: the user is asked to number first, and the command may wait for it

bool numIsModifiedNumberingChecked();  // in that dialog
int numGetFullNumberingCheck();        // -1 while it is closed
