#pragma once

// The mouse in 3-D views, as far as the scene and its windows must tell or ask it.

#include "geometry/plain.h"

struct GlWindowRow;
struct GlWorldRow;

void glRegisterInteractorCallbacks(int glWorld, int interactor);  // all but that of resizing
void glCreateWorldPicking(GlWorldRow&);                           // these two fill the row's Picking, which releases itself
void glRegisterWindowPicking(GlWindowRow&);
void glForgetPickedObject(int id, int glId);

void glSetPickMode(int mode);         // 0 resets it
void glSetInteractionMode(int mode);  // 0 none, 7 picking, 8 panning, 12 and 16 flying, 17 clip plane
int glGetInteractionMode();           // 10 while flying
bool glIsInteractionActive();
void glBeginClipPlaneInteraction();
void glResetPendingInput();
void glClearWindowOverlays();
void glClearHighlightSwitches();

// While a face is picked; null removes them.
void glSetFaceMoveCallback(int (*)(const GlWindowRow&, const Vector_c& point));
void glSetFaceEndCallback(int (*)(bool isFinal));
void glRunFaceEndCallback(bool isFinal);

bool glGetAreaCorners(int (&corners)[4]);  // x, y, x, y in pixels of the rectangle that was dragged
bool glNearestPickHit(Vector_c& point);
bool glPickPointUnderPointer(const GlWindowRow&, Vector_c& point);
int glRedrawView(int view, unsigned on, unsigned off);  // kinds of objects
int glShowRotationCentreMarker(int view, const Vector_c&);
