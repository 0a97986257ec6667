#pragma once

#include "fenestra/commands.h"

bool IsKitBitmapSelectorWorkArea(const char* name);  // a table of pictures in a dialog
int KitBitmapSelectorHandleEvent(const fnk_event_t* event, const char* parameter);
