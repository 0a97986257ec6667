#pragma once

// Load groups as ".lgr" files: fifteen lines for each group, a key, a tab and a value.

#include <span>
#include <string>

bool diaLoadMExportLoadGroups(std::string path, std::span<const int> groups);
bool diaLoadMImportLoadGroups(const std::string& path);  // adds them. False: no group can be read from it, and nothing is added
bool diaLoadMLoadDefaultLoadGroups();                    // of a new model
