#pragma once

// The dialogs in which the user edits the rules. What they show is the working list of a kind; OK and Apply make it the one that counts,
// and save it with the model.

#include <string>

int diaAutoConnectionSetPickedComponent(int component);  // into the selected row; 0: the dialog isn't open, or there is no component

bool diaShowComponentDefaults(const std::string& title, int component);  // of one component only
void diaShowRulesOfModel();                                              // in the open dialogs, after a model was opened
