#pragma once

// Plane faces with normals or texture coordinates at their corners, as triangles of the kit. Millimetres.

#include <array>
#include <span>
#include <vector>

#include "geometry/plain.h"

struct GlLayerRow;

struct glMeshContour_t {  // the first of a face is its outline, the others are holes
    std::vector<Vector_c> points;
    std::vector<Vector_c> normals{};  // these two: one for each point, or none
    std::vector<std::array<float, 2>> uv{};
};

int glMeshPointCount(std::span<const glMeshContour_t>);
bool glMeshPointsInRange(std::span<const glMeshContour_t>);

// A thousandth of a millimetre from a corner towards its edges, across the direction from base to normal; null where they don't tell.
Vector_c glMeshVertexOffset(std::span<const Vector_c> contour, int index, const Vector_c& point, const Vector_c& normal,
                            const Vector_c& base);

// Into an object of a library, which takes the texture coordinates, or of a layer of model objects, which takes the normals.
bool glMeshTessellate(const GlLayerRow&, int object, std::span<const glMeshContour_t>, const Vector_c& defaultNormal);
