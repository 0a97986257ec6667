#pragma once

// A file in the model's folder for each user who has an analysis model active: "Frame.db6.locked.anna". It only warns others.

#include <string>
#include <vector>

bool analysisCreateLockFile(const std::string& analysisModel);  // of this user
bool analysisRemoveLockFile(const std::string& analysisModel);
std::vector<std::string> analysisListLockHolders(const std::string& analysisModel);  // the others
bool analysisConfirmLockedModel(const std::string& analysisModel);                   // asks when others have it; yes takes their locks away
