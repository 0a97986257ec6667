#pragma once

#include <string>

int dotdiaNotifySetSettings();    // tells the .NET side that settings of dialogs, such as units, have changed; 1
int dotdiaInitDotNetDialogs();    // at the start: settings, then dialogs; 1
int dotdiaReloadDotNetDialogs();  // for another model; 1

struct macroParamList_t;
int dotdiaLoadAttributeFileToStack(const std::string& dialog, const std::string& file, macroParamList_t& values);  // of a plug-in
