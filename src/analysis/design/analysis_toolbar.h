#pragma once

// The toolbar of the active analysis model: which load group, combination, type of result and parts the view of results is about.

int vamToolbarRefresh();        // 1; 0 when something could not be filled, as without an active model
void vamToolbarShowLoadCase();  // the one whose curves are shown
int vamToolbarClearLoads();     // 1
