#pragma once

// Commands on the items of the cross-section sketch that is being edited. Without one they do nothing.

#include "corpa/records/object.h"
#include "geometry/plain.h"

class coSketchItem_c;

struct sketchMovement_t {  // in the plane of the sketch; of several kinds the first counts
    bool isMirrored = false, isMoved = false, isTurned = false;
    bool isCopied = true;  // else the items themselves are moved or turned. Mirrored items are always copies
    int copies = 1;        // each further on than the one before
    Vector_c by{};
    Vector_c mirror[2]{};  // two points of the line
    Vector_c centre{};
    double radians = 0;
};

void sketchCheckWorkArea();         // after items were added: offers to enlarge the work area
void sketchRedrawItem(int sketch);  // with its items, and closes the undo step
void sketchExecuteItem(coSketchItem_c&, int sketch);
void sketchHistoryStepA();  // back
void sketchHistoryStepB();  // forth
void sketchHandleObject(int id);
void DeleteSketchItem(int id);
Ids_t sketchCopyOrMoveItems(const Ids_t&, const sketchMovement_t&);  // the new items, or those that were moved
