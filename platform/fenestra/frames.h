#pragma once

#include "fenestra/binding.h"

// Frames: the main frame, and the frame around each dialog and work area.

fnk_error daf_displayhostedmdiframe(
    const char* frame);  // "main_frame" from its description: menu, toolbars, status fields status_text_1 to 5
fnk_error daf_setframetitle(const char* frame, const char* title);  // kept for the next display when the frame is not shown yet
const char* daf_getframetitle(const char* frame);
fnk_error daf_setstatusbartext(const char* frame, const char* field, const char* text);
const char* daf_getstatusbartext(const char* frame, const char* field);
fnk_error daf_getframesize(const char* frame, int* width, int* height);
fnk_error daf_setframesize(const char* frame, int width,
                           int height);  // smaller than the content = fit the content, also when it grows later
fnk_error daf_getframelocation(const char* frame, int* x, int* y);
fnk_error daf_setframelocation(const char* frame, int x, int y);
int daf_getframestate(
    const char* frame);  // 1 not there, 2 made but not displayed, 3 displayed (also when minimised), 4 displayed but hidden
int daf_getframevisibility(const char* frame);
fnk_error daf_showframe(const char* frame);
fnk_error daf_hideframe(const char* frame);
fnk_error daf_raiseframe(const char* frame);
fnk_error daf_lowerframe(const char* frame);
fnk_error daf_refreshframe(const char* frame);
fnk_error daf_focusframe(const char* frame);
fnk_error daf_restoreframe(const char* frame);  // from minimised
int daf_isiconic(const char* frame);
int daf_ismaximized(const char* frame);
const char* daf_getcurrentframe();                                                           // null when none
fnk_error daf_settooloptionvalue(const char* frame, const char* option, const void* value);  // toggles int32_t, option menus texts
fnk_error daf_gettooloptionvalue(const char* frame, const char* option, void* value);

void* dau_getframehandle(const char* frame);  // opaque, non-null while displayed
int dau_getdoubleclicktime();                 // milliseconds; 0 while a drive::Hurry lives
fnk_error dau_getscreensize(int* width, int* height);
fnk_error dau_clickpointer(int button);
