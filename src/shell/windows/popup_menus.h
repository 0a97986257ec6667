#pragma once

#include "fenestra/services.h"

int PopupMenuCallback(fnk_popup_event_t* event);  // attaches the menu that belongs to what was clicked
