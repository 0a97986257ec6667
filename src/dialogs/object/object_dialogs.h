#pragma once

// Object dialogs: the dialogs of model objects with their attributes, each held in classes.

struct od_class_s;

od_class_s** od_current_object_dialog();                                   // where the current one stands; null inside when there is none
bool od_select_object_dialog_for_dialog(const char* dialog);               // makes the one of this kit dialog current; false without one
int od_find_class_and_apply(int number, od_class_s** current);             // reads the class's values from the fields
int od_set_dialog_fieldvalues_by_class(int number, od_class_s** current);  // and writes them there

// An attribute without a mark is not applied. Its value stands in square brackets when the objects differ.
bool od_is_attribute_unmarked(const char* dialog, const char* field);
int od_set_attribute_mark(const char* dialog, const char* field);
bool od_is_other_object_dialog(const char* dialog);  // it has an object dialog, which is not that of parts, joints or macros
void od_close_all_object_kit_dialogs();
bool od_read_dialog_record(int id, const char* dialog);  // the object gets the user attributes of the dialog
