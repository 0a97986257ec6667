#pragma once

// What a part dialog accepts. A field is checked when the user leaves it, and all are before Apply and Modify.

#include "dialogs/parts/part_attributes.h"

// The fields of the current dialog, which is that of the row; for Modify only those whose toggles are on. Profile and material are
// rewritten as the catalogs spell them. Null, or the key of the first error: "part_err_profile".
const char* dia_part_attr_check(dia_part_dialog_entry_t&, bool forModify);
void dia_report_check_error(const char* key);
