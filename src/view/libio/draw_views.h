#pragma once

// Drawing model objects into the open views. Answers are 1 when done, 0 when not.

#include "geometry/plain.h"

int io_plot_object(int id, const geometry::Extrema_c* box);  // box: global, null when it isn't known; views that don't reach it are spared
int io_unplot_object(int id);
int io_set_comparison_display(int on);                          // views show what was compared instead of the model
int io_redraw_model();                                          // all objects into all views
int io_redraw_view_flags(int view, unsigned on, unsigned off);  // kinds of objects that appear or disappear
int io_redraw_model_views(unsigned on, unsigned off);           // the same in all model views
int io_refresh_view(int view, int keepExtents);                 // all objects of a view
int io_refresh_selected_views(int keepExtents);                 // the active one when none is selected
int io_redraw_view_by_name(int view);                           // paints its window again
int io_redraw_views_by_name();
int ioRedrawWorkPlaneSymbols();     // in all model views
int io_draw_axis_symbol(int view);  // of its coordinate system
