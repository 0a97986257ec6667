#pragma once

// Between the dialogs of drawing objects and the objects in the open drawing.

struct gr_attr_dialog_t;
class drObject_c;

bool gr_is_object_dialog(const gr_attr_dialog_t&);                // of single objects, or below such a one
int gr_modify_selected_objects(const gr_attr_dialog_t&);          // what is ticked, in one step to undo. How many there were to modify
int gr_fill_attr_dialog_from_object(const char* dialog, int id);  // 1 done
int gr_fill_attr_dialog_from_selection(const char* dialog);       // from the first object of its kind
