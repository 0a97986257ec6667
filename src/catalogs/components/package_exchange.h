#pragma once

// Custom components on their way between models: packages (".uel") with what they use, their entries in the catalog and their pictures.
// Silent runs ask and tell nothing.

#include <string>
#include <vector>

bool dccExportUserConnectionList(const std::vector<std::string>& names, const std::string& path, const std::string& modelFolder,
                                 bool isSilent);

// Asks before it replaces a component, unless it keeps all that are there. A cancelled import changes nothing. True: all that were wanted
// came in.
bool dccImportUserConnections(const std::string& path, const std::string& modelFolder, bool& areProfilesChanged, bool keepsExisting,
                              bool isSilent);
