#pragma once

#include <string>
#include <vector>

// Callbacks of fields in object dialogs whose values come from catalogs. All answer 0.

// Menus, which begin with "Default" and keep their choice while they still offer it. One that depends on another is found by its name
// when the last argument is empty.
int dia_od_fill_bolt_standard_menu(const char* dialog, const char* field);
int dia_od_fill_bolt_size_menu(const char* dialog, const char* standardField, const char* sizeField);
int dia_od_fill_stud_standard_menu(const char* dialog, const char* field);
int dia_od_fill_stud_size_menu(const char* dialog, const char* standardField, const char* sizeField);  // and the lengths
int dia_od_fill_stud_length_menu(const char* dialog, const char* sizeField, const char* lengthField);
int dia_od_fill_site_workshop_menu(const char* dialog, const char* field);
int dia_od_fill_slot_type_menu(const char* dialog, const char* field);
int dia_od_fill_slot_direction_menu(const char* dialog, const char* typeField);  // only slots have a direction and a length

// What the menu of a field offers: bolt sizes, stud sizes or stud lengths, by its kind of unit
std::vector<double> od_offered_sizes(int unitKind, const std::string& field);

// Text fields, and the buttons beside them
int diaSelectProfileForFieldCB(const char* dialog, const char* field, const char* checkBox);
int diaSelectMaterialForFieldCB(const char* dialog, const char* field, const char* checkBox);
int dia_select_rebar_cb(const char* dialog, const char* button, const char* parameter);
int dia_select_component_cb(const char* dialog, const char* button, const char* field);  // 1: the catalog is open
