#pragma once

struct fnk_event_t;

// What the dialog kit reports of work areas.
int wrld_eventhandler(fnk_event_t* event);
int wrld_scrollhandler(const char* workarea, int code);
