#pragma once

// The names of the settings that the attribute folders hold, without their ending, and the menus that offer them.

#include <string>
#include <vector>

struct grListItem_s {
    int value;
    std::string name;
};
using grNames_t = std::vector<std::string>;

// For menus, so never empty (" " then): the pinned names in their order, "standard", the others by bytes. Extra entries have the value 0.
std::vector<grListItem_s> ListAttributeFiles(const std::string& extension, const grNames_t& extra = {}, const grNames_t& pinned = {});
grNames_t ListAttributeFilesToVector(const std::string& extension, const grNames_t& extra = {}, const grNames_t& pinned = {});
std::vector<grListItem_s> ListAttributeFilesToArrays(const std::string& extension, const std::string& subfolder);  // in search order

// An option menu of the current dialog, or with mode 1 of the selecting toolbar. The first name is chosen.
void FillAttributeFileFieldEx(const char* field, const char* extension, int mode, const grNames_t& extra, const grNames_t& pinned);
void FillAttributeFileField(const char* field, const char* extension, int mode);
void FillAttributeFileOptionMenu(const char* field, const char* extension);
void RefillAttributeFileOptionMenu(const char* field, const char* extension);  // the record's choice stays while it is listed

// Folders are read once, until the cache is cleared. Who needs a fresh list of model, project and firm switches it off for that time.
void ClearAttributeFileCache();  // after files in attribute folders have changed
bool IsAttributeFileCacheOn();
void SetAttributeFileCacheOn(bool);
