/*
 * Tests a mesh face by face, then as a whole, and keeps one status per face. CheckFace stops at
 * the first fault of a face; only when all faces pass are the edges between neighbours and the
 * number of pieces looked at. The corner test also notes the positions that are no real corners,
 * which RemoveVertices can then take out of a mesh. Statuses and notes outlast a call of Validate:
 * without Reset, a face already at fault is not tested again.
 */
#include "geometry/geo_polymesh_validator.h"

#include <algorithm>
#include <tuple>

#include "geometry/geo_box_index.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_polygon.h"
#include "geometry/geo_polygon_edit.h"
#include "geometry/geo_polymesh_connectivity.h"

namespace geometry {

namespace {

// The first is the square of a distance of 0.01. The others apply to cosines: 0.99999999 allows an
// angle of about 0.00014 radians, a difference of 0.000002 from 1 about 0.002.
constexpr double sameVertexSquared = 0.0001, sameDirection = 0.99999999, directionTolerance = 0.000002;

bool isNear(const Vector_c& a, const Vector_c& b) { return Dot(a - b, a - b) <= sameVertexSquared; }

// Seen from a, the point must lie towards b, and seen from b, away from that direction. As angles
// are compared, the reach to the side grows with the distance from the nearer end: about 0.14 at
// 1000. The ends go first because a point on one of them has no direction from it.
bool isOnSegment(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    if (isNear(p, a) || isNear(p, b)) return true;
    const Vector_c along = (b - a).GetNormal();
    return Dot((p - a).GetNormal(), along) >= sameDirection && Dot((p - b).GetNormal(), along) < -sameDirection;
}

bool isPlane(const std::vector<Vector_c>& points) { return geo_polygon_is_planar_default(static_cast<int>(points.size()), points.data()); }

uint32_t checkInnerLoop(const Polygon_c& inner, const Polygon_c& outer, int checks) {
    if (checks & PolymeshCheckInnerPlane) {
        // The points of both loops are tested as one set, so that a hole which is flat in itself
        // but lies off the plane of its outline is refused too.
        std::vector<Vector_c> both = inner.points;
        both.insert(both.end(), outer.points.begin(), outer.points.end());
        if (!isPlane(both)) return PolymeshFaceInnerNotPlane;
    }
    if (checks & PolymeshCheckInnerCrossing && geo_polygon_self_intersects(inner.points)) return PolymeshFaceInnerCrossing;
    // Opposite normals have the product -1, and adding 1 gives 0. A hole that turns like its
    // outline gives 2 and fails.
    if (checks & PolymeshCheckInnerDirection && std::abs(Dot(inner.normal.GetNormal(), outer.normal.GetNormal()) + 1) > directionTolerance)
        return PolymeshFaceInnerDirection;
    return PolymeshFaceValid;
}

struct Edge_t {
    uint32_t face;
    Vector_c from, to;
};

uint32_t relateEdges(const Edge_t& a, const Edge_t& b) {
    if (isNear(b.to, a.from) && isNear(b.from, a.to)) return PolymeshFaceValid;  // as neighbours should
    if (isNear(b.from, a.from) && isNear(b.to, a.to)) return PolymeshFaceSharedEdge;
    // Ends that merely meet, one edge going on where the other stops, are left out; they share a
    // point and no stretch.
    const bool overlap =
        (!isNear(b.from, a.to) && isOnSegment(b.from, a.from, a.to)) || (!isNear(b.to, a.from) && isOnSegment(b.to, a.from, a.to));
    // Only edges that run the same way are at fault. On one line, a from 0 to 10 and b from 4 to
    // 14 give 1 and overlap; b from 14 to 4 gives -1 and passes, as neighbours should run against
    // each other.
    const double turn = Dot((b.to - b.from).GetNormal(), (a.to - a.from).GetNormal());
    return overlap && std::abs(turn - 1) <= directionTolerance ? PolymeshFaceOverlappingEdge : PolymeshFaceValid;
}

std::vector<uint32_t> entry(const PolymeshValidator_c::VertexMap_t& map, uint32_t face) {
    const auto found = map.find(face);
    return found == map.end() ? std::vector<uint32_t>() : found->second;
}

}  // namespace

PolymeshValidator_c::PolymeshValidator_c(const Polymesh_c& validated) : mesh(&validated), statuses(validated.GetFaceCount()) {}

bool PolymeshValidator_c::Validate(int checks) {
    for (uint32_t face = 0; face < statuses.size(); ++face)
        if (!statuses[face]) statuses[face] = CheckFace(face, checks);
    if (GetFailedFaceCount()) return false;

    // With a single face there are no neighbours to compare and no second piece.
    if (statuses.size() < 2) return true;
    bool valid = !(checks & PolymeshCheckSharedEdges) || CheckSharedEdges();
    if (checks & PolymeshCheckOnePiece &&
        CreatePolymeshFaceConnectivity(*mesh, PolymeshFaceConnectivitySolver_c()).SplitIntoPolymeshes().size() > 1) {
        // Replaces what CheckSharedEdges may have written: when there are several pieces, no face
        // keeps another status.
        std::ranges::fill(statuses, PolymeshFaceSeparate);
        valid = false;
    }
    return valid;
}

// Of several faults only the first in this order is told. The corner test stands at the front, so
// its notes exist even for a face that fails a later test.
uint32_t PolymeshValidator_c::CheckFace(uint32_t face, int checks) {
    const Polygon_c outer = mesh->GetOuterLoop(face);
    if (checks & PolymeshCheckCorners && !HasCorners(face, outer.points)) return PolymeshFaceTooFewCorners;
    if (checks & PolymeshCheckOuterPlane && !isPlane(outer.points)) return PolymeshFaceOuterNotPlane;
    if (checks & PolymeshCheckOuterCrossing && geo_polygon_self_intersects(outer.points)) return PolymeshFaceOuterCrossing;
    for (size_t loop = 0; loop < mesh->GetInnerLoopCount(face); ++loop)
        if (const uint32_t status = checkInnerLoop(mesh->GetInnerLoop(face, loop), outer, checks)) return status;
    return PolymeshFaceValid;
}

// A corner is at least 0.01 away from both neighbours and from the line through them. For (0,0),
// (5,0), (10,0), (10,10), (0,10) position 1 lies on that line and between its neighbours: it is
// noted as collinear, 4 corners remain and the face passes.
bool PolymeshValidator_c::HasCorners(uint32_t face, const std::vector<Vector_c>& loop) {
    constexpr double tolerance = 0.01;
    std::vector<uint32_t> between, folded;
    const size_t n = loop.size();
    for (size_t i = 0; i < n; ++i) {
        const Vector_c &vertex = loop[i], &previous = loop[(i + n - 1) % n], &next = loop[(i + 1) % n];
        const Vector_c line[] = {previous, next};  // a distance of -1 from the line of a fold, whose two ends are one
        if (Distance(vertex, previous) >= tolerance && Distance(vertex, next) >= tolerance &&
            geo_distance_point_to_line_tol(line, vertex, tolerance * tolerance) >= tolerance)
            continue;
        (isOnSegment(vertex, previous, next) ? between : folded).push_back(static_cast<uint32_t>(i));
    }
    const size_t corners = n - between.size() - folded.size();
    if (corners == n) return true;
    // emplace leaves an entry that is already there, so the positions of the first run stay until
    // Reset.
    collinear.emplace(face, std::move(between));
    foldBack.emplace(face, std::move(folded));
    return corners >= 3;
}

bool PolymeshValidator_c::CheckSharedEdges() {
    std::vector<Edge_t> edges;
    std::vector<Extrema_c> boxes;
    for (uint32_t face = 0; face < mesh->GetFaceCount(); ++face)
        for (const PolymeshEdge_t& edge : GetLoopEdges(mesh->GetFaceRecords()[face].outerLoop)) {
            const Edge_t& added = edges.emplace_back(Edge_t{face, mesh->GetVertices()[edge.first], mesh->GetVertices()[edge.second]});
            Extrema_c& box = boxes.emplace_back();
            box.Add(added.from);
            box.Add(added.to);
            box.Grow(0.01 + 0.0002 * Distance(added.from, added.to));  // as far as isOnSegment reaches beside a long edge
        }

    struct Fault_t {
        uint32_t faces[2], status;
    };
    std::vector<Fault_t> faults;
    const geoBoxIndex_c index(boxes);
    // Taking only higher faces compares each pair of edges once and never two edges of one face.
    for (size_t a = 0; a < edges.size(); ++a)
        for (const uint32_t b : index.Find(boxes[a]))
            if (edges[b].face > edges[a].face)
                if (const uint32_t status = relateEdges(edges[a], edges[b])) faults.push_back({{edges[a].face, edges[b].face}, status});
    // Of several faults the one with the last neighbour is told.
    std::ranges::stable_sort(faults, {}, [](const Fault_t& fault) { return std::tuple(fault.faces[0], fault.faces[1]); });
    // Both faces of a fault are marked, and later faults write over earlier ones. Status 12
    // between faces 0 and 1 and 13 between 0 and 2 leave 13, 12 and 13.
    for (const auto& [faces, status] : faults) statuses[faces[0]] = statuses[faces[1]] = status;
    return faults.empty();
}

void PolymeshValidator_c::Reset() {
    std::ranges::fill(statuses, PolymeshFaceValid);
    collinear.clear();
    foldBack.clear();
}

uint32_t PolymeshValidator_c::GetFaceStatus(size_t face, std::vector<Polygon_c>& polygons) const {
    if (face >= statuses.size()) return PolymeshFaceUnknown;
    const uint32_t status = statuses[face];
    if (status) polygons.push_back(mesh->GetOuterLoop(face));
    // The edge faults 12 and 13 and the separate pieces of 14 do not count as outer loop statuses,
    // so the holes come along for them too.
    if (status && !IsOuterLoopStatus(status))
        for (size_t loop = 0; loop < mesh->GetInnerLoopCount(face); ++loop) polygons.push_back(mesh->GetInnerLoop(face, loop));
    return status;
}

size_t PolymeshValidator_c::GetFailedFaceCount() const {
    return statuses.size() - static_cast<size_t>(std::ranges::count(statuses, PolymeshFaceValid));
}

bool PolymeshValidator_c::IsOuterLoopStatus(uint32_t status) { return status == 1 || status == 3 || status == 7 || status == 9; }

std::vector<uint32_t> PolymeshValidator_c::GetCollinearVertices(uint32_t face) const { return entry(collinear, face); }
std::vector<uint32_t> PolymeshValidator_c::GetFoldBackVertices(uint32_t face) const { return entry(foldBack, face); }

// HasCorners puts a position into one of the two lists, never both, so the merged list has no
// duplicates. RemoveVertices depends on that and on the ascending order.
PolymeshValidator_c::VertexMap_t PolymeshValidator_c::GetRemovableVertices() const {
    VertexMap_t removable;
    for (const VertexMap_t* map : {&collinear, &foldBack})
        for (const auto& [face, positions] : *map) {
            std::vector<uint32_t>& all = removable[face];
            all.insert(all.end(), positions.begin(), positions.end());
            std::ranges::sort(all);
        }
    return removable;
}

bool PolymeshValidator_c::RemoveVertices(Polymesh_c& from) const {
    bool removed = true;
    // From the highest position down, since a removal moves up those behind it. With 1 and 3,
    // taking out 3 first leaves 1 in place; the other way round, 3 would have become 2. The notes
    // are not updated, so they no longer fit the mesh afterwards.
    for (const auto& [face, positions] : GetRemovableVertices())
        for (auto position = positions.rbegin(); position != positions.rend(); ++position)
            removed = from.RemoveOuterLoopVertex(face, *position) && removed;
    return removed;
}

}  // namespace geometry
