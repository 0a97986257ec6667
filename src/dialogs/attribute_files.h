#pragma once

#include <string>

std::string diaFindAttributeFile(const char* extension, const char* name);  // in the attribute folders of model, project, firm; else ""
