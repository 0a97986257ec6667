#pragma once

// The dialogs of user-defined attributes: filled from objects, opened, and applied to new objects.

#include <string>

// Into the current object dialog
int uda_read_object_into_dialog(int id, int subDialog, int objectType);  // 0: the object is of another type
void uda_refresh_from_selection(int objectType);
int uda_read_into_dialog_or_default(int id, const std::string& objectDialog);  // -1: no object. 0
int od_clear_current_dialog_values(int subDialog);                             // 1

// These leave the current object dialog as it is.
void od_update_user_attribute_dialog(const char* objectDialog, int id = 0);  // shows those of the object; 0: of what is selected first
void uda_read_project_into_dialog();
int uda_open_object_dialog(const std::string& objectDialog);  // 0 when it is only raised

// A new object gets the values that were last applied, when the dialog is one of its type. 0
int ApplyUserAttributesToObject(int id, const std::string& objectDialog);
void uda_apply_to_new_drawing(int drawing);
