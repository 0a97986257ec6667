#pragma once

// The fields of the part dialogs. They are bound to the applied values, but reading and writing them here leaves those as they are.

#include "corpa/records/part.h"
#include "dialogs/parts/part_attributes.h"

bool dia_display_part_dialog(dia_part_dialog_entry_t&);  // with the applied values; it becomes the current dialog

// The others mean the current dialog, which is that of the row.
dia_part_attr_t dia_part_dialog_read_fields(dia_part_dialog_entry_t&);  // toggles that it doesn't have are off
void dia_part_dialog_write_fields(dia_part_dialog_entry_t&, const dia_part_attr_t&);
void dia_part_dialog_set_enable_toggles(int value);
void dia_part_dialog_set_kind_fields(const db_part_s&);  // hides and greys what doesn't apply to this part
