#pragma once

#include <vector>

void selt_init();  // at the start, before anything can be selected

// Plain functions, called after the selection, or the object that would be selected by a click, has changed. 1.
int sel_add_listener(void (*function)());
int sel_add_preselection_listener(void (*function)());
int selt_get_selected_arrays(std::vector<int>& ids, std::vector<int>& subIds, std::vector<int>& types);  // side by side, by identifier
std::vector<int> selt_get_selectable_types();
void sel_notify_listeners();      // dialogs that show what is selected
void selt_reset_select_cursor();  // gr_select_fetch_next begins again
int sel_remove_listener(void (*function)());
int selt_select_object(int mode, int id, int sub, int type);  // mode 13 adds, 14 toggles
int selt_unselect_all();
bool selt_is_object_selected(int id, int sub, int flag);  // sub -1: the object or anything of it

// A pass over everything selected: gr_cursor_fetch_next. 0: there is nothing to go through.
int selt_open_select_cursor();
void sel_close_cursor(int cursor);
