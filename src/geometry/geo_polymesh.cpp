/*
 * Keeps a mesh as indices into one vertex list and turns these into polygons with coordinates on
 * request. The constructor has the description checked once; after that, queries go through FaceAt
 * or test the index themselves, so that a wrong one yields an empty value. ResolveLoop is the way
 * from indices to points, and it computes the normal anew at each call. The two comparisons share
 * HasSameFaces and differ in how they match loops and vertices. The free functions below find
 * vertices and compare points within fixed or given tolerances.
 */
#include "geometry/geo_polymesh.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "geometry/geo_box_index.h"
#include "geometry/geo_polymesh_builders.h"
#include "geometry/geo_polymesh_checks.h"

namespace geometry {

namespace {

// The squares of 0.01 and 0.1, to be compared with squared distances without taking a root.
constexpr double sameVertexSquared = 0.0001, samePlaceSquared = 0.010000000000000002;

double squaredDistance(const Vector_c& a, const Vector_c& b) { return Dot(a - b, a - b); }
bool isSameVertex(const Vector_c& a, const Vector_c& b) { return squaredDistance(a, b) <= sameVertexSquared; }

}  // namespace

Polymesh_c::Polymesh_c(std::vector<Vector_c> v, std::vector<PolymeshFace_t> f, std::vector<PolymeshEdge_t> e)
    : vertices(std::move(v)), faces(std::move(f)), edges(std::move(e)) {
    // Checks the members, as the parameters have been moved from by now. When this throws, no mesh
    // comes into being.
    CheckPolymesh(vertices, faces, edges);
}

const PolymeshFace_t& Polymesh_c::FaceAt(size_t face) const {
    // One shared empty record, so that a reference can be returned for a face that does not exist.
    static const PolymeshFace_t none;
    return face < faces.size() ? faces[face] : none;
}

PolymeshLoop_t Polymesh_c::GetInnerLoopIndices(size_t face, size_t loop) const {
    const auto& loops = FaceAt(face).innerLoops;
    return loop < loops.size() ? loops[loop] : PolymeshLoop_t();
}

std::vector<PolymeshLoop_t> Polymesh_c::GetOuterLoopIndexLists() const {
    std::vector<PolymeshLoop_t> loops;
    std::ranges::transform(faces, std::back_inserter(loops), &PolymeshFace_t::outerLoop);
    return loops;
}

Polygon_c Polymesh_c::GetOuterLoop(size_t face) const {
    return face < faces.size() ? ResolveLoop(vertices, faces[face].outerLoop) : Polygon_c();
}

Polygon_c Polymesh_c::GetInnerLoop(size_t face, size_t loop) const {
    // The count is 0 for a face that does not exist, so this one test covers both indices.
    return loop < GetInnerLoopCount(face) ? ResolveLoop(vertices, faces[face].innerLoops[loop]) : Polygon_c();
}

std::vector<Polygon_c> Polymesh_c::GetOuterLoops() const {
    std::vector<Polygon_c> loops;
    for (const PolymeshFace_t& face : faces) loops.push_back(ResolveLoop(vertices, face.outerLoop));
    return loops;
}

PolygonWithHoles_c Polymesh_c::GetFace(size_t face) const {
    PolygonWithHoles_c polygon{GetOuterLoop(face), {}};
    for (const PolymeshLoop_t& loop : FaceAt(face).innerLoops) polygon.holes.push_back(ResolveLoop(vertices, loop));
    return polygon;
}

std::vector<PolygonWithHoles_c> Polymesh_c::GetFaces() const {
    std::vector<PolygonWithHoles_c> polygons;
    for (size_t face = 0; face < faces.size(); ++face) polygons.push_back(GetFace(face));
    return polygons;
}

// Takes in all vertices, also those that no face uses.
Extrema_c Polymesh_c::GetExtents() const {
    Extrema_c box;
    for (const Vector_c& p : vertices) box.Add(p);
    return box;
}

// Moves the vertices in place. Faces and edges refer to them by index and stay as they are; the
// checks of the constructor do not run again.
void Polymesh_c::Transform(const geoMatrix4x3_t& matrix) {
    geo_transform_points_by_matrix(static_cast<int>(vertices.size()), vertices.data(), matrix);
}

// Reversing the loops turns the normals round. The copy is built through CreatePolymesh, which may
// merge vertices, so its indices need not be those of this mesh. A loop that RemoveOuterLoopVertex
// has left with two indices leads to null here.
std::unique_ptr<Polymesh_c> Polymesh_c::Reversed() const {
    std::vector<PolymeshFace_t> reversed = faces;
    for (PolymeshFace_t& face : reversed) {
        std::ranges::reverse(face.outerLoop);
        for (PolymeshLoop_t& loop : face.innerLoops) std::ranges::reverse(loop);
    }
    int errorCode = 0;
    return CreatePolymesh(vertices, reversed, GetPolymeshTolerance(), errorCode);
}

bool Polymesh_c::RemoveOuterLoopVertex(size_t face, size_t position) {
    // A face that does not exist has an empty loop, so no position passes and faces[face] below is
    // valid.
    if (position >= FaceAt(face).outerLoop.size()) return false;
    PolymeshLoop_t& loop = faces[face].outerLoop;
    // Only the index goes; the vertex stays in the list, and the other indices keep their meaning.
    loop.erase(loop.begin() + static_cast<std::ptrdiff_t>(position));
    return true;
}

// Compares faces pairwise, and holes pairwise within each face, so the same holes in another order
// make a difference. The caller's loopsMatch gets this mesh's loop first and the other's second.
bool Polymesh_c::HasSameFaces(const Polymesh_c& other, auto&& loopsMatch) const {
    return vertices.size() == other.vertices.size() && std::ranges::equal(faces, other.faces, [&](const auto& a, const auto& b) {
               return loopsMatch(a.outerLoop, b.outerLoop) && std::ranges::equal(a.innerLoops, b.innerLoops, loopsMatch);
           });
}

bool Polymesh_c::IsEqual(const Polymesh_c& other) const {
    return HasSameFaces(other, std::equal_to<PolymeshLoop_t>()) && std::ranges::equal(vertices, other.vertices, isSameVertex);
}

bool Polymesh_c::IsGeometricallyEqual(const Polymesh_c& other) const {
    // Each loop is resolved with the vertices of its own mesh, so the two meshes may number them
    // differently.
    if (!HasSameFaces(other, [&](const PolymeshLoop_t& a, const PolymeshLoop_t& b) {
            return LoopsMatch(ResolveLoop(vertices, a).points, ResolveLoop(other.vertices, b).points);
        }))
        return false;
    const geoBoxIndex_c places(other.vertices);  // vertices that no face uses count too
    return std::ranges::none_of(vertices, [&](const Vector_c& p) { return places.FindAround(p, 0.1).empty(); });
}

Polygon_c ResolveLoop(const std::vector<Vector_c>& vertices, const PolymeshLoop_t& loop) {
    std::vector<Vector_c> points;
    points.reserve(loop.size());
    // An index beyond the vertices makes at() throw std::out_of_range.
    for (const uint32_t index : loop) points.push_back(vertices.at(index));
    return Polygon_c(std::move(points));
}

std::vector<PolymeshEdge_t> GetLoopEdges(const PolymeshLoop_t& loop) {
    std::vector<PolymeshEdge_t> edges;
    // The remainder closes the loop: {4, 7, 9} gives the edges 4-7, 7-9 and 9-4.
    for (size_t i = 0; i < loop.size(); ++i) edges.push_back({loop[i], loop[(i + 1) % loop.size()], 0});
    return edges;
}

std::vector<PolymeshEdge_t> MakeEdgesFromSegments(const std::vector<PolymeshFlaggedSegment_t>& segments,
                                                  const std::vector<Vector_c>& vertices) {
    const geoBoxIndex_c places(vertices);
    const auto find = [&](const Vector_c& point) {
        // The index only narrows the choice; isSameVertex decides. Without a match the answer is
        // the vertex count, which is no valid index.
        const std::vector<uint32_t> near = places.FindAround(point, GetPolymeshTolerance());
        const auto found = std::ranges::find_if(near, [&](uint32_t i) { return isSameVertex(vertices[i], point); });
        return found == near.end() ? static_cast<uint32_t>(vertices.size()) : *found;
    };
    std::vector<PolymeshEdge_t> edges;
    for (const PolymeshFlaggedSegment_t& segment : segments) {
        const PolymeshEdge_t edge{find(segment.start), find(segment.end), segment.flag};
        // The larger index reaches the vertex count as soon as one end was not found.
        if (std::max(edge.first, edge.second) < vertices.size()) edges.push_back(edge);
    }
    return edges;
}

size_t FindVertex(const std::vector<Vector_c>& vertices, const Vector_c& point) {
    const auto found = std::ranges::find_if(vertices, [&](const Vector_c& v) { return isSameVertex(v, point); });
    return static_cast<size_t>(found - vertices.begin());
}

size_t FindOrAddVertex(const Vector_c& point, std::vector<Vector_c>& vertices) {
    const size_t found = FindVertex(vertices, point);
    if (found == vertices.size()) vertices.push_back(point);
    // The count from before the insertion is also the index of the new vertex.
    return found;
}

// The first coordinate that differs decides. With a tolerance of 0.01, (1, 5, 0) against (1.005,
// 2, 0) passes over x and answers 1 for y. A difference of exactly the tolerance already counts.
int CompareVertices(const Vector_c& a, const Vector_c& b, double tolerance) {
    for (const double difference : {a.x - b.x, a.y - b.y, a.z - b.z})
        if (!(std::abs(difference) < tolerance)) return difference < 0 ? -1 : 1;
    return 0;
}

bool LoopsMatch(const std::vector<Vector_c>& a, const std::vector<Vector_c>& b) {
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return squaredDistance(p, q) <= samePlaceSquared; };
    if (a.empty()) return b.empty();
    const auto start = std::ranges::find_if(b, [&](const Vector_c& p) { return isNear(a.front(), p); });
    // Also the way out for an empty b, which keeps the remainder below from dividing by zero.
    if (start == b.end()) return false;
    const size_t offset = static_cast<size_t>(start - b.begin());
    // Goes round b from the start found: for a = P, Q, R and b = R, P, Q the offset is 1, and
    // b[1], b[2], b[0] are compared. The direction must be the same, and no later start is tried.
    for (size_t i = 0; i < a.size(); ++i)
        if (!isNear(a[i], b[(offset + i) % b.size()])) return false;
    return true;
}

}  // namespace geometry
