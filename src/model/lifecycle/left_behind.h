#pragma once

// What a broken session has left: the autosaved model with its settings, and the dialogs of components as they were then. The user may work
// on with the last saved version and think better of it; until he saves, all of it is kept where no autosave reaches it.

#include <string>

void cmdKeepLeftBehind(const std::string& database);       // before the model is opened as it was saved
void cmdReturnLeftBehind(const std::string& modelFolder);  // no autosaved version is there now: it is offered again
void cmdTakeLeftBehind(const std::string& database);       // before the autosaved version is opened: what belongs to it
void cmdForgetLeftBehind(const std::string& modelFolder);  // the model was saved
