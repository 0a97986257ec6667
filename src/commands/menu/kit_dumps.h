#pragma once

#include <cstdio>
#include <string>

// What the dialog kit knows, as texts for developers and translators.

void acmd_test_list_menu_items(std::FILE* file);                          // the way to each entry of each menu
void acmd_test_dump_dialog_defs();                                        // a file for each dialog, <name>.adef in the current folder
void acmd_test_find_missing_resources(const char* path);                  // bitmaps and translations
void acmd_test_dump_class_objects(const char* dialog, const char* path);  // the classes of an object dialog, a line each

std::string acmd_macro_input_kind_name(int kind);  // "ONE_POINT"
std::string acmd_joint_input_type_name(int type);  // "JOINT_ONE_SEC"
