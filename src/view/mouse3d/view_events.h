#pragma once

// Events of 3-D views in the form in which the dialog kit reports those of 2-D views.

#include "commands/acmd_event.h"
#include "geometry/plain.h"

// The points are global.
acmd_event_t glMakeViewEvent(int view, int code, const Vector_c& first, const Vector_c* second = nullptr);
bool glPostToSelector(int view, int code, const Vector_c& first, const Vector_c* second = nullptr);  // whether it accepts
void glPostToCommand(const char* message, int view, int code, const Vector_c& first, const Vector_c* second = nullptr);

bool glIsShiftHeld();
bool glIsControlHeld();
int glSelectionEventCode();  // by the keys, and by what is being dragged
