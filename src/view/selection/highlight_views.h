#pragma once

// A selected object or piece looks so in all open model views.
void sel_highlight_in_views(int id, int sub, int type);
void sel_unhighlight_in_views(int id, int sub, int type);
void sel_remove_highlight_marks(int view, int id, int sub);  // what a 2-D view has drawn beside it, such as handles

// These two do nothing unless the current view is a 3-D one. Codes: view/dgl/object_highlight.h.
void sel_highlight_sub_object_3d(int id, int sub, int type, int code);
void sel_clear_3d_pick_highlight();  // what is pointed at looks as before
