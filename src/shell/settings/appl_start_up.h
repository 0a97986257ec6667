#pragma once

// Between the settings and the main frame: resource folders, dialogs, components, handlers of the dialog kit.

#include <array>
#include <string>

void applStartUp(int skipApplications);  // not 0: without the list of component applications
int applPrepareComponentToolbars();      // 1
std::string applGetMacroDirectory();     // the global and perhaps a local folder, joined by ';'

// The global and the local folder for "modeling" or "drawings", made where they were missing; empty where there is none.
// The firm's own folder is never made anew: what is missing there is its server.
std::array<std::string, 2> applMacroFoldersFor(const std::string& kind);
