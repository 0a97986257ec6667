#pragma once

// The saved settings of component dialogs, which cover their bolts and welds too, and the menus of the current kit dialog that offer them.

#include <string>

int od_fill_component_get_menu(const std::string& extension);
int od_fill_get_menu_external_design(const std::string& extension);
int od_component_get_menu_selected(const char* kitDialog);                         // Load
int od_save_component_attributes(const char* kitDialog, const std::string& file);  // 0: nothing was saved

int od_fill_ac_root_menu();
int od_fill_ad_root_menu();
