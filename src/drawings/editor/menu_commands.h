#pragma once

// Commands of the drawing editor, on the open drawing and what is selected in it.

int gr_add_named_view(const char* name);  // "front", "back", "down", "up", "3d"
int gr_insert_additional_cast_unit();
int gr_remove_additional_cast_unit(const char* which);  // "all", else the selected parts
int gr_create_marks_for_selected(const char* parameter);
int gr_part_to_grid_dimensioning(int directions);  // 1 x, 2 y, 7 both
int gr_place_selected_views();                     // 1
bool gr_check_option_changed(const char* toggle);
int gr_renumber_section_views();
int gr_renumber_ga_drawings(int drawingType);
int gr_repair_drawing_links();
bool gr_repair_invalid_strings();
