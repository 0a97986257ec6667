#pragma once

// The top of an object group dialog, which must be the current one: its menu of files, and the check boxes that tell for which kinds of
// filters the rules are saved.

#include <string>

struct diaGroupFields_s {  // where it shows its file and these options; in a panel of another dialog they have names of their own
    const char* group;     // the name of its dialog, also if it is a panel
    std::string menu = "get_menu", save = "attrib_save", prefix{};  // of the check boxes
};

void FillObjectGroupFileMenu(const diaGroupFields_s&, const std::string& chosen);
void SetFilterSavingCheckBoxes(const diaGroupFields_s&);  // its own kind, and those that have a file of the chosen name
bool ShowSavingOptions(bool);
void UpdateNoTypeSelectedWarning(const diaGroupFields_s&);
bool SaveObjectGroupOfPanel(const diaGroupFields_s&, const std::string& name);  // false: refused, or told to the user

// The buttons. The command "save_as" takes the name from "saveas_file", any other from the menu.
int diaObjectGroupSaveBCB(const char* dialog, const char* button, const char* command);
int SaveObjectGroupOfOwnKind(const char* dialog, const char* name);
