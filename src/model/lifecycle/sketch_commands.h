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
// A line for each edge of a polyline; arcs and circles by their points. Ends that meet others are tied to them, and lines along an axis
// stay so. False: nothing was drawn.
bool sketchDraw(const std::string& kind, const std::vector<Vector_c>& points, int sketch);
// A constraint or dimension. Where two items were picked, it is about the ends next to the picked points. False, and the user is told:
// it contradicts others, or is about one.
bool sketchConstrain(const std::string& kind, const Ids_t& items, const std::vector<Vector_c>& picked, int sketch);
void sketchHistoryStepA();  // back
void sketchHistoryStepB();  // forth
void sketchHandleObject(int id);
void DeleteSketchItem(int id);
Ids_t sketchCopyOrMoveItems(const Ids_t&, const sketchMovement_t&);  // the new items, or those that were moved
