#pragma once

// Profiles whose cross section the user has drawn. The new one gets its name in a dialog. 0: refused.

#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"

int DefineUserCrossSection(const std::vector<Vector_c>& outline, const Vector_c& reference, int view);
int DefineUserCrossSectionWithHoles(const std::vector<std::vector<Vector_c>>& contours, const Vector_c& reference,
                                    int view);  // the outline, then the holes

// Without a dialog. A point that repeats the first one of its contour closes that; those behind it are holes.
int InsertCrossSectionFromPolygon(const std::string& name, std::span<const Vector_c> points);
