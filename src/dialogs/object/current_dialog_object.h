#pragma once

// The current dialog object: a tab page, component or numbered variant of the current object dialog.

struct od_class_s;
struct od_object_s;

od_object_s* od_get_current_object_ptr(od_class_s**);  // null when there is none
int od_make_object_current(od_object_s*);              // and its object dialog. 1
