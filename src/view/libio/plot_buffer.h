#pragma once

// Redraws of changed objects wait in a queue.

void PlotBufferInit();
int PlotBufferFlush();  // 1 when everything was drawn
