#pragma once

#include "geometry/plain.h"

int cmdMoveByDrag(const char* world, const char* workarea, double pressX, double pressY, double releaseX,
                  double releaseY);  // the selection

// The selection, or all that belongs to an object. The parameter is that of the command: "COPY_P2P", "MOVE_P2P", "SET_START_PLANE",
// "COPY2OBJECT", "MOVE".
void cmdCopyMovePlaneToPlane(const Vector_c (&points)[3], const char* parameter);
int cmdCopyMoveToObject(int source, int target, const char* parameter);
void cmdCopyMoveByVector(const Vector_c& from, const Vector_c& to, const char* parameter);
int cmdCopyContentToObject(int source, int target, bool fromSelection);
