#pragma once

// Copying and moving what the user has selected: whole objects in one step, so that they stay connected, their handles and single bolts one
// by one. A movement that fails leaves the model as it was. Nothing here commits or asks; see placement_checks.h for the questions after
// it.

#include "corpa/records/object.h"
#include "geometry/plain.h"
#include "plana/selection.h"

struct cmdMovement_t {  // in the work plane
    enum Kind_e { None, Translate, Rotate, Mirror } kind = None;
    bool isMove = true;
    int copies = 1;
    Vector_c by{};                 // Translate
    Vector_c axis[2]{};            // Rotate: its tip, then its foot; each copy is `rise` further towards the tip
    double radians = 0, rise = 0;  // Rotate; Mirror: direction of the vertical plane
    double x = 0, y = 0;           // Mirror: a point of it
};

struct cmdCopyMoveResult_t {
    bool isChanged = false, isMove = false;
    bool hasRun = false;  // false: these objects may not be copied or moved, and the user was told
    Ids_t objects{};      // the copies, or what was moved as a whole
};

// Before a copy: analysis parts and nodes follow the parts of the building, and of a part's handle its point is copied.
bool cmdRemoveAnalysisNodes(drSelection_t&);  // false for an empty list
void cmdReplacePartHandlesByPoints(drSelection_t&);

cmdCopyMoveResult_t cmdCopyMoveSelected(const drSelection_t&, const cmdMovement_t&);

// From the system of the first three points to that of the others, in the work plane. Handles only go from origin to origin.
cmdCopyMoveResult_t cmdCopyMoveBetweenPlanes(const drSelection_t&, const Vector_c (&points)[6], bool isMove);

// Before concrete moves: when that is committed, what has come apart from its neighbours, or stands in them, is named.
Ids_t cmdPartsOf(const drSelection_t&);  // also those of which only an end or a corner is selected
void cmdNoteContacts(const drSelection_t& moving);

// Names the bolts, welds and connections that got no copy, as nothing lies there that they could join. `copies` in the order of `objects`,
// 0 for none; after several copies several times as many.
void cmdTellConnectorsLeftOut(const Ids_t& objects, const Ids_t& copies);
