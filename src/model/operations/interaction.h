#pragma once

// Ending what waits for the user. The running command is not touched: "INTERRUPT" ends that.

int ResetInteractiveState();   // picks in the views, a handle that is being dragged, and all of EndDotNetPickRequests; 1
int EndDotNetPickRequests();   // .NET code that waits for picks gets none, and what was changed so far becomes a step to undo; 1
void cmdResetPickerBuffers();  // nothing is picked for .NET code, neither in the model nor in the drawing
