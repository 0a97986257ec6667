#pragma once

#include <span>
#include <utility>
#include <vector>

#include "corpa/model/reference_shapes.h"
#include "geometry/plain.h"

// Edges of a body by numbers of its points: sharp ones, and those at which a round face turns away from a viewer in the direction of z.
std::vector<std::pair<int, int>> drEdgesOf(std::span<const Vector_c> points, std::span<const int> triangles);

// Points of a piece of a reference model, as its shape holds them: x y z each.
std::vector<Vector_c> drPlacePoints(const model::ReferenceShape_s&, const std::vector<float>& xyz, const geoMatrix4x3_t& fromGlobal);
