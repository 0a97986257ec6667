#pragma once

// A mesh of plane faces with holes: one list of vertices, to which faces and edges refer by index.
//
// What always holds: at least 3 vertices and one face, loops of at least 3 indices, no index beyond the vertices, holes inside their face's
// outline. Whether faces are plane, how their loops turn and whether vertices coincide is not checked here: geo_polymesh_builders.h makes
// meshes without doubled vertices, geo_polymesh_validator.h checks the rest.
// Loops close implicitly. A query with a face or loop that does not exist answers an empty value.

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "geometry/geo_polygon_record.h"

namespace geometry {

using PolymeshLoop_t = std::vector<uint32_t>;  // indices of vertices

struct PolymeshFace_t {
    PolymeshLoop_t outerLoop;
    std::vector<PolymeshLoop_t> innerLoops;
    friend bool operator==(const PolymeshFace_t&, const PolymeshFace_t&) = default;
};

struct PolymeshEdge_t {
    uint32_t first = 0, second = 0;
    int flag = 0;  // the caller's
    friend bool operator==(const PolymeshEdge_t&, const PolymeshEdge_t&) = default;
};

struct PolymeshFlaggedSegment_t {
    Vector_c start, end;
    int flag = 0;
};

class Polymesh_c {
public:
    class PolymeshError_c : public std::logic_error {
    public:
        PolymeshError_c(const std::string& message, int code) : std::logic_error(message), code(code) {}
        int GetErrorCode() const { return code; }  // a PolymeshErrorCode_e of geo_polymesh_checks.h

    private:
        int code;
    };

    // Throws PolymeshError_c when the description doesn't hold what is said above.
    Polymesh_c(std::vector<Vector_c> vertices, std::vector<PolymeshFace_t> faces, std::vector<PolymeshEdge_t> edges = {});

    size_t GetVertexCount() const { return vertices.size(); }
    size_t GetFaceCount() const { return faces.size(); }
    size_t GetInnerLoopCount(size_t face) const { return FaceAt(face).innerLoops.size(); }
    const std::vector<Vector_c>& GetVertices() const { return vertices; }
    const std::vector<PolymeshFace_t>& GetFaceRecords() const { return faces; }
    const std::vector<PolymeshEdge_t>& GetEdges() const { return edges; }

    // By index
    PolymeshFace_t GetFaceRecord(size_t face) const { return FaceAt(face); }
    PolymeshLoop_t GetOuterLoopIndices(size_t face) const { return FaceAt(face).outerLoop; }
    PolymeshLoop_t GetInnerLoopIndices(size_t face, size_t loop) const;
    std::vector<PolymeshLoop_t> GetOuterLoopIndexLists() const;

    // By coordinates
    Polygon_c GetOuterLoop(size_t face) const;
    Polygon_c GetInnerLoop(size_t face, size_t loop) const;
    std::vector<Polygon_c> GetOuterLoops() const;
    PolygonWithHoles_c GetFace(size_t face) const;
    std::vector<PolygonWithHoles_c> GetFaces() const;
    Vector_c GetFaceNormal(size_t face) const { return GetOuterLoop(face).normal; }
    Vector_c GetNormal() const { return GetFaceNormal(0); }
    Extrema_c GetExtents() const;

    void Transform(const geoMatrix4x3_t&);
    std::unique_ptr<Polymesh_c> Reversed() const;  // every loop the other way round, without edges; null when that makes no mesh
    bool RemoveOuterLoopVertex(size_t face, size_t position);  // unchecked: the loop may get too short

    // Both leave edges aside and compare the faces in their order.
    bool IsEqual(const Polymesh_c&) const;               // the same indices, vertices within 0.01
    bool IsGeometricallyEqual(const Polymesh_c&) const;  // the same loops within 0.1, whichever vertex they start at

private:
    const PolymeshFace_t& FaceAt(size_t face) const;
    bool HasSameFaces(const Polymesh_c&, auto&& loopsMatch) const;

    std::vector<Vector_c> vertices;
    std::vector<PolymeshFace_t> faces;
    std::vector<PolymeshEdge_t> edges;
};

constexpr double GetPolymeshTolerance() { return 0.01; }  // vertices up to this far apart are one

Polygon_c ResolveLoop(const std::vector<Vector_c>& vertices, const PolymeshLoop_t&);  // its indices must be valid
std::vector<PolymeshEdge_t> GetLoopEdges(const PolymeshLoop_t&);
// Leaves out segments that do not run between two vertices.
std::vector<PolymeshEdge_t> MakeEdgesFromSegments(const std::vector<PolymeshFlaggedSegment_t>&, const std::vector<Vector_c>& vertices);
size_t FindVertex(const std::vector<Vector_c>& vertices, const Vector_c& point);  // the first one there; the vertex count without one
size_t FindOrAddVertex(const Vector_c& point, std::vector<Vector_c>& vertices);

// By x, then y, then z; coordinates that differ by less than the tolerance are equal. Answers -1, 0 or 1. No strict order, as a may equal b
// and b equal c without a being equal to c: sort with std::stable_sort, which bears that.
int CompareVertices(const Vector_c& a, const Vector_c& b, double tolerance);

// Whether the points of a, from its first on, lie within 0.1 of those of b, from the first one there on. b may be longer.
bool LoopsMatch(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b);

}  // namespace geometry
