#pragma once

// The switches that tell which kinds of objects the user can pick in a drawing.

bool grseApplySelectSwitches();    // puts them into the toolbar, the library and the picker. true
void grseReleaseSelectSwitches();  // the picker serves the model again
