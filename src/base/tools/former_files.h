#pragma once

// The workshop takes all that lies in a folder of NC files or prints. What is valid no longer moves to FOLDER_old beside it, where no file
// takes the place of another.

#include <string>

bool toolIsInModel(const std::string& folder);  // elsewhere other models may have their files
std::string toolFormerFolder(const std::string& folder);
bool toolMoveToFormer(const std::string& folder, const std::string& file);
bool toolKeepFormer(const std::string& folder, const std::string& file, const std::string& bytes);  // what it was until it was replaced
