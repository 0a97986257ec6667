#pragma once

// Custom components on their way between models: packages (".uel") with what they use, their entries in the catalog and their pictures.
// Silent runs ask and tell nothing.

#include <functional>
#include <string>
#include <vector>

struct dccHostData_s {  // what a package keeps for the catalog of a host program
    std::string xml;
    std::vector<std::string> thumbnails;  // paths; none: those that our own catalog shows
};

// False: there is no package, or an old one is as it was. Without data the host is asked for them.
bool dccExportUserConnectionList(const std::vector<std::string>& names, const std::string& path, const std::string& modelFolder,
                                 bool isSilent);
bool dccExportUserConnectionList(const std::vector<std::string>& names, const std::string& path, const std::string& modelFolder,
                                 bool isSilent, const dccHostData_s&);

// Asks before it replaces a component, unless it keeps all that are there. A cancelled import changes nothing. True: all that were wanted
// came in. Data are told by their keys: "ComponentName" for each one, then "CatalogXmlData" and "CatalogTxtData" if the package has them.
using dccImportData_t = std::function<void(const char* key, const std::string& value)>;
bool dccImportUserConnections(const std::string& path, const std::string& modelFolder, bool& areProfilesChanged, bool keepsExisting,
                              bool isSilent, const dccImportData_t& tell = {});
bool dccImportUserConnectionsAndCatalogData(const std::string& path, const std::string& modelFolder, bool& areProfilesChanged,
                                            bool keepsExisting, bool isSilent);  // the host gets its data
