#pragma once

// Modify: the selected parts get those values of a part dialog whose toggles are on. Parts that are locked, or that the dialog is not for,
// stay as they are. The caller completes the change.

#include <string>

#include "dialogs/parts/part_attributes.h"

void dia_modify_selected_parts(const dia_part_dialog_entry_t&, dia_part_attr_t values);

// Whether the dialog of the object type ("column") is for the part. Those of beams are for all parts.
bool dia_is_for_part(const std::string& objectDialog, int part);
void dia_tell_left_out(const std::string& objectDialog, int count);  // parts that it is not for

// Whether a selected column would get its bottom level above its top level.
bool dia_turns_columns_over(const dia_part_dialog_entry_t&, const dia_part_attr_t& values);
