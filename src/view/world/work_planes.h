#pragma once

// The work plane, and the work areas of views. Answers are 1 when done, 0 when not.

#include "geometry/plain.h"

int wrld_set_work_plane_on_object_plane(int object, int plane);  // planes 0 front, 1 top, 2 back, 3 bottom
int wrld_set_view_workarea_box(int view, const Vector_c&, const Vector_c&);
int wrld_fit_workarea(int view, int selectedOnly);
int wrld_zoom_3d_view_to_selection();  // the current view
int wrld_set_work_plane_to_view_plane(int view);
int wrld_set_work_plane_by_points(const Vector_c (&points)[3]);            // origin, x, y
int wrld_set_work_plane_parallel(int count, const Vector_c (&points)[3]);  // moved to one point, or also turned towards a second
