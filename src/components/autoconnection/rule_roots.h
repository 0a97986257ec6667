#pragma once

#include <string>
#include <vector>

std::vector<std::string> diaGetRuleRootNames(int kind);  // the rule groups: 1 of the automatic connection, 2 of the automatic defaults
