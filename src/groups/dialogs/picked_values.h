#pragma once

// The value of a rule, taken from objects that the user picks.

#include "groups/dialogs/rule_table.h"

bool StartValuePick(const char* dialog, diaRuleTableControl_ci&, bool fromDrawing,
                    bool isEmbedded);                                           // empties the value of the selected row
bool AddPickedObjectValue(diaRuleTableControl_ci&, const std::string& object);  // "1234", or with a piece "1234;2"
