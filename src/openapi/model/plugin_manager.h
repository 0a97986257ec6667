#pragma once

// The plug-ins that the .NET side has announced.

#include <string>

bool InitPluginManager(const char* assembly, const char* method);  // an empty table, then the method, which announces the plug-ins

struct plgPluginPage_s {
    std::string name;
    std::string definition;   // of the dialog: its name, or an input definition with pages
    bool hasNoPages = false;  // a definition, but none with pages
    bool isComponent = false;
};
void ResetPluginPages();  // to the first plug-in
bool NextPluginPage(plgPluginPage_s&);
