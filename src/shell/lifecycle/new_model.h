#pragma once

// Creating a model, and the attribute sets "standard" with which it starts.

#include <string>
#include <string_view>

class cmdNewModel_ci {  // the new-model command, for dialogs and other programs
public:
    // Single user: 1; else a model of that server. Mode 1 and 2: neither saved nor given a grid and views.
    static bool cmdNewModelDialog(std::string_view name, std::string_view folder, int singleUser, std::string_view server, int mode);
    static bool cmdCheckNewModelName(const std::string& database, std::string_view name);  // true when it is taken; the user was told
};

int cmdSetNewModelRequest(int word);  // 1: files are synchronised after a shared model was created. Back to 0 with each new model. 1
int cmdGetNewModelRequest();

bool cmdSaveStandardAttributes();                  // of the main dialogs; all were written
int cmdLoadStandardAttributes(bool withAnalysis);  // 1
