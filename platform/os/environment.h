#pragma once

#include <string>
#include <string_view>

namespace os {

// First thing in the process: USERNAME, COMPUTERNAME, TMP, TEMP and USERPROFILE where they are missing, and the C locale "C.UTF-8".
void PrepareEnvironment();

// Names ignore the case of letters when the exact one is missing. User-interface thread only, while no worker reads the environment.
std::string GetEnv(std::string_view name);  // empty when missing
void SetEnv(std::string_view name, std::string_view value);
void UnsetEnv(std::string_view name);

enum class Folder_e { Home, Documents, Settings, Data, Cache, Runtime, Temporary, Common };
std::string KnownFolder(Folder_e);  // made when missing, except Common (/etc/vorskgirdex)

std::string ExecutablePath();
std::string ModulePath(const void* function);  // the library that holds a function

}  // namespace os
