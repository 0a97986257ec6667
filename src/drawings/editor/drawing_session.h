#pragma once

// The drawing editor: a second way of working, in which one drawing is open. Its window, toolbars and menus replace those of the model
// until it is closed.

#include <string>

int gr_open_drawing_by_id(int drawing);        // for the user, who is asked about unsaved changes. 0: it is not open, perhaps not yet
int gr_open_drawing(int drawing, bool force);  // by a program, without questions; unforced only another one in the place of the open one

int gr_close_drawing(const char* action);       // "save", "freeze", "no", "do_not_save"; "cancel" keeps it open and answers 0
int gr_close_drawing_and_editor();              // without saving. 1
int gr_close_drawing_editor();                  // for the user, who is asked about unsaved changes. 1 closed
bool gr_save_drawing_only();                    // the open one, without the model. False: it was not saved, and the user knows
bool gr_save_drawing_changes();                 // the same, where a drawing is open and has any
int gr_save_open_drawing();                     // with the model; 0 when one of them was not saved
int gr_save_drawing_and_model();                // what has changed in both; also when no drawing is open
int gr_leave_editor_after(const char* action);  // closes with it, and brings the model's interface back. 0: it is still open

enum grOpenable_e { GR_NOT_OPENABLE, GR_OPENABLE, GR_OPENABLE_AFTER_UPDATE };
grOpenable_e gr_check_drawing_openable(int drawing);

void gr_set_editor_mode(int mode);  // 1 the model, 2 a drawing
