#pragma once

// Fields of built dialogs that act on other fields. Callbacks answer 0.

#include <string>

// Rules are separated by ";". "plate=1,2" greys the field plate while the driving field holds 1 or 2, "plate" while it holds 0; with "!"
// in front they hide it. "enable=plate" ticks its check box.
int od_apply_enable_rules(const char* dialog, const char* field, const char* rules);  // the driving field holds an integer
int od_apply_field_rules(const char* dialog, const char* field, const char* rules);   // a text
int od_enable_rules_cb(const char* dialog, const char* field, const char* rules);
int od_value_rules_cb(const char* dialog, const char* field, const char* rules);
void od_set_field_attribute_by_rule(const std::string& name, int value, int attribute);  // with its check box
void od_run_rules();                                                                     // all of the current dialog object

int od_field_changed_cb(const char* dialog, const char* field, const char* parameter);  // of every field: ticks it, calls its own callback
int od_bolt_or_hole_cb(const char* dialog, const char* field, const char* checkBox);
int od_trim_field_cb(const char* dialog, const char* field);
int od_tab_changed_cb(const char* dialog);

// --- Twelve toggles, of which one stands for "vertical_position" and "horizontal_position"

int od_position_toggle_cb(const char* dialog, const char* field);
int od_exact_positions_cb();
void od_sync_position_toggles();  // their dialog values from these two
int od_position_of_toggle(int* vertical, int* horizontal, int index);
void od_set_position(int vertical, int horizontal);  // as an object has them
int od_hide_position_fields();                       // 1
