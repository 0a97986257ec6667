#pragma once

// The dialog "save as". With the modes "save_shared_as_single" and "save_shared_as_multi" it is not for the open model: it opens a shared
// one and makes a copy that takes no part in sharing, for one user or on a server. 1 when the dialog is shown.

#include <string>

int diaOpenSaveModelAsDialog(const char* mode, const std::string& sharedFolder, const std::string& sharedName, const std::string& server);
int diaShowSaveModelAsDialog(const char* mode);  // from the menu
