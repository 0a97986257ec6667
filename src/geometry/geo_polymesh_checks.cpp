/*
 * Decides whether index loops over a vertex list can form a mesh, and names the first fault by a
 * code. One private routine does the work in two orders: CheckPolymesh lets its exception out,
 * while IsValidPolymesh catches it and hands back the code. In both orders a face's indices are
 * proved valid before the hole test, which looks vertices up by them. The search for duplicate
 * vertices stands apart, and neither of the two calls it.
 */
#include "geometry/geo_polymesh_checks.h"

#include <algorithm>

#include "geometry/geo_point_in_polygon.h"

namespace geometry {

namespace {

[[noreturn]] void fail(PolymeshErrorCode_e code) {
    const auto message = [code] {
        switch (code) {
            case PolymeshOuterLoopTooShort: return "Outer loop vertex count < 3";
            case PolymeshInnerLoopTooShort: return "Inner loop vertex count < 3";
            case PolymeshOuterVertexMissing: return "Missing outer loop vertex";
            case PolymeshInnerVertexMissing: return "Missing inner loop vertex";
            case PolymeshInnerLoopOutside: return "Inner loop outside outer loop";
            case PolymeshEdgeVertexMissing: return "Missing edge vertex";
            case PolymeshNoFaces: return "No Faces";
            case PolymeshDuplicateVertex: return "Duplicate vertex found";
        }
        return "";
    };
    throw Polymesh_c::PolymeshError_c(message(), code);
}

void check(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces, const std::vector<PolymeshEdge_t>& edges,
           bool outerIndicesFirst) {
    const auto isMissing = [&](uint32_t index) { return index >= vertices.size(); };
    if (vertices.size() < 3) fail(PolymeshOuterLoopTooShort);
    if (faces.empty()) fail(PolymeshNoFaces);
    for (const PolymeshFace_t& face : faces) {
        // Found out here but told later: the flag decides whether a bad outer index comes before
        // or after the faults of the inner loops. With the outer loop 0, 1, 9 over 4 vertices and
        // a hole of two indices, CheckPolymesh gives code 3 and IsValidPolymesh code 2.
        const bool outerMissing = std::ranges::any_of(face.outerLoop, isMissing);
        if (face.outerLoop.size() < 3) fail(PolymeshOuterLoopTooShort);
        if (outerMissing && outerIndicesFirst) fail(PolymeshOuterVertexMissing);
        for (const PolymeshLoop_t& loop : face.innerLoops) {
            if (loop.size() < 3) fail(PolymeshInnerLoopTooShort);
            if (std::ranges::any_of(loop, isMissing)) fail(PolymeshInnerVertexMissing);
        }
        // Must stay ahead of the hole test, which resolves the outline through these indices.
        if (outerMissing) fail(PolymeshOuterVertexMissing);
        try {
            CheckInnerLoopsInsideOuterLoop(vertices, face);
        } catch (const OutsidePolygon_c&) {
            fail(PolymeshInnerLoopOutside);
        }
    }
    if (std::ranges::any_of(edges, [&](const PolymeshEdge_t& edge) { return isMissing(edge.first) || isMissing(edge.second); }))
        fail(PolymeshEdgeVertexMissing);
}

}  // namespace

void CheckPolymesh(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                   const std::vector<PolymeshEdge_t>& edges) {
    check(vertices, faces, edges, true);
}

bool IsValidPolymesh(const std::vector<Vector_c>& vertices, const std::vector<PolymeshFace_t>& faces,
                     const std::vector<PolymeshEdge_t>& edges, int& errorCode) {
    try {
        check(vertices, faces, edges, false);
        return true;
    } catch (const Polymesh_c::PolymeshError_c& error) {
        // Not written when the mesh is valid, so it means something only after false.
        errorCode = error.GetErrorCode();
        return false;
    }
}

void CheckInnerLoopsInsideOuterLoop(const std::vector<Vector_c>& vertices, const PolymeshFace_t& face) {
    if (face.innerLoops.empty()) return;
    const std::vector<Vector_c> outline = ResolveLoop(vertices, face.outerLoop).points;
    for (const PolymeshLoop_t& loop : face.innerLoops)
        for (const uint32_t index : loop) {
            bool inside = false;
            geo_point_inside_polygon_by(outline.data(), static_cast<int>(outline.size()), vertices.at(index), inside, 0);
            if (!inside) throw OutsidePolygon_c("Inner loop outside polygon");
        }
}

void CheckDuplicateVertices(const std::vector<Vector_c>& vertices, double tolerance) {
    // Put as a negation so that a NaN tolerance ends here too.
    if (!(tolerance > 0)) return;
    // A copy is sorted, so the indices into the caller's list keep their meaning.
    std::vector<Vector_c> sorted = vertices;
    std::ranges::stable_sort(sorted, ComesBefore);
    // Both sides are squared, and vertices exactly the tolerance apart pass. With a tolerance of
    // 0.01, a gap of 0.005 gives 0.000025 < 0.0001 and is a duplicate.
    const auto isNear = [&](const Vector_c& a, const Vector_c& b) { return Dot(a - b, a - b) < tolerance * tolerance; };
    if (std::ranges::adjacent_find(sorted, isNear) != sorted.end()) fail(PolymeshDuplicateVertex);
}

}  // namespace geometry
