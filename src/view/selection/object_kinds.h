#pragma once

int sel_parse_object_kind_name(const char* name);  // "DB_PART" is 2, as the model library counts; -1 for an unknown name
bool sel_is_grid_plane(int id);
int sel_get_kind_select_type(int kind);  // of its objects outside components; 0 none
int sel_get_object_select_type(int id);  // as the selection counts; 0 for an object that cannot be selected
