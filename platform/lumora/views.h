#pragma once

// Views: where a picture goes. A bitmap, or a screen that the system's host stands for.

#include "lumora/types.h"

struct IDxView : IDxObject {
    virtual int Kind() = 0;

protected:
    ~IDxView() = default;
};

struct IDxViewInterfaceBitmapWin32 : IDxInterface {  // kind 6
    using Output_t = int(int target, int width, int height, const unsigned char* rgb);

    virtual int SetSize(int width, int height) = 0;  // 1 to 16,384
    virtual int GetSize(int* width, int* height) = 0;
    virtual int SetDepth(int bits) = 0;  // 24 or 16; kept as 24
    virtual int GetPixel(int x, int y, unsigned char* red, unsigned char* green, unsigned char* blue) = 0;
    virtual int GetPixels(DxSpan<unsigned char> rgb) = 0;  // rows from the top
    virtual int Output(int target) = 0;                    // hands the picture to the output callback; 1 when there is none
    virtual int Render() = 0;                              // the window that this view is bound to
    virtual int SetOutput(Output_t*) = 0;
    // The bitmap is the part of a larger picture that begins at (left, top); the camera is that of the whole. A size of 0 ends that.
    virtual int SetTile(int left, int top, int wholeWidth, int wholeHeight) = 0;
};

struct IDxViewInterfaceScreen : IDxInterface {  // kind 1: the host, implemented by the system. The view answers what it was given
    virtual void* GetDrawingContext() = 0;      // it may answer null, as the window: pixels go through a presenter
    virtual void ReleaseDrawingContext(void*) = 0;
    virtual void* GetWindow() = 0;
    virtual int Create(bool partial) = 0;
    virtual int Show() = 0;
    virtual int InvalidateAll(const char* reason) = 0;
    virtual int InvalidateRectangle(const DxRectangle_s&) = 0;
    virtual int ValidateRectangle(const DxRectangle_s&) = 0;
    virtual int SetCursor(int kind) = 0;  // 1 arrow, 2 open, 3 closed hand, 4 and 5 ring, 6 diagonal cross, 7 and 8 cross
    virtual int PaintNow() = 0;
};

struct IDxViewInterfaceExternalInit : IDxInterface {     // kind 2
    virtual int SetScreen(IDxViewInterfaceScreen*) = 0;  // creates and shows the host's window; null when the host goes away
};

struct IDxViewEventHandler : IDxInterface {  // kind 3: what happens to the host. Buttons 0 to 2
    virtual int OnCreated() = 0;
    virtual int OnPaint(const DxRectangle_s& full, bool fullPaint, bool interaction, int count, const DxRectangle_s* rectangles) = 0;
    virtual int OnPaintNow(const DxRectangle_s&) = 0;
    virtual int OnSize(int width, int height) = 0;
    virtual int OnMove() = 0;
    virtual int OnClose() = 0;
    virtual int OnDestroyed() = 0;
    virtual int OnTimer() = 0;
    virtual int OnMouseMove(int x, int y, int state) = 0;  // 1 entered, 2 moved, 3 left
    virtual int OnButtonDown(int button) = 0;
    virtual int OnButtonUp(int button) = 0;
    virtual int OnDoubleClick(int button) = 0;
    virtual int OnWheel(int delta) = 0;  // 120 = one step
    virtual int OnKeyUp(int key) = 0;
    virtual int OnKeyDown(int key) = 0;
    virtual int OnKillFocus() = 0;  // ends a drag
};
