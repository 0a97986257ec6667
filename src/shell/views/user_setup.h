#pragma once

// The user setup file, "qz_user.<name>" in the model folder: which model views were open, and how the user had set the working switches.

#include <string>
#include <vector>

int applReadViewSetup(std::vector<int>* views);  // adds the row identifiers of the views; null: only the switches. 0
bool applHasViewSetup();                         // false: this user has never opened the model, which others may have made or shared
void applWriteViewSetup();
void applRememberModelSwitches();  // when a drawing opens, which has switches of its own: the file keeps those of the model
bool applUseUserDefaults();        // false: the file keeps only the views (option QZ_NO_USER_DEFAULTS, asked once)

void applApplyColorLine(const std::string& line);  // "CC16 …": the user's own colours of the colour chooser
