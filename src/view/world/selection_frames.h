#pragma once

// The frame that marks a selected model view, just inside the edge of its first window.

void wrld_draw_selection_frames();  // as the selection is
void wrld_draw_selection_frame(int view, bool draw);
void wrld_redraw_selection_frame(const char* workarea);  // it shows another area now
void wrld_remove_selection_frame(int view);              // when the segments of the view are deleted anyway
