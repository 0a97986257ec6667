#pragma once

// The window of the drawing editor. At most one drawing is open, and all share this window.

struct dxkworld_s;

void gr_create_drawing_window();   // for the open drawing, its sheet fitted in
void gr_refresh_drawing_window();  // another drawing has taken the place of the last one
void gr_destroy_drawing_window();
bool gr_fit_sheet_to_window(const char* window, double width, double height);  // false: it is not shown

void gr_show_line_widths();          // as the user has switched them: as in print, or all as thin as can be
int gr_redraw_drawing_window();      // shows what has changed. 1
bool gr_is_drawing_world_current();  // the kit draws into the drawing
