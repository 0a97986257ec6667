#pragma once

#include <string>

int diaShowAutoConnectionDialog();  // 1 shown, as all here
int diaShowAutoConnectionSetupDialog();
int diaShowZoveVurazoruSetupDialog();  // defaults of components

std::string diaAutoConnectionCurrentRuleSetName();  // of connections; empty when no rule set is in use
