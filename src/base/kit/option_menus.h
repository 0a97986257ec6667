#pragma once

#include <string>
#include <vector>

// New items for an option menu of the current dialog, whose values are the texts that they show. The chosen one stays when it is still
// there, else the first is chosen. False when there is no such menu.
bool diaSetOptionMenuTexts(const std::string& field, const std::vector<std::string>& texts);
