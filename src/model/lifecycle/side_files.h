#pragma once

// The files that are saved together with the model's database: its attribute definitions and its options. While a model has files for each
// user (autosave, shared models), theirs lie in the autosave folder with the user's name behind them.

#include <string>

std::string cmdGetEnvironmentFile(const std::string& modelFolder);  // the attribute definitions
bool cmdSaveSideFiles(bool systemSave);                             // all or none
void cmdRemoveUserLocalCopies();
void cmdTellMissingSideFiles();  // a model that was mailed without them has the settings of this environment

// The database of this name to read: the user's, else the model's; it may be missing. A damaged one is told of and kept as "….damaged",
// and its backup takes its place.
std::string cmdChooseSideFile(const std::string& modelFolder, const std::string& name);
