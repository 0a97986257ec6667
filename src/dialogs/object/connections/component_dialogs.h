#pragma once

// The dialogs of components that are no connections: numbered ones in "macro", custom components and plug-ins in object dialogs of their
// own names. Those that dialog_dispatch.h and object_openers.h declare stand here too. Answers are 1 when done.

#include <string>

#include "corpa/records/component.h"

// --- The list of the numbered ones

int dia_macro_list_fill();  // of the current kit dialog; 0: there are none
void dia_macro_list_select_name(const std::string& name);

// --- Opening and Get. The current object dialog stays as it is.

int select_macro_dialog_by_class(int subDialog);  // of the current component of "macro"; it becomes the current kit dialog when it is open
int dia_open_component_dialog(const std::string& name);                        // with its applied values
int dia_open_custom_component_dialog(const std::string& name, int component);  // that of the current dialog object, as it is
int dia_set_dialog_from_macro_record(const db_macro_c_tag&, int subDialog);
int dia_set_dialog_from_custom_component(int component);        // also a connection
int dia_select_macro_dialog_for_record(const db_macro_c_tag&);  // its dialog is the current one then, with its values in the dialog layer
int dia_get_macro_values_cb(int component, int number);         // into the current object dialog; another one is refused in the status bar
int dia_get_plugin_dialog(const char* kitDialog, int component);
void dia_show_component_again(int component, int subDialog);  // also a connection, in its open dialog, which is the current one

// --- Modify, by the current dialog object. The caller completes the change.

int dia_modify_macros(int subDialog);  // the selected ones of its number; how many
int dia_modify_plan_macro(int subDialog);
int dia_modify_parametric_user_joints();  // the selected ones of its name; how many
int dia_modify_plugin_dialog(const char* kitDialog);
int diaComponentModifyCB(const char* kitDialog);  // the button "Create" of a macro or plug-in that takes no picks. 0

// For the model library: a stored component gets the values of its dialog, and is built anew.
int dia_apply_macro_attributes(int component);  // the applied ones
int dia_apply_macro_dialog_values(int component);

// --- Other objects with such dialogs

int dia_modify_pour_objects();
void grDrawingPluginDialogGet(const char* kitDialog);
void grDrawingPluginDialogModify(const char* kitDialog);
