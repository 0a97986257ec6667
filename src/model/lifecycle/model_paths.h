#pragma once

// Where models lie.

#include <string>
#include <string_view>

// The whole path, without "..", and spelled as on the disk: the program changes its current folder with each model.
std::string cmdModelFolderPath(std::string_view typed);
std::string cmdDatabasePathOfFolder(std::string_view folder);  // models/Bridge: models/Bridge/Bridge.db1
void cmdTakeNameOfFolder(const std::string& folder);           // the files of a model whose folder was renamed
void cmdRememberLastModel(const std::string& database);        // the open dialog begins there
