#pragma once

// What the catalog of components asks and tells the user. Titles and messages are texts, keys those of labels.

#include <string>
#include <vector>

#include "catalogs/components/element.h"

bool catalogAskYesNo(const std::string& title, const std::string& message);  // closing the question means no
void catalogTell(const std::string& title, const std::string& message);
void catalogTellNotImported(const std::vector<std::string>& entries);  // "NAME: the reason"; silent without any
bool catalogConfirmDelete(const dccElements_t&);                       // names them, and how many objects go with them

enum catalogReplace_e { catalogReplace, catalogReplaceAll, catalogKeep, catalogCancel, catalogKeepAll };
int catalogConfirmCustomComponentReplace(const std::string& component, const std::string& furtherText);  // closing it means cancel

void catalogShowPathWarning(const std::string& path, const char* titleKey, const char* messageKey);  // which names [FILE] and [FOLDER]
void catalogShowWarning(const char* titleKey, const char* messageKey);
