#pragma once

// What the command validator found, for the running command and the user.

#include <set>

bool validatorAnswerSplitCodes(const std::set<int>& reasons);  // true: the command may go on
