#pragma once

// What makes vertices, faces and edges a mesh, checked before a geometry::Polymesh_c is made of them.

#include "geometry/geo_polymesh.h"

namespace geometry {

enum PolymeshErrorCode_e {
    PolymeshOuterLoopTooShort = 1,  // also: fewer than 3 vertices in all
    PolymeshInnerLoopTooShort = 2,
    PolymeshOuterVertexMissing = 3,
    PolymeshInnerVertexMissing = 4,
    PolymeshInnerLoopOutside = 5,
    PolymeshEdgeVertexMissing = 6,
    PolymeshNoFaces = 15,
    PolymeshDuplicateVertex = 16,
};

class OutsidePolygon_c : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

// Throws Polymesh_c::PolymeshError_c for the first fault. Faces are checked before edges; a face's outer loop comes before its inner ones.
void CheckPolymesh(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                   const std::vector<PolymeshEdge_t>& edges);

// The same as a question. Looks at a face's inner loops before the indices of its outer one, so it may name another fault of several.
bool IsValidPolymesh(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                     const std::vector<PolymeshEdge_t>& edges, int& errorCode);

// Throws OutsidePolygon_c for a hole with a vertex outside of the outline or on it. The indices must be valid.
void CheckInnerLoopsInsideOuterLoop(const std::vector<Vector_c>& vertices, const PolymeshFace_t&);

// Throws PolymeshError_c when two vertices lie closer than the tolerance. Only neighbours in the order of CompareVertices are looked at.
void CheckDuplicateVertices(const std::vector<Vector_c>& vertices, double tolerance);

constexpr double vertexOrderTolerance = 0.0001;
inline bool ComesBefore(const Vector_c& a, const Vector_c& b) { return CompareVertices(a, b, vertexOrderTolerance) < 0; }

}  // namespace geometry
