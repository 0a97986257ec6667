#pragma once

// Property dialogs of model objects: by their names, and from the objects.

#include <functional>

class coCommonObject_c;

// --- By the name of the kit's dialog: "part_attrib"

int dia_display_object_dialog(const char* dialog);        // with its applied values; 1
void* dia_find_object_dialog_record(const char* dialog);  // these values; null when there are none
int dia_apply_cb(const char* dialog);                     // its buttons; 1
int dia_modify_cb(const char* dialog);

// --- By the name of the object dialog: "beam", "joint". All but the second leave the current object dialog as it is.

int dia_open_object_dialog_by_name(const char* objectDialog);           // 1 shown or raised
int dia_set_object_dialog_class(const char* objectDialog, int number);  // or else class 0; 1 when one is current
int dia_get_object_dialog_handle(const char* objectDialog);             // its number; 0 without such a dialog
int dia_close_object_dialog(const char* objectDialog);                  // with its bolts, its welds and the catalogs opened from it

int dia_open_component_bolt_dialog(const char* dialog);  // buttons of a component's kit dialog; 0
int dia_open_component_weld_dialog(const char* dialog);
int dia_open_component_dialog_by_name(const char* name, int component);  // of a plug-in or component; 1 opened
int dia_show_macro_list();

// --- With the values of an object. In the mode "object_attr" only user-defined attributes are read. 0: no dialog was filled.

int dia_set_dialog_from_object(int id, int sub, int type, const char* mode);  // the type matters only for views
int dia_set_dialog_from_selection(const char* mode);                          // the first selected object that has one
int dia_set_dialog_from_custom_object(const coCommonObject_c&);               // the current object dialog; 1
void dia_set_reference_model_dialog_handler(std::function<void(int id)>);
