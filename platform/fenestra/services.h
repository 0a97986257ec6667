#pragma once

#include "fenestra/binding.h"
#include "fenestra/commands.h"

// Texts, registry, pictures, registered callbacks and the event loop.

// --- Texts and description files ------------------------------------------------------------------------------------------------------

const char* das_getstring(
    const char* key);  // the text in the current language, valid for the process; without one the very pointer that was given
fnk_error das_readail(const char* path,
                      int (*check)(int object, const char* name));  // check: 0 = the new object replaces the old one, 1 = the old one stays
fnk_error das_setcurrentlanguage(const char* code, int charset);    // "enu"
const char* das_getcurrentlanguage();

// --- Registry ---------------------------------------------------------------------------------------------------------------------------

// root below Software\Vorsk\; "" = nothing is stored, as at the start. read is asked before every read (1 = answered), write before every
// write (1 = do not store); both may be null.
fnk_error das_initregistry(const char* root, int (*read)(const char* key, const char* name, int type, void* out, const void* standard),
                           int (*write)(const char* key));
// type 1: int32_t* both ways; 4: const char** out, const char* in. Missing: *out = standard when given, answer 8.
fnk_error das_getregistryvalue(const char* section, const char* name, int type, void* out, const void* standard);
fnk_error das_setregistryvalue(const char* section, const char* name, int type, const void* value);
const char* das_setregistrybranch(const char* branch);  // "" or "Drawing": between root and section from now on; answers the previous one

fnk_error das_setclipboardtext(const char* text);
const char* das_getclipboardtext();

// --- Resources --------------------------------------------------------------------------------------------------------------------------

fnk_error dau_addresourcedirectory(const char* folder);  // bitmaps
fnk_error dau_addresourcefile(
    const char* file);  // reads all description files of the folder of that name without ".dll"; 0 also when it is missing
int dau_loadbitmap(const char* name, const char* category);  // the bitmap object, 0 when no file is found
int dau_createbitmap(const char* name, int width, int height, const uint32_t* rgb);
void* dau_gethinstance();  // never null

// --- Event loop -------------------------------------------------------------------------------------------------------------------------

fnk_error das_setidlehandler(void (*handler)(), int interval);  // milliseconds between idle calls while nothing else waits
int das_mainloop();                                             // until das_exit; answers its code
int das_processevents(int milliseconds);                        // serves waits inside callbacks; 0, or 8 when nested deeper than 16
int das_exit(int code);
int das_settimer(int milliseconds, void (*handler)(void*), void* data);  // the id; repeats until killed
fnk_error das_killtimer(int id);

// --- Registered callbacks; null removes one
// -----------------------------------------------------------------------------------------------

struct fnk_popup_event_t {
    int type;
    const char* workarea;
    const char* world;
    double* x;
    double* y;
    const char* dialog;
    const char* control;
    int popup;
};

fnk_error das_seteventcallback(int (*callback)(fnk_event_t* event));              // motion and wheel of 2-D work areas
fnk_error das_setscrollhandler(int (*handler)(const char* workarea, int code));   // 1 scroll bar moved, 2 resized
fnk_error das_setframedeletedcallback(int (*callback)(const char* frame));        // before a user closes a frame; 1 keeps it
fnk_error das_settoolbardisplayedcallback(int (*callback)(const char* toolbar));  // 8 = do not show it
fnk_error das_settoolbardeletedcallback(int (*callback)(const char* toolbar));
fnk_error das_setpickcallback(int (*callback)(const char* workarea, const double point[3], int button,
                                              int keys));                       // an exact pick in a 3-D view; 0 = done
fnk_error das_setpopupmenucallback(int (*callback)(fnk_popup_event_t* event));  // before a popup opens: attaches the menu it wants
fnk_error das_setmenuentrycallback(int (*callback)(const char* menu, const char* entry));  // the entry under the mouse
fnk_error das_sethelpcallback(int (*callback)(const char* function, const char* parameter, const char* topic, const char* dialog,
                                              const char* keyword,
                                              const char* helpparameter));  // F1 and help buttons
fnk_error dah_loadtooltips(const char* file);                               // 0 when the file is there
fnk_error dah_showtooltips(int shown);

// --- Kept values
// --------------------------------------------------------------------------------------------------------------------------

fnk_error das_settolerance(int pixels);  // decides click or drag in 2-D work areas
fnk_error das_setexposecursor(int kind);
fnk_error das_setwaitcursor(int shown);
fnk_error dau_setinpan(int panning);
int dau_getinpan();
fnk_error dau_setformatcbbehaviour(int behaviour);
fnk_error dau_mdizoomparent(int zoomed);
