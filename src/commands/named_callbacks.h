#pragma once

#include <string>

// Runs a callback of the binding table by name, as tests and scripts do: the name, its parameter, then what was picked, each as a text:
// obj#12;15:1;ID…   pos#0:0:0;6000:0:0   poso#… an open line of points   posc#… a closed one   world#1 for all that follow
// Nothing runs without a pick. 0.
int acmd_execute_named_callback(const char* const* texts, int count);

std::string acmd_get_named_command();  // the command whose step runs that way; "command" for a step of several, "" when none runs
