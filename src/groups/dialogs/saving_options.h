#pragma once

// The top of an object group dialog, which must be the current one: its menu of files, and the check boxes that tell for which kinds of
// filters the rules are saved.

#include <string>

void FillObjectGroupFileMenu(const char* dialog, const std::string& chosen);
void SetFilterSavingCheckBoxes(const char* dialog);  // its own kind, and those that have a file of the chosen name
bool ShowSavingOptions(bool);
void UpdateNoTypeSelectedWarning();

// The buttons. The command "save_as" takes the name from "saveas_file", any other from the menu.
int diaObjectGroupSaveBCB(const char* dialog, const char* button, const char* command);
int SaveObjectGroupOfOwnKind(const char* dialog, const char* name);
