#pragma once

#include <memory>

#include "fenestra/binding.h"

struct dxkworld_s;
struct dxkwindow_s;

// Work areas: windows that show a 2-D world, or an external (3-D) view. Rectangles are x1 y1 x2 y2 in world units.

// parent: null (docked), "FNK_MDI_PARENT" or a frame. place: x, y, width, height; may be null. Makes the world when it is missing.
int daw_createworkarea(const char* name, const char* parent, const int place[4], const char* world,
                       const char* title);                              // the object, 0 = refused
fnk_error daw_displayworkarea(const char* name, const double area[4]);  // null = keep the area
fnk_error daw_deleteworkarea(const char* name);
int daw_getworkareastate(const char* name);                                                          // as dad_getdialogstate
fnk_error daw_connectworkarea(const char* frame, const char* subframe, const char* name, int flag);  // shows it inside a dialog
fnk_error daw_setworkarearesizetype(const char* name, int type);                                     // 1 scale, 2 keep the area
fnk_error daw_getworkareacoordinates(const char* name, double area[4]);
fnk_error daw_setworkareacoordinates(const char* name, const double area[4]);  // widened to the ratio of the window
fnk_error daw_getoriginal(const char* name, double area[4]);
fnk_error daw_setoriginal(const char* name, const double area[4]);
fnk_error daw_storeprevious(const char* name);
fnk_error daw_swapprevious(const char* name);
fnk_error daw_getworkareasize(const char* name, int* width, int* height);  // pixels
const char* daw_getworkareaworld(const char* name);                        // null for external ones
dxkwindow_s* daw_getworkareapointer(const char* name);                     // null for external ones
dxkworld_s* daw_getworldpointer(const char* world);
fnk_error daw_setcurrentworld(const char* world);  // also takes the name of a work area
const char* daw_getcurrentworld();
fnk_error daw_clearworld(const char* world);
fnk_error daw_redrawworld(const char* world);
fnk_error daw_sethorizontalscrollbar(const char* name, int position, int range, int page, double minimum);
fnk_error daw_gethorizontalscrollbar(const char* name, int* position, int* range, int* page, double* minimum);
fnk_error daw_setverticalscrollbar(const char* name, int position, int range, int page, double minimum);
fnk_error daw_getverticalscrollbar(const char* name, int* position, int* range, int* page, double* minimum);
fnk_error daw_mdi_activate(const char* name);
fnk_error daw_mdi_cascade();
fnk_error daw_mdi_tile();
fnk_error daw_mdi_setmaximized(int maximized);
const char* dau_getactiveworkareaname();  // the last one activated or clicked; null when none

// --- External frames: where the 3-D views draw themselves ---------------------------------------------------------------------------

// Buttons 1 left, 2 middle, 3 right. flags: 1 left, 2 right, 4 Shift, 8 Ctrl, 16 middle are down, 0x40 first move after the pointer
// entered the frame, 0x20 it has left. Keys: see KitKeyFromVirtual.
struct IDawEventHandler {
    virtual ~IDawEventHandler() = default;
    virtual void OnCreate() {}
    virtual void OnDestroy() {}
    virtual void OnPaint() {}
    virtual void OnTimer() {}
    virtual void OnSize(int /*width*/, int /*height*/) {}
    virtual void OnMove() {}
    virtual void OnSetFocus() {}
    virtual void OnClose() {}
    virtual void OnKillFocus() {}
    virtual void OnCommand() {}
    virtual void OnMouseMove(int /*flags*/, int /*x*/, int /*y*/) {}
    virtual void OnButtonDown(int /*button*/, int /*flags*/, int /*x*/, int /*y*/) {}
    virtual void OnButtonUp(int /*button*/, int /*flags*/, int /*x*/, int /*y*/) {}
    virtual void OnDoubleClick(int /*button*/, int /*flags*/, int /*x*/, int /*y*/) {}
    virtual void OnWheel(int /*flags*/, int /*delta*/, int /*x*/, int /*y*/) {}
    virtual void OnKeyUp(int /*key*/) {}
    virtual void OnKeyDown(int /*key*/) {}
};

struct CDawFrame;  // opaque

struct CDawExternalFrame {
    void SetEventHandler(IDawEventHandler* handler);                        // null detaches
    bool CreateWindow(const char* title, unsigned style, const char* cls);  // cls is null: there are no window classes
    void* GetWindow();                                                      // opaque; null before CreateWindow
    void Show();
    void GetClientRect(int rectangle[4]);   // left, top, right, bottom
    void Invalidate(const int* rectangle);  // null = all
    void Validate(const int* rectangle);
    int GetUpdateRegion(int* count, int bounds[4]);    // 1 nothing, 2 one rectangle, 3 several
    void GetUpdateRect(int number, int rectangle[4]);  // from 0
    void Update();                                     // paints what is invalid now
    int SetTimer(int milliseconds);                    // for OnTimer; 0 stops it
    void SetCursor(int kind);

private:
    friend struct CDawFrames;
    explicit CDawExternalFrame(int workarea) : workarea(workarea) {}
    int workarea;  // the object
};

CDawFrame* dau_getworkareaframeptr(const char* name);
CDawFrame* dau_getsubframeptr(const char* frame, const char* subframe);
CDawExternalFrame* dau_getextframeinterface(CDawFrame* frame, int kind);  // kind 3; others answer null
int KitKeyFromVirtual(
    int virtualKey);  // 1–26 A–Z, 27–36 digits, 37–48 F1–F12, 81–87 arrows and page keys, 88 Shift, 90 Ctrl, 91 Alt; 0 = others
