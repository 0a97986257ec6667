#pragma once

#include <string>

// Drawings, NC files and reports need numbers that are up to date. Their commands ask here when they aren't.

// 1: the user is asked to number first, and the command may wait for it. Without a reason the numbers are just not up to date.
int numCheckNumberingBeforeDrawing(int selected, int modified, const std::string& reason = "");

bool numIsModifiedNumberingChecked();  // in that dialog
int numGetFullNumberingCheck();        // -1 while it is closed
