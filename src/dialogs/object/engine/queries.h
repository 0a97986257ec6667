#pragma once

// What object dialogs tell others about their attributes. The current object dialog stays as it is.

#include <optional>
#include <string>
#include <vector>

#include "dialogs/object/engine/value_types.h"

// --- Lists, for filters, reports and the programming interface

struct od_attribute_info_s {
    std::string name, label, tabLabel;
    int unitCode = 0;
    od_unit_kind_e unitKind = OD_UNIT_NOTHING;
    od_value_type_e valueType = OD_INTEGER;
    int flagA = 0;
    std::vector<std::pair<int, std::string>> options;  // value in the menu, label
};
using od_attribute_infos_t = std::vector<od_attribute_info_s>;

// "part", "bolt", "rebar", "phase", "task" …: those with a unit kind, without buttons. Empty when there is no such dialog.
od_attribute_infos_t od_describe_dialog_attributes(const std::string& objectDialog, bool inUpperCase = false);
od_attribute_infos_t od_attribute_tables(const std::string& objectDialog);     // all that hold a value
od_attribute_infos_t od_list_all_part_attributes(bool inUpperCase = false);    // of all kinds of parts, each name once
std::optional<od_attribute_info_s> od_describe_attribute(const std::string&);  // of the current dialog object
std::optional<od_attribute_info_s> od_find_part_attribute_info(const std::string& name);

std::vector<std::pair<int, std::string>> od_list_macros();  // number and name of those that lists show
std::optional<std::string> od_component_name(int number);   // of a connection
int od_find_selected_component_object(int selectionType);   // the first of the current dialog object's component; 0 none
bool od_attribute_affects_numbering(const std::string& name, int object);

// --- Attributes of the current dialog object

bool od_attribute_is_option(const std::string& name);
std::optional<int> od_get_option_default(int value, const std::string& name);  // what the unset value of a menu stands for
std::optional<od_value_s> od_copy_dialog_slot(const std::string& name);
od_unit_kind_e od_get_attribute_unit_kind(const std::string& name);
std::optional<std::string> od_get_toggle_field_name(int subDialog, const std::string& name);

// --- Marks, by the name of the kit dialog; see also object_dialogs.h

int od_get_attribute_mark(const char* dialog, const char* field);
int od_clear_attribute_mark(const char* dialog, const char* field);  // 1 when it has an object dialog
int od_release_attribute(const char* dialog, const char* field);     // of an assembly, with its partner. Others: 1 when it is marked

int od_unload_other_object_dialogs();  // those of components read their file "standard" anew; 1 when there was one
