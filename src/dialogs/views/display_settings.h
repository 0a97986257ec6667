#pragma once

// The dialog that says which kinds of objects a view shows, and how. OK hands that to the view properties; Modify applies it at once.

void diaDisplayDisplaySettings();
void diaRefreshDisplaySettings();  // its record has changed; nothing when it is not displayed
