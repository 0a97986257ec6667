#pragma once

// The dialog "Drawing_selection"; nothing happens while it is closed.

#include <vector>

bool gr_drawing_list_dialog_suspend_refresh(bool isSuspended);  // the state before; its end shows the list anew
void gr_drawing_list_load_sort_settings();
void gr_close_drawing_list_dialog();
void grdlNumberingProgress(int done, int all);

struct db_drawing_c_tag;
int gr_drawing_list_update_drawing(const db_drawing_c_tag* now, const db_drawing_c_tag* old);  // its row; null: inserted, deleted
bool gr_get_selected_drawings(std::vector<int>& drawings);                                     // false while the dialog is closed
void grOpenSelectedDrawings();                                                                 // tells the user when none is selected
