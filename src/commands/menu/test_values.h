#pragma once

// What testers and test macros type, and what happens with it. Fields stand between separators.

int acmd_test_change_component_number_cb(const char* text);  // "joint 11"
int acmd_test_create_reports_cb(const char* text);           // "template;file;1,template": 1 for the selected objects
int acmd_test_display_dialog_cb(const char* text);
int acmd_test_display_object_dialog_cb(const char* text);  // "joint 11"
int acmd_test_dump_class_objects_cb(const char* text);     // "joint,file"
int acmd_test_dump_object_def_cb(const char* text);        // "joint,11,file"
int acmd_test_dump_properties_cb(const char* text);        // "1,1,1,0,0,file"
int acmd_test_execute_macro_code_cb(const char* text);     // 1 when it runs
int acmd_test_run_macro_with_parameters_cb(const char* text);
int acmd_test_minimize_model_components_cb(const char* text);  // "start,kind,number"
int acmd_test_open_model_cb(const char* text);
int acmd_test_open_model_check_cb(const char* text);
int acmd_test_run_macro_cb(const char* text);
int acmd_test_select_view_by_name_cb(const char* text);
int acmd_test_set_active_analysis_cb(const char* text);  // "name;1"
int acmd_test_set_active_analysis_model_cb(const char* text);
int acmd_test_shell_execute_cb(const char* text);
int acmd_test_loop_macros_cb(const char* text);
int acmd_test_loop_macros_threaded_cb(const char* text);
int acmd_test_write_log_entry_cb(const char* text);
int acmd_zoom_to_object_cb(const char* text);  // an identifier, a GUID, "@" or "#" and a position, or a line that names objects

void acmd_set_selected_components_number(int number);
