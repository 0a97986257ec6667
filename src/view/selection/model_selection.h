#pragma once

// Changes the selection by a click (the point twice) or a rectangle in a model view. Modes are the codes of the dialog kit's events: 12 new
// selection, 13 add, 14 toggle, 16 18 20 the same for rectangles, 21 a single pick, 55 under the pointer.
void selt_model_select(const char* world, const char* workarea, int mode, double x1, double y1, double x2, double y2);
void selt_set_select_views_on_empty_pick(int on);  // a click that meets nothing selects the view
