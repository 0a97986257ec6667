#pragma once

#include <vector>

int sel_parse_object_kind_name(const char* name);  // "DB_PART" is 2, as the model library counts; -1 for an unknown name
bool sel_is_grid_plane(int id);
int sel_get_kind_select_type(int kind);                              // of its objects outside components; 0 none
std::vector<int> sel_get_connectors(const std::vector<int>& parts);  // bolts and welds, by identifier
int sel_get_object_select_type(int id);                              // as the selection counts; 0 for an object that cannot be selected
