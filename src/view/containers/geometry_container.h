#pragma once

// The surface of one object as it is handed to the clash check: plane faces with holes, edges, lines, and the centre line of a round bar.
// Positions and normals are stored once, so that faces which meet share the index of their corner.
// An operation that answers false has changed nothing.

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "geometry/plain.h"

namespace GeometryObjectLib {

using Index_t = uint32_t;
inline constexpr Index_t NoNormal = 0xFFFFFFFF;

class CVectorPool {  // two vectors are the same when the differences of their coordinates add up to less than 1e-6
public:
    Index_t Add(const Vector_c&);
    Vector_c operator[](Index_t i) const { return i < vectors.size() ? vectors[i] : Vector_c(); }
    const std::vector<Vector_c>& All() const { return vectors; }
    void Assign(std::vector<Vector_c>);  // they keep their indexes, also those that are the same

private:
    std::vector<Vector_c> vectors;
    std::unordered_multimap<uint64_t, Index_t> cells;
};

struct Vertex_s {
    Index_t position = 0, normal = NoNormal;
    auto operator<=>(const Vertex_s&) const = default;
};
using Edge_t = std::array<Vertex_s, 2>;
using Segment_t = std::array<Index_t, 2>;  // positions, the smaller first
using Triangle_t = std::array<Vertex_s, 3>;

struct Vertices_s {  // what the loops of a container share
    CVectorPool positions, normals;
    std::vector<Vertex_s> byId;
    std::map<Vertex_s, Index_t> ids;
};

class CGeometryLoop {
public:
    explicit CGeometryLoop(Vertices_s& shared, std::vector<Index_t> ids = {}) : shared(&shared), ids(std::move(ids)) {}

    bool AddVertex(const Vector_c& position, const Vector_c& normal = {});  // null: no normal. A repeated position is left out, and true
    void Close(bool removeDegenerate);                                      // a repeated first vertex, and spikes
    void Reverse();
    bool ComputeFrame(Vector_c& x, Vector_c& y, Vector_c& normal) const;  // false: it has no area

    const std::vector<Index_t>& VertexIds() const { return ids; }
    size_t GetVertexCount() const { return ids.size(); }
    Vertex_s GetVertex(size_t i) const { return i < ids.size() ? shared->byId[ids[i]] : Vertex_s(); }
    Vector_c GetPosition(size_t i) const { return i < ids.size() ? shared->positions[GetVertex(i).position] : Vector_c(); }

protected:
    Vertices_s* shared;

private:
    std::vector<Index_t> ids;
};

class CGeometryFace : public CGeometryLoop {  // its outer loop
public:
    using CGeometryLoop::CGeometryLoop;
    CGeometryLoop& AddHole(std::vector<Index_t> ids = {}) { return holes.emplace_back(*shared, std::move(ids)); }

    std::deque<CGeometryLoop> holes;
};

struct CTriangleMesh {  // it may outlive its container, and follows when that is transformed
    std::shared_ptr<const Vertices_s> vertices;
    std::vector<Triangle_t> triangles;  // every corner has a normal
};

struct GeometryContents_s {  // all of a container, for whoever stores it
    std::vector<Vector_c> positions, normals;
    std::vector<Edge_t> edges, secondaryEdges;
    std::vector<Segment_t> segments;
    std::vector<Vector_c> centreLine;
    double radius = 0;
    std::vector<Triangle_t> triangles;
    std::vector<Vertex_s> vertices;                        // by id
    std::vector<std::vector<std::vector<Index_t>>> faces;  // vertex ids: of the outer loop, then of the holes
};

class CGeometryContainer {
public:
    CGeometryContainer() = default;
    CGeometryContainer(CGeometryContainer&&) = default;
    CGeometryContainer& operator=(CGeometryContainer&&) = default;

    CGeometryFace& AddFace();  // it stays where it is
    void ReverseFaces();

    // Coordinates must be numbers up to 1e12, normals unit vectors, and the ends apart.
    bool AddEdgeWithNormals(const Vector_c& a, const Vector_c& b, const Vector_c& normalA, const Vector_c& normalB);
    bool AddSecondaryEdgeWithNormals(const Vector_c& a, const Vector_c& b, const Vector_c& normalA, const Vector_c& normalB);
    bool AddLineSegment(const Vector_c& a, const Vector_c& b);
    bool AddCenterLinePoint(const Vector_c&);
    void RemoveDuplicateLineSegments();
    void SetRadius(double value) { radius = value; }
    void ComputeRadiusFromCenterLine();  // so that all positions are inside; only for a line of two points

    void Transform(const Vector_c& x, const Vector_c& y, const Vector_c& z, const Vector_c& origin);
    void Scale(double factor);

    const CVectorPool& Positions() const { return shared->positions; }
    const CVectorPool& Normals() const { return shared->normals; }
    const std::deque<CGeometryFace>& Faces() const { return faces; }
    const std::vector<Edge_t>& Edges() const { return edges; }
    const std::vector<Vector_c>& CenterLine() const { return centreLine; }
    double GetRadius() const { return radius; }

    std::shared_ptr<const CTriangleMesh> GetTriangleMesh();  // the same until a face is added or they are reversed

    bool IsPlanar() const;  // every face, within 1e-5
    bool IsClosed() const;  // planar, and every edge belongs to two loops or four

    GeometryContents_s Save();
    bool Load(GeometryContents_s);  // refused when it has positions already, or an index leads nowhere

private:
    bool AddEdge(std::vector<Edge_t>& list, const Vector_c& a, const Vector_c& b, const Vector_c& normalA, const Vector_c& normalB);

    std::shared_ptr<Vertices_s> shared = std::make_shared<Vertices_s>();
    std::deque<CGeometryFace> faces;
    std::vector<Edge_t> edges, secondaryEdges;
    std::vector<Segment_t> segments;
    std::vector<Vector_c> centreLine;
    double radius = 0;
    std::shared_ptr<const CTriangleMesh> mesh;
};

}  // namespace GeometryObjectLib
