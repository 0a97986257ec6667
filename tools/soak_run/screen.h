#pragma once

// What a user sees of the dialog kit: whatever its lists hold at the moment, so that new actions and dialogs need no line here.

#include <functional>
#include <string>
#include <vector>

#include "fenestra/inside/tree.h"

using Objects_t = std::vector<fenestra::Object_s*>;  // good until the next step

Objects_t objectsBelow(fenestra::Object_s& parent, const std::function<bool(const fenestra::Object_s&)>& isWanted);  // not hidden or greyed
Objects_t enabledActions();                 // but for the end of the program
Objects_t actionsOfMenu();                  // those of them that the menu shows
Objects_t onlyCommands(Objects_t actions);  // that wait for picks
fenestra::Object_s* shownMenu();
std::vector<std::string> openDialogs();
std::vector<std::string> openViews();  // their work areas
