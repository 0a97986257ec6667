#pragma once

// How an object or a piece of it looks when it is selected or highlighted: emphasised, with its handles, its dimension and the distances
// that bind it. Types are those of the selection. The current view and coordinate system are afterwards what they were.

#include <vector>

void sel_highlight_in_views(int id, int sub, int type);          // in all open views
void sel_highlight_without_handles(int id, int sub, int type);   // nor dimension, as something else is selected
void sel_unhighlight_in_views(int id, int sub, int type);        // whatever else holds it; all its handles go
std::vector<int> sel_get_highlighted_members(int id, int type);  // that look as a component, an assembly or a task does
int sel_rehighlight_selection();                                 // how many entries it has

// In the current view
bool sel_is_shown_in_view(int id, int type);
void sel_highlight_in_view(int id, int sub, int type);
void sel_unhighlight_in_view(int id, int sub, int type);
void sel_highlight_object_rows(int id);  // its selected pieces

void sel_remove_highlight_marks(int id, int sub);  // what the current 2-D view has drawn beside it; sub 0: all. It may be deleted already

// These two do nothing unless the current view is a 3-D one. Codes: view/dgl/object_highlight.h.
void sel_highlight_sub_object_3d(int id, int sub, int type, int code);
void sel_clear_3d_pick_highlight();  // what is pointed at looks as before

// Settings. Where something is answered, it is the value before.
void sel_set_highlight_mode(int colour);  // -1 the usual one
int sel_get_immediate_draw();             // 0: no handles for now
int sel_set_immediate_draw(int on);

void sel_suppress_selection_dimensions();  // while a command runs
void sel_allow_selection_dimensions();
bool sel_show_dimensions_when_selecting();

// The dimensions of many objects would cover these, and the handles of hundreds each other; both take longer than all the rest.
constexpr size_t selMostWithHandles = 250;
class selDimensionsOfFew_c {
public:
    explicit selDimensionsOfFew_c(size_t count);
    ~selDimensionsOfFew_c();
    selDimensionsOfFew_c(const selDimensionsOfFew_c&) = delete;
    selDimensionsOfFew_c& operator=(const selDimensionsOfFew_c&) = delete;

private:
    const bool wereSuppressed, wereHandlesSuppressed;
};
