#pragma once

// The work areas of views: global boxes, outside of which nothing is shown. Answers are 1 when done, 0 when not.

#include "geometry/plain.h"

int wrld_get_model_extents(geometry::Extrema_c&);  // all objects, with a margin. 0: there are none, and it is room for a first building
// Global, or in the current system. Grids count only when nothing else is selected. 0: the user is told, and it is the margin alone.
int wrld_get_selection_extrema(geometry::Extrema_c&, double margin, bool global);
geometry::Extrema_c wrld_get_current_workarea();  // of the current view; without one the model's extents

int wrld_set_view_workarea_box(int view, const Vector_c&, const Vector_c&);  // corners in the current system; as deep as the view
int wrld_fit_workarea(int view, int selectedOnly);                           // and zooms to it

int wrld_zoom_view_to_workarea(int view);  // Zoom original comes back to this
int wrld_zoom_to_workarea();               // the current view

// 3-D views only. Boxes are in the current system.
int wrld_zoom_view_to_box(int view, geometry::Extrema_c);
int wrld_zoom_current_view_to_box(const geometry::Extrema_c&);
int wrld_zoom_view_to_selection();  // the current view
