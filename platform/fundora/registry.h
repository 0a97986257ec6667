#pragma once

// The registry under its old names. Root 1 is the user's, 2 the machine's, which is read-only.

#include <string>
#include <string_view>

bool tool_reg_query_dword_value(int root, std::string_view key, std::string_view name, int& out);  // false leaves `out` as it was
bool tool_reg_set_dword_value(int root, std::string_view key, std::string_view name, int value);

namespace tools {
std::string reg_query_string_value(int root, std::string_view key, std::string_view name);  // empty when there is none
std::string reg_enum_keys(int root, std::string_view key, int index);                       // subkey by number; empty at the end
}  // namespace tools
