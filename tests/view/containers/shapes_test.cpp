/*
 * Checks the shapes behind the views through quantities that do not depend on how they are cut up,
 * above all the area of their triangles. Polygon sets and fonts give flat triangles, whose areas
 * are added without a sign; a geometry container gives a mesh, whose areas count along its
 * normals. The helpers fill and addCube build the faces for the container tests. Contours are
 * judged by their turn and by the lines they are flattened into.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <numbers>

#include "geometry/vector_math.h"
#include "support/folders.h"
#include "view/containers/contours.h"
#include "view/containers/geometry_container.h"
#include "view/containers/polygon_sets.h"
#include "view/containers/vector_fonts.h"

using namespace GeometryObjectLib;

namespace {

using Points_t = std::vector<Vector_c>;

double areaOf(const std::vector<std::array<double, 6>>& triangles) {  // none may be subtracted
    double sum = 0;
    // Without a sign, triangles that overlap make the sum too large instead of cancelling out, so
    // a filled hole or a doubled triangle shows up.
    for (const auto& t : triangles) sum += std::abs((t[2] - t[0]) * (t[5] - t[1]) - (t[3] - t[1]) * (t[4] - t[0])) / 2;
    return sum;
}

double areaOf(const CTriangleMesh& mesh) {  // along their normals
    double sum = 0;
    for (const auto& [a, b, c] : mesh.triangles) {
        const CVectorPool& at = mesh.vertices->positions;
        // Half the cross product is the area. Its dot product with the normal is negative where
        // the corners run against that normal, so such a triangle lowers the sum.
        sum += geometry::Dot(geometry::Cross(at[b.position] - at[a.position], at[c.position] - at[a.position]),
                             mesh.vertices->normals[a.normal]) /
               2;
    }
    return sum;
}

void fill(CGeometryLoop& loop, const Points_t& points) {
    for (const Vector_c& p : points) EXPECT_TRUE(loop.AddVertex(p));
    loop.Close(true);
}

// Face i lies across axis i % 3, on the low side for i below 3 and on the high side after that; 5
// faces therefore leave the top open. The last corner of each face is 4e-7 off in x, so the cube
// has its 8 positions only if nearly equal points are merged. Opposite faces run the same way
// round, so they do not both face outwards.
void addCube(CGeometryContainer& container, const Vector_c& low, int faces = 6) {
    const Vector_c axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (int i = 0; i < faces; ++i) {
        const Vector_c at = low + axes[i % 3] * (i / 3), &u = axes[(i + 1) % 3], &v = axes[(i + 2) % 3];
        fill(container.AddFace(), {at, at + u, at + u + v, at + v + Vector_c{4e-7, 0, 0}});
    }
}

}  // namespace

TEST(PolygonSets, TrianglesCoverThePolygonsAndNoMore) {
    const glTessContour_t square{{0, 0}, {4, 0}, {4, 4}, {0, 4}}, hole{{1, 1}, {1, 2}, {2, 2}, {2, 1}};
    const struct {
        std::vector<glTessContour_t> polygons;
        size_t triangles;
        double area;
    } cases[] = {{{{{1, 1}, {1, 2}, {0, 2}, {0, 0}, {2, 0}, {2, 1}}}, 4, 3},
                 {{square, {{5, 0}, {6, 0}, {6, 1}}}, 3, 16.5},
                 {{square, hole}, 8, 15},
                 {{{{0, 0}, {1, 0}, {1, 0}, {0, 1}}}, 1, 0.5}};
    // The counts follow from the corners: the L has 6 and needs 4 triangles, the square with its
    // hole has 8 and needs 8, covering 16 - 1 = 15. The repeated corner in the last case must not
    // add a triangle.
    for (const auto& [polygons, count, area] : cases) {
        glPolygonSet_c set;
        for (const glTessContour_t& polygon : polygons) set.Add(polygon);
        std::vector<std::array<double, 6>> triangles;
        set.Triangulate(triangles);
        EXPECT_EQ(triangles.size(), count);
        EXPECT_DOUBLE_EQ(areaOf(triangles), area);
    }
}

TEST(VectorFonts, StrokesOfADamagedFileAndOutlines) {
    const TemporaryFolder folder;
    const std::string file = folder / "font";
    EXPECT_FALSE(glVectorFont_c::LoadStrokes(file));
    std::ofstream(file) << "0 -1  0.5 1 0 0 1 1 0 -1  2 0 0 0 1 0 1 1 junk";
    const auto strokes = glVectorFont_c::LoadStrokes(file);
    // The second segment stands at 0.5, the width given for the first glyph; the x between them is
    // not in the file and takes no room. The incomplete end of the file is dropped without losing
    // what came before it.
    EXPECT_EQ(strokes->Segments("\1x\2"), (std::vector<std::array<double, 4>>{{1, 0, 0, 0}, {0.5, 1, 0.5, 0}}));
    EXPECT_GT(strokes->Segments("Ö").size(), 10u);

    const auto font = glVectorFont_c::FromOutlines({.face = "Arial", .height = 25});
    const auto ring = font->Triangles("o");
    geometry::Extrema_c box;
    for (const auto& t : ring) box.Add(Vector_c{t[0], t[1], 0});
    EXPECT_NEAR(areaOf(ring) / ((box.max.x - box.min.x) * (box.max.y - box.min.y)), 0.45, 0.12) << "a full ellipse would be 0.79";
    EXPECT_TRUE(box.min.y > -1 && box.max.y < 0);
}

TEST(GeometryContainer, FacesBecomeTriangles) {
    const Points_t square{{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}};
    const struct {
        Points_t outer, hole;
        double area;
    } cases[] = {{{{0, 0, 0}, {4, 0, 0}, {9, 9, 0}, {4, 0, 0}, {4, 4, 0}, {0, 0, 0}}, {}, 8},  // a spike, and closed twice
                 {{{0, 0, 0}, {2, 1, 0}, {4, 0, 0}, {2, 4, 0}}, {}, 6},                        // concave
                 {square, {{1, 1, 0}, {2, 1, 0}, {2, 2, 0}, {1, 2, 0}}, 15},
                 {square, square, 16},
                 {{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}, {}, 0}};
    for (const auto& [outer, hole, area] : cases) {
        CGeometryContainer container, loaded;
        CGeometryFace& face = container.AddFace();
        fill(face, outer);
        if (!hole.empty()) fill(face.AddHole(), hole);
        // The three axes have unit length and stand at right angles, so areas stay as they are,
        // while the shift of 1e6 tests the precision far from the origin.
        container.Transform({0, 0.6, 0.8}, {1, 0, 0}, {0, 0.8, -0.6}, {1e6, 0, 0});
        // The spike to (9, 9) encloses nothing, which leaves the triangle of 4 * 4 / 2 = 8. A hole
        // as large as its face is ignored, hence 16 and not 0.
        EXPECT_NEAR(areaOf(*container.GetTriangleMesh()), area, 1e-6);
        ASSERT_TRUE(loaded.Load(container.Save()));
        loaded.ReverseFaces();
        // The area stays positive only if the normals are turned along with the order of the
        // corners.
        EXPECT_NEAR(areaOf(*loaded.GetTriangleMesh()), area, 1e-6);
        // A container that already has contents refuses to load more.
        EXPECT_FALSE(loaded.Load(container.Save()));
    }
}

TEST(GeometryContainer, TellsSolidsAndRefusesBadInput) {
    CGeometryContainer solid, open, warped;
    addCube(solid, {0, 0, 0});
    EXPECT_EQ(solid.Positions().All().size(), 8u);
    addCube(solid, {1, 1, 0});  // they share an edge
    EXPECT_TRUE(solid.IsClosed());
    addCube(open, {0, 0, 0}, 5);
    EXPECT_TRUE(open.IsPlanar() && !open.IsClosed());
    fill(warped.AddFace(), {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 3e-5}});
    EXPECT_FALSE(warped.IsPlanar());

    // Not a number, no length, and normals that are not of unit length are each refused. The next
    // check shows that a refused call leaves none of its points behind, such as (9, 9, 9).
    EXPECT_FALSE(open.AddLineSegment({9, 9, 9}, {NAN, 0, 0}) || open.AddLineSegment({9, 9, 9}, {9, 9, 9}) ||
                 open.AddEdgeWithNormals({9, 9, 9}, {8, 8, 8}, {0, 0, 2}, {0, 0, 1}) || open.AddFace().AddVertex({9, 9, 9}, {0, 0, 1e-7}));
    EXPECT_EQ(open.Positions().All().size(), 8u);
    GeometryContents_s damaged = open.Save();
    // Only 8 positions exist, so index 99 points past their end and the whole load must fail.
    damaged.faces[0][0][0] = 99;
    EXPECT_FALSE(CGeometryContainer().Load(damaged));

    open.AddCenterLinePoint({0.5, 0.5, 0});
    open.AddCenterLinePoint({0.5, 0.5, 1});
    open.ComputeRadiusFromCenterLine();
    EXPECT_NEAR(open.GetRadius(), std::sqrt(0.5), 1e-6);
}

TEST(Contours, ArcsAreFlattenedAndTheirTurnDecidesWhatIsAHole) {
    constexpr double quarter = std::numbers::pi / 2;
    const ContourEdge edges[] = {ContourEdgeArc{{}, 1, 0, quarter, {1, 0, 0}, {0, 1, 0}},
                                 ContourEdgePolyline{{{0, 1, 0}, {0.5, 0.5, 0}, {0.5, 0.5, 0}, {1, 0, 0}}}};
    Contour forwards, backwards;
    // Taken by value, because Reverse changes the edge and edges is constant. Forwards runs
    // anticlockwise and serves as an outer contour; backwards runs clockwise and serves as a hole.
    for (ContourEdge edge : edges) {
        forwards.Add(edge);
        Reverse(edge);
        backwards.Add(edge);
    }
    ContourRegion region;
    EXPECT_TRUE(region.SetOuter(forwards) && region.AddHole(backwards));
    EXPECT_FALSE(region.SetOuter(backwards) || region.AddHole(forwards));

    backwards.Flatten(quarter / 6);
    // Six pieces of 15 degrees for the arc and two for the polyline, whose repeated point gives no
    // edge. The reversed arc starts at 90 degrees, so its second piece ends at 60.
    ASSERT_EQ(backwards.Edges().size(), 8u);
    const auto& second = std::get<ContourEdgeLine>(backwards.Edges()[1]);
    EXPECT_LT(geometry::Distance(second.end, {0.5, std::sqrt(0.75), 0}), 1e-12);
    EXPECT_LT(geometry::Distance(second.endTangent, {std::sqrt(0.75), -0.5, 0}), 1e-12);
}
