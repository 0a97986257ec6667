#pragma once

// Places on parts that are no features: where the web of a beam ends, or lines of two parts cross. For the library's own sources.

#include <optional>
#include <vector>

#include "plana/making/features.h"
#include "plana/records.h"

namespace drawings {

// Its word, below 0, tells how far it is from the nearest edges, or from the middle, of the part's box in the view. `along`: a dimension
// that begins there; of several parts it takes the one that tells it best. Object 0: no part is there.
Feature_s placeOnPart(const std::vector<Feature_s>&, const Vector_c& p, const drView_s&, const Vector_c* along = nullptr);
Feature_s placeOn(int part, const Vector_c& p, const drView_s&);  // on this one, or beside it
// The word of a place far from the edges tells it roughly: what follows it counts from the place that it tells.
Feature_s asTold(Feature_s place, const drView_s&);
// What is drawn on a part goes with the edges beside it. In an elevation a place far from both ends of the part has a height of its own: it
// goes up or down only as far as both of them do.
struct Held_s {
    // Object 0: the height counts from the nearest one alone. On a rafter it is the end that lies beside the place
    Feature_s place, otherEnd;
    std::optional<Vector_c> WayIn(const drView_s&) const;  // since then; none: the part is gone
};
Held_s heldBy(const Feature_s& place, const drView_s&);
std::vector<Feature_s> turnedCornersOf(int part, const drView_s&);            // from TURNED_CORNER on, all or none
bool isStillThere(int object, int word, const Vector_c& p, const drView_s&);  // as exactly as the word tells
void tieToPlaces(drDimension_s&);                                             // what a straight one measures where no feature lies

}  // namespace drawings
