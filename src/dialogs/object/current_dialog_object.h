#pragma once

// The current dialog object: a tab page, component or numbered variant of the current object dialog.

struct od_object_dialog_t;
struct od_object_s;

od_object_s* od_get_current_object_ptr(od_object_dialog_t**);  // null when there is none
int od_make_object_current(od_object_s*);                      // and its object dialog. 1

int ModifySelectedObjects(int subDialog);                       // by the current object dialog: 1 itself, 2 its bolts, 3 its welds
void diaCloseObjectDialogCompanions(const char* objectDialog);  // the catalogs and subordinate dialogs opened from it
