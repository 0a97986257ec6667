#pragma once

// A kit window binds a view to a scene, a scene context, an interactor and a renderer. DZ_ERROR_NO_WINDOW when there is none.

#include "view/kit/dzx_types.h"

struct dzxWindowEvent_s {
    int kind = 0;   // 1 timer tick, 2 pointer, 3 closed
    int codeA = 0;  // of kind 2: 2 entered, 4 left, 1 moved
    int codeB = 0;  // of kind 3: 2
};
using dzxWindowEventCallback_t = int(int context, int window, const dzxWindowEvent_s&);

int dzx_windowsetview(int context, int window, int view);
int dzx_windowdetachview(int context, int window, int view);
int dzx_windowsetscene(int context, int window, int scene);
int dzx_windowsetscenecontext(int context, int window, int sceneContext);
int dzx_windowgetscene(int context, int window, int* scene, int* sceneContext);
int dzx_windowsetinteractor(int context, int window, int interactor);
int dzx_windowsetrenderingdevice(int context, int window, int device, int renderer);

// These unbind only what the caller expects to be bound.
int dzx_windowdetachscenecontext(int context, int window, int sceneContext);
int dzx_windowdetachinteractor(int context, int window, int interactor);
int dzx_windowdetachrenderingdevice(int context, int window, int device, int renderer);

int dzx_windowseteventcallback(int context, int window, dzxWindowEventCallback_t*);  // adds one; it may delete the window
int dzx_windowlook(int context, int window);                                         // tells the listener below what it shows
int dzx_windowredraw(int context, int window);                                       // DZ_ERROR_NO_VIEW when its view has no host

struct IDxSight;  // lumora/scenes.h
using dzxSightListener_t = void(int context, int scene, int sceneContext, const IDxSight&);
int dzx_setsightlistener(int context, dzxSightListener_t*);  // hears of each picture and pick before it is made; null: nobody

void dzx_dropwindowevents();  // at the last stop
