#pragma once

// Changing what a mark says: both lists of mark_content_lists.h, their buttons, and the small dialogs that ask for texts and symbols.

bool gr_mark_is_content_list(const char* field);
void gr_mark_set_content_popup(const char* field, const char* list);  // for the right mouse button, by the selected row
