#pragma once

// Redraws of changed objects wait in a queue.

void PlotBufferInit();
int PlotBufferFlush();                                                   // 1 when everything was drawn
void PlotBufferClose();                                                  // forgets what waits
int PlotBufferAddListener(int type, int (*function)(int kind, int id));  // asked before a redraw (kind 1) or a removal (0): 1 allows it. 1
