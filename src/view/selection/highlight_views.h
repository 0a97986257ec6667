#pragma once

// A selected object or piece looks so in all open model views.
void sel_highlight_in_views(int id, int sub, int type);
void sel_unhighlight_in_views(int id, int sub, int type);
