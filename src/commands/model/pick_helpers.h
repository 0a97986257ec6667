#pragma once

// Small things that commands and the mouse share while the user picks.

#include <span>

#include "geometry/plain.h"

int acmd_is_double_start(const char* command, const char* parameter);  // 1: the same start as the last one, as quick as a double click

// Whether a number that was typed or stands in a script can be a coordinate: views draw nothing that lies farther out.
inline bool acmd_is_coordinate(double value) { return value > -1e11 && value < 1e11; }

bool acmd_is_pick_object_command(const char* input);  // an input that takes objects, not positions

// 1 while Ctrl is held during a pick: the point is then only the reference of the next one.
int acmd_get_pick_modifier();
int acmd_set_pick_modifier(int value);  // the value before

// The pointer, and the place that counts instead while the user steps through the snap points found there.
double acmd_get_cursor_x();
double acmd_get_cursor_y();
void acmd_set_cursor_x(double x);
void acmd_set_cursor_y(double y);
double acmd_get_snap_cursor_x(double x);
double acmd_get_snap_cursor_y(double y);

// An arc through each three of the points, in the current world of the 2-D kit. Flag 0x10 chooses the stronger of two pens.
void acmd_draw_arc_preview(unsigned flags, std::span<const Vector_c> points);

// The end of a drag in a model view, from press to release in its work area.
bool acmd_drag_move_selected_objects(const char* world, const char* workarea, double pressX, double pressY, double releaseX,
                                     double releaseY);
bool acmd_drag_move_object(const char* world, const char* workarea, double pressX, double pressY, double releaseX, double releaseY,
                           int object, int sub);

// Whether the selection has something that the copy and move commands take.
bool acmd_selection_has_copyable_objects();
bool acmd_selection_has_movable_objects();

int acmd_open_component_dialog_and_start(int component);  // shows its dialog, and begins to insert it
