#pragma once

// Between the settings and the main frame: resource folders, dialogs, components, handlers of the dialog kit.

#include <string>

void applStartUp(int skipApplications);  // not 0: without the list of component applications
int applPrepareComponentToolbars();      // 1
std::string applGetMacroDirectory();     // the global and perhaps a local folder, joined by ';'
