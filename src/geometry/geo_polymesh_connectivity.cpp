/*
 * Finds which faces of a mesh touch and keeps the answer as lists of neighbours. The solver takes
 * the outer loops, lets a box index pick the pairs that lie near each other, and grades each pair:
 * contacts along edges first, seen from both sides, then lone corners. PolymeshFaceConnectivity_c
 * runs a solver once, in its constructor, and later answers come from the lists it filled. Only
 * the splitting goes back to the mesh, for the polygons of the faces.
 */
#include "geometry/geo_polymesh_connectivity.h"

#include <algorithm>

#include "geometry/geo_box_index.h"
#include "geometry/geo_polymesh_builders.h"

namespace geometry {

namespace {

// The margin widens boxes before they are compared, so that rounding loses no pair that touches.
// It is far larger than samePoint and costs only a few more exact tests.
constexpr double boxMargin = 0.5, samePoint = 0.0001;

bool isSamePoint(const Vector_c& a, const Vector_c& b) { return Distance(a, b) < samePoint; }

// How the edge p0 p1 meets the edges of the other loop: nothing, a corner inside the edge, an overlap or the same edge.
geoPolymeshFaceRelationType_e relateEdge(const Vector_c& p0, const Vector_c& p1, const std::vector<Vector_c>& loop) {
    constexpr double onLineSquared = 0.000001, endTolerance = 0.00000001;
    const Vector_c edge = p1 - p0;
    const double length = Dot(edge, edge);  // squared, as are the places along the edge
    const auto place = [&](const Vector_c& p) { return Dot(edge, p - p0); };
    const auto isOnLine = [&](const Vector_c& p) {
        const Vector_c across = Cross(edge, p - p0);
        // The cross product holds the distance from the line times the edge length, so this
        // accepts points less than 0.001 away. For an edge 10 long and a point 0.0005 beside it:
        // 0.000025 < 100 * 0.000001.
        return Dot(across, across) < length * onLineSquared;
    };
    // Strictly between the ends. On an edge 10 long the places run from 0 to 100: a point 4 along
    // has place 40 and is inside, a shared corner has 0 or 100 and is not.
    const auto isInterior = [&](double t) { return t > endTolerance && length > t + endTolerance; };

    geoPolymeshFaceRelationType_e relation = geoPolymeshFacesNotRelated;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
        if (!isOnLine(a)) continue;
        const double ta = place(a);
        // The enumerators rise with the closeness of the contact, so the maximum keeps an overlap
        // found at an earlier edge.
        if (isInterior(ta)) relation = std::max(relation, geoPolymeshFacesVertexOnEdge);
        if (!isOnLine(b)) continue;
        const double tb = place(b);
        if (ta >= 0 && ta <= length) {
            if (isInterior(ta) || isInterior(tb)) relation = geoPolymeshFacesEdgesOverlap;
            if ((isSamePoint(p0, a) && isSamePoint(p1, b)) || (isSamePoint(p1, a) && isSamePoint(p0, b))) return geoPolymeshFacesShareEdge;
        } else if (ta > 0 ? length > tb + endTolerance : tb > endTolerance) {
            // Here a lies off one end of the edge. Past the far end there is an overlap if b comes
            // back before it, ahead of the start if b gets beyond it. With places from 0 to 100,
            // ta 130 with tb 60 overlaps, and so does ta -20 with tb 150, which covers the whole
            // edge.
            relation = geoPolymeshFacesEdgesOverlap;
        }
    }
    return relation;
}

struct Loop_t {
    std::vector<Vector_c> points;
    Extrema_c box;
};

geoPolymeshFaceRelationType_e relateLoops(const Loop_t& a, const Loop_t& b) {
    geoPolymeshFaceRelationType_e relation = geoPolymeshFacesNotRelated;
    // Ends at a shared edge, as no closer relation can follow.
    for (size_t i = 0; i < a.points.size() && relation != geoPolymeshFacesShareEdge; ++i) {
        const Vector_c &p0 = a.points[i], &p1 = a.points[(i + 1) % a.points.size()];
        Extrema_c edge;
        edge.Add(p0);
        edge.Add(p1);
        edge.Grow(boxMargin);
        if (edge.Overlaps(b.box)) relation = std::max(relation, relateEdge(p0, p1, b.points));
    }
    return relation;
}

bool shareVertex(const Loop_t& a, const Loop_t& b) {
    Extrema_c near = b.box;
    near.Grow(boxMargin);
    return std::ranges::any_of(a.points, [&](const Vector_c& p) {
        return near.Contains(p) && std::ranges::any_of(b.points, [&](const Vector_c& q) { return isSamePoint(p, q); });
    });
}

}  // namespace

void PolymeshFaceConnectivitySolver_c::Solve(const Polymesh_c& mesh, const geoPolymeshFaceRelation_t& report) const {
    std::vector<Loop_t> loops;
    std::vector<Extrema_c> boxes;
    for (Polygon_c& polygon : mesh.GetOuterLoops()) {
        // Taken before the points are moved out of the polygon. Boxes and loops both have the face
        // number as their index.
        boxes.push_back(geo_point_vector_extents(polygon.points));
        loops.push_back({std::move(polygon.points), boxes.back()});
    }
    const geoBoxIndex_c index(boxes);
    for (size_t i = 0; i < loops.size(); ++i) {
        Extrema_c near = boxes[i];
        near.Grow(boxMargin);
        for (const uint32_t j : index.Find(near)) {
            // The search also finds the face itself and lower ones; skipping them handles each
            // pair once, lower face first.
            if (j <= i) continue;
            auto relation = relateLoops(loops[i], loops[j]);
            // One side can miss a contact. An edge that starts at the same corner and runs on past
            // the other end has neither of its ends inside the shorter edge; seen from the longer
            // one, the end of the shorter lies inside.
            if (!relation) relation = relateLoops(loops[j], loops[i]);
            if (!relation && shareVertex(loops[i], loops[j])) relation = geoPolymeshFacesShareVertex;
            if (relation) report(static_cast<int>(i), static_cast<int>(j), relation);
        }
    }
}

PolymeshFaceConnectivity_c::PolymeshFaceConnectivity_c(const Polymesh_c& mesh, const PolymeshFaceConnectivitySolver_i& solver)
    : mesh(&mesh), neighbours(mesh.GetFaceCount()) {
    solver.Solve(mesh, [this](int first, int second, geoPolymeshFaceRelationType_e) {
        const size_t a = static_cast<size_t>(first), b = static_cast<size_t>(second);
        // The solver may be another implementation, so its face numbers are not relied on. A
        // negative one becomes a huge size_t and is dropped here as well.
        if (std::max(a, b) >= neighbours.size()) return false;
        neighbours[a].push_back(static_cast<uint32_t>(b));
        neighbours[b].push_back(static_cast<uint32_t>(a));
        return true;
    });
    for (auto& faces : neighbours) {
        // Sorted first because unique removes only equal neighbours in the list. A solver may thus
        // report a pair twice or in any order.
        std::ranges::sort(faces);
        faces.erase(std::unique(faces.begin(), faces.end()), faces.end());
    }
}

// The component serves as its own queue: faces appended while it is walked are visited in turn. If
// face 2 touches 0 and 1, and 3 touches none, the start at 0 collects 0, 2, 1, which is sorted to
// 0, 1, 2; then 3 makes a piece of its own.
std::vector<std::vector<uint32_t>> PolymeshFaceConnectivity_c::GetConnectedComponents() const {
    std::vector<std::vector<uint32_t>> components;
    std::vector<bool> reached(neighbours.size());
    for (uint32_t start = 0; start < neighbours.size(); ++start) {
        if (reached[start]) continue;
        reached[start] = true;
        std::vector<uint32_t> component{start};
        for (size_t next = 0; next < component.size(); ++next)
            for (const uint32_t face : neighbours[component[next]])
                if (!reached[face]) {
                    // Marked when queued and not when visited, or a face with two neighbours in
                    // the queue would enter twice.
                    reached[face] = true;
                    component.push_back(face);
                }
        std::ranges::sort(component);
        components.push_back(std::move(component));
    }
    return components;
}

// Every relation counts, so faces that hang together by a single corner stay in one piece. Pieces
// are built anew from coordinates, and their face and vertex numbers are their own.
std::vector<Polymesh_c> PolymeshFaceConnectivity_c::SplitIntoPolymeshes() const {
    std::vector<Polymesh_c> pieces;
    for (const auto& component : GetConnectedComponents()) {
        std::vector<PolygonWithHoles_c> polygons;
        for (const uint32_t face : component) polygons.push_back(mesh->GetFace(face));
        if (const auto piece = CreatePolymeshFromPolygons(polygons)) pieces.push_back(*piece);
    }
    return pieces;
}

std::vector<uint32_t> PolymeshFaceConnectivity_c::GetNeighbourFaces(uint32_t face) const {
    return face < neighbours.size() ? neighbours[face] : std::vector<uint32_t>();
}

std::vector<uint32_t> PolymeshFaceConnectivity_c::GetFacesWithAtMostOneNeighbour() const {
    std::vector<uint32_t> faces;
    for (uint32_t face = 0; face < neighbours.size(); ++face)
        if (neighbours[face].size() <= 1) faces.push_back(face);
    return faces;
}

}  // namespace geometry
