#pragma once

// The dialog that clones a drawing for the selected objects, and the list of drawings of another model for it.

int diaShowDrawingCloningDialog();
int diaCloneSelectedDrawingsCB();                                    // as its button does. 8: it is closed
void gr_set_cloning_dialog_buttons(bool hasPattern, bool canClone);  // what is selected has changed
