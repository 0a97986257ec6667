#pragma once

// What drawers make of simple shapes: each edge once, arrows of dimensions and pointers.

#include "geometry/geo_shape_primitives.h"

namespace geometry {

// Every edge once, however many faces share it: from the lower to the higher index of its vertices, and sorted by them.
std::vector<Segment_t> GetUniqueEdgeSegments(const ShapePrimitive_t&);

inline bool GetArrowheadTriangle(const Vector_c& direction, double length, double width, geoPointArray_t& points, const Vector_c& tip) {
    return MakeArrowhead(&direction, length, width, &tip, points);
}

// Level: a leader of twice the size along the direction, then an arrow as long to its left; to its right for a negative size.
void AddPointerSymbol(const Vector_c& origin, const Vector_c& direction, double size, std::vector<Segment_t>& segments);

}  // namespace geometry
