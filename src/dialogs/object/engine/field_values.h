#pragma once

// Values between the fields of the current kit dialog and the attributes of the current dialog object. Missing fields are passed over.

#include <optional>
#include <string>

#include "dialogs/object/engine/records.h"

// --- One field, by its name

std::optional<int> od_read_field(const std::string& field);  // a check box, or a menu of integers
std::optional<std::string> od_read_text_field(const std::string& field);
void od_read_int_field(const std::string& field, int& value);  // blank: unset. No number: it stays
void od_read_double_field(const std::string& field, double& value);
void od_read_option_field(const std::string& field, int& value, int offset);

// The second state greys the field, differing values hide it. False: there is no such field, or a menu has no such entry.
bool od_write_field(const std::string& field, int value, od_state_e = OD_ONE_VALUE);
bool od_write_field(const std::string& field, const std::string& text, od_state_e = OD_ONE_VALUE);
bool od_set_int_field(const std::string& field, int value, od_state_e = OD_ONE_VALUE);  // as a text, empty when unset
bool od_set_double_field(const std::string& field, double value, od_state_e = OD_ONE_VALUE);
bool od_write_option_field(const std::string& field, int value, int standard, int offset, od_state_e = OD_ONE_VALUE);
void od_set_field_attribute(const std::string& field, int attribute, int value);

// --- One attribute

od_value_s od_field_value(const od_attribute_s&);  // its dialog layer as it would be after reading the field
int od_get_dialog_fieldvalues(od_attribute_s*);    // reads it. 0 for null
bool od_field_changed(const od_attribute_s&);
bool od_show_value(const od_attribute_s&, const od_value_s&);  // with the lists that a menu needs for it. False as for od_write_field

// --- A sub-dialog, in the named kit dialog when that is displayed. 1 when the dialog object has attributes

int od_read_sub_dialog_fields(const std::string& kitDialog, int subDialog);  // with their check boxes
int od_set_dialog_fieldvalues(const std::string& kitDialog, int subDialog);
void od_clear_sub_dialog_fields(const std::string& kitDialog, int subDialog);
int od_first_toggle_value(int subDialog);  // in the current kit dialog
