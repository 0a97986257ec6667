/*
 * Collects faces, edges and lines over shared pools of positions and normals, and derives
 * triangles and checks from them. A loop holds vertex ids, an id leads to a pair of pool indexes,
 * and those lead to the coordinates, so moving the pools moves whatever refers to them.
 * GetTriangleMesh makes the triangles on first demand and keeps them until AddFace or ReverseFaces
 * drops them. Save writes the indexes as they stand, and Load checks them before it takes anything
 * over.
 */
#include "view/containers/geometry_container.h"

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"
#include "view/containers/polygon_sets.h"

using geometry::Cross, geometry::Dot, geometry::Length, geometry::Normalised;

namespace GeometryObjectLib {

namespace {

constexpr double sameWithin = 1e-6;

double spread(const Vector_c& v) { return std::abs(v.x) + std::abs(v.y) + std::abs(v.z); }
// A coordinate that is not a number fails the comparison, so it is refused as well.
bool isPosition(const Vector_c& p) { return std::abs(p.x) <= 1e12 && std::abs(p.y) <= 1e12 && std::abs(p.z) <= 1e12; }
bool isUnit(const Vector_c& n) { return Dot(n, n) >= 0.99 && Dot(n, n) <= 1.01; }
bool areEnds(const Vector_c& a, const Vector_c& b) { return isPosition(a) && isPosition(b) && spread(a - b) >= sameWithin; }

// Cells are a thousandth wide: 2.0 falls in cell 2000, which runs from 1.9995 to 2.0005. Huge
// values and those that are not numbers share cell 0, because casting them would be undefined.
int64_t cellOf(double coordinate) {  // round numbers lie in the middle of one
    return std::abs(coordinate) < 1e15 ? static_cast<int64_t>(std::floor(coordinate * 1000 + 0.5)) : 0;
}

// Negative cells wrap to large unsigned numbers, which is well defined. Different cells may get
// the same key; that costs time but no correctness, as CVectorPool::Add compares the vectors
// themselves.
uint64_t cellKey(uint64_t x, uint64_t y, uint64_t z) { return (x * 0x9E3779B97F4A7C15 + y) * 0xC2B2AE3D27D4EB4F + z; }
uint64_t cellKey(const Vector_c& v) { return cellKey(cellOf(v.x), cellOf(v.y), cellOf(v.z)); }

// Changes the vectors in place by index and rebuilds the cells, which would otherwise still be
// keyed by the old coordinates.
void transform(CVectorPool& pool, auto change) {
    std::vector<Vector_c> vectors = pool.All();
    std::ranges::transform(vectors, vectors.begin(), change);
    pool.Assign(std::move(vectors));
}

// Visits the outer loop before the holes. Save relies on this order, since Load takes the first
// loop of a face as its outer one.
template <class Face_t>
void forEachLoop(Face_t& face, auto visit) {
    visit(face);
    for (auto& hole : face.holes) visit(hole);
}

// ---- Triangles

glTessContour_t projected(const CGeometryLoop& loop, const Vector_c& origin, const Vector_c& x, const Vector_c& y) {
    // Each point carries its vertex id, so that the triangles can be given as ids again.
    glTessContour_t contour;
    for (size_t i = 0; i < loop.GetVertexCount(); ++i) {
        const Vector_c p = loop.GetPosition(i) - origin;
        contour.push_back({Dot(p, x), Dot(p, y), static_cast<int>(loop.VertexIds()[i])});
    }
    return contour;
}

// Triangles and suitable quadrilaterals are cut directly; other faces, and those with holes, are
// projected to their plane and tessellated. The normal is an output too: GetTriangleMesh gives it
// to corners that have none.
std::vector<std::array<int, 3>> triangulate(const CGeometryFace& face, Vector_c& normal) {  // vertex ids
    // A face with holes counts as 0 corners here, which keeps it away from both short cuts.
    const size_t corners = face.holes.empty() ? face.GetVertexCount() : 0;
    const auto id = [&](size_t i) { return static_cast<int>(face.VertexIds()[i]); };
    const auto to = [&](size_t i) { return face.GetPosition(i) - face.GetPosition(0); };
    normal = Normalised(Cross(to(1), to(2)));
    if (corners == 3 && !isUnit(normal)) return {};
    if (corners == 3) return {{id(0), id(1), id(2)}};
    // The diagonal from 0 to 2 may be used when both halves turn the same way. For (0,0), (4,0),
    // (4,4), (3,1) the second cross product is 4 - 12 = -8, so that diagonal lies outside and the
    // tessellator takes over.
    if (corners == 4 && Dot(normal, Cross(to(2), to(3))) > 0) return {{id(0), id(1), id(2)}, {id(0), id(2), id(3)}};

    Vector_c x, y;
    if (!face.ComputeFrame(x, y, normal)) return {};
    std::vector<glTessContour_t> contours{projected(face, face.GetPosition(0), x, y)};
    const double area = glSignedDoubleArea(contours[0]);
    if (area < 1e-10) return {};
    for (const CGeometryLoop& loop : face.holes) {
        glTessContour_t hole = projected(loop, face.GetPosition(0), x, y);
        const double holeArea = glSignedDoubleArea(hole);
        // Holes have to run against the outer loop. This turns the projected copy, and the face
        // keeps its own order.
        if (holeArea > 0) std::ranges::reverse(hole);
        if (std::abs(holeArea) >= 1e-10 && area - holeArea > 1e-8) contours.push_back(std::move(hole));
    }
    std::vector<std::array<int, 3>> triangles;
    glTessTriangleIds(contours, triangles);
    return triangles;
}

// Run before Load moves anything, because later look-ups by vertex id have no range check. A face
// without loops is refused, as its first loop becomes the outer one.
bool hasValidIndexes(const GeometryContents_s& c) {
    const auto isVertex = [&](const Vertex_s& v) {
        return v.position < c.positions.size() && (v.normal == NoNormal || v.normal < c.normals.size());
    };
    const auto areVertices = [&](const auto& corners) { return std::ranges::all_of(corners, isVertex); };
    const auto isLoop = [&](const auto& loop) { return std::ranges::all_of(loop, [&](Index_t id) { return id < c.vertices.size(); }); };
    return areVertices(c.vertices) && std::ranges::all_of(c.edges, areVertices) && std::ranges::all_of(c.secondaryEdges, areVertices) &&
           std::ranges::all_of(c.triangles, areVertices) &&
           std::ranges::all_of(c.segments, [&](const Segment_t& s) { return std::ranges::max(s) < c.positions.size(); }) &&
           std::ranges::all_of(c.faces, [&](const auto& loops) { return !loops.empty() && std::ranges::all_of(loops, isLoop); });
}

}  // namespace

// ---- Pools

Index_t CVectorPool::Add(const Vector_c& v) {
    // Searches the cells within reach of the tolerance, usually a single one. For x = 0.0005, on a
    // border, they are cells 0 and 1, so a near twin on the other side is found too.
    for (int64_t x = cellOf(v.x - sameWithin); x <= cellOf(v.x + sameWithin); ++x)
        for (int64_t y = cellOf(v.y - sameWithin); y <= cellOf(v.y + sameWithin); ++y)
            for (int64_t z = cellOf(v.z - sameWithin); z <= cellOf(v.z + sameWithin); ++z)
                for (auto [entry, end] = cells.equal_range(cellKey(x, y, z)); entry != end; ++entry)
                    if (spread(vectors[entry->second] - v) < sameWithin) return entry->second;
    vectors.push_back(v);
    return cells.emplace(cellKey(v), vectors.size() - 1)->second;
}

void CVectorPool::Assign(std::vector<Vector_c> all) {
    vectors = std::move(all);
    cells.clear();
    for (Index_t i = 0; i < vectors.size(); ++i) cells.emplace(cellKey(vectors[i]), i);
}

// ---- Loops

bool CGeometryLoop::AddVertex(const Vector_c& position, const Vector_c& normal) {
    const double length = Length(normal);
    // Checked before the pools are touched, so a refusal leaves nothing behind. An exactly null
    // normal means none, but one that is merely tiny has no reliable direction and is refused.
    if (!isPosition(position) || !std::isfinite(length) || (spread(normal) > 0 && length < 1e-6)) return false;
    Vertex_s vertex{shared->positions.Add(position)};
    // Compares with the last vertex only; the normal that came with the repeated position is
    // dropped.
    if (!ids.empty() && shared->byId[ids.back()].position == vertex.position) return true;
    if (length > 0) vertex.normal = shared->normals.Add(length > 0.999 && length < 1.001 ? normal : normal / length);
    // The same position with the same normal gets its old id back; otherwise the next id is the
    // size of byId, which must therefore grow in step with the map.
    const auto [entry, isNew] = shared->ids.try_emplace(vertex, shared->byId.size());
    if (isNew) shared->byId.push_back(vertex);
    ids.push_back(entry->second);
    return true;
}

void CGeometryLoop::Close(bool removeDegenerate) {
    if (!removeDegenerate) return;
    const auto areAtOnePlace = [&](size_t a, size_t b) { return GetVertex(a).position == GetVertex(b).position; };
    while (ids.size() >= 3 && areAtOnePlace(0, ids.size() - 1)) ids.pop_back();
    // A spike goes out to a corner and straight back. In A B C B D the corners around C are at one
    // place, so C and the second B go and A B D remains.
    for (size_t i = 1; i + 1 < ids.size(); ++i)
        if (areAtOnePlace(i - 1, i + 1)) {
            ids.erase(ids.begin() + i, ids.begin() + i + 2);
            i = std::max<size_t>(i, 2) - 2;  // the corner before may be a spike now
        }
}

void CGeometryLoop::Reverse() { std::ranges::reverse(ids); }

bool CGeometryLoop::ComputeFrame(Vector_c& x, Vector_c& y, Vector_c& normal) const {
    // Too few corners still give usable axes along with the false. With enough corners but no
    // area, x and y are left as they were.
    if (ids.size() < 3) {
        x = {1, 0, 0};
        y = {0, 1, 0};
        normal = {0, 0, 1};
        return false;
    }
    const Vector_c first = GetPosition(0);
    Vector_c sum;
    // Summing over the whole fan lets inward corners subtract their part, so the direction is
    // right for concave loops too.
    for (size_t i = 2; i < ids.size(); ++i) sum += Cross(GetPosition(i - 1) - first, GetPosition(i) - first);
    normal = Normalised(sum);  // seen from its tip the loop is counter-clockwise
    if (!isUnit(normal)) return false;
    x = Normalised(GetPosition(1) - first);
    y = Cross(normal, x);
    return true;
}

// ---- Filling and changing

CGeometryFace& CGeometryContainer::AddFace() {
    // Fill the new face before asking for the mesh: adding vertices to it later does not drop a
    // mesh already made.
    mesh.reset();
    return faces.emplace_back(*shared);
}

// Corners without a normal of their own take it from the direction of the loop, so the triangles
// have to be made again.
void CGeometryContainer::ReverseFaces() {
    for (CGeometryFace& face : faces) forEachLoop(face, [](CGeometryLoop& loop) { loop.Reverse(); });
    mesh.reset();
}

bool CGeometryContainer::AddEdge(std::vector<Edge_t>& list, const Vector_c& a, const Vector_c& b, const Vector_c& normalA,
                                 const Vector_c& normalB) {
    if (!areEnds(a, b) || !isUnit(normalA) || !isUnit(normalB)) return false;
    const Edge_t edge{{{shared->positions.Add(a), shared->normals.Add(normalA)}, {shared->positions.Add(b), shared->normals.Add(normalB)}}};
    // Ends that are apart can still meet in the pool: with 0 stored, -0.6e-6 and 0.6e-6 differ by
    // 1.2e-6, yet both are taken for 0.
    if (edge[0].position == edge[1].position) return false;
    list.push_back(edge);
    return true;
}

bool CGeometryContainer::AddEdgeWithNormals(const Vector_c& a, const Vector_c& b, const Vector_c& normalA, const Vector_c& normalB) {
    return AddEdge(edges, a, b, normalA, normalB);
}

bool CGeometryContainer::AddSecondaryEdgeWithNormals(const Vector_c& a, const Vector_c& b, const Vector_c& normalA,
                                                     const Vector_c& normalB) {
    return AddEdge(secondaryEdges, a, b, normalA, normalB);
}

bool CGeometryContainer::AddLineSegment(const Vector_c& a, const Vector_c& b) {
    if (!areEnds(a, b)) return false;
    const Index_t first = shared->positions.Add(a), second = shared->positions.Add(b);
    if (first == second) return false;
    // Ordered by index so that a line and its reverse become equal, which
    // RemoveDuplicateLineSegments needs.
    segments.push_back({std::min(first, second), std::max(first, second)});
    return true;
}

bool CGeometryContainer::AddCenterLinePoint(const Vector_c& point) {
    if (!isPosition(point)) return false;
    centreLine.push_back(point);
    return true;
}

void CGeometryContainer::RemoveDuplicateLineSegments() {
    // Sorting brings equal segments together, as unique drops neighbours only. The order in which
    // they were added is lost.
    std::ranges::sort(segments);
    segments.erase(std::ranges::unique(segments).begin(), segments.end());
}

void CGeometryContainer::ComputeRadiusFromCenterLine() {
    if (centreLine.size() != 2) return;
    const Vector_c axis = Normalised(centreLine[1] - centreLine[0]);
    radius = 0;
    // Takes away the part along the axis and measures the rest: with the z axis, (3, 4, 7) leaves
    // (3, 4, 0), a distance of 5.
    for (const Vector_c& p : Positions().All()) radius = std::max(radius, Length(p - centreLine[0] - axis * Dot(p - centreLine[0], axis)));
}

void CGeometryContainer::Transform(const Vector_c& x, const Vector_c& y, const Vector_c& z, const Vector_c& origin) {
    // The arguments are where the three unit axes end up: (1, 0, 0) becomes x. Normals are
    // directions, so they are turned without the origin. The mesh stays valid because it holds
    // indexes, not coordinates.
    const auto turned = [&](const Vector_c& v) { return x * v.x + y * v.y + z * v.z; };
    transform(shared->positions, [&](const Vector_c& p) { return turned(p) + origin; });
    transform(shared->normals, [&](const Vector_c& n) { return Normalised(turned(n)); });
    for (Vector_c& p : centreLine) p = turned(p) + origin;
}

void CGeometryContainer::Scale(double factor) {
    transform(shared->positions, [&](const Vector_c& p) { return p * factor; });
    for (Vector_c& p : centreLine) p = p * factor;
}

// ---- What follows from the faces

std::shared_ptr<const CTriangleMesh> CGeometryContainer::GetTriangleMesh() {
    if (mesh) return mesh;
    CTriangleMesh made{shared, {}};
    for (const CGeometryFace& face : faces) {
        Vector_c normal;
        const auto corner = [&](int id) {
            Vertex_s vertex = shared->byId[id];
            // Changes the copy for this triangle; the shared vertex stays without a normal, so
            // other faces using it can give it theirs.
            if (vertex.normal == NoNormal) vertex.normal = shared->normals.Add(normal);
            return vertex;
        };
        // The call to triangulate sets the normal before the loop body runs, so corner reads the
        // one of this face.
        for (const auto& [a, b, c] : triangulate(face, normal)) made.triangles.push_back({corner(a), corner(b), corner(c)});
    }
    return mesh = std::make_shared<const CTriangleMesh>(std::move(made));
}

bool CGeometryContainer::IsPlanar() const {
    double deviation = 0;
    for (const CGeometryFace& face : faces) {
        Vector_c x, y, normal;
        // The answer is not needed: with fewer than three corners the normal is the z axis.
        // Without faces the deviation stays 0 and the container counts as planar.
        face.ComputeFrame(x, y, normal);
        forEachLoop(face, [&](const CGeometryLoop& loop) {
            for (size_t i = 0; i < loop.GetVertexCount(); ++i)
                deviation = std::max(deviation, std::abs(Dot(loop.GetPosition(i) - face.GetPosition(0), normal)));
        });
    }
    return deviation <= 1e-5;
}

bool CGeometryContainer::IsClosed() const {
    if (!IsPlanar()) return false;
    std::unordered_map<uint64_t, int> uses;  // by the positions of the ends
    for (const CGeometryFace& face : faces)
        forEachLoop(face, [&](const CGeometryLoop& loop) {
            for (size_t i = 0, count = loop.GetVertexCount(); i < count; ++i) {
                const uint64_t a = loop.GetVertex(i).position, b = loop.GetVertex((i + 1) % count).position;
                // The smaller index goes into the upper half, so the edge from 7 to 3 and the one
                // from 3 to 7 count under one key.
                if (a != b || &loop != &face) ++uses[std::min(a, b) << 32 | std::max(a, b)];
            }
        });
    // In a box every edge is used twice; take one side away and four edges are used once, so it is
    // open. Without faces there is nothing to fail, and the answer is true.
    return std::ranges::all_of(uses, [](const auto& edge) { return edge.second == 2 || edge.second == 4; });
}

// ---- Storing

GeometryContents_s CGeometryContainer::Save() {
    GetTriangleMesh();  // first: it may add normals
    GeometryContents_s saved{Positions().All(), Normals().All(), edges,           secondaryEdges, segments,
                             centreLine,        radius,          mesh->triangles, shared->byId,   {}};
    for (const CGeometryFace& face : faces) {
        auto& loops = saved.faces.emplace_back();
        forEachLoop(face, [&](const CGeometryLoop& loop) { loops.push_back(loop.VertexIds()); });
    }
    return saved;
}

bool CGeometryContainer::Load(GeometryContents_s saved) {
    if (!Positions().All().empty() || !hasValidIndexes(saved)) return false;
    shared->positions.Assign(std::move(saved.positions));
    shared->normals.Assign(std::move(saved.normals));
    shared->byId = std::move(saved.vertices);
    // When a vertex occurs twice the first id stays in the map, while both ids remain good in
    // byId.
    for (Index_t id = 0; id < shared->byId.size(); ++id) shared->ids.emplace(shared->byId[id], id);
    edges = std::move(saved.edges);
    secondaryEdges = std::move(saved.secondaryEdges);
    segments = std::move(saved.segments);
    centreLine = std::move(saved.centreLine);
    radius = saved.radius;
    faces.clear();
    for (auto& loops : saved.faces) {
        CGeometryFace& face = faces.emplace_back(*shared, std::move(loops[0]));
        for (size_t i = 1; i < loops.size(); ++i) face.AddHole(std::move(loops[i]));
    }
    // The stored triangles are taken over instead of being computed, so they have to belong to the
    // stored faces.
    mesh = std::make_shared<const CTriangleMesh>(CTriangleMesh{shared, std::move(saved.triangles)});
    return true;
}

}  // namespace GeometryObjectLib
