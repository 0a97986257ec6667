#pragma once

// While objects.inp is read, its attributes are held against the definitions that the model has, and give way to them.

#include <string>

#include "dialogs/object/engine/definitions.h"

void od_start_definition_check();
void od_finish_definition_check();
void od_tell_definition_fault(const std::string& fault);  // of a file that could not be read; the user hears of it
bool od_tell_definition_faults();                         // once more, those of the latest check; false when there was none
void od_check_attribute_definition(const od_attribute_s&, int context, const std::string& objectDialog, const std::string& tabPage = {});
void od_check_current_attribute(int context);  // not in "tab"
