#pragma once

// The current view: its world is what commands and drawers work in. Views are numbered as in view/table/view_table.h.
int wrld_set_current_world(int world);  // 0 when there is no such view; the current one then stays
int wrld_get_current_world();           // 0 none
int wrld_follow_active_view();          // makes the model view in front the current one; 0 when a drawing or nothing is there
