#pragma once

// The calls by which input definitions and plug-ins describe an object dialog. They mean the current dialog object, whose own properties
// are set in its record, and od_current_attribute(); without these they answer 0.

#include <array>
#include <string>
#include <vector>

#include "dialogs/object/engine/records.h"

// --- Dialog objects

// Mode 0 always makes a new one; others take the one of this number, in "tab" of this name. Mode 5 there renames the old page "…[UD]".
od_object_s* od_create_object(int number, const std::string& name, int mode);
od_object_s* od_find_dialog_object(int number, const std::string& name);  // in "tab" by name, elsewhere by number
int od_add_input_step(int commandType, int count);                        // 0
int od_free_tab_number();                                                 // the smallest from 5
int od_shift_tabs_up();                                                   // numbers below 100 by 100. 1

// --- What attributes get that are made from now on

int od_set_default_text_length(int length);  // 19 unless it is positive; answers the one before
void od_set_new_attribute_flag_a(int);
void od_set_new_attribute_flag_b(int);
int od_set_new_attribute_tab(int tab);  // 1
void od_set_inserted_rows(int count);   // in sub-dialog 1, fields from y 144 on stand 34 lower for each
int od_get_inserted_rows();

// --- Attributes

struct od_field_s {
    int valueType = OD_INTEGER, unitKind = OD_UNIT_NOTHING, subDialog = 1;
    std::string name{}, label{};
    int labelWidth = 0;
    bool hasToggle = false;
    std::string toggleName{};
    int x = 0, y = 0, width = 0, height = 0;
    bool isReadOnly = false;
};
int od_create_attribute(const od_field_s&);  // it becomes the current attribute. 0: the name is taken, which only labels may share
int od_create_field(od_field_s);             // the same, never read-only; the current tab page grows by its height
bool od_attribute_name_is_free(int valueType, const std::string& name);
bool od_is_long_text_field(const std::string& name);

int od_add_option_value(const std::string& label, int value);
int od_add_option_text(const std::string& label, const std::string& value);  // only to an OD_STRING_OPTION
int od_set_attribute_default_option(int index);
int od_set_attribute_option_offset(int offset);
int od_set_field_callback(da_handler_t, const char* parameter);  // null keeps the parameter
int od_set_format_callback(da_handler_t, const char* parameter);
int od_set_text_length(int length);  // 1
int od_set_toggle_offset(int dx, int dy);
int od_set_attribute_value(const model::store::Value_t&);  // the applied one

// --- Later changes

bool od_set_dialog_value_by_name(const std::string& name, const model::store::Value_t&);        // a value that is set is in use then
bool od_set_dialog_typed_value_by_name(const std::string& name, const model::store::Value_t&);  // leaves that as it is

struct od_option_list_s {
    std::vector<int> values{};  // or else
    std::vector<std::string> texts{}, labels{};
    int currentValue = 0;  // the default; negative: there is none, and the values are shifted
    std::string currentText{};
};
bool od_set_attribute_options(od_attribute_s&, const od_option_list_s&);

struct od_redefinition_s {
    std::string label;
    int valueType = OD_INTEGER, unitKind = OD_UNIT_NOTHING, flagA = 0, flagB = 0;
    od_option_list_s options{};
};
// In each object dialog whose name begins with the prefix, or the prefix with it. False: none has the attribute.
bool od_redefine_attribute(const std::string& name, const std::string& dialogPrefix, const od_redefinition_s&);

// --- Tab pages that several dialogs share

struct od_common_tab_entry_s {
    std::string name;
    std::array<int, 4> words;
};
bool od_common_tab_is_new(const std::string& name);
bool od_create_common_tab(const std::string& name);                                        // and makes it the one that takes entries
int od_add_common_tab_entry(const std::string& name, int mode, std::array<int, 4> words);  // only in mode 1
std::vector<od_common_tab_entry_s> od_get_common_tab_entries(const std::string& name);
void od_free_common_tabs();
int od_mark_user_tab_definition(int mode, const std::string& name);  // mode 5 renames it and its dialog object "…[UD]"; 1 then

// The tab takes the number of the page with its label, and gives way to another page that has its number. In mode 5 the page of that
// label is renamed "…[UD]" instead; 1 then.
int od_place_definition_tab(int mode, const std::string& newLabel, const std::string& labelKey, int& tab);

// Copies a dialog object of "tab" (kinds 1 to 5) or "jointtab" into the current one. 0: there is none of that name.
int od_insert_template_tab(const std::string& name, int tab, int kind);
