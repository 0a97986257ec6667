#pragma once

// Copying and moving what the user has selected: whole objects in one step, so that they stay connected, their handles and single bolts one
// by one. Asks nothing; see placement_checks.h for the questions after it.

#include "corpa/records/object.h"
#include "geometry/plain.h"
#include "plana/selection.h"

struct cmdMovement_t {
    enum Kind_e { Translate, Rotate, Mirror } kind = Translate;
    bool isMove = false;
    int copies = 1;
    Vector_c by{};                 // Translate; global
    Vector_c axis[2]{};            // Rotate; with `rise` in its direction for each copy
    double radians = 0, rise = 0;  // Rotate; Mirror: direction of the vertical plane
    double x = 0, y = 0;           // Mirror: a point of it
};

struct cmdCopyMoveResult_t {
    bool isChanged = false, isMove = false;
    bool hasRun = false;  // false: these objects may not be copied or moved, and the user was told
    Ids_t objects{};      // the copies, or what was moved as a whole
};

cmdCopyMoveResult_t cmdCopyMoveSelected(const drSelection_t&, const cmdMovement_t&);
