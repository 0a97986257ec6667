#pragma once

// A tree of keys with named values, in one text file. Root 1 is the user's, root 2 the machine's, which is read-only.
// Parts of a key are separated by '\' or '/'. Keys and names ignore the case of letters and keep their first spelling.
// Running programs share the file: saving applies only what this process changed. User-interface thread only.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace os {

std::optional<int> RegGetInt(int root, std::string_view key, std::string_view name);             // also a text that is a number
std::optional<std::string> RegGetString(int root, std::string_view key, std::string_view name);  // also a number
bool RegSetInt(int root, std::string_view key, std::string_view name, int value);
bool RegSetString(int root, std::string_view key, std::string_view name, std::string_view value);
bool RegDelete(int root, std::string_view key, std::string_view name = {});  // without a name the key with all below it
std::vector<std::string> RegKeys(int root, std::string_view key);            // in the order of creation
std::vector<std::string> RegNames(int root, std::string_view key);
bool RegFlush();  // saves; also done at exit. False when it could not be saved: the changes stay and are tried again

}  // namespace os
