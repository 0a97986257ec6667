/*
 * Compares several ways of asking whether a point is in a polygon, then pins down what happens on
 * the outline, near it and with too few corners. The random part uses the signed distance as a
 * yardstick for the array, code and spatial versions. The codes read 0 inside, 1 outside, 2 inside
 * but near or on the outline, 3 outside but near. Snapping and nearest point helpers follow, on a
 * polygon tilted in space.
 */
#include "geometry/geo_point_in_polygon.h"

#include "geometry/geo_distance.h"
#include "geometry_support.h"

TEST(PointInPolygon, AllTestsAgreeAwayFromTheOutline) {
    Random_c random;
    int inside = 0, near = 0;
    for (int i = 0; i < 200; ++i) {
        const std::vector<Vector_c> star = random.Star(random.Whole(3, 40));
        const geoPointArray_t array = arrayOf(star);
        const int n = static_cast<int>(star.size());
        const geoTransformation_t system = random.System();
        const std::vector<Vector_c> inSpace = placed(star, system.toGlobal);
        for (int k = 0; k < 30; ++k) {
            // The star lies in the plane z = 0, and the point with it; both go through the same
            // transformation for the test in space.
            const Vector_c point = {random.Number(-6000, 6000), random.Number(-6000, 6000), 0};
            double distance;
            geo_signed_distance_to_polygon(point, star.data(), n, {0, 0, 1}, distance);
            const bool within = geo_point_in_polygon_array(array, point);
            const int code = geo_point_in_polygon_code(point, n, star.data(), 50);
            EXPECT_EQ(distance > 0, within) << "the sign of the distance";
            EXPECT_EQ(code == 0 || code == 2, within);
            // A square of half side 50 about a corner reaches 50 * 1.414 = 70.7, so between 50 and
            // 71 the code may say either and isn't checked.
            if (std::abs(distance) < 50 || std::abs(distance) > 71) {  // corners have a square about them
                EXPECT_EQ(code > 1, std::abs(distance) < 50);
            }
            EXPECT_EQ(geo_point_in_polygon_vector(geometry::TransformPoint(system.toGlobal, point), inSpace, 0), within);
            inside += within;
            near += code > 1;
        }
    }
    // Guards against random data that hardly ever lands inside or near the outline, which would
    // let the comparisons above pass without meaning much.
    EXPECT_GT(inside, 500);
    EXPECT_GT(near, 50);
}

TEST(PointInPolygon, OnAndNearTheOutline) {
    const std::vector<Vector_c> square = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    std::vector<Vector_c> closed = square;
    closed.push_back(square[0]);
    // With tolerance 0 a point on the outline gets code 2 but doesn't count as in; with 0.01 the
    // same point does, and so does one 0.005 outside. The last case lies level with the top edge,
    // where a ray along that edge could be miscounted.
    struct {
        Vector_c point;
        double tolerance;
        int code;
        bool in;
    } const cases[] = {
        {{0.5, 0.5, 0}, 0, 0, true},      {{2, 0.5, 0}, 0, 1, false},       {{1, 0.5, 0}, 0, 2, false},
        {{0, 0, 0}, 0, 2, false},         {{0.5, 1, 0}, 0, 2, false},       {{1, 1, 0}, 0, 2, false},
        {{0.995, 0.5, 0}, 0.01, 2, true}, {{1.005, 0.5, 0}, 0.01, 3, true}, {{1.02, 0.5, 0}, 0.01, 1, false},
        {{0.5, 1.005, 0}, 0.01, 3, true}, {{1, 0.5, 0}, 0.01, 2, true},     {{1.5, 1, 0}, 0, 1, false},
    };
    // Each case runs with and without the first corner repeated at the end, which must make no
    // difference.
    for (const auto& [point, tolerance, code, in] : cases)
        for (const std::vector<Vector_c>* polygon : {&square, &std::as_const(closed)}) {
            const int n = static_cast<int>(polygon->size());
            EXPECT_EQ(geo_point_in_polygon_code(point, n, polygon->data(), tolerance), code) << point.x << ", " << point.y;
            EXPECT_EQ(geo_point_in_polygon(point, n, polygon->data(), tolerance), in) << point.x << ", " << point.y;
        }
    // Two corners enclose nothing: the code is 1 although the point is itself a corner and the
    // tolerance is 9.
    EXPECT_EQ(geo_point_in_polygon_code({}, 2, square.data(), 9), 1);
    EXPECT_TRUE(geo_point_in_polygon_vector({0.5, 0.5, 0}, {square[0], square[0], square[1], square[2], square[3]}, 0));

    bool inside;
    EXPECT_TRUE(geo_point_inside_polygon_by(square.data(), 4, {0.5, 0.5, 0}, inside, 0) && inside);
    // Here the tolerance narrows the inside: the centre is 0.5 from the edges and no longer
    // counts. The return value tells whether there was an answer, not what it was.
    EXPECT_TRUE(geo_point_inside_polygon_by(square.data(), 4, {0.5, 0.5, 0}, inside, 0.5) && !inside);
    // All corners coincide, so no edge has a length and the distance comes back as 9e19.
    const Vector_c spot[3] = {};
    double distance;
    geo_signed_distance_to_polygon({5, 5, 0}, spot, 3, {0, 0, 1}, distance);
    EXPECT_EQ(distance, 9e19);
}

TEST(PointInPolygon, SnapsToCornersBeforeEdges) {
    const geoPointArray_t polygon = arrayOf({{0, 0, 0}, {100, 0, 0}, {100, 100, 50}, {0, 100, 50}});
    // The first point is 1 from the bottom edge and 2.24 from the corner, and the corner still
    // wins because it is within 3. The last is on the line of the edge but 4 past its end, so
    // nothing is found.
    struct {
        const char* what;
        Vector_c point, snapped;
        bool found, vertex;
    } const cases[] = {
        {"a corner", {98, 1, 0}, {100, 0, 0}, true, true},
        {"an edge", {50, 2, 0}, {50, 0, 0}, true, false},
        {"the closing edge, in space", {1, 50, 25}, {0, 50, 25}, true, false},
        {"behind the end of an edge", {104, 0, 0}, {}, false, false},
    };
    for (const auto& [what, point, snapped, found, vertex] : cases) {
        Vector_c out;
        bool isVertex;
        EXPECT_EQ(geo_snap_to_polygon(polygon, point, 3, out, isVertex), found) << what;
        EXPECT_EQ(isVertex, vertex) << what;
        expectNear(out, snapped, 1e-9, what);
        EXPECT_EQ(geo_point_in_or_on_polygon(polygon, point, 3), found) << what;
    }
    Vector_c out;
    // The point is 400 beyond the end of the bottom edge but 1 from its line.
    EXPECT_TRUE(geo_point_near_polygon_lines(polygon, {500, 1, 0}, 2)) << "edges count as infinite lines";
    EXPECT_TRUE(geo_points_near_same_edge(polygon, {10, 1, 0}, {99, 1, 0}, 2));
    EXPECT_FALSE(geo_points_near_same_edge(polygon, {10, 1, 0}, {1, 50, 25}, 2));
    // The bottom edge is 20 away and nearer than the left one, so the foot keeps x = 30.
    EXPECT_TRUE(geo_nearest_edge_foot(polygon, {30, 20, 0}, out));
    EXPECT_NEAR(out.x, 30, 1e-9);

    geo_closest_point_on_polyline(out, {{0, 0, 0}, {10, 0, 0}}, {5, 3, 7});
    expectNear(out, {5, 0, 0});
    geo_closest_point_on_polyline(out, {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}, {-2, 1, 0});
    expectNear(out, {0, 0, 0});
    // An empty polyline gives back the point itself.
    geo_closest_point_on_polyline(out, {}, {5, 3, 7});
    expectNear(out, {5, 3, 7});
}
