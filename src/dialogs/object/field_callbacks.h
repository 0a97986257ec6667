#pragma once

// What the fields of dialogs that are built from input definitions call.

#include <string>

// Makes the object dialog of a component current, given by name or by number.
bool dia_select_component_object_dialog(const std::string& text);
// The button beside a field "…attrfile…" lists the attribute files of the component in the field "…name…".
int dia_select_attribute_file_cb(const char* dialog, const char* button);

// Support conditions of analysis settings: the fields that depend on this one follow it. 0: the dialog is no displayed object dialog.
int dia_support_condition_cb(const char* dialog, const char* field);
int dia_use_restraints_cb(const char* dialog, const char* field);
int dia_restraint_section_cb(const char* dialog, const char* field);
int dia_restraint_combination_cb(const char* dialog, const char* field);
int dia_restraint_type_or_spring_cb(const char* dialog, const char* field, const char* attribute);  // "UX_TYPE" … "RZ_SPRING"

// An option menu of the current dialog gets "None", the object groups and the older selection filters, and shows this value.
void dia_fill_object_group_menu(const char* value, const char* field);

bool dia_apply_surface_treatment_to_object(int id);  // the named one of the surface treatment dialog; false when there is none
