#pragma once

// Others who work on a drawing of the same model, by what its server tells.

#include "corpa/model/users.h"

enum grLockMode_e { GR_LOCK_OPENING = 1, GR_LOCK_CLOSING };  // the second one also when it is saved

bool gr_check_drawing_lock(int drawing, grLockMode_e);                              // true: nobody does, or the user goes on
bool gr_show_drawing_lock_message(const model::DrawingLock_s& lock, grLockMode_e);  // true: the user goes on
