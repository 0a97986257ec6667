#pragma once

#include <string>
#include <string_view>

class cmdSaveModel_ci {  // "save as", for dialogs. The folder ends with a separator
public:
    static bool cmdSaveModelAsFlag0(std::string_view name, std::string_view folder);
    static bool cmdSaveModelAsFlag1(std::string_view name, std::string_view folder);  // without questions; an existing model is refused
};

bool cmdSaveModelTo(const std::string& database, bool interactive);  // once all questions are answered; tells the user when it fails
int cmdShowInvalidModelNameMessage(const char* title);               // a label key; 1
