#pragma once

// The way into the catalog of components: its callbacks, which send it commands, and what other parts of the program ask of it.

#include <string>
#include <utility>
#include <vector>

#include "fenestra/binding.h"

// A component was chosen in the table or among the pictures. "INTERRUPT" only ends what runs; other messages start the component, except
// where one is only picked. 0
int diaElementCreationCB(const char* dialog, const char* field, const char* message);
int diaElementTableDoubleClickCB(const char* dialog, const char* field);
int diaDisplayCollectionCB(const char* dialog);

da_handler_t catalogPopupCallback(const char* name);  // of an entry in a popup menu; null: there is none of that name

int catalogHideElementCatalogDialog();  // 0: the kit can't
int catalogShowSketchesInElementCatalog();

// To pick one component. Its number goes to the named callback, its name or number into the field of the other dialog.
int catalogOpenElementCatalogBrowser(const char* callback);
bool catalogOpenElementCatalogBrowserForField(const char* dialog, const char* field);

std::string catalogGetSelectedElementName(const char* dialog);                 // "" unless it is exactly one
using catalogThumbnails_t = std::vector<std::pair<std::string, std::string>>;  // component and its picture
void catalogGetComponentsThumbnails(catalogThumbnails_t& wanted);
bool catalogSetNewThumbnailName(const std::string& component);  // a custom part whose picture lies in the model's folder
void catalogSetComponentsThumbnail(const char* file);

void catalogExchangeComponents(const std::string& mode, const std::vector<std::string>& names);  // "uclExport", "uclImport" …
