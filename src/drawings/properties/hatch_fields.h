#pragma once

#include <string>

// The pattern that was picked goes into the menu of patterns, as if it had been chosen there.
void gr_hatch_choose(const std::string& dialog, const std::string& menu, const std::string& pattern);
