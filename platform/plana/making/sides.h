#pragma once

// The long faces of beams and walls, from which formwork is set out.

#include <vector>

#include "plana/making/features.h"

namespace drawings {

constexpr int FIRST_SIDE = 921;  // among FeatureWord_e, up to FIRST_BOLT
inline bool isOfSide(int word) { return word >= FIRST_SIDE && word < FIRST_BOLT; }

// Those that the view sees as lines: for each its lower left end and, behind it, the other one.
std::vector<Feature_s> allSidesOf(int part, const drView_s&);
std::vector<Feature_s> sidesOf(int part, const drView_s&);  // along an axis of the view
// Corners of a wall at sides that stand askew, each once: on the face along which it was drawn
std::vector<Feature_s> kinksOf(int part, const drView_s&);

// A wall that goes round corners is set out as one wall for each side of the building.
struct Leg_s {
    geometry::Extrema_c box;       // in the view
    std::vector<Feature_s> sides;  // as above; none: the part has only one leg
};
std::vector<Leg_s> legsOf(int part, const drView_s&);  // that lie along an axis of the view; none: the view doesn't show it
std::vector<geometry::Extrema_c> facingLegsOf(int part, const drView_s&);  // of a wall in an elevation: that its depth holds and faces

struct AskewLeg_s {  // of a wall seen from above: the face from which one looks at it, half-way up
    Vector_c from, to;
    Vector_c inwards;  // to its other face
};
// That no view along the axes sees square, and that have openings
std::vector<AskewLeg_s> askewLegsOf(int part, const drCoordinateSystem_s& fromAbove);

}  // namespace drawings
