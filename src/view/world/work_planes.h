#pragma once

// The work plane, and the work areas of views. Answers are 1 when done, 0 when not.

#include "geometry/plain.h"

int wrld_set_work_plane_on_object_plane(int object, int plane);  // planes 0 front, 1 top, 2 back, 3 bottom
int wrld_set_view_workarea_box(int view, const Vector_c&, const Vector_c&);
int wrld_fit_workarea(int view, int selectedOnly);
int wrld_zoom_3d_view_to_selection();  // the current view
