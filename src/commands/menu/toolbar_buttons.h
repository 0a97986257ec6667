#pragma once

#include <optional>
#include <string>

struct acmd_button_start_t {  // what a button of a toolbar starts
    std::string command;      // or the callback, where it has no command
    std::optional<std::string> parameter;
};
std::optional<acmd_button_start_t> acmd_toolbar_button_command(const char* frame, const char* toolbar, const char* button);
