#pragma once

// Lists and option menus of the current dialog, of names with the numbers that they stand for.

#include <string>
#include <vector>

#include "base/attributes/attribute_lists.h"

void gr_styl_sort_list_items(std::vector<grListItem_s>&);  // "standard" first, the others by bytes

enum grStyleFill_e { GR_LIST, GR_MENU, GR_MENU_WITH_BLANK };  // a menu is never empty: " " stands for 0
void gr_styl_fill_list(const char* field, grStyleFill_e, std::vector<grListItem_s>);

int gr_styl_list_find_text(const char* field, const std::string& name);                  // its number; 0: it is not there
void gr_styl_list_insert_sorted(const char* field, const std::string& name, int value);  // once
int grListSelected(const char* field);                                                   // the first; 0 none
std::string grListSelectedText(const char* field);
void grListSelect(const char* field, int value);  // it alone; 0 none
void grListDelete(const char* field, int value);
