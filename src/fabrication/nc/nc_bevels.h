#pragma once

// Slanted edges of a face: weld preparations, mitres and skew cuts. Depths are measured from the side that the machine doesn't see.

#include <vector>

#include "fabrication/nc/nc_faces.h"

struct ncEdgeBevel_t {
    double topDepth = 0, topAngle = 0;        // where the bevel of the upper side begins; degrees, above 0
    double bottomDepth = 0, bottomAngle = 0;  // where that of the lower side ends; below 0

    bool HasAngle() const { return topAngle != 0 || bottomAngle != 0; }
};

// The side of the material at an edge from its lowest point to its highest: how far outside the edge, and how high.
struct ncSidePoint_t {
    double across, height;
    bool isCurved;  // from here to the next point it belongs to a rounding of the profile
};
// Of the edge that runs through `at` with the material on the other side than `outward`. `height`: where the side passes the edge; below 0:
// at its farthest.
std::vector<ncSidePoint_t> NcSideAt(const ncPart_t&, const ncFace_t&, const Vector_c& at, const Vector_c& outward, double height);

std::vector<ncEdgeBevel_t> NcEdgeBevels(const ncPart_t&, const ncFace_t&, const std::vector<Vector_c>& polygon);  // of a closed polygon
