#pragma once

// All values of a connection between its record and its dialog: the component's one of "joint" with its bolts and welds, or the object
// dialog of its name. The current object dialog stays as it is. Answers are 1 when done.

#include <string>

struct db_joint_c_tag;

int joint_record_to_dialog_values(const db_joint_c_tag&);
int joint_record_to_applied_values(const db_joint_c_tag&);
int joint_applied_values_to_record(db_joint_c_tag&);

// Into the fields too, where they are open. The first only for numbered components.
int set_dialog_fields_from_joint(db_joint_c_tag&, int subDialog);
int SetAutoDefaultAttributesToJointInterface(db_joint_c_tag&);

// --- The current dialog object

int joint_dialog_class1_to_record(db_joint_c_tag&);                       // its enabled values
int joint_load_attribute_file(db_joint_c_tag&, const std::string& name);  // one of its saved settings
int joint_load_named_attributes(const std::string& name);                 // the same into the dialog
int joint_show_bolt_dialog();                                             // 0
int joint_show_weld_dialog();

int joint_get_selected_into_dialog(int connection, int number);  // one of another component is refused in the status bar
int joint_modify_selected_from_dialog(int number);               // the first selected one, which is then shown
int joint_apply_automatic_defaults();                            // shows what the rules would make of the first selected one
