#pragma once

// Property dialogs of model objects by name.

int dia_display_object_dialog(const char* dialog);                       // "part_attrib"; 1
int dia_set_dialog_from_selection(const char* mode);                     // the dialog of what is selected, with its values; 0: none
int dia_open_component_dialog_by_name(const char* name, int component);  // of a plug-in or component; 1 opened
int dia_show_macro_list();
