#pragma once

// Who types the old bays or levels back into a grid gets his old building back: parts that nobody has touched since go just where they
// were. The last change of each axis is remembered with the saved model.

#include <unordered_map>
#include <vector>

#include "geometry/plain.h"

namespace model::objects {

struct TypedLines_s {
    int grid = 0, axis = 0;
    std::vector<double> then, now;  // where its lines along this axis are; none: moved by hand
};
using PointsOfParts_t = std::unordered_map<int, std::vector<Vector_c>>;

// Nobody has moved a part along the axis since the last change, or this one brings back what was before that.
bool AreKnown(const TypedLines_s&, const Vector_c& direction);
// Of parts that still stand along the axis where the last change has left them.
PointsOfParts_t FormerPlaces(const TypedLines_s&, const Vector_c& direction);
void NotePlaces(const std::vector<int>& parts, const TypedLines_s&, const Vector_c& direction, bool areNow);

}  // namespace model::objects
