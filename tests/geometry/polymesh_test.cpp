/*
 * Checks how an indexed surface mesh is constructed, read, compared, joined from loose polygons,
 * swept from a polyline, split into connected pieces and validated. The helpers write corner loops
 * in simple coordinates and wrap them as faces; a builder turns those into a mesh, which the
 * connectivity solver or the validator then reads. Many expectations are table rows run through
 * one loop, with the row's text printed on failure. Several tests first move their input to a
 * random position, so a result may not depend on axis-parallel edges or on coordinates that are
 * exactly equal.
 */
#include "geometry/geo_polymesh.h"

#include <algorithm>

#include "geometry/geo_polymesh_builders.h"
#include "geometry/geo_polymesh_checks.h"
#include "geometry/geo_polymesh_connectivity.h"
#include "geometry/geo_polymesh_validator.h"
#include "geometry_support.h"

using namespace geometry;

namespace {

const std::vector<Vector_c> square{{0, 0, 0}, {100, 0, 0}, {100, 100, 0}, {0, 100, 0}};
// Runs clockwise seen from above while the square runs counterclockwise, so their normals are
// opposite. The validator accepts a hole only with this opposite turn; see the row with the
// reversed hole.
const std::vector<Vector_c> hole{{30, 30, 0}, {30, 70, 0}, {70, 70, 0}, {70, 30, 0}};

// Takes the points by value, so the shared constants stay as they are and the shifted copy is
// returned.
std::vector<Vector_c> moved(std::vector<Vector_c> points, const Vector_c& by) {
    for (Vector_c& p : points) p += by;
    return points;
}

// Each loop becomes the outline of its own face without holes, in the given order. Tests rely on
// that order when they name faces by index.
std::vector<PolygonWithHoles_c> facesOf(const std::vector<std::vector<Vector_c>>& loops) {
    std::vector<PolygonWithHoles_c> faces;
    for (const auto& loop : loops) faces.push_back({Polygon_c(loop), {}});
    return faces;
}

std::vector<PolygonWithHoles_c> boxAt(const Vector_c& at, double size = 100) {  // outward normals
    // Turns corner numbers of 0 or 1 into a point of the box: with size 100, p(1, 0, 1) is at +
    // (100, 0, 100). Faces that meet in a corner therefore get exactly the same coordinates until
    // a test disturbs them.
    const auto p = [&](int x, int y, int z) { return at + Vector_c{x * size, y * size, z * size}; };
    return facesOf({{p(0, 0, 0), p(0, 1, 0), p(1, 1, 0), p(1, 0, 0)},
                    {p(0, 0, 1), p(1, 0, 1), p(1, 1, 1), p(0, 1, 1)},
                    {p(0, 0, 0), p(1, 0, 0), p(1, 0, 1), p(0, 0, 1)},
                    {p(1, 0, 0), p(1, 1, 0), p(1, 1, 1), p(1, 0, 1)},
                    {p(1, 1, 0), p(0, 1, 0), p(0, 1, 1), p(1, 1, 1)},
                    {p(0, 1, 0), p(0, 0, 0), p(0, 0, 1), p(0, 1, 1)}});
}

}  // namespace

TEST(Polymesh, NamesWhatIsWrongWithADescription) {
    std::vector<Vector_c> points = square;
    points.insert(points.end(), hole.begin(), hole.end());
    const PolymeshLoop_t outer{0, 1, 2, 3}, inner{4, 5, 6, 7};
    const struct {
        const char* what;
        size_t vertices;
        std::vector<PolymeshFace_t> faces;
        std::vector<PolymeshEdge_t> edges;
        // Error codes of the two ways to ask, 0 meaning none: what the constructor throws and what
        // IsValidPolymesh hands back. They have separate columns because they may differ when a
        // description has two faults. With the outline {0, 1, 8} and the hole {4, 5} the
        // constructor gives 3, but the check gives 2, the code of a hole with two corners.
        int thrown, answered;
    } cases[] = {
        {"a plate with a hole", 8, {{outer, {inner}}}, {{7, 0, 5}}, 0, 0},
        {"two points", 2, {{outer, {}}}, {}, 1, 1},
        {"no face", 8, {}, {}, 15, 15},
        {"a face of two corners", 8, {{outer, {}}, {{0, 1}, {}}}, {}, 1, 1},
        {"a hole of two corners", 8, {{outer, {{4, 5}}}}, {}, 2, 2},
        {"a hole beyond the vertices", 8, {{outer, {{4, 5, 8}}}}, {}, 4, 4},
        {"a bad outline and a bad hole", 8, {{{0, 1, 8}, {{4, 5}}}}, {}, 3, 2},
        {"a hole around its outline", 8, {{inner, {outer}}}, {}, 5, 5},
        {"a hole that touches the outline", 8, {{outer, {{0, 5, 6}}}}, {}, 5, 5},
        {"an edge beyond the vertices", 8, {{outer, {}}}, {{0, 8, 0}}, 6, 6},
    };
    for (const auto& test : cases) {
        // Cuts the vertex list down to the row's count. With 2 vertices the usual outline 0, 1, 2,
        // 3 also points beyond the list, yet the code expected is 1, as for a face of two corners.
        const std::vector<Vector_c> vertices(points.begin(), points.begin() + static_cast<int>(test.vertices));
        int thrown = 0, answered = 0;
        try {
            // The mesh is a temporary that is dropped at once; only the exception matters. If none
            // comes, thrown keeps its 0.
            Polymesh_c(vertices, test.faces, test.edges);
        } catch (const Polymesh_c::PolymeshError_c& error) {
            thrown = error.GetErrorCode();
        }
        // This call also writes answered, so it has to come before the comparison of that value
        // below.
        EXPECT_EQ(IsValidPolymesh(vertices, test.faces, test.edges, answered), test.answered == 0) << test.what;
        EXPECT_EQ(thrown, test.thrown) << test.what;
        EXPECT_EQ(answered, test.answered) << test.what;
    }
}

TEST(Polymesh, IsReadByFaceAndLoop) {
    auto mesh = CreatePolymeshFromPolygons({{Polygon_c(square), {Polygon_c(hole)}}});
    ASSERT_TRUE(mesh);
    const PolygonWithHoles_c face = mesh->GetFace(0);
    EXPECT_EQ(face.outer.points, square);
    ASSERT_EQ(face.holes.size(), 1u);
    EXPECT_EQ(face.holes[0].points, hole);
    EXPECT_EQ(mesh->GetNormal(), (Vector_c{0, 0, 1}));
    // The inner loop keeps its own normal, which points against that of the face because the hole
    // turns the other way.
    EXPECT_EQ(mesh->GetInnerLoop(0, 0).normal, (Vector_c{0, 0, -1}));

    // What does not exist is empty.
    EXPECT_TRUE(mesh->GetFace(1).outer.points.empty());
    EXPECT_TRUE(mesh->GetInnerLoopIndices(0, 1).empty());
    EXPECT_EQ(mesh->GetFaceNormal(1), Vector_c());
    // The outline has the positions 0 to 3, so 4 is the first one past its end. The removal is
    // refused and the mesh remains complete for the steps below.
    EXPECT_FALSE(mesh->RemoveOuterLoopVertex(0, 4));

    geoMatrix4x3_t up;
    up.t = {0, 0, 7};
    mesh->Transform(up);
    EXPECT_EQ(mesh->GetExtents().min, (Vector_c{0, 0, 7}));
    // Reversing yields a separate mesh and leaves the first one alone, which is why the double
    // reversal can still be compared with it.
    const auto reversed = mesh->Reversed();
    ASSERT_TRUE(reversed);
    EXPECT_EQ(reversed->GetNormal(), (Vector_c{0, 0, -1}));
    EXPECT_TRUE(reversed->Reversed()->IsEqual(*mesh));
}

TEST(Polymesh, ComparesPlacesOrIndices) {
    const Polymesh_c mesh(square, {{{0, 1, 2, 3}, {}}});
    const struct {
        double by;
        PolymeshLoop_t loop;
        // The two columns stand for IsEqual and IsGeometricallyEqual. A shift of 0.005 passes
        // both, 0.05 only the second, 0.2 neither. A loop that starts at another corner, {2, 3, 0,
        // 1}, has the same shape but not the same indices; {3, 2, 1, 0} turns the face over and
        // fails both.
        bool equal, sameShape;
    } cases[] = {{0, {0, 1, 2, 3}, true, true},     {0.005, {0, 1, 2, 3}, true, true}, {0.05, {0, 1, 2, 3}, false, true},
                 {0.2, {0, 1, 2, 3}, false, false}, {0, {2, 3, 0, 1}, false, true},    {0, {3, 2, 1, 0}, false, false}};
    for (const auto& test : cases) {
        const Polymesh_c other(moved(square, {test.by, 0, 0}), {{test.loop, {}}});
        EXPECT_EQ(mesh.IsEqual(other), test.equal) << test.by << " " << test.loop[0];
        // Asked from the other mesh's side, so the two comparisons in this loop don't share the
        // same left operand.
        EXPECT_EQ(other.IsGeometricallyEqual(mesh), test.sameShape) << test.by << " " << test.loop[0];
    }
}

TEST(PolymeshBuilders, JoinVerticesThatCoincide) {
    Random_c random;
    const geoMatrix4x3_t at = random.System().toGlobal;
    std::vector<PolygonWithHoles_c> faces = boxAt({});
    for (PolygonWithHoles_c& face : faces) {
        std::vector<Vector_c> corners = placed(face.outer.points, at);
        // Each of the 24 face corners gets its own small error, so the three copies of a box
        // corner no longer match exactly and can only be joined by distance.
        for (Vector_c& p : corners) p += random.Point(0.002);  // as computed coordinates are
        face.outer = Polygon_c(corners);
    }
    // The first segment runs between two disturbed corners of face 0 and has to find their joined
    // vertices within the tolerance. The second starts at the origin, where the randomly placed
    // box has no corner, so only one of its ends finds a vertex.
    const PolymeshFlaggedSegment_t edge{faces[0].outer.points[0], faces[0].outer.points[1], 9}, elsewhere{{}, edge.end, 9};
    const auto box = CreatePolymeshFromPolygonsAndSegments(faces, {edge, elsewhere});
    ASSERT_TRUE(box);
    EXPECT_EQ(box->GetVertexCount(), 8u) << "three faces meet in each corner";
    for (size_t face = 0; face < 6; ++face)
        for (size_t i = 0; i < 4; ++i) expectNear(box->GetOuterLoop(face).points[i], faces[face].outer.points[i], 0.01);
    ASSERT_EQ(box->GetEdges().size(), 1u) << "a segment to nowhere is no edge";
    expectNear(box->GetVertices()[box->GetEdges()[0].first], edge.start, 0.01);
    EXPECT_EQ(box->GetEdges()[0].flag, 9);

    // By index. The fifth vertex lies 0.005 above the first.
    std::vector<Vector_c> vertices = square;
    vertices.push_back({0, 0, 0.005});
    int error = 0;
    // Vertex 4 is 0.005 from vertex 0, within the 0.01 allowed, so both become one and four of
    // five vertices remain. The first corners of the two faces then carry the same index.
    const auto joined = CreatePolymesh(vertices, {{{4, 1, 2}, {}}, {{0, 2, 3}, {}}}, 0.01, error);
    ASSERT_TRUE(joined);
    EXPECT_EQ(joined->GetVertexCount(), 4u);
    EXPECT_EQ(joined->GetOuterLoopIndices(0)[0], joined->GetOuterLoopIndices(1)[0]);
    // A tolerance of 0 joins nothing, and vertices 0 and 3 are kept although no face uses them, so
    // the count stays at 5.
    EXPECT_EQ(CreatePolymesh(vertices, {{{4, 1, 2}, {}}}, 0, error)->GetVertexCount(), 5u);
    // Index 77 does not exist: no mesh comes back, and the reason is left in error.
    EXPECT_FALSE(CreatePolymesh(vertices, {{{0, 1, 77}, {}}}, 0.01, error));
    EXPECT_EQ(error, PolymeshOuterVertexMissing);
}

TEST(PolymeshBuilders, SweepAPolylineBetweenTwoPlanes) {
    // The third point lies on the way from the second to the fourth, the last one over the one before it.
    const std::vector<Vector_c> polyline{{0, 0, 5}, {100, 0, 7}, {100, 50, 0}, {100, 80, 0}, {100, 80, 30}};
    // Only the heights of these two points show in the result: the band reaches from z 10 to z 60,
    // although the direction below is slanted and the second point also has an x and a y.
    const Vector_c planes[] = {{0, 0, 10}, {9, 9, 60}};
    const auto band = SweepPolylineToPolymesh(polyline, {0, 0.1, 1}, planes);
    ASSERT_TRUE(band);
    // Along the slanted direction the last point does not fall on the one before it. Carried to z
    // 10, (100, 80, 0) lands at y 81 and (100, 80, 30) at y 78. Each face must still have four
    // corners.
    for (const Polygon_c& face : band->GetOuterLoops()) EXPECT_EQ(face.points.size(), 4u);
    EXPECT_NEAR(band->GetExtents().min.z, 10, 1e-9);
    EXPECT_NEAR(band->GetExtents().max.z, 60, 1e-9);

    // Straight up, the five points fall on (0, 0), (100, 0), (100, 50), (100, 80) and again (100,
    // 80). The third is no corner and the last adds no length, so two faces remain. The direction
    // has length 2 and need not be a unit vector.
    EXPECT_EQ(SweepPolylineToPolymesh(polyline, {0, 0, 2}, planes)->GetFaceCount(), 2u);
    EXPECT_FALSE(SweepPolylineToPolymesh({{0, 0, 0}, {0, 0, 50}}, {0, 0, 1}, planes)) << "along the direction";
    // A direction of zero length leads nowhere, so no mesh is made.
    EXPECT_FALSE(SweepPolylineToPolymesh(polyline, {}, planes));
}

TEST(PolymeshConnectivity, TellsHowFacesTouch) {
    const struct {
        const char* what;
        std::vector<Vector_c> other;
        // How the other face touches the square, mostly at its edge x = 100. The rows at 100.0009
        // and 100.0011 bracket the limit of 0.001 within which a corner counts as lying on an
        // edge.
        int relation;
    } cases[] = {
        {"a whole edge", moved(square, {100, 0, 0}), geoPolymeshFacesShareEdge},
        {"a part of an edge", moved(square, {100, 30, 0}), geoPolymeshFacesEdgesOverlap},
        {"a short edge inside a long one", {{100, 20, 0}, {150, 20, 0}, {150, 60, 0}, {100, 60, 0}}, geoPolymeshFacesEdgesOverlap},
        {"a corner on an edge", {{100, 50, 0}, {150, 20, 0}, {150, 80, 0}}, geoPolymeshFacesVertexOnEdge},
        {"almost on it", {{100.0009, 50, 0}, {150, 20, 0}, {150, 80, 0}}, geoPolymeshFacesVertexOnEdge},
        {"not on it", {{100.0011, 50, 0}, {150, 20, 0}, {150, 80, 0}}, geoPolymeshFacesNotRelated},
        {"a corner", moved(square, {100, 100, 0}), geoPolymeshFacesShareVertex},
        {"nothing", moved(square, {100.3, 0, 0}), geoPolymeshFacesNotRelated},
    };
    Random_c random;
    for (const auto& test : cases)
        for (const bool swapped : {false, true}) {
            const geoMatrix4x3_t at = random.System().toGlobal;
            std::vector<std::vector<Vector_c>> loops{placed(square, at), placed(test.other, at)};
            // Swaps which face comes first, since the relation found must not depend on the order
            // of the two.
            if (swapped) std::ranges::reverse(loops);
            const auto both = CreatePolymeshFromPolygons(facesOf(loops));
            ASSERT_TRUE(both);
            // Starts as not related, so a pair that the solver does not report counts as
            // unrelated.
            int relation = geoPolymeshFacesNotRelated;
            PolymeshFaceConnectivitySolver_c().Solve(*both, [&](int, int, int found) {
                relation = found;
                return true;
            });
            EXPECT_EQ(relation, test.relation) << test.what;
        }
}

TEST(PolymeshConnectivity, FindsThePiecesOfAMesh) {
    std::vector<PolygonWithHoles_c> faces;
    for (int i = 0; i < 30; ++i)  // three rows of boxes; the boxes of a row touch
        for (const PolygonWithHoles_c& face : boxAt({i / 3 * 100.0, i % 3 * 1000.0, 0})) faces.push_back(face);
    // Mixes the faces of all rows, so a piece cannot be found just because its faces follow each
    // other. The fixed seed gives the same order on each run with the same library.
    std::shuffle(faces.begin(), faces.end(), std::mt19937(1));
    const auto mesh = CreatePolymeshFromPolygons(faces);
    ASSERT_TRUE(mesh);
    const auto connectivity = CreatePolymeshFaceConnectivity(*mesh, PolymeshFaceConnectivitySolver_c());
    const auto components = connectivity.GetConnectedComponents();
    ASSERT_EQ(components.size(), 3u);
    EXPECT_EQ(components[0][0], 0u);
    // Ten boxes of six faces make 60 faces in each of the three rows, 180 in all.
    for (const auto& component : components) EXPECT_EQ(component.size(), 60u);
    EXPECT_EQ(connectivity.SplitIntoPolymeshes()[1].GetFaceCount(), 60u);

    // Face 2 lies between faces 0 and 1 and touches both, while these two are 100 apart. Hence
    // face 2 has the neighbours 0 and 1, and each of those has only one.
    const auto chain = CreatePolymeshFromPolygons(facesOf({square, moved(square, {200, 0, 0}), moved(square, {100, 0, 0})}));
    const auto links = CreatePolymeshFaceConnectivity(*chain, PolymeshFaceConnectivitySolver_c());
    EXPECT_EQ(links.GetNeighbourFaces(2), (std::vector<uint32_t>{0, 1}));
    EXPECT_EQ(links.GetFacesWithAtMostOneNeighbour(), (std::vector<uint32_t>{0, 1}));
    // There is no face 3; asking for it gives an empty list.
    EXPECT_TRUE(links.GetNeighbourFaces(3).empty());
}

TEST(PolymeshValidator, RefusesWhatIsNoSurface) {
    std::vector<Vector_c> lifted = square, barely = square, reversedHole = hole, reversedSquare = square;
    // The two heights lie on either side of the flatness limit: 0.005 is refused, 0.0005 is
    // accepted.
    lifted[2].z = 0.005;
    barely[2].z = 0.0005;
    std::ranges::reverse(reversedHole);
    std::ranges::reverse(reversedSquare);
    // The first and third edges cross near (33, 33). The last corner is at y 50 because at y 100
    // the two halves would cancel to zero area and the face would have no normal.
    const std::vector<Vector_c> bowTie{{0, 0, 0}, {100, 100, 0}, {100, 0, 0}, {0, 50, 0}},
        line{{0, 0, 0}, {100, 0, 0}, {200, 0, 0}, {300, 0, 0}};
    const std::vector<Vector_c> beside = moved(square, {100, 0, 0});
    const auto plate = [](const std::vector<Vector_c>& outer, const std::vector<Vector_c>& inner) {
        return std::vector<PolygonWithHoles_c>{{Polygon_c(outer), {Polygon_c(inner)}}};
    };
    const struct {
        const char* what;
        std::vector<PolygonWithHoles_c> faces;
        // Bits that select the checks. 255 sets the lowest eight; 255 - 2 leaves out the one that
        // reports a lifted corner of the outline.
        int checks;
        // One status per face in input order, 0 if nothing is wrong. Proper neighbours run along
        // their common edge in opposite directions; with the second square reversed both run
        // upwards and both faces get 12. Two sound pieces with a gap of 5 get 14 each, but if one
        // piece has a bad face of its own, the sound one keeps 0.
        std::vector<uint32_t> statuses;
    } cases[] = {
        {"a box", boxAt({}), 255, {0, 0, 0, 0, 0, 0}},
        {"a plate with a hole", plate(square, hole), 255, {0}},
        {"a line", facesOf({line}), 1, {PolymeshFaceTooFewCorners}},
        {"a lifted corner", facesOf({lifted}), 255, {PolymeshFaceOuterNotPlane}},
        {"a lifted corner that nobody looks at", facesOf({lifted}), 255 - 2, {0}},
        {"a corner lifted by next to nothing", facesOf({barely}), 255, {0}},
        {"crossing edges", facesOf({bowTie}), 255, {PolymeshFaceOuterCrossing}},
        {"a hole out of its plane", plate(square, moved(hole, {0, 0, 0.1})), 8, {PolymeshFaceInnerNotPlane}},
        {"a hole that turns like its outline", plate(square, reversedHole), 255, {PolymeshFaceInnerDirection}},
        {"neighbours", facesOf({square, beside}), 255, {0, 0}},
        {"a neighbour the other way round", facesOf({square, {beside.rbegin(), beside.rend()}}), 255, {12, 12}},
        {"a smaller one", facesOf({square, {{100, 80, 0}, {150, 80, 0}, {150, 20, 0}, {100, 20, 0}}}), 255, {13, 13}},
        {"two pieces", facesOf({square, moved(square, {105, 0, 0})}), 255, {14, 14}},
        {"two pieces, one of them bad", facesOf({square, moved(lifted, {105, 0, 0})}), 255, {0, 7}},
    };
    Random_c random;
    const geoMatrix4x3_t at = random.System().toGlobal;
    for (const auto& test : cases) {
        const auto mesh = CreatePolymeshFromPolygons(test.faces);
        ASSERT_TRUE(mesh) << test.what;
        // Moves the finished mesh, so that the joining of vertices still happens in the plain
        // coordinates and only the checks have to cope with any plane.
        mesh->Transform(at);
        PolymeshValidator_c validator(*mesh);
        const bool valid = validator.Validate(test.checks);
        std::vector<uint32_t> statuses;
        std::vector<Polygon_c> shown;
        for (size_t face = 0; face < test.faces.size(); ++face) statuses.push_back(validator.GetFaceStatus(face, shown));
        EXPECT_EQ(statuses, test.statuses) << test.what;
        EXPECT_EQ(valid, validator.GetFailedFaceCount() == 0) << test.what;
        // Polygons to show are handed out exactly when something failed.
        EXPECT_EQ(shown.empty(), valid) << test.what;
    }
}

TEST(PolymeshValidator, TakesOutVerticesThatAreNoCorners) {
    // A square with a point in the middle of its first edge and a spike behind its last corner.
    const std::vector<Vector_c> loop{{0, 0, 0}, {50, 0, 0}, {100, 0, 0}, {100, 100, 0}, {0, 100, 0}, {-60, 100, 0}, {0, 100, 0}};
    // Made straight from indices, so vertices 4 and 6 stay separate although they lie in the same
    // place. A builder that joins vertices would merge them.
    const Polymesh_c mesh(loop, {{{0, 1, 2, 3, 4, 5, 6}, {}}});
    PolymeshValidator_c validator(mesh);
    EXPECT_TRUE(validator.Validate(PolymeshCheckCorners));
    // Vertex 1 lies between 0 and 2, vertex 4 on the straight way from 3 to 5. At vertex 5 the
    // outline turns back on itself. Once 4 and 5 are gone, 6 is the real corner at (0, 100), so 0,
    // 2, 3, 6 remain. Such vertices do not make the validation fail.
    EXPECT_EQ(validator.GetCollinearVertices(0), (std::vector<uint32_t>{1, 4}));
    EXPECT_EQ(validator.GetFoldBackVertices(0), (std::vector<uint32_t>{5}));
    // The removal works on a copy, because the validator was made for the original mesh and its
    // findings refer to that mesh's indices.
    Polymesh_c cleaned = mesh;
    EXPECT_TRUE(validator.RemoveVertices(cleaned));
    EXPECT_EQ(cleaned.GetOuterLoopIndices(0), (PolymeshLoop_t{0, 2, 3, 6}));
    EXPECT_FALSE(validator.RemoveVertices(cleaned)) << "they are gone";
    validator.Reset();
    EXPECT_TRUE(validator.GetRemovableVertices().empty());
}
