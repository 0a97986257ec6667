#pragma once

// Places on parts that are no features: where the web of a beam ends, or lines of two parts cross. For the library's own sources.

#include <vector>

#include "plana/making/features.h"
#include "plana/records.h"

namespace drawings {

// Its word, below 0, tells how far it is from the nearest edges, or from the middle, of the part's box in the view. `along`: a dimension
// that begins there; of several parts it takes the one that tells it best. Object 0: no part is there.
Feature_s placeOnPart(const std::vector<Feature_s>&, const Vector_c& p, const drView_s&, const Vector_c* along = nullptr);
Feature_s placeOn(int part, const Vector_c& p, const drView_s&);              // on this one, or beside it
bool isStillThere(int object, int word, const Vector_c& p, const drView_s&);  // as exactly as the word tells
void tieToPlaces(drDimension_s&);                                             // what a straight one measures where no feature lies

}  // namespace drawings
