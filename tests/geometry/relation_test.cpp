/*
 * Checks small geometric functions with inputs whose answers can be worked out by hand: where a
 * point lies along a line, angles between directions, and intersections of lines and planes.
 * Results come back through reference arguments while the return value tells whether there is an
 * answer, so most checks test the return value first and the point after it.
 */
#include "geometry/geo_relation.h"

#include "geometry/geo_plain_points.h"
#include "geometry_support.h"

using std::numbers::pi;

TEST(Relation, PointsAreFoundOnLines) {
    const Vector_c a{0, 0, 0}, b{10, 0, 0};
    const struct {
        // The line runs from x 0 to x 10 with a tolerance of 0.1. So -0.005 still counts as on the
        // segment, while a point 1 to the side is off the line.
        Vector_c p;
        geoPointPlace_e place;
    } cases[] = {{{5, 0, 0}, geoOnSegment},
                 {{-0.005, 0, 0}, geoOnSegment},
                 {{-5, 0, 0}, geoBeforeStart},
                 {{15, 0, 0}, geoBeyondEnd},
                 {{5, 1, 0}, geoOffLine}};
    for (const auto& [p, place] : cases) EXPECT_EQ(geo_classify_point(p, a, b, 0.1), place) << p.x;
    EXPECT_TRUE(geo_point_foot_on_segment({5, 0.05, 0}, a, b, 0.1));
    // The foot of the point is at x 11, which is 1 past the end and more than the tolerance.
    EXPECT_FALSE(geo_point_foot_on_segment({11, 0.05, 0}, a, b, 0.1));
}

TEST(Relation, DirectionsHaveAngles) {
    // The true angle falls short of pi by about 1e-9. Within the tolerance it must become exactly
    // pi, hence the exact comparison.
    EXPECT_EQ(geo_angle_between({1, 0, 0}, {-1, 1e-9, 0}, 2e-6), pi);
    EXPECT_DOUBLE_EQ(geo_direction_angle({0, -1, 0}, 3), 3 * pi / 2);
    EXPECT_DOUBLE_EQ(geo_direction_angle({0, -1, 0}, 1), pi / 2);
    Vector_c middle;
    // Opposite directions have no middle of their own, as their unit vectors add up to zero. The
    // answer is the first one turned left, with its length of 2.
    ASSERT_TRUE(geo_bisector({2, 0, 0}, {-5, 0, 0}, middle));
    expectNear(middle, {0, 2, 0});
}

TEST(Relation, LinesAndPlanesMeet) {
    Vector_c point;
    const Vector_c a1{0, 0, 0}, a2{100, 0, 0}, b1{50, -50, 2}, b2{50, 50, 2};
    // The lines are 2 apart in height, and the point midway is 1 from each. A limit of 0.5 refuses
    // it; 1.5 accepts it although the full gap is larger.
    EXPECT_FALSE(geo_line_intersection(a1, a2, b1, b2, point, 0.5)) << "they pass each other";
    ASSERT_TRUE(geo_line_intersection(a1, a2, b1, b2, point, 1.5));
    expectNear(point, {50, 0, 1});
    ASSERT_TRUE(geo_three_planes_point({1, 0, 0}, {1, 0, 0}, {0, 2, 0}, {0, 1, 0}, {0, 0, 3}, {0, 0, 1}, point));
    expectNear(point, {1, 2, 3});
    ASSERT_TRUE(geo_line_from_point_plane_offset({0, 0, 100}, {0, 0, -1}, 10, {5, 5, 20}, {0, 0, 1}, point));
    expectNear(point, {0, 0, 30});

    // Lines through a common point meet there, wherever it is.
    Random_c random;
    for (int i = 0; i < 200; ++i) {
        const Vector_c at = random.Point(1e5), u = random.Direction(), v = random.Direction();
        // Nearly parallel pairs are skipped, because there a tiny rounding error moves the meeting
        // point a long way.
        if (geometry::Length(geometry::Cross(u, v)) < 0.1) continue;
        // The common point lies between the two points of the first line but outside those of the
        // second, so the lines must count as endless.
        ASSERT_TRUE(geo_line_intersection(at + u * 500, at - u * 700, at + v * 100, at + v * 900, point, 0.01));
        expectNear(point, at, 1e-4);
    }
}

TEST(PlainPoints, AreExtendedAndFramed) {
    Vector_c out;
    EXPECT_TRUE(geo_point_beyond(out, {0, 0, 0}, {10, 0, 0}, 5));
    expectNear(out, {15, 0, 0});
    // Points 0.05 apart are too close to give a direction; the call fails and sets the result to
    // zero.
    EXPECT_FALSE(geo_point_beyond(out, {1, 1, 1}, {1.05, 1, 1}, 5));
    expectNear(out, {0, 0, 0});
    EXPECT_TRUE(geo_point_offset_left_xy(out, {0, 0, 3}, {10, 0, 3}, 5));
    expectNear(out, {0, 5, 3});
    double t;
    EXPECT_FALSE(geo_line_plane_intersection(out, {0, 0, 5}, {100, 0, 5}, {0, 0, 0}, {10, 0, 0}, {0, 10, 0}, t));
    // The line runs parallel to the plane. The parameter then holds this fixed value, which is
    // compared exactly.
    EXPECT_EQ(t, -280956.0);
    EXPECT_TRUE(geo_line_vertical_plane_intersection(out, {0, 0, 5}, {100, 0, 5}, {20, -10, 0}, {20, 10, 0}, t));
    expectNear(out, {20, 0, 5});
    // x and y go in as rough directions and come out as points at distance 2 from the origin; y
    // loses its part along x, so (3, 4, 0) becomes (0, 2, 0).
    Vector_c x{10, 0, 0}, y{3, 4, 0}, z;
    EXPECT_TRUE(geo_orthogonal_frame_points({}, x, y, z, 2));
    expectNear(x, {2, 0, 0});
    expectNear(y, {0, 2, 0});
    expectNear(z, {0, 0, 2});
}
