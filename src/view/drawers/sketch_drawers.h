#pragma once

// Items of the cross-section sketch that is being edited.

void drDrawSketchItemById(int item, int sketch);  // anew
void drEraseSketchItem(int item);                 // the parts of it
