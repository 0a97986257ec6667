#pragma once

#include <string>
#include <string_view>
#include <vector>

// A field of a filter may list several values: HEA* "with blanks" …
// Double quotes keep separators inside a value, \" stands for a quote itself. Appends to the values.
void sel_split_filter_values(std::string_view text, std::vector<std::string>& values, bool removeQuotes);

char sel_get_filter_separator();  // the user's choice; a blank unless there is one
