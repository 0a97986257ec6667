#pragma once

// The phase manager lists and edits the phases, and connects them with the selected objects. Every edit is committed at once.

bool diaDisplayPhaseManager();     // or raises it
int diaShowPhaseManager();         // the same for menus; 1
void diaUpdatePhaseManagerList();  // when it is displayed
