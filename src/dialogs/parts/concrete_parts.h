#pragma once

// What the dialogs of concrete parts have beyond the others. Cast unit types: 0 precast, 1 cast in place.

#include <string>

bool dia_pour_phase_allowed(int castUnitType);
void dia_set_pour_phase_sensitivity(int castUnitType);  // in the current dialog

// New concrete parts are numbered by options, not by their dialogs.
std::string dia_concrete_part_prefix();
int dia_concrete_part_start_number();
