#pragma once

#include <optional>
#include <string>
#include <string_view>

// What a new model or user begins with: as the settings of the environment, the role and the firm say, else the program itself.
// Nothing for system options and unknown ones.
std::optional<std::string> optFirstValue(std::string_view option);
void optNoteFirstValue(const std::string& option, const std::string& text);  // as those settings are read
