#pragma once

// Concrete that is round: walls and beams on an arc, round floors. For the library's own sources.

#include "plana/making/shapes.h"

namespace drawings {

bool isRoundAcross(const drView_s&, int part, const Vector_c& toward);  // only through its middle a section cuts it square

// Formwork is set out by the radii of its faces, not by that of the line along which the wall was drawn.
enum RadiusOf_e { RADIUS_OF_OTHERS, RADIUS_OF_LINE, RADIUS_OF_FACE };
RadiusOf_e radiusOf(int part, const Turn_s&);

int figureSet(int world, int part, const Turn_s&, drDimension_s pattern);  // an angle or a radius, as a set of its own
// Counter-clockwise between the first two, around the third; the distance counts from there, on paper.
int angleSet(int world, const std::vector<Feature_s>&, double distance, drDimension_s pattern);

}  // namespace drawings
