#pragma once

// What the main frame shows of the open model, and what must not outlive it.

void cmdUpdateMenuStates(int isModelOpen);
bool cmdAreModelMenusOn();                    // a model is open, and no plan
int cmdUpdateFrameTitle(const char* suffix);  // behind the model's folder, such as " (Loading)"; null for none. 1
bool cmdHasModelFolder();
void cmdLoadSoftwareFont();      // and the other services of views, once at the start
void cmdCloseModelDialogs();     // catalogs, options, phases
void cmdClosePropertyDialogs();  // they would give the next model what they show of this one
void cmdCloseOtherDialogs();     // all that aren't about the program itself
void cmdClearTableLog();         // nothing can be undone any more
