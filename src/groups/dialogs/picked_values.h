#pragma once

// The value of a rule, taken from objects that the user picks.

#include "groups/dialogs/rule_table.h"

// Empties the value of the selected row.
bool StartValuePick(const char* dialog, diaRuleTableControl_ci&, bool fromDrawing, bool isEmbedded);

std::string PickedObjectsText(std::span<const int> ids, std::span<const int> subIds);  // "1234 1235", with pieces "1234;2 1234;3"
bool AddPickedObjectValues(diaRuleTableControl_ci&, const std::string& objects);       // all, or none when the list gets too long
