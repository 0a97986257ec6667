#pragma once

// The values of an object dialog's attributes, and its attribute files. Sub-dialog 1 is the object itself, 2 its bolts, 3 its welds.

#include <string>

class ToolFile_c;
struct od_class_s;

enum od_layer_e { OD_DIALOG_LAYER = 1, OD_APPLIED_LAYER = 2 };  // as the user edits them; as objects get them

bool od_select_object_dialog_by_kit_dialog_name(const char* kitDialog, const char* extension);  // false: it is no object dialog
std::string od_current_kit_dialog(int subDialog = 1);                                           // that shows the current dialog object

int od_dial_attr_to_applied_attr(int subDialog, od_class_s**);           // 0: a material was refused
int od_set_toggles_to_applied_and_dial_attr(int subDialog, int toggle);  // of the current object dialog
int od_set_row_toggle_fields(int subDialog, int value, od_class_s**);    // the check boxes in the current kit dialog

void od_read_attribute_file(ToolFile_c*, int subDialog, const char* kitDialog, od_layer_e);  // into the kit dialog when that is open
void od_write_attribute_file(ToolFile_c*, int subDialog, const char* kitDialog);
