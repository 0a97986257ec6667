#pragma once

// Custom components and sketched cross sections of the open model, by their names. Which one is current:
// dialogs/object/current_user_joint.h.

struct tool_idstrlist_t;

const char* dia_get_current_user_joint_name_selected();  // and "joint" means it from now on

int AddCrossSectionsInUserJointList(const char* pattern, tool_idstrlist_t*, int flags);  // only with the flag 0x20. 1
int dia_list_user_cross_sections(tool_idstrlist_t*);                                     // appends all; 0 for null

// A component with all that was made from it, or else a cross section; the change is completed. 0: there is none, one is
// locked, others contain it, or it is open in the editor.
int dia_delete_user_joint(const char* name);
int dia_delete_user_joint_instances(const char* name);  // 0: one of them stays

int dia_import_user_joint_file(const char* path, int isReplacing);  // from a ".uel" file; 1 imported
