#pragma once

#include "fenestra/commands.h"

int IsSnapModeActive();                                               // cursors and drags show where they snap
int SetSnapModeActive(int on);                                        // 1
int acmd_zoom_original();                                             // of the active view
int cmd_scroll_or_pan(const fnk_event_t* event, const char* action);  // by the mouse; "STOP" ends it
int DrawSelectedHiddenLines(const char* parameter);
int cmdWorkplaneToCurrent();  // the current coordinate system becomes the work plane
