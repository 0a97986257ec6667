#pragma once

// The check boxes beside the fields of drawing dialogs: they tell which values are applied to existing drawings and objects.

int gr_switch_on_enable_field(const char* dialog, const char* field, const char* enable);  // a field was edited. 0
void gr_switch_off_enable_field(const char* enable);                                       // these in the current dialog
