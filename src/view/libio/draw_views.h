#pragma once

// Drawing model objects into the open views. Answers are 1 when done, 0 when not. Unless said otherwise, the current view, the one that is
// drawn into and the current coordinate system are afterwards what they were.

#include "geometry/current_system.h"

class ioViewScope_c {  // puts these three back
public:
    ioViewScope_c();
    ~ioViewScope_c();

private:
    int current, drawn;
    geometry::SystemScope system;
};

int io_activate_view(int view);  // it becomes the current one and is drawn into, with its record and its coordinate system

// ---- Objects. Boxes are global, and null when they aren't known. A view is spared what lies outside its depth, and classes that it hides.

int io_plot_object(int id, const geometry::Extrema_c* box);  // in all model views; these two answer 0 when none is open
int io_unplot_object(int id);
bool io_views_depend_on_numbers();       // labels or colours of an open view may tell the numbers of parts
int io_plot_object_tree(int component);  // what it has made, at any depth

// forms: bits of the view's flags_c, in place of its own for this once; 0 leaves them.
int io_plot_object_in_view(int view, int id, const geometry::Extrema_c* box, unsigned forms);
inline int io_plot_object_in_view_now(int view, int id, unsigned forms) { return io_plot_object_in_view(view, id, nullptr, forms); }
// Without `force` the geometry that 3-D views share stays for the others. wasErased: it was a 3-D view.
int io_unplot_object_in_view(int view, int id, int sub, bool* wasErased, bool force);
inline int io_unplot_object_part_in_view(int view, int id, int sub, bool force) {
    return io_unplot_object_in_view(view, id, sub, nullptr, force);
}
int io_unplot_object_in_active_view(int id, bool force);  // of many, in the view that was activated for all of them
int io_redraw_object_in_gl_view(int id);                  // is built anew when the current view is a 3-D view. 0
bool io_extrema_in_view_depth(int view, const geometry::Extrema_c* box);
bool io_reapply_highlight(int id, int type);  // after it was drawn; whether it is selected as a whole

// ---- Views. Mode 1 draws over what is there; fit zooms to the work area; on and off are classes of objects that appear and disappear,
// without either everything is drawn; keep: a 3-D view keeps its layers when it is cleared.

int io_redraw_view(int view, int mode, int fit, unsigned on, unsigned off, int keep);
inline int io_redraw_view_objects(int view, int mode, int fit, int keep) { return io_redraw_view(view, mode, fit, 0, 0, keep); }
inline int io_redraw_view_flags(int view, unsigned on, unsigned off) { return io_redraw_view(view, 0, 0, on, off, 0); }
int io_redraw_view_and_symbol(int view, int mode, int keep);
int io_redraw_all_views_flags(unsigned on, unsigned off);  // 1
int io_redraw_snap_views();                                // their grids; 1 when there was a view
int io_redraw_all_views(int fit, int mode, int keep);
inline int io_redraw_all_views_default(int fit) { return io_redraw_all_views(fit, 0, 0); }
inline int io_redraw_model() { return io_redraw_all_views_default(0); }

int io_refresh_view(int view, int keepExtents);  // all objects of a view; 0: the extents of the model are determined anew
int io_follow_reach(int view, bool isSmaller);   // its work area or depth has changed, and nothing else
int io_refresh_all_views(int keepExtents);
int io_refresh_selected_views(int keepExtents);  // the active one when none is selected
int io_redraw_view_by_name(int view);            // paints its window again
int io_redraw_views_by_name();

int io_draw_axis_symbol(int view);  // of the work plane
int io_draw_axis_symbols();         // in all model views, with the grid of the work plane when picks lie in that

int io_get_view_mode_word(int view);  // its projection: 0 in its plane. Below 1: the active view
inline bool io_view_mode_word_set(int view) { return io_get_view_mode_word(view) != 0; }
int io_toggle_view_display_word();                              // views change between their plane and the work plane; 1 when any did
int io_set_view_extents(int view, const geometry::Extrema_c&);  // global; its corners in any order

// ---- Views show what was compared with the model, instead of the model or over it

int io_get_comparison_display();
int io_set_comparison_display(int on);
int io_get_draw_model_too();
int io_set_draw_model_too(int on);
int io_comparison_filter(unsigned changeFlags);  // 1: such objects are shown
bool io_comparison_deletes(int id);              // an object of the model that is shown as one that the other lacks
// An object of the current database. Views know one object by each identifier: that of the other model takes the place of ours.
bool io_comparison_replaces(int id);  // views show the object of the other model under this number, a new or a changed one
bool io_comparison_shows(int id);
