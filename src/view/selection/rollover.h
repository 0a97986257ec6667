#pragma once

// What a click would take lights up under the pointer, in the current view if that is a 3-D one.

int selt_rollover_highlight(int id, int sub, int type);  // 1: it was drawn anew. Grids never light up
int selt_clear_rollover();                               // 1
int selt_forget_rollover();                              // without drawing. 0

void sel_add_preselection_listener(void (*function)());  // called after what lights up has changed
