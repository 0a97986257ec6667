#pragma once

#include "geometry/plain.h"

// Opening and closing the worlds of model views, and the frames that mark selected views. Answers are 1 when done, 0 when not.

int wrld_open_view_window(int view, int open);                         // draws it; open: in a window of its own, placed by its number
int wrld_open_view_on_object_plane(int object, int plane, int* view);  // planes 0 front, 1 top, 2 back, 3 bottom
int wrld_open_view_on_work_plane();
int wrld_delete_modelling_world(int view);
int wrld_set_world_deletion(int on);  // 0: a window that closes leaves its view as it is. The value before
int wrld_clear_view_graphics(int view, int keep);

void wrld_draw_selection_frames();
void wrld_remove_selection_frame(int view);                  // when the segments of the view are deleted anyway
int wrld_delete_view(int view);                              // whatever wrld_set_world_deletion says
int wrld_open_view_from_dialog();                            // with the settings of the view dialog; its number
int wrld_create_and_open_view(const Vector_c (&points)[3]);  // origin, x, y; with the settings of the view dialog
