/*
 * Checks offsets of polylines and points, polygon areas and distances, and the points of arcs.
 * Random shapes are tested by what defines them, such as the distance from the original line,
 * equal chords or the deviation from the true arc, so no second implementation is needed. The
 * distance functions serve as measuring tools, and an error in them would show up here as well.
 * Fixed cases pin the side, the sign, the number of points and the limits.
 */
#include "geometry/geo_offset.h"

#include "geometry/geo_distance.h"
#include "geometry_support.h"

using geometry::Distance;
using geometry::Dot;

TEST(Offsets, PolylinesKeepTheirDistanceAndTheirHeights) {
    Random_c random;
    for (int i = 0; i < 100; ++i) {
        Vector_c p[12], out[12];
        double direction = random.Number(0, 6);
        p[0] = random.Point();
        for (int k = 1; k < 12; ++k) {
            // A bend of at most one radian per corner keeps the offset corners near the original
            // ones.
            direction += random.Number(-1, 1);
            p[k] = p[k - 1] + Vector_c{std::cos(direction), std::sin(direction), random.Number(-1, 1)} * random.Number(500, 2000);
        }
        ASSERT_TRUE(geo_offset_polyline_xy(12, p, 30, out));
        for (int k = 1; k < 12; ++k) {
            EXPECT_NEAR(geo_distance_point_to_line_2d(p + k - 1, out[k]), 30, 1e-5);
            // The previous point is the reference, so a positive cross product means that the
            // offset point lies to the left of the way from it to p[k].
            EXPECT_GT(geo_cross_2d(p[k], out[k], p[k - 1]), 0) << "to the left";
        }
    }
    const Vector_c slope[] = {{0, 0, 0}, {10, 0, 5}, {10, 10, 5}}, straight[] = {{0, 0, 0}, {10, 0, 0}, {20, 0, 0}};
    Vector_c out[3];
    geo_offset_polyline_xy(3, slope, 1, out);
    // One unit to the left of both legs is {9, 1}. The height is read from the first leg, which
    // rises by 0.5 per unit: 4.5 at x = 9.
    expectNear(out[1], {9, 1, 4.5});
    geo_offset_polyline_xy(3, straight, 1, out);
    expectNear(out[1], {10, 1, 0});
    const Vector_c column[] = {{0, 0, 0}, {0, 0, 10}, {10, 0, 10}};
    // The first leg is vertical and has no direction in plan, so there is no left side to offset
    // to.
    EXPECT_FALSE(geo_offset_polyline_xy(3, column, 1, out));

    EXPECT_TRUE(geo_offset_point_at_start(column, 2, out[0]));
    expectNear(out[0], {0, -2, 0});
    EXPECT_TRUE(geo_offset_point_at_end(out[0], {}, {10, 0, 0}, 2));
    expectNear(out[0], {10, 2, 0});
    // A negative length shortens the line: 10 - 4 = 6.
    EXPECT_TRUE(geo_extend_line_end(out[0], {}, {10, 0, 0}, -4));
    expectNear(out[0], {6, 0, 0});
}

TEST(Offsets, PolygonAreaAndSignedDistance) {
    Random_c random;
    for (int i = 0; i < 50; ++i) {
        const Vector_c to = random.Point();
        std::vector<Vector_c> star = random.Star(random.Whole(3, 40));
        const int n = static_cast<int>(star.size());
        const double area = geo_polygon_signed_area_xy(n, star.data());
        // Moving the star up to a kilometre away makes the coordinates far larger than the shape,
        // which would cost precision if the area were summed from them directly.
        for (Vector_c& p : star) p += to;
        EXPECT_NEAR(geo_polygon_signed_area_xy(n, star.data()), area, std::abs(area) * 1e-9) << "wherever it lies";
        std::reverse(star.begin(), star.end());
        EXPECT_NEAR(geo_polygon_signed_area_xy(n, star.data()), -area, std::abs(area) * 1e-9);
    }
    const Vector_c triangle[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}};
    // Inside is positive. The nearest edge is the diagonal y = x, at (5 - 3) / sqrt(2); the others
    // are 3 and 5 away.
    EXPECT_NEAR(geo_point_polygon_signed_distance({5, 3, 0}, 3, triangle, {0, 0, 1}), std::numbers::sqrt2, 1e-12);
    EXPECT_NEAR(geo_point_polygon_signed_distance({5, -3, 0}, 3, triangle, {0, 0, 1}), -3, 1e-12);
    // The nearest point is the corner {10, 0}, 3 and 4 away, so the distance is 5 and not the 4 to
    // the edge's extended line.
    EXPECT_NEAR(geo_point_polygon_signed_distance({13, -4, 0}, 3, triangle, {0, 0, 1}), -5, 1e-12) << "beyond a corner";
    const Vector_c spot[3] = {};
    EXPECT_EQ(geo_point_polygon_signed_distance({5, 3, 0}, 3, spot, {0, 0, 1}), -9e19);
}

TEST(Offsets, CornerArcsTouchTheirLegs) {
    Random_c random;
    std::vector<Vector_c> arc;
    for (int i = 0; i < 200; ++i) {
        const Vector_c p1 = random.Point(), d1 = random.Direction(), d2 = random.Direction();
        const double length = random.Number(100, 5000), tolerance = random.Number(0.5, 5);
        // Legs that run almost straight on or straight back are skipped, as their arcs degenerate.
        if (std::abs(Dot(d1, d2)) > 0.99) continue;
        ASSERT_TRUE(geo_corner_arc_points(p1 - d1 * length, p1, p1 + d2 * length, 0, 0, tolerance, arc));
        expectNear(arc.back(), p1 + d2 * length, 1e-5, "ends on the second leg");
        expectNear(geometry::Normalised(arc[1] - arc[0]), d1, 0.5);
        const double chord = Distance(arc[0], arc[1]);
        for (size_t k = 1; k < arc.size(); ++k) EXPECT_NEAR(Distance(arc[k - 1], arc[k]), chord, 1e-5);
        // The whole turn is shared equally by the chords, so one chord and its angle give the
        // radius. The next line checks the largest distance between chord and arc, radius * (1 -
        // cos(turn / 2)), against the tolerance.
        const double turn = std::acos(Dot(d1, d2)) / (arc.size() - 1), radius = chord / (2 * std::sin(turn / 2));
        EXPECT_LE(radius * (1 - std::cos(turn / 2)), tolerance * 1.0001);
    }
    const Vector_c corner[] = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}};
    // A radius of 0 lets the arc use the whole legs. For radius 10 and tolerance 0.1 a step may
    // turn 0.283, so the quarter circle of 1.571 needs 6 steps and 7 points; radius 5 needs 4
    // steps. A tiny tolerance stops at 200 steps.
    struct {
        const char* what;
        Vector_c end;
        double radius, tolerance;
        size_t count;
        Vector_c last;
    } const cases[] = {
        {"both legs", corner[2], 0, 0.1, 7, {10, 10, 0}},
        {"a smaller radius", corner[2], 5, 0.1, 5, {5, 5, 0}},
        {"no end of precision", corner[2], 0, 1e-9, 201, {10, 10, 0}},
        {"straight on", {20, 0, 0}, 0, 0.1, 0, {}},
    };
    for (const auto& [what, end, radius, tolerance, count, last] : cases) {
        EXPECT_EQ(geo_corner_arc_points(corner[0], corner[1], end, 0, radius, tolerance, arc), count > 0) << what;
        // The vector is reused, so "straight on" also shows that a failure clears the 201 points
        // before it.
        EXPECT_EQ(arc.size(), count) << what;
        if (count) expectNear(arc.back(), last, 1e-9, what);
    }
}

TEST(Offsets, ArcsInPlanAndBentProfiles) {
    Vector_c arc[3];
    for (const int count : {3, -3}) {
        geo_arc_points_xy({}, {10, 0, 0}, {0, 10, 0}, count, arc);
        for (int i = 0; i < 3; ++i) {
            // Only points between the ends are returned: three of them split the 90 degrees into
            // steps of 22.5. A negative count goes the other way round, 270 degrees in steps of
            // 67.5.
            const double angle = (i + 1) * (count > 0 ? 22.5 : -67.5) * std::numbers::pi / 180;
            expectNear(arc[i], {10 * std::cos(angle), 10 * std::sin(angle), 0});
        }
    }

    std::vector<Vector_c> rows = {{99, 0, 0}, {99, 3, 7}};  // the profile's x doesn't count
    int segments = 2;
    geo_bend_profile_along_arc(rows, segments, 100, 100, 0);
    // The two profile points are repeated at both ends of each of the 2 segments, one row after
    // another: 3 * 2 = 6.
    ASSERT_EQ(rows.size(), 6u);
    expectNear(rows[0], {0, 0, 0});
    expectNear(rows[1], {-1.5, 2.598, 7}, 0.001);
    // A chord of 100 with radius 100 spans 60 degrees, so the middle rises by 100 - 86.603 =
    // 13.397. At the start the profile is tilted by 30 degrees, which turns its y of 3 into {-1.5,
    // 2.598}.
    expectNear(rows[2], {50, 13.397, 0}, 0.001);
    expectNear(rows[4], {100, 0, 0});

    rows = {{0, 0, 0}, {0, 5, 3}};
    segments = 0;
    geo_bend_profile_along_arc(rows, segments, 100, -30, 1);  // at least a half circle, downwards
    // With 0 the function chooses the number itself and reports it through the argument. Radius 30
    // can't span a chord of 100, so 50 is used and the middle, row 8, lies 50 down; the profile's
    // height of 3 makes that -47.
    EXPECT_EQ(segments, 16);
    expectNear(rows[2 * 8], {50, 0, -50}, 1e-6);
    expectNear(rows[2 * 8 + 1], {50, 5, -47}, 1e-6);
}
