#pragma once

// A selected object or piece looks so in all open model views.
void sel_highlight_in_views(int id, int sub, int type);
void sel_unhighlight_in_views(int id, int sub, int type);
void sel_remove_highlight_marks(int view, int id, int sub);  // what a 2-D view has drawn beside it, such as handles
