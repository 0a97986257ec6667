#pragma once

// Which points a dimension line measures, and in which order. The drawing library makes the dimensions themselves. All points lie in the
// plane z = 0.

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace dimensioning {

void ResetGlobalTransformationsCallbackInterface(std::unique_ptr<trGlobalTranformationsCallback_i>);

// Indices of the points in order along the direction; of points nearer to each other than the tolerance the first one of `points` stays
// unless another lies closer to the line through the outermost ones.
std::vector<int> SortAlong(std::span<const Vector_c> points, const Vector_c& direction, double tolerance = 0.01);
std::vector<Vector_c> SortedAlong(std::span<const Vector_c> points, const Vector_c& direction);  // the points in that order

}  // namespace dimensioning
