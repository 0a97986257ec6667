#pragma once

// Items of the cross-section sketch that is being edited.

void drDrawSketchWithItems(int sketch);  // anew
