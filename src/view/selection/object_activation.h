#pragma once

#include "geometry/plain.h"

// A double click on an object: its property dialog opens with its values. type: its selection type.
void sel_update_object_dialog_cb(int id, int sub, int type, const Vector_c& point);
