#pragma once

#include "view/scene/graphics_primitives.h"

struct glMesh_t {
    Vector_c normal;  // of the outline
    std::vector<glTriangle_t> triangles;
};

// No triangles: the outline has no area, or a point is out of bounds. Holes without area, or that run as the outline does, are left out.
glMesh_t glTriangulateMesh(std::span<const glLoop_t>);

bool glIsWithinBounds(const Vector_c&, double bound = 1e11);  // not what is no number
