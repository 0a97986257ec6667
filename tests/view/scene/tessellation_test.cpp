/*
 * Checks that triangulated meshes cover their polygons exactly, and that the tessellator reports
 * crossings, refuses huge coordinates and finds the outline of overlapping contours. Areas and
 * lengths are compared instead of triangles, so the way a polygon is cut may change.
 */
#include "view/scene/tessellation.h"

#include <gtest/gtest.h>

#include <limits>

#include "view/scene/kit_calls.h"
#include "view/scene/polygon_meshes.h"

TEST(Meshes, CoverTheirPolygonsWhereverTheyLie) {
    const glLoop_t square{{0, 0, 0}, {100, 0, 0}, {100, 100, 0}, {0, 100, 0}};
    const struct {
        const char* what;
        std::vector<glLoop_t> loops;
        // The hole over the edge counts as if its corner, 0.05 outside, lay on the edge: 10000 -
        // 20 * 20 / 2 = 9800. The dart is 5000 less the notch of 1000.
        double area;
    } cases[] = {
        {"a square", {square}, 10000},
        {"a hole", {square, {{20, 20, 0}, {20, 40, 0}, {40, 40, 0}, {40, 20, 0}}}, 9600},
        {"a hole without area", {square, {{20, 20, 0}, {30, 30, 0}, {40, 40, 0}}}, 10000},
        {"a hole just over the edge", {square, {{50, -0.05, 0}, {40, 20, 0}, {60, 20, 0}}}, 9800},
        {"an inner corner first", {{{100, 50, 0}, {50, 50, 0}, {50, 100, 0}, {0, 100, 0}, {0, 0, 0}, {100, 0, 0}}}, 7500},
        {"a dart", {{{0, 0, 0}, {50, 20, 0}, {100, 0, 0}, {50, 100, 0}}}, 4000},
        {"no number", {{{0, 0, 0}, {std::numeric_limits<double>::quiet_NaN(), 0, 0}, {0, 9, 0}}}, 0},
    };
    // The axes are perpendicular and of length 1, so the areas stay the same out there.
    const geoTransformation_t far = geometry::CoordinateSystem({1e6, -2e6, 3e4}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8});
    for (auto [what, loops, expected] : cases) {
        for (glLoop_t& loop : loops)
            for (Vector_c& p : loop) p = geometry::TransformPoint(far.toGlobal, p);
        double area = 0;
        const Vector_c normal = geometry::TransformDirection(far.toGlobal, {0, 0, 1});
        for (const auto& [a, b, c] : glTriangulateMesh(loops).triangles) {
            // Signed against the polygon's normal: a flipped triangle gives a negative area and
            // fails, even if the sum came out right.
            const double own = geometry::Dot(geometry::Cross(b - a, c - a), normal) / 2;
            EXPECT_GE(own, -1e-6) << what;
            area += own;
        }
        EXPECT_NEAR(area, expected, 0.1) << what;
    }
}

TEST(Tessellation, TellsOfCrossingsAndFindsTheOutlineOfAUnion) {
    std::vector<std::array<int, 3>> triangles;
    // The first and third sides cross, at a point that has no id of its own.
    EXPECT_EQ(glTessTriangleIds(std::array{glTessContour_t{{0, 0, 1}, {10, 10, 2}, {10, 0, 3}, {0, 14, 4}}}, triangles),
              GL_TESSELLATION_MERGED);
    EXPECT_EQ(triangles.size(), 2u);
    EXPECT_EQ(glTessTriangleIds(std::array{glTessContour_t{{0, 0, 1}, {1e200, 0, 2}, {0, 1, 3}}}, triangles), GL_TESSELLATION_TOO_LARGE);

    const std::vector<glTessContour_t> squares{{{0, 0}, {4, 0}, {4, 4}, {0, 4}}, {{1, 2}, {5, 2}, {5, 6}, {1, 6}}};
    std::vector<std::array<double, 4>> edges;
    ASSERT_EQ(glTessBoundaryEdges(squares, edges), GL_TESSELLATED);
    double length = 0;
    for (const auto& [x1, y1, x2, y2] : edges) length += std::hypot(x2 - x1, y2 - y1);
    // Each square has a perimeter of 16. They overlap by 3 by 2, whose perimeter of 10 lies inside
    // the union: 32 - 10 = 22.
    EXPECT_NEAR(length, 22, 1e-9);
}
