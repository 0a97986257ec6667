#pragma once

// The saved settings of component dialogs, which cover their bolts and welds too, and the menus of the current kit dialog that offer them.

#include <string>

#include "dialogs/object/engine/layers.h"

int od_fill_component_get_menu(const std::string& extension);
int od_fill_get_menu_external_design(const std::string& extension);
bool od_is_built_in_set(const std::string& name);           // an entry of these menus that is no file
int od_component_get_menu_selected(const char* kitDialog);  // Load
int od_get_selected_component();                            // into the current dialog object; 0, and the status bar tells why

// Of the current dialog object, into its dialog layer and the kit dialogs that are open. False: there is no such file, or none of its
// values is for it.
bool od_load_component_attribute_set(const std::string& file);
void od_apply_attribute_file_to_object(ToolFile_c*, int subDialog, const od_value_setter_t&);  // past the dialog

// 0: nothing was saved. "standard" takes the privilege "SaveStandard".
int od_save_component_attributes(const char* kitDialog, const std::string& file);
int od_save_dialog_values(const char* kitDialog, const std::string& file);                  // those shown, also if they aren't applied
int od_save_selected_component_attributes(const char* kitDialog, const std::string& file);  // with the values of the first selected one

// The rule groups of the automatic connection and of the automatic defaults. 1
int od_fill_ac_root_menu();
int od_fill_ad_root_menu();
