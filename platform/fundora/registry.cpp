/*
 * Passes registry calls on to the os functions and turns their optional answers into a bool or an
 * empty text.
 */
#include "fundora/registry.h"

#include "os/registry.h"

bool tool_reg_query_dword_value(int root, std::string_view key, std::string_view name, int& out) {
    const auto value = os::RegGetInt(root, key, name);
    if (value) out = *value;
    return value.has_value();
}

bool tool_reg_set_dword_value(int root, std::string_view key, std::string_view name, int value) {
    return os::RegSetInt(root, key, name, value);
}

std::string tools::reg_query_string_value(int root, std::string_view key, std::string_view name) {
    return os::RegGetString(root, key, name).value_or("");
}

std::string tools::reg_enum_keys(int root, std::string_view key, int index) {
    // The keys are listed anew at each call, so numbers may shift when keys are added or removed
    // between calls.
    const auto keys = os::RegKeys(root, key);
    return index >= 0 && index < static_cast<int>(keys.size()) ? keys[index] : "";
}
