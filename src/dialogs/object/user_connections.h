#pragma once

int dia_import_user_joint_file(const char* path, int isReplacing);  // a custom component from a ".uel" file; 1 imported
