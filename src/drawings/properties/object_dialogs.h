#pragma once

// Property dialogs of drawing objects.

// The dialog of what was hit, with its values. Type 0: nothing, which stands for the drawing. Without a place (0, 0) links are not
// followed.
void gr_display_object_attr_on_double_click(int id, int sub, int type, double x, double y);
int gr_display_selected_object_attr();  // the same for the first selected object
int gr_display_part_attr(const char* dialog);
int gr_display_rebar_attr(const char* dialog);
