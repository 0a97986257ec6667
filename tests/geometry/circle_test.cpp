/*
 * Checks the circle and arc functions in space and in the plane, from one known circle each time.
 * Points are computed from centre, radius and angles; the functions then have to recover the
 * centre, the middle, the end directions or the height ratio from them, so different descriptions
 * of one arc are held against each other. Intersections are judged by their distances from the
 * circle and the line. Fixed cases add tangents, near misses, identical circles and the order in
 * which hits are returned. Centres far from the origin bring in the rounding of large coordinates.
 */
#include "geometry/geo_circle.h"

#include "geometry/geo_circle_intersection.h"
#include "geometry/geo_distance.h"
#include "geometry_support.h"

using geometry::Distance;
using geometry::Dot;

TEST(Circles, AreFoundFromTheirPointsInSpace) {
    Random_c random;
    for (int i = 0; i < 500; ++i) {
        const geoTransformation_t system = random.System();
        // Start and sweep are drawn so that arcs on both sides of a half circle occur, but never a
        // full turn, where start and end would coincide.
        const double radius = random.Number(5, 50000), from = random.Number(0, 6), sweep = random.Number(0.05, 6.2);
        const auto at = [&](double angle) {
            return geometry::TransformPoint(system.toGlobal, {radius * std::cos(angle), radius * std::sin(angle), 0});
        };
        const Vector_c start = at(from), middle = at(from + sweep / 2), end = at(from + sweep), centre = system.toGlobal.t;
        const double tolerance = 1e-6 + radius * 1e-7;
        Vector_c found, out, directions[2];
        ASSERT_TRUE(geo_arc_from_three_points(found, start, middle, end));
        expectNear(found, centre, tolerance);
        // The point lies three radii out in the direction of the arc's middle, so it must come
        // back to that middle.
        ASSERT_TRUE(geo_project_point_to_circle(out, start, middle, end, centre + (middle - centre) * 3));
        expectNear(out, middle, tolerance);
        ASSERT_TRUE(geo_arc_end_directions(start, middle, end, directions[0], directions[1]));
        // The chord between two points at equal angles on either side is parallel to the tangent
        // between them, so the step of 0.001 adds no error of its own, only rounding.
        expectNear(directions[0], geometry::Normalised(at(from - 0.001) - at(from + 0.001)), 1e-4, "backwards out of the arc");
        expectNear(directions[1], geometry::Normalised(at(from + sweep + 0.001) - at(from + sweep - 0.001)), 1e-4, "forwards out of it");

        // Arcs of up to a half circle by their height, and by chord and radius with the centre away from the arc's middle
        if (sweep > 3.1) continue;
        const double height = radius * (1 - std::cos(sweep / 2));
        double r;
        // A radius derived from so small a height would be mostly rounding. Radius 5 with a sweep
        // of 0.05 has a height of only 0.0016.
        if (height < 0.01) continue;
        // The third point lies one radius beyond the arc's middle and tells on which side of the
        // chord the arc bulges.
        ASSERT_TRUE(geo_arc_centre_from_height(start, end, middle + (middle - centre), height, out, r));
        EXPECT_NEAR(r, radius, radius * 1e-4);
        expectNear(out, centre, radius * 1e-4 + 1e-3);
        const Vector_c chord[] = {start, end};
        ASSERT_TRUE(geo_arc_centre_from_radius(chord, -radius, middle - centre, out));
        expectNear(out, centre, radius * 1e-4 + 1e-3);
    }
    Vector_c none;
    EXPECT_FALSE(geo_arc_from_three_points(none, {0, 0, 0}, {1e6, 1e6, 0}, {2e6, 2e6, 0}));
    // A height of 10 over a chord of 20000 still has a centre, at a radius of about 5,000,005. The
    // points before it lie exactly on a line and have none.
    EXPECT_TRUE(geo_arc_from_three_points(none, {0, 0, 0}, {10000, 10, 0}, {20000, 0, 0})) << "nearly straight is still an arc";
}

TEST(Circles, FormsOfOneArcAgree) {
    Random_c random;
    for (int i = 0; i < 300; ++i) {
        const Vector_c centre = {random.Number(-1e6, 1e6), random.Number(-1e6, 1e6), 0};
        const double radius = random.Number(10, 9000), from = random.Number(-3, 3), sweep = random.Number(0.3, 6);
        const auto at = [&](double angle) { return centre + Vector_c{std::cos(angle), std::sin(angle), 0} * radius; };
        const Vector_c p1 = at(from), p2 = at(from + sweep), middle = at(from + sweep / 2), chord[] = {p1, p2};  // counter-clockwise
        const double length = Distance(p1, p2), k = geo_arc_height_ratio_from_centre(p1, p2, centre, true);
        Vector_c out;

        const double side = geo_cross_2d(p1, p2, middle) > 0 ? 1 : -1;  // 1: the arc's middle lies left of the chord
        // k is the height of the arc divided by its chord, 0.5 for a half circle. Beyond that the
        // height exceeds the radius, and the formula still holds.
        EXPECT_NEAR(std::abs(k) * length, radius * (1 - std::cos(sweep / 2)), 1e-4);
        EXPECT_LT(k * side, 0) << "positive on the right";
        if (std::abs(k) > 0.02) {
            geo_arc_centre_from_height_ratio(out, p1, p2, k);
            expectNear(out, centre, 1e-3);
            EXPECT_NEAR(std::abs(geo_arc_radius_from_height_ratio(length, k)), radius, 1e-3);
        }
        expectNear(geo_arc_mid_point(p1, p2, centre, true), middle, 1e-5);
        // Swapping the ends and the sense together describes the same arc. Changing the sense
        // alone gives the rest of the circle, whose middle lies opposite, at twice the centre less
        // this middle.
        expectNear(geo_arc_mid_point(p2, p1, centre, false), middle, 1e-5);
        expectNear(geo_arc_mid_point(p1, p2, centre, false), centre * 2 - middle, 1e-5);
        if (std::abs(sweep - std::numbers::pi) < 0.1) continue;  // which side is the minor arc?

        const bool minor = sweep < std::numbers::pi;
        geo_arc_centre_from_radius_2d(chord, minor ? -radius : radius, out);  // a counter-clockwise minor arc has its centre on the left
        expectNear(out, centre, 1e-4);
        geo_arc_mid_point_from_radius(out, p1, p2, -radius, minor);  // the arc lies right of its chord
        expectNear(out, middle, 1e-4);
    }
}

TEST(Circles, CountsOfChords) {
    double half;
    int count;
    geo_arc_segment_count(2, -0.5, count, half);
    EXPECT_EQ(count, 16);
    // A ratio of 0.5 is a half circle, so half its sweep is pi / 2, and it takes the sign of the
    // ratio.
    EXPECT_DOUBLE_EQ(half, -std::numbers::pi / 2);
    geo_arc_segment_count(1, 1e9, count, half);
    EXPECT_EQ(count, 2);
    // The arc rises 1000 * 1000 / (8 * 1e6) = 0.125 above its chord, less than the 1 that is
    // passed, so the two ends are enough.
    EXPECT_EQ(geo_arc_subdivision_count({}, {1000, 0, 0}, 1e6, 1, 100), 2) << "straight enough";
    EXPECT_EQ(geo_arc_subdivision_count({}, {1000, 0, 0}, 500, 0.1, 4), 5);
    // A 0 in the place of the tolerance yields the smallest count instead of dividing without end.
    EXPECT_EQ(geo_arc_subdivision_count({}, {1000, 0, 0}, 500, 0, 4), 2);
}

TEST(Circles, MeetLinesAndCirclesOnBoth) {
    Random_c random;
    int met = 0;
    for (int i = 0; i < 1000; ++i) {
        const Vector_c centre = {random.Number(-1e6, 1e6), random.Number(-1e6, 1e6), 0};
        const auto nearby = [&](double range) { return centre + Vector_c{random.Number(-range, range), random.Number(-range, range), 0}; };
        const double radius = random.Number(100, 2000), other = random.Number(100, 2000);
        const Vector_c line[] = {nearby(3000), nearby(3000)}, centre2 = nearby(3000);
        double x[2], y[2];
        int count = geo_circle_line_intersection_2d(centre, radius, line[0], line[1], x, y);
        // The line counts as endless: whether it meets the circle depends on its distance from the
        // centre, not on where its two points lie.
        EXPECT_EQ(count == 0, geo_distance_point_to_line_2d(line, centre) > radius);
        for (int k = 0; k < count; ++k, ++met) {
            EXPECT_NEAR(geo_distance_2d(centre, {x[k], y[k], 0}), radius, 1e-3);
            EXPECT_NEAR(geo_distance_point_to_line_2d(line, {x[k], y[k], 0}), 0, 1e-3);
        }
        count = geo_circle_circle_intersection_2d(centre, radius, centre2, other, x, y);
        const double distance = Distance(centre, centre2);
        // Circles miss each other when they are too far apart or when one lies wholly inside the
        // other.
        EXPECT_EQ(count == 0, distance > radius + other || distance < std::abs(radius - other));
        for (int k = 0; k < count; ++k, ++met) {
            EXPECT_NEAR(geo_distance_2d(centre, {x[k], y[k], 0}), radius, 1e-5);
            EXPECT_NEAR(geo_distance_2d(centre2, {x[k], y[k], 0}), other, 1e-5);
        }
    }
    // The loops above check nothing when there are no hits, so this makes sure that enough points
    // were really looked at.
    EXPECT_GT(met, 1000);
}

TEST(Circles, TouchingIsOnePoint) {
    struct {
        const char* what;
        Vector_c p1, p2;
        std::vector<Vector_c> hits;
    } const cases[] = {
        {"level tangent", {-5, 1, 0}, {5, 1, 0}, {{0, 1, 0}}},
        {"upright tangent", {1, -5, 0}, {1, 5, 0}, {{1, 0, 0}}},
        {"through the centre", {-5, 0, 0}, {5, 0, 0}, {{1, 0, 0}, {-1, 0, 0}}},
        {"upright through the centre", {0, -5, 0}, {0, 5, 0}, {{0, 1, 0}, {0, -1, 0}}},
        {"steeply through the centre", {-2.5, -2500, 0}, {2.5, 2500, 0}, {{9.999995e-4, 0.9999995, 0}, {-9.999995e-4, -0.9999995, 0}}},
        {"a miss", {-5, 1.1, 0}, {5, 1.1, 0}, {}},
    };
    // The steep line rises 5000 over 5, so its hits are (0.001, 1) and its opposite, scaled to
    // length 1.
    for (const auto& [what, p1, p2, hits] : cases) {
        const Vector_c line[] = {p1, p2};
        std::vector<Vector_c> found;
        geo_circle_line_intersection_points(found, {}, 1, line);
        // The sizes must agree before the loop reads found by the index of the expected hits. The
        // order of the hits is checked along with their positions.
        ASSERT_EQ(found.size(), hits.size()) << what;
        for (size_t i = 0; i < hits.size(); ++i) expectNear(found[i], hits[i], 1e-9, what);
    }
    double x[2], y[2];
    EXPECT_EQ(geo_circle_line_intersection_2d_tol({}, 1, {-5, 1.0004, 0}, {5, 1.0004, 0}, x, y, 0.1), 1) << "a near miss";
    EXPECT_EQ(geo_circle_circle_intersection_2d({}, 1, {2, 0, 0}, 1, x, y), 1);
    // Identical circles share every point, which is reported as no intersection.
    EXPECT_EQ(geo_circle_circle_intersection_2d({}, 1, {}, 1, x, y), 0);
}

TEST(Circles, LocalArcsTellWhereALineMeetsThem) {
    geoArcLineHits_t hits;
    const Vector_c line[] = {{1, -5, 0}, {1, 5, 20}}, upright[] = {{1, 0, -5}, {1, 20, 5}};
    for (const bool xz : {false, true}) {
        // Chord 2 and radius 1 make a half circle around (1, 0). The line climbs 20 over 10 in y,
        // so at y = 1, six tenths along it, its z is 12. The second round swaps y and z.
        geo_arc_line_intersection(2, 1, xz, xz ? upright : line, hits);
        ASSERT_EQ(hits.count, 2);
        expectNear(hits.onArc[0], xz ? Vector_c{1, 0, 1} : Vector_c{1, 1, 0});
        expectNear(hits.onLine[0], xz ? Vector_c{1, 12, 1} : Vector_c{1, 1, 12});
        EXPECT_NEAR(hits.parameter[0], 0, 1e-12) << "the arc's middle";
        // The parameter is 0 at the middle and 1 in size at the ends, so the point opposite the
        // middle has 2.
        EXPECT_NEAR(hits.parameter[1], 2, 1e-12) << "on the circle, outside the arc";
    }
    const Vector_c chord[] = {{}, {100, 0, 0}}, start[] = {{0, -500, 0}, {0, 500, 0}};
    for (const double radius : {80.0, -80.0}) {
        geo_arc_line_intersection(100, radius, false, start, hits);
        ASSERT_EQ(hits.count, 2);
        // The line passes through the chord's start, where the parameter is 1 or -1 by the sign of
        // the radius. The upper hit comes first: for 80 they lie at y = 0 and -124.9, for -80 at
        // 124.9 and 0, which moves the start from index 0 to 1.
        EXPECT_NEAR(hits.parameter[radius > 0 ? 0 : 1], radius > 0 ? 1 : -1, 1e-9);

        const double up = radius > 0 ? 1 : -1;
        EXPECT_EQ(geo_arc_sector_code(chord, radius, {50, 10 * up, 0}), 1);
        EXPECT_EQ(geo_arc_sector_code(chord, radius, {50, -500 * up, 0}), 3);
        // Points beyond the two ends of the arc must be told apart; which code belongs to which
        // end is left open.
        EXPECT_NE(geo_arc_sector_code(chord, radius, {-500, 0, 0}), geo_arc_sector_code(chord, radius, {600, 0, 0}));
    }
}
