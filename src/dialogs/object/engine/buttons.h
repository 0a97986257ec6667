#pragma once

// What the buttons and fields of dialogs built from input definitions call: od_set_field_callback(da_bind<od_get_cb>, nullptr).
// All answer 0 unless they tell otherwise.

// --- The main dialog

int od_main_ok_cb(const char* dialog, const char* button, int isForced);     // stays open when a value is refused, unless forced
int od_main_apply_cb(const char* dialog, const char* button, int isForced);  // 1 then
int od_main_cancel_cb(const char* dialog);
int od_main_on_off_cb(const char* dialog);
int od_get_cb(const char* dialog);
int od_modify_cb(const char* dialog, const char* button, const char* command);  // "CLOSE" closes it afterwards
int od_component_help_cb(const char* dialog);

int od_save_attribute_file_cb(const char* dialog);
int od_save_attribute_file_as_cb(const char* dialog);
int od_load_attribute_file_cb(const char* dialog);

// --- The dialogs of its bolts and welds, which are told apart by their names

int od_sub_dialog_ok_cb(const char* dialog);
int od_sub_dialog_apply_cb(const char* dialog);
int od_sub_dialog_cancel_cb(const char* dialog);
int od_sub_dialog_on_off_cb(const char* dialog);
int od_sub_dialog_get_cb(const char* dialog);
int od_sub_dialog_modify_cb(const char* dialog);
