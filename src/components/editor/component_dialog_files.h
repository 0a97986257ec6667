#pragma once

// The dialogs of custom components, made from their definition files.

#include <string>

void diaRefreshCustomComponentDialog(int definition);
bool diaReloadCustomComponentDialog(const std::string& name);  // false: no custom component has this name
