#pragma once

// While objects.inp is read, its attributes are held against the definitions that the model has, and give way to them.

#include <optional>
#include <string>

#include "dialogs/object/engine/definitions.h"

void od_start_definition_check();
void od_finish_definition_check();
void od_check_attribute_definition(const od_attribute_s&, int context, const std::string& objectDialog);
void od_check_current_attribute(int context);  // not in "tab"

struct od_attribute_definition_s {
    std::string name, label, objectDialog;
    int context = 0;  // the kind of file that it was read from
    od_kind_e kind = OD_KIND_NONE;
    int unitKind = 0;
    bool flagA = false, flagB = false;
    od_option_list_s options{};  // without their offset
};

// Of the collection of conflicts: the model's definition when that differs, with the flags that are to hold. Nothing while none is open.
std::optional<od_attribute_definition_s> diaCheckAttributeDefinition(const od_attribute_definition_s&);
