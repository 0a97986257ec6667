#pragma once

int dia_import_user_joint_file(const char* path, int isReplacing);  // a custom component from a ".uel" file; 1 imported
void dia_delete_user_joint(const char* name);                       // the definition; objects that were made from it stay
