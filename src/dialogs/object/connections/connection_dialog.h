#pragma once

// The dialogs of connections and details: what new ones get from them, Get and Modify. Sub-dialog 1 is the dialog itself, 2 its bolts,
// 3 its welds. dia_set_dialog_from_joint of object_openers.h opens the one of a connection.

#include <string>

#include "corpa/records/object.h"

struct db_joint_c_tag;
struct macroParamList_t;

// --- New connections

// A fresh record with the applied values of a component, with -1 of the current custom component or plug-in. The list gets those that the
// record has no place for. 0: there is no such component.
int construct_joint(db_joint_c_tag&, int number, macroParamList_t* others = nullptr);
int dia_create_custom_joint(db_joint_c_tag&, int secondaries, bool flag);                 // 0: the wizard has no values for it
void dia_lock_new_joint(const db_joint_c_tag&);                                           // once it is built, when its dialog said so
int dia_load_joint_attribute_file(db_joint_c_tag&, int number, const std::string& name);  // replaces its attribute block; 1 found
int dia_load_standard_attributes();  // the dialogs of components read theirs anew at their next use. 1

// --- Stored ones

int dia_get_joint_dialog_values(int connection, int subDialog);  // into the dialog that is current for it; 0 there is none such
int dia_set_joint_attribute(const std::string& name, int connection, int kind, const model::store::Value_t&, int subDialog);  // 1

// By the current dialog object; how many were modified. The caller completes the change.
int dia_modify_joints(int subDialog);  // the selected ones, with the values of its fields
int dia_modify_joints(const Ids_t& connections, int subDialog);
bool dia_take_joint_type(db_joint_c_tag&);  // it is of that component now. False: the dialog leaves it alone
