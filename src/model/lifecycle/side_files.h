#pragma once

// The files that are saved together with the model's database: its attribute definitions and its options. While a model has files for each
// user (autosave, shared models), theirs lie in the autosave folder with the user's name behind them.

#include <string>

std::string cmdGetEnvironmentFile(const std::string& modelFolder);  // the attribute definitions
bool cmdSaveSideFiles(bool systemSave);                             // all or none. False fails the save
void cmdRemoveUserLocalCopies();
