#pragma once

#include <string>

// Before a file that a user has named is written. The kit's file box doesn't ask, as it doesn't know what the file is for.
bool diaMayReplaceFile(const std::string& path, const std::string& title);  // true also when there is none yet
