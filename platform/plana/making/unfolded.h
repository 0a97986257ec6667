#pragma once

// Views that show a bent part as it lies flat, and a cambered beam as it is cut and drilled. For the library's own sources.

#include <vector>

#include "plana/making/room.h"
#include "plana/records/view.h"
#include "plana/trees/tree.h"

namespace drawings {

class Unfolded_c {  // while it lives, the part of such a view answers for its size, cuts and holes as if it were flat
public:
    explicit Unfolded_c(const drView_s&);
    ~Unfolded_c();
    Unfolded_c(const Unfolded_c&) = delete;
    Unfolded_c& operator=(const Unfolded_c&) = delete;

private:
    int before = 0;
    bool isOn = false;
};

bool isFlat(int part);     // now
void releaseFlatShapes();  // of a model that closes

// Of a folded sheet with a leg that stands askew in all views of its drawing: only there its length, holes and notches are what they are.
bool needsFlatPattern(int part, const drCoordinateSystem_s& front);
bool hasFlatPattern(const drView_s&);  // its part, in another view: that tells holes and notches

struct BendLine_s {
    Vector_c ends[2];  // in the view; the lower or left one first
    double angle = 0, radius = 0;
    bool isUp = false;  // towards the viewer
};
std::vector<BendLine_s> bendLinesOf(int part, const drCoordinateSystem_s& view);  // none where it is seen from its edge
void drawBendLines(Tree_c&, const drPart_s&, const drView_s&);
std::vector<Rect_s> bendTextsIn(const drView_s&, int part);  // on paper, those that stand beside these lines

}  // namespace drawings
