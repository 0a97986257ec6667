#pragma once

// Which custom component the next command inserts.

const char* dia_get_current_user_joint_name();          // "" none
int dia_set_current_user_joint_name(const char* name);  // at most 81 characters; null changes nothing. 1
