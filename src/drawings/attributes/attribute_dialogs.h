#pragma once

int gr_show_attr_dialog_cb(const char* dialog);  // an unknown or empty name opens nothing. 0
int SetDrawingIdFieldEnabled();                  // in the current dialog: whether a drawing is open
int ShowOpenDrawingProperties();                 // in the dialog that fits the kind of the open drawing
void gr_close_all_attr_dialogs();
