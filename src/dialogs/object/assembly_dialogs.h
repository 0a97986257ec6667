#pragma once

// The three object dialogs of assemblies and cast units, with their numbering fields.

#include <string>

#include "dialogs/object/engine/value_types.h"

struct db_assembly_s;

int od_create_assembly_dialogs();  // those that objects.inp hasn't made. 1
int od_select_assembly_dialog(int assembly);
bool od_has_own_series(const db_assembly_s&);  // else its numbers follow those that its main part names

int od_load_assembly_dialog(int assembly, const std::string& objectDialog);  // into its dialog layer; 0: the assembly can't be read
int od_get_assembly_values(int assembly, const std::string& objectDialog);   // and into its kit dialog, when that is open
void od_load_assembly_values(int assembly);                                  // which this opens

int od_modify_selected_assemblies(int subDialog);
// Series and name go into the record, user-defined values into the model's attribute list.
void od_write_assembly_attribute(const std::string& name, db_assembly_s&, od_kind_e, const od_value_s&);
