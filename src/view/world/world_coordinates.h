#pragma once

// Points picked in a view, in its own plane.

#include "geometry/plain.h"

// The view's system, or the one in which it is displayed, becomes the current one, and the points follow. 0, and nothing changed, without
// such a view. The caller restores what was current.
int wrld_points_to_view_coordinates(int world, int count, Vector_c* points);
int wrld_points_to_view_display_coordinates(int world, int count, Vector_c* points);

// The point of its plane that a 2-D view shows there; global. false: it isn't a view of the model.
bool pio_project_screen_point(const char* world, const char* workarea, double x, double y, Vector_c& point);
