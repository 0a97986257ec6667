/*
 * Tests changes to polygons and polylines: offsetting, finding crossings, removing short edges and
 * cutting at a plane. Most functions work in place, so inputs are copied where the original is
 * needed for comparison. Random shapes are checked by a property or by a slower method, small ones
 * against exact corners. Crossing helpers that collect hits add to the array they are given, which
 * the tests rely on when counting.
 */
#include "geometry/geo_polygon_edit.h"

#include "geometry/geo_distance.h"
#include "geometry/geo_offset.h"
#include "geometry_support.h"

namespace {

void expectPoints(const geoPointArray_t& array, const std::vector<Vector_c>& expected, const char* what) {
    // A wrong count leaves this helper before the loop can index past the expected points; the
    // calling test goes on.
    ASSERT_EQ(array.Count(), static_cast<int>(expected.size())) << what;
    for (int i = 0; i < array.Count(); ++i) expectNear(array[i], expected[i], 1e-9, what);
}

}  // namespace

TEST(PolygonOffset, EdgesMoveOutByTheDistanceAndBack) {
    Random_c random;
    for (int i = 0; i < 200; ++i) {
        std::vector<Vector_c> star = random.Star(random.Whole(5, 20), 3000);
        // Far from the origin, where rounding weighs more, hence the tolerance of 1e-4 below. The
        // heights differ from corner to corner and must come through the offset untouched.
        for (Vector_c& p : star) p += {4e5, -9e5, random.Number(0, 100)};
        const int n = static_cast<int>(star.size());
        std::vector<Vector_c> moved = star;
        ASSERT_TRUE(geo_polygon_offset(n, moved.data(), 10));
        for (int k = 0; k < n; ++k) {
            const Vector_c edge[] = {star[k], star[(k + 1) % n]};
            // Both new ends of an edge must be 10 from the line of the old one; that fixes each
            // corner as the meeting of two shifted edges.
            EXPECT_NEAR(geo_distance_point_to_line_2d(edge, moved[k]), 10, 1e-4);
            EXPECT_NEAR(geo_distance_point_to_line_2d(edge, moved[(k + 1) % n]), 10, 1e-4);
            EXPECT_EQ(moved[k].z, star[k].z);
        }
        // The distance alone doesn't tell the side. The grown area shows that a positive offset
        // goes outwards.
        EXPECT_GT(geo_polygon_signed_area_xy(n, moved.data()), geo_polygon_signed_area_xy(n, star.data()));
        ASSERT_TRUE(geo_polygon_offset(n, moved.data(), -10));
        for (int k = 0; k < n; ++k) expectNear(moved[k], star[k], 1e-4);
    }
}

TEST(PolygonOffset, PolylinesOpenAndClosed) {
    // A positive distance moves to the right of the direction of travel. Ends of an open line move
    // square to their own segment, so {10, 10, 0} goes to {11, 10, 0}, while corners go to where
    // the shifted lines meet. A closed line treats its repeated end as a corner and stays closed.
    // Without any length the array is emptied, but a lone point is kept.
    struct {
        const char* what;
        std::vector<Vector_c> points;
        bool done;
        std::vector<Vector_c> moved;
    } const cases[] = {
        {"open", {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, true, {{0, -1, 0}, {11, -1, 0}, {11, 10, 0}}},
        {"one segment", {{0, 0, 0}, {10, 0, 0}}, true, {{0, -1, 0}, {10, -1, 0}}},
        {"a corner on a straight edge", {{0, 0, 0}, {5, 0, 0}, {10, 0, 0}}, true, {{0, -1, 0}, {5, -1, 0}, {10, -1, 0}}},
        {"closed",
         {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}},
         true,
         {{-1, -1, 0}, {11, -1, 0}, {11, 11, 0}, {-1, 11, 0}, {-1, -1, 0}}},
        {"no length", {{0, 0, 0}, {0.005, 0, 0}}, false, {}},
        {"one point", {{3, 3, 3}}, false, {{3, 3, 3}}},
    };
    for (const auto& [what, points, done, moved] : cases) {
        geoPointArray_t array = arrayOf(points);
        EXPECT_EQ(geo_polyline_offset(1, array), done) << what;
        expectPoints(array, moved, what);
    }
    geoPointArray_t open = arrayOf(cases[0].points);
    // The version for closed lines refuses an open one and must not touch it.
    EXPECT_FALSE(geo_closed_polyline_offset(1, open));
    expectPoints(open, cases[0].points, "unchanged");
}

TEST(PolygonCrossings, TheSweepFindsWhatAllPairsFind) {
    Random_c random;
    int crossing = 0;
    for (int i = 0; i < 400; ++i) {
        const int n = random.Whole(4, 16);
        std::vector<Vector_c> p = random.Star(n);
        // Swapping two corners makes a crossing likely but not certain, as both picks may be the
        // same or the star may stay simple.
        if (i % 2) std::swap(p[random.Whole(0, n - 1)], p[random.Whole(0, n - 1)]);
        // Every third polygon gets corners up to 200 off its plane; the others stay flat.
        const double lift = i % 3 ? 0 : 200;  // not quite flat
        for (Vector_c& corner : p) corner.z = random.Number(-lift, lift);
        p = placed(p, random.System().toGlobal);
        bool expected = false;
        // Tries each pair of edges that share no corner. For a = 0 the last edge is left out,
        // since it ends in corner 0. The index a + 1 needs no wrapping, because the inner loop
        // runs only if a + 2 is still a corner.
        for (int a = 0; a < n; ++a)
            for (int b = a + 2; b < n - (a == 0); ++b) expected |= geo_segments_cross(p[a], p[a + 1], p[b], p[(b + 1) % n]);
        EXPECT_EQ(geo_polygon_self_intersects(p), expected);
        crossing += expected;
    }
    // Both outcomes have to be common, or the comparison would prove little.
    EXPECT_GT(crossing, 50);
    EXPECT_LT(crossing, 350);
    EXPECT_TRUE(geo_polygon_self_intersects({{0, 0, 0}, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}}));
}

TEST(PolygonCrossings, LinesThroughPolygons) {
    // Code 1 is a crossing, -1 the same line, -2 parallel lines and 0 lines that meet outside the
    // segments. In the last case they meet at {1.5, 1.5}, past the ends of both.
    struct {
        const char* what;
        Vector_c a0, a1, b0, b1;
        int code;
    } const cases[] = {
        {"cross", {0, 0, 0}, {2, 2, 0}, {0, 2, 0}, {2, 0, 0}, 1},
        {"in one line", {0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, -1},
        {"parallel", {0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, -2},
        {"beside", {0, 0, 0}, {1, 1, 0}, {3, 0, 0}, {2, 1, 0}, 0},
    };
    Vector_c hit = {0, 0, 42};
    for (const auto& [what, a0, a1, b0, b1, code] : cases) EXPECT_EQ(geo_segment_intersection_2d(a0, a1, b0, b1, hit), code) << what;
    // The hit is from the first case: cases without a crossing leave it alone, and z keeps its 42
    // because only x and y are written.
    EXPECT_EQ(hit, (Vector_c{1, 1, 42}));

    const geoPointArray_t square = arrayOf({{0, 0, 3}, {10, 0, 3}, {10, 10, 3}, {0, 10, 3}});
    toolArray_c<geoPointArray_t> polygons;
    polygons.Add(square);
    polygons.Add(square);
    geoPointArray_t hits;
    // The two points lie below the square and merely give the direction. Hits have z = 0 although
    // the square is at z = 3.
    geo_line_polygon_intersections(square, {4, -9, 0}, {4, -5, 0}, hits);
    expectPoints(hits, {{4, 0, 0}, {4, 10, 0}}, "an infinite line");
    geo_line_polygons_intersections(polygons, {0, 5, 0}, {9, 5, 0}, hits);
    // The array isn't cleared: two hits from before and two for each of the two squares make 6.
    EXPECT_EQ(hits.Count(), 6);
    hits.RemoveAll();
    EXPECT_TRUE(geo_segment_polygon_intersections(square, {4, -9, 0}, {4, 5, 0}, hits));
    expectPoints(hits, {{4, 0, 0}}, "a segment that ends inside");
    EXPECT_FALSE(geo_segment_polygon_intersections(square, {4, 1, 0}, {4, 5, 0}, hits));
}

TEST(PolygonCleanUp, ShortEdgesAndStraightCorners) {
    // The second and third corners are 0.1 and 0.2 from the first, and the last one is 0.1 from it
    // across the closing edge.
    Vector_c chain[] = {{0, 0, 0}, {0.1, 0, 0}, {0.2, 0, 0}, {5, 0, 0}, {5, 5, 0}, {0, 0.1, 0}};
    int n = 6;
    EXPECT_TRUE(geo_polygon_remove_short_edges(n, chain, true));
    EXPECT_TRUE(n == 3 && chain[1] == (Vector_c{5, 0, 0}) && chain[2] == (Vector_c{5, 5, 0}));

    std::vector<Vector_c> out;
    geo_polygon_remove_close_points({{0, 0, 0}, {1, 0, 0}, {9, 0, 0}, {9, 9, 0}, {9, 10, 0}, {0, 9, 0}, {0, 1, 0}}, 2, out);
    // Across the closing edge the last corner {0, 1, 0} stays and the first ones give way to it.
    EXPECT_EQ(out, (std::vector<Vector_c>{{9, 0, 0}, {9, 9, 0}, {0, 9, 0}, {0, 1, 0}}));
    geo_polygon_remove_close_points({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, 2, out);
    // All sides are shorter than 2, but removal stops at three corners.
    EXPECT_EQ(out.size(), 3u);

    // The straight corner at {5, 0, 0} doesn't spoil convexity; the inward one at {5, 5, 0} below
    // does.
    EXPECT_TRUE(geo_polygon_is_convex({{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, 0, 0.001));
    EXPECT_FALSE(geo_polygon_is_convex({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {5, 10, 0}, {5, 5, 0}, {0, 5, 0}}, 0, 0.001));
}

TEST(PolygonCleanUp, PolylinesAreCutBehindAPlane) {
    // The three points give the plane z = 0 with its normal along +z; the part with negative z is
    // kept.
    const Vector_c plane[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
    struct {
        const char* what;
        std::vector<Vector_c> polyline, kept;
    } const cases[] = {
        {"leaves", {{0, 0, -10}, {0, 0, 10}, {9, 9, 90}}, {{0, 0, -10}, {0, 0, 0}}},
        {"enters", {{0, 0, 90}, {0, 0, 10}, {0, 0, -10}, {5, 0, -20}}, {{0, 0, 0}, {0, 0, -10}, {5, 0, -20}}},
        {"dips", {{0, 0, 10}, {0, 0, -10}, {10, 0, -10}, {10, 0, 10}}, {{0, 0, 0}, {0, 0, -10}, {10, 0, -10}, {10, 0, 0}}},
        {"too short to be cut", {{0, 0, -1}, {0, 0, 1}}, {{0, 0, -1}, {0, 0, 1}}},
    };
    // Copied because the cut changes the polyline in place.
    for (auto [what, polyline, kept] : cases) {
        geo_polyline_clip_at_plane(plane, polyline);
        expectPoints(arrayOf(polyline), kept, what);
    }
}
