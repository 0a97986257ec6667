#pragma once

// What the main frame shows of the open model.

void cmdUpdateMenuStates(int isModelOpen);
int cmdUpdateFrameTitle(const char* suffix);  // behind the model's folder, such as " (Loading)"; null for none. 1
void cmdLoadSoftwareFont();                   // and the other services of views, once at the start
