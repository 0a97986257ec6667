#pragma once

// The user-defined attributes of an object dialog, in a ".more" file beside that of its record.

struct dia_attr_dialog_t;

void diaLoadMoreFile(const dia_attr_dialog_t&, const char* set);
bool diaSaveMoreFile(const dia_attr_dialog_t&, const char* set);  // true also when the dialog has none
