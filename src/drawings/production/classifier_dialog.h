#pragma once

// The dialog of the object-level settings: one table for each kind of drawing, and one for views (classifier.h).

#include <span>

#include "drawings/production/classifier.h"
#include "fenestra/binding.h"

std::span<const da_field_t> gratClassifierColumns();
void gratShowClassifierTable(int kind);                           // it opened
void gratTakeClassifierTable(int kind);                           // it was applied
bool gratLoadClassifierTable(int kind, const std::string& file);  // "steel.wclassif"; false leaves the table
bool gratReadClassifierTable(int kind, gratRows_t& rows);         // false: the dialog is not displayed

// The Yes or No in the properties of the drawing: without rows it can only be No.
enum gratSwitch_e { GRAT_SWITCH_TELLS_WHAT_IS, GRAT_FIRST_ROWS_TURN_IT_ON, GRAT_ROWS_TURN_IT_ON };
bool gratUpdateObjectLevelSettingsSwitch(const char* dialog, gratSwitch_e = GRAT_FIRST_ROWS_TURN_IT_ON);
