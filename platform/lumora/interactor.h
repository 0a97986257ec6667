#pragma once

// Interactors turn the mouse and the keys in a window into camera moves and calls of the system.

#include "lumora/types.h"

struct IDxInteractor : IDxObject {
    virtual int Kind() = 0;

protected:
    ~IDxInteractor() = default;
};

struct IDxInteractorParameterInterface : IDxInterface {  // kind 2
    struct IDxEventHandler {
        virtual ~IDxEventHandler() = default;
        virtual int OnButtonDown(int context, int window, int view, int button) = 0;  // 0 to 2
        virtual int OnButtonUp(int context, int window, int view, int button) = 0;
        virtual int OnDoubleClick(int context, int window, int view, int button) = 0;
        virtual int OnWheel(int context, int window, int view, int steps) = 0;
        virtual int OnMotion(int context, int window, int view, int x, int y, int dx, int dy) = 0;
        virtual int OnEnter(int context, int window, int view) = 0;
        virtual int OnLeave(int context, int window, int view) = 0;  // view: the one entered, 0 none
        virtual int OnResize(int context, int window, int view, int width, int height, int) = 0;
        virtual int OnKeyDown(int context, int window, int view, int key) = 0;
        virtual int OnKeyUp(int context, int window, int view, int key) = 0;
        virtual void OnDetach() = 0;  // the interactor goes away
    };
    using Rectangle_t = int(int context, int interactor, int view, DxRectangle_s*);  // fills in the fixed corner of a rubber band
    using Change_t = int(int context, int interactor);                               // the pointer moved

    virtual int AddHandler(IDxEventHandler*) = 0;
    virtual int RemoveHandler(IDxEventHandler*) = 0;
    virtual int GetPointer(int* window, int* x, int* y, int* width, int* height) = 0;  // window under the pointer, 0 none
    virtual int GetPointerRay(int* window, DxPoint_s* on, DxPoint_s* direction) = 0;

    // What a drag does: 1 nothing, 2 pan, 3 scroll, 4 rotate around the centre, 5 zoom, 6 fly.
    virtual int SetMode(int) = 0;
    virtual int SetCentre(DxPoint_s) = 0;
    virtual int GetCentre(DxPoint_s*) = 0;
    virtual int SetDistanceA(double) = 0;  // pan in perspective: metres for one pixel
    virtual int SetDistanceB(double) = 0;  // scroll: part of the way from the pressed point, each tick
    virtual int SetStep(double) = 0;       // fly: metres each tick
    virtual int GetStep(double*) = 0;

    // What the pointer looks like: 1 to 3 arrow, 4 open and 5 closed hand, 6 and 7 ring, 9 cross with a rubber band while button 1 is
    // held, 10 cross with guide lines, 11 cross, 12 diagonal cross.
    virtual int SetNavigation(int) = 0;
    virtual int GetNavigation(int*) = 0;
    virtual int SetRectangleCallback(Rectangle_t*) = 0;
    virtual int SetChangeCallback(Change_t*) = 0;
    virtual int SetGuideLines(int count, const DxPoint_s* points) = 0;  // pairs of points; replaces all
    virtual int SetCursorWidth(int pixels) = 0;                         // of guide lines: 1, 2 or 4
};
