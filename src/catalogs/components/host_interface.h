#pragma once

// A host program may have a catalog of components of its own. Here it has custom components exported and imported, hands over what a user
// has picked in it, and sets the callbacks by which it is asked and told. Null takes a callback back. Texts are valid during the call only.

#include <string>
#include <vector>

#include "base/process/vg_export.h"

using catalogHostPicker_t = void (*)(const char* dialog, const char* field);
using catalogHostRulePicker_t = void (*)(const char* callback);
using catalogHostUpdate_t = int (*)();
using catalogHostData_t = char* (*)(const char* const* components, int count);  // the answer comes from malloc, and is freed here
using catalogHostText_t = void (*)(const char* text);
using catalogHostValue_t = void (*)(const char* key, const char* value);

VG_EXPORT void diaNewComponentCatalogSetCatalogPickerCallback(catalogHostPicker_t);  // kept: components are picked in our own catalog
VG_EXPORT void diaNewComponentCatalogSetCatalogPickerForAutoconnectionCallback(catalogHostRulePicker_t);  // the same
VG_EXPORT void diaNewComponentCatalogSetUpdateComponentCatalogModelCallback(catalogHostUpdate_t);         // components have changed
VG_EXPORT void diaNewComponentCatalogSetGetCatalogXmlDataCallback(catalogHostData_t);     // what a package keeps for the host
VG_EXPORT void diaNewComponentCatalogSetGetCatalogThumbnailsCallback(catalogHostData_t);  // paths of pictures, one a line
VG_EXPORT void diaNewComponentCatalogSetImportCallbacks(catalogHostText_t xml, catalogHostText_t text);  // what an imported package kept

// Packages (".uel"). The import tells the names of components ("ComponentName") and what the package kept: "CatalogXmlData",
// "CatalogTxtData". 0: nothing was written, or not all came in.
VG_EXPORT int catalogExportUserConnections(const char* const* names, int nameCount, const char* path, const char* modelFolder,
                                           const char* xml, const char* const* thumbnails, int thumbnailCount, int isSilent);
VG_EXPORT int catalogImportUserConnections(const char* path, const char* modelFolder, catalogHostValue_t);

VG_EXPORT int catalogPickerSetAutoConnection(int component);  // into the selected rule; 0: there is no component
VG_EXPORT int catalogPickerSetComponentNameField(const char* dialog, const char* field, const char* component);  // 0

// For the catalog. Without a callback the answers are 0 and empty.
int dccCallUpdateComponentCatalogModel();
std::string dccGetCatalogXmlDataFromHost(const std::vector<std::string>& components);
std::vector<std::string> dccGetCatalogThumbnailsFromHost(const std::vector<std::string>& components);
void dccCallImportXmlCallback(const std::string&);
void dccCallImportTextCallback(const std::string&);
