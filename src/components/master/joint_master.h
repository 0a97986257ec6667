#pragma once

// Runs a connection or a detail when the model library asks for it: through its plug-in, its custom definition or its application.

struct db_joint_c_tag;

int jts_execute_joint(db_joint_c_tag& connection);       // makes the objects of a connection or detail; 0 or less: it could not
int jts_run_standard_joint(db_joint_c_tag& connection);  // -2: only for precast parts. Unset bolt sizes take QZ_BOLT_SIZE, and keep it
int jts_run_custom_joint(db_joint_c_tag& connection);
