#pragma once

#include <string>
#include <vector>

// Open dialogs when the units change. Before: they take over what their fields show. After: they show it again in the new units.
// `excluded` is the dialog that changes the options.
void untReadBackDialogsAfterUnitChange(const char* excluded);
void untRefreshDialogsAfterUnitChange(const char* excluded);

int untRefreshUnitLabels(int parent, const char* type);           // kit objects named Unitlabel_<quantity>_<anything>; returns how many
std::vector<int> untListDialogs();                                // kit objects, frame by frame
std::string untOpenDialogName(int dialog, const char* excluded);  // makes it current; empty for the excluded one
