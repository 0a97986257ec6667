#pragma once

// Interactors turn the mouse in kit windows into camera moves and into calls of the view code. DZ_ERROR_INTERACTOR when there is none.

#include "view/kit/dzx_types.h"

using dzxButtonCallback_t = int(int context, int window, int view, int button);  // 1 left, 2 middle, 3 right
using dzxWheelCallback_t = int(int context, int window, int view, int steps);
using dzxMotionCallback_t = int(int context, int window, int view, int x, int y);
using dzxCrossingCallback_t = int(int context, int window, int view);
using dzxResizeCallback_t = int(int context, int window, int view, int width, int height, int);
using dzxRectangleCallback_t = int(int context, int interactor, int view, int* left, int* top, int* right, int* bottom);  // rubber band
using dzxChangeCallback_t = int(int context, int interactor);                                                             // pointer moved

// The window under the pointer; 0 and a failure when there is none.
int dzx_interactorgetpointer(int context, int interactor, int* window, int* x, int* y, int* width, int* height);
int dzx_interactorgetpointerray(int context, int interactor, int* window, DxPoint_s* on, DxPoint_s* direction);

int dzx_interactorsetmode(int context, int interactor, int mode);  // a drag: 1 nothing, 2 pans, 3 scrolls, 4 rotates, 5 zooms, 6 flies
int dzx_interactorsetcentre(int context, int interactor, DxPoint_s);
int dzx_interactorgetcentre(int context, int interactor, DxPoint_s*);
int dzx_interactorsetdistancea(int context, int interactor, double);  // pan in perspective: metres for one pixel
int dzx_interactorsetdistanceb(int context, int interactor, double);  // speed of scrolling
int dzx_interactorsetstep(int context, int interactor, double);       // flying: metres each tick
int dzx_interactorgetstep(int context, int interactor, double*);

// The pointer: 1 to 3 arrow, 4 open and 5 closed hand, 6 and 7 ring, 8 cross, 9 diagonal cross, 10 rubber band, 11 with guide lines.
int dzx_interactorsetnavigation(int context, int interactor, int navigation);
int dzx_interactorgetnavigation(int context, int interactor, int* navigation);
int dzx_interactorsetguidelines(int context, int interactor, DxSpan<const dzxSegment_s>);  // replaces all
int dzx_interactorsetcursorwidth(int context, int interactor, int width);                  // of guide lines: 2, 4, else 1

int dzx_interactorsetbutton1callback(int context, int interactor, dzxButtonCallback_t*);  // a button goes down
int dzx_interactorsetbutton2callback(int context, int interactor, dzxButtonCallback_t*);  // up
int dzx_interactorsetbutton3callback(int context, int interactor, dzxButtonCallback_t*);  // double click
int dzx_interactorsetwheelcallback(int context, int interactor, dzxWheelCallback_t*);
int dzx_interactorsetmotioncallback(int context, int interactor, dzxMotionCallback_t*);
int dzx_interactorsetentercallback(int context, int interactor, dzxCrossingCallback_t*);
int dzx_interactorsetleavecallback(int context, int interactor, dzxCrossingCallback_t*);
int dzx_interactorsetresizecallback(int context, int interactor, dzxResizeCallback_t*);
int dzx_interactorsetrectanglecallback(int context, int interactor, dzxRectangleCallback_t*);
int dzx_interactorsetchangecallback(int context, int interactor, dzxChangeCallback_t*);

// The object that keeps these callbacks, made when first asked for.
class CDxInteractorEventHandler;
int dzx_interactorgeteventhandler(int context, int interactor, CDxInteractorEventHandler**);
void dzx_dropinteractorhandler(int context, int interactor);
void dzx_dropinteractorhandlers();  // at the last stop
