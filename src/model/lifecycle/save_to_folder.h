#pragma once

// "Save as": the open model goes on in a new folder. The old one stays as it was saved last; until the new one is whole, it is a temporary
// folder beside its place. Whatever fails leaves the model open where it was.

#include <string>

#include "fundora/directory.h"

// Replaces a model that is there. Refuses any other folder that holds something, and folders inside or around the open model's.
bool cmdSaveModelToNewFolder(const std::string& database, bool interactive);
bool cmdSaveAsCheckDrawings(bool interactive);  // asks about drawings that have to be converted
bool cmdIsCurrentModelFolder(const std::string& database);

bool cmdCopyModelFiles(const JobName_s& from, const JobName_s& to);  // all but its database, lock and sharing; into a folder that exists
bool cmdMakeModelFolder(const std::string& database);                // true when files can be written there. Tells the user else
int cmdReplaceFile(const std::string& from, const std::string& to);  // a file takes the place of another; 0 done, -1 it doesn't exist
