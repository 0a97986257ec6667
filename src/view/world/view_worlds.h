#pragma once

#include "geometry/plain.h"
#include "view/table/appl_view.h"

// Opening and closing the worlds of model views. Answers are 1 when done, 0 when not.

struct dia_view1_dialog_t;

// New views. Plane, depths and angles are those of the definition, all else comes from the shared view settings.
int wrld_open_view(const dia_view1_dialog_t& definition, int* view);
int wrld_open_view_from_dialog();  // the shared settings are the definition; its number
// Its number. Placement 1 at the place of basic views, 2 below, 3 right of it, 4 both; area: x min, y min, x max, y max in its plane.
int wrld_open_basic_view_at(const dia_view1_dialog_t&, int placement, const double (&area)[4]);
int wrld_open_basic_view(const dia_view1_dialog_t&, int placement, const double (&area)[4], int leastWidth, int leastHeight,
                         const char* toolbar);                                     // the same for editors, with a toolbar in the window
int wrld_create_view(const Vector_c (&points)[3], dia_view1_dialog_t, bool open);  // origin, x, y in the current system
int wrld_create_and_open_view(const Vector_c (&points)[3]);                        // with the shared settings
int wrld_open_view_on_object_plane(int object, int plane, int* view);              // planes 0 front, 1 top, 2 back, 3 bottom
int wrld_open_view_on_work_plane();

// Draws it. open: in a window of its own, placed by its number; reach: when nothing else has changed, what the view shows already stays
int wrld_open_view_window(int view, int open, applReach_e reach = APPL_REACH_SAME);

int wrld_close_modelling_world(int view);  // whoever closes several commits once
int wrld_delete_modelling_world(int view);
int wrld_set_world_deletion(int on);    // 0: a window that closes leaves its view as it is. The value before
int wrld_delete_view(int view);         // whatever that says
int wrld_delete_view_record(int view);  // of a view that is not shown
int wrld_clear_view_graphics(int view, int keep);
