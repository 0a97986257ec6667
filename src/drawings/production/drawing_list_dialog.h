#pragma once

// The dialog "Drawing_selection"; nothing happens while it is closed.

bool gr_drawing_list_dialog_suspend_refresh(bool isSuspended);  // the state before; its end shows the list anew
void gr_drawing_list_load_sort_settings();
void gr_close_drawing_list_dialog();
void grdlNumberingProgress(int done, int all);
