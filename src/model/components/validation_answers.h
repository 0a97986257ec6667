#pragma once

// What the command validator found, for the running command and the user.

#include <set>

bool validatorAnswerSplitCodes(const std::set<int>& reasons);  // true: the command may go on
void cmdCheckEditableObjects(int code);                        // tells the user why objects cannot be changed
bool validatorAskConfirmation(int reason);                     // 4 to 7; true when the user agrees
