#pragma once

// Which object dialog is which.

#include <string>

const std::string& od_single_drawing_dialog_name();
const std::string& od_assembly_drawing_dialog_name();
const std::string& od_cast_unit_drawing_dialog_name();
void od_set_single_drawing_dialog_name(const std::string&);
void od_set_assembly_drawing_dialog_name(const std::string&);
void od_set_cast_unit_drawing_dialog_name(const std::string&);

// By the name of the object dialog
bool od_is_drawing_dialog_name(const std::string&);
bool od_is_assembly_dialog_name(const std::string&);
bool od_is_model_object_dialog(const std::string&);  // of user-defined attributes, not of a component
bool od_is_component_name(const std::string&);       // of a custom component or a plug-in
bool od_is_drawing_plugin_dialog(const std::string&);
bool od_is_static_plugin_dialog_name(const std::string&);

// By the name of the kit dialog
bool od_is_joint_or_macro_dialog_name(const std::string&);
int od_sub_dialog_of_kit_dialog(const std::string&);  // 2 bolts, 3 welds, else 1

// These make a dialog object current, and answer 1 then.
int od_select_rebar_object(const std::string& kitDialog);  // in the current object dialog
int od_select_rebar_object_by_type(int rebarType);
int od_select_component_object(int connection);
int od_select_macro_object(int component);

// The catalogs that are opened from fields; the kit's answer.
int od_close_material_selection();
int od_close_profile_selection();
int od_close_shape_catalog_selection();
