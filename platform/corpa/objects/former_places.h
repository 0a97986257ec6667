#pragma once

// Who types the old bays or levels back into a grid gets his old building back: parts that nobody has touched since go just where they
// were, as long as the lines are the same. The last change of each axis is remembered with the saved model.

#include <unordered_map>
#include <vector>

#include "geometry/plain.h"

namespace model::objects {

struct LinesAt_s {
    std::vector<double> at;
    std::vector<int> planes;  // of each; none: whichever lie there
};
struct TypedLines_s {
    int grid = 0, axis = 0;
    LinesAt_s then, now;  // its lines along this axis; none: moved by hand
};
using PointsOfParts_t = std::unordered_map<int, std::vector<Vector_c>>;
struct FormerPlace_s {
    std::vector<Vector_c> points;
    bool isRaised = false;  // since then by other storeys, as far as its place on a slope told
    bool hasMoved = false;  // since then by what was typed for another axis
};
using FormerPlaces_t = std::unordered_map<int, FormerPlace_s>;

// Nobody has moved a part along the axis since the last change, or drawn one between levels; or this one brings back what was before that.
bool AreKnown(const TypedLines_s&, const Vector_c& direction);
// Of parts that still stand along the axis where the last change has left them.
FormerPlaces_t FormerPlaces(const TypedLines_s&, const Vector_c& direction);
void NotePlaces(const std::vector<int>& parts, const TypedLines_s&, const Vector_c& direction, bool areNow);

}  // namespace model::objects
