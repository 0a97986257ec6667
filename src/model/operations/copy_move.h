#pragma once

// The commands that copy and move the selection without a dialog. Each ends with the questions of copy_move/placement_checks.h. Points are
// in the work plane; the parameter is that of the command.

#include "geometry/plain.h"
#include "plana/selection.h"

drSelection_t cmdGetObjectsToCopy();
drSelection_t cmdGetObjectsToMove();  // with those that are locked to them

// Each answers whether something has changed.

// These close their undo step.
bool cmdCopyMoveByVector(const Vector_c& from, const Vector_c& to, const char* parameter);  // "MOVE"; all others copy
int cmdMoveByDrag(const char* world, const char* workarea, double pressX, double pressY, double releaseX, double releaseY);  // 1 begun
bool cmdGetDragVector(const char* world, const char* workarea, double pressX, double pressY, double releaseX, double releaseY,
                      Vector_c& by);

// These leave that to the caller.
bool cmdCopyMovePlaneToPlane(const Vector_c (&points)[3], const char* parameter);  // "SET_START_PLANE", then "COPY_P2P"; all others move
bool cmdCopyMoveToObject(int source, int target, const char* parameter);           // "COPY2OBJECT"; all others move
bool cmdCopyContentToObject(int source, int target, bool fromSelection);           // what hangs on a part, or belongs to an assembly
