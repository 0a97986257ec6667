#pragma once

// Saving the component that is open in the editor, and leaving the editor.

#include <string>

// Asks about saving; 1 closed. What the user wanted before: "new", "open", "ExitProgram"; the caller goes on with it.
int diaDisplayCloseCustomObjectEditorDialog(const char* next);
int diaDisplaySaveCustomObjectDialog(const char* next);    // 1 saved, or another name is asked for
int diaDisplaySaveCustomObjectAsDialog(const char* next);  // 1 shown

// What goes on when the dialog for another name is done: "save", "save as", "new", "open", "delete". Others: nothing.
void diaSetPendingModelCommand(const char* command);  // null changes nothing
bool diaRunPendingModelCommand();
