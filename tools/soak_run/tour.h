#pragma once

#include <string>

#include "session.h"

// Starts every action, or presses every button of every dialog that an action opens, each in a copy of the process in which the script has
// been played. Tells what a user gets to see and what changes, a line for each; "NOTHING" is what nobody should find.
// Or saves pictures of the dialogs, below ".pictures" in the session's folder.
// The part is "actions", "dialogs" or "pictures", behind a blank perhaps a piece of the actions' names, or "2/8" for the second eighth of
// them.
void tour(Session_c& session, const std::string& script, const std::string& part, FILE* report);
