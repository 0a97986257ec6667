#pragma once

// "Save as": the open model goes on in a new folder. The old one stays as it is; until the new one is whole, it is a temporary folder
// beside its place.

#include <string>

bool cmdSaveModelToNewFolder(const std::string& database, bool interactive);
bool cmdSaveAsCheckDrawings(bool interactive);
bool cmdMakeModelFolder(const std::string& database);                // true when files can be written there. Tells the user else
int cmdReplaceFile(const std::string& from, const std::string& to);  // a file or folder, in place of an older one; 0 done, -1 nothing there
