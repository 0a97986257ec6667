#pragma once

// The classes of an object dialog: dialogs such as "joint" and "macro" have one for each component, which knows what the component takes.
// The operations mean the current class of the dialog; without one they answer 0.

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/store/record.h"

struct od_class_s;

int od_select_object_dialog(const std::string& name);   // makes it current; 0: there is none of that name
int od_select_current_class(int number, od_class_s**);  // 0: there is none
int od_get_current_class_number(od_class_s**);
bool od_select_class_of_kit_dialog(const char* dialog);  // with its object dialog; the name ends in the number of the class

std::string od_get_class_extension(od_class_s**);  // of its attribute files
int od_get_class_flags(od_class_s**);
int od_get_class_repeat_count(od_class_s**);  // how many secondary parts
int od_set_class_repeat_count(int count, od_class_s**);
int od_get_class_point_count(od_class_s**);
std::vector<std::pair<int, int>> od_get_class_input_list(od_class_s**);  // kind of input and type of object

// Hands over the values that the user has applied; unset ones are left out. Layers 1 to 3 are the dialog, its bolts, its welds.
int od_applied_attr_to_db_attr(int layer, const std::function<void(const std::string& name, const model::store::Value_t&)>& set,
                               od_class_s**);
int od_open_object_dialog(int layer);                 // raised when it is open; 1 then too
std::string od_get_current_class_name(od_class_s**);  // that of the object dialog
void od_reopen_kit_dialog(od_class_s**);              // when it is open
