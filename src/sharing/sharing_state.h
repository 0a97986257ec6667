#pragma once

// Whether the open model is shared, the way there and back, and the menu entries that follow it.

#include <string>

bool shrIsSharedModelWithRuntimeIds();
bool shrExcludeFromSharing(bool silent);        // true also when the user was asked and wants to keep it
bool shrStartSharing(const std::string& text);  // the text is kept for the sharing service. Nothing is saved yet

int shrSetSharingState(int state);  // by the service: 0 nothing goes, 1 only in, 2 in and out, 3 and 4 also new baselines. 1
void shrUpdateSharingCommands();
