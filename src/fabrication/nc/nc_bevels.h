#pragma once

// Slanted edges of a face: weld preparations, mitres and skew cuts. Depths are measured from the side that the machine doesn't see.

#include <vector>

#include "fabrication/nc/nc_faces.h"

struct ncEdgeBevel_t {
    double topDepth = 0, topAngle = 0;        // where the bevel of the upper side begins; degrees, above 0
    double bottomDepth = 0, bottomAngle = 0;  // where that of the lower side ends; below 0

    bool HasAngle() const { return topAngle != 0 || bottomAngle != 0; }
};

std::vector<ncEdgeBevel_t> NcEdgeBevels(const ncPart_t&, const ncFace_t&, const std::vector<Vector_c>& polygon);  // of a closed polygon
