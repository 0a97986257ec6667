#pragma once

// What object dialogs hold, for developers.

#include <string>
#include <utility>
#include <vector>

struct od_class_info_t {
    std::string name;
    int number = 0;
    std::string component;
    int inputType = 0, repeatCount = 0;
    std::vector<std::pair<int, int>> inputs;  // kind, type of object
    std::string dialog, attributeFile;
};
std::vector<od_class_info_t> od_list_classes(const char* dialog);
std::vector<od_class_info_t> od_list_plan_types();  // the classes of "macro" that import into a plan
void od_dump_object_definition(const char* dialog, int number, const char* file);
