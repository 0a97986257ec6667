#pragma once

int gr_open_drawing_by_id(int drawing);    // 0: it is not open
int gr_close_drawing(const char* action);  // "save", "no", "do_not_save"; "cancel" keeps it open and answers 0
int gr_save_open_drawing();                // with the model; 0 when one of them was not saved
int gr_close_drawing_and_editor();         // without saving
int gr_close_drawing_editor();             // asks about unsaved changes
bool gr_is_drawing_world_current();        // the kit draws into the drawing
int gr_redraw_drawing_window();
