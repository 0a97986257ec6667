#pragma once

int cmdPerformUndo();  // the last step; rings when there is none. 0
int cmdRedo();
