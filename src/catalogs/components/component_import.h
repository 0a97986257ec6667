#pragma once

#include <string>

// The custom components of a ".uel" file, into the model of that folder. False: nothing was imported.
bool catalogImportComponentFile(const std::string& path, const std::string& modelFolder, bool isReplacing, bool& hasProfiles);
