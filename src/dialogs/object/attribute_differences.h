#pragma once

// Conflicting definitions of attributes that the user does not want to see again, each as a text.

#include <string>
#include <vector>

std::vector<std::string> diaGetHiddenAttributeDifferences();
void diaSetHiddenAttributeDifferences(const std::vector<std::string>&);
