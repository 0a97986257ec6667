/*
 * Checks the distance functions in two ways: random segments are measured against a brute-force
 * walk along 401 sample points, while parallel and degenerate input is compared with values worked
 * out by hand. The random part works with bounds instead of exact answers, because a sampled
 * minimum can miss the true one. The fixed cases pin what is returned for lines that are too short
 * and how a point exactly at a radius counts. The tests share no state, so their order doesn't
 * matter.
 */
#include "geometry/geo_distance.h"

#include "geometry/geo_offset.h"
#include "geometry_support.h"

using geometry::Distance;
using geometry::Dot;

TEST(Distances, AgreeWithAWalkAlongTheSegments) {
    Random_c random;
    for (int i = 0; i < 300; ++i) {
        const Vector_c origin = random.Point(), a[2] = {origin, origin + random.Point(1000)},
                       b[2] = {origin + random.Point(1000), origin + random.Point(1000)};
        const Vector_c point = b[0];
        constexpr int steps = 400;
        double toPoint = 1e99, toSegment = 1e99;
        for (int k = 0; k <= steps; ++k) {
            const Vector_c on = a[0] + (a[1] - a[0]) * (double(k) / steps);
            toPoint = std::min(toPoint, Distance(on, point));
            // This uses the point-to-segment function that is itself under test below, so an error
            // there can also show up in the segment-to-segment checks.
            toSegment = std::min(toSegment, geo_point_segment_distance(b, on));
        }
        // Some sample lies within one step of the true nearest point, so the walk overshoots the
        // minimum by at most a step and can't undershoot it. Segment a is at most about 1732 long,
        // which keeps the step below 4.4.
        const double step = Distance(a[0], a[1]) / steps;
        EXPECT_LE(geo_point_segment_distance(a, point), toPoint + 1e-6);
        EXPECT_GE(geo_point_segment_distance(a, point), toPoint - step);
        EXPECT_LE(geo_segment_segment_min_distance(a, b), toSegment + 1e-6);
        EXPECT_GE(geo_segment_segment_min_distance(a, b), toSegment - step);
        EXPECT_NEAR(geo_segment_segment_min_distance(a, b), geo_segment_segment_min_distance(b, a), 1e-6);

        double gap, t, u;
        // The gap is that of the infinite lines, so t and u may leave the range 0 to 1. Nearly
        // parallel lines come closest far away, where rounding would exceed the tolerance; the
        // limit of 100 skips those.
        if (geo_segment_segment_distance(&gap, a[0], a[1], b[0], b[1], &t, &u) && std::abs(t) < 100 && std::abs(u) < 100) {
            EXPECT_NEAR(gap, Distance(a[0] + (a[1] - a[0]) * t, b[0] + (b[1] - b[0]) * u), 1e-5) << "the parameters tell where";
        }

        Vector_c foot;
        ASSERT_TRUE(geo_project_point_to_line(&foot, a[0], a[1], point, &t));
        EXPECT_NEAR(Dot(point - foot, geometry::Normalised(a[1] - a[0])), 0, 1e-6);
        EXPECT_NEAR(geo_distance_point_to_line(a, point), Distance(foot, point), 1e-9);
        EXPECT_EQ(geo_point_near_segment(a[0], a[1], point, 500), geo_point_segment_distance(a, point) < 500);
    }
}

TEST(Distances, ParallelSegmentsOverlap) {
    // The first segment runs from x = 0 to 10 and the others lie 3 and 4 aside, so the gap is 5
    // even for "apart", where the segments' ends are farther from each other. "half" shares x from
    // 5 to 10, hence an overlap of 5.
    struct {
        const char* what;
        Vector_c q1, q2;
        double overlap, t;
    } const cases[] = {
        {"half", {5, 3, 4}, {15, 3, 4}, 5, 0.5},
        {"inside", {2, 3, 4}, {6, 3, 4}, 4, 0.6},
        {"from the same start", {0, 3, 4}, {20, 3, 4}, 10, 0.5},
        {"the same length", {0, 3, 4}, {10, 3, 4}, 10, 1},
        {"the other way round", {10, 3, 4}, {0, 3, 4}, 10, 0},
        {"end to start", {10, 3, 4}, {30, 3, 4}, 0, 0},
        {"apart", {20, 3, 4}, {30, 3, 4}, 0, -1},
    };
    for (const auto& [what, q1, q2, expected, parameter] : cases) {
        double gap, t, u, overlap;
        int parallel;
        EXPECT_TRUE(geo_segment_segment_distance(&gap, {}, {10, 0, 0}, q1, q2, &t, &u, &parallel, &overlap)) << what;
        EXPECT_EQ(parallel, 1);
        EXPECT_NEAR(gap, 5, 1e-12) << what;
        EXPECT_NEAR(overlap, expected, 1e-12) << what;
        EXPECT_NEAR(t, parameter, 1e-12) << what;
    }
}

TEST(Distances, LinesThatAreTooShortHaveTheirAnswers) {
    const Vector_c shortOne[2] = {{}, {1, 0, 0}}, upright[2] = {{3, 3, 0}, {3, 3, 500}}, point = {5, 3, 4};
    // Both outputs start with other values, so that the check can see the failing call reset them.
    Vector_c foot = point;
    double t = 5;
    EXPECT_FALSE(geo_project_point_to_line(&foot, shortOne[0], shortOne[1], point, &t)) << "exactly 1 is too short";
    EXPECT_TRUE(foot == Vector_c{} && t == 0);
    // Without a place for the foot the result is false, yet t is still written: x = 5 on a line of
    // length 10 gives 0.5.
    EXPECT_FALSE(geo_project_point_to_line(nullptr, {}, {10, 0, 0}, point, &t));
    EXPECT_EQ(t, 0.5) << "the parameter alone is a question too";
    EXPECT_EQ(geo_distance_point_to_line(shortOne, point), -1);
    EXPECT_EQ(geo_distance_squared_point_to_line(shortOne, point), -1);
    // Seen in plan, the upright line shrinks to a point. The squared form then returns this huge
    // value and the plain form its square root, not the -1 of the functions above.
    EXPECT_EQ(geo_distance_squared_point_to_line_2d(upright, point), 3.4028234663852886e38);
    EXPECT_DOUBLE_EQ(geo_distance_point_to_segment_2d(upright, point), 1.844674352395373e19);
    EXPECT_EQ(geo_point_segment_distance(shortOne, point), std::numeric_limits<double>::max());
    EXPECT_TRUE(geo_point_within_line_radius({}, {10, 0, 0}, {90, 1, 0}, 2)) << "the infinite line";
    EXPECT_FALSE(geo_point_near_segment({}, {10, 0, 0}, {0, 2, 0}, 2)) << "exactly at the radius";
}

TEST(Distances, SmallVectorHelpers) {
    Random_c random;
    for (int i = 0; i < 100; ++i) {
        const Vector_c v = random.Direction() * random.Number(1, 1000);
        Vector_c across;
        ASSERT_TRUE(geo_perpendicular_vector(v, across));
        EXPECT_NEAR(Dot(geometry::Normalised(across), geometry::Normalised(v)), 0, 1e-9);
    }
    Vector_c across;
    EXPECT_TRUE(geo_perpendicular_vector({0, 0, 5}, across));
    // The result isn't scaled to unit length: an input of length 5 gives one of length 25.
    EXPECT_EQ(across, (Vector_c{0, 25, 0}));
    // On a tie the later axis wins, and the sign doesn't count: 2 and -2 tie, so z is chosen.
    EXPECT_EQ(geo_dominant_axis({1, 1, 0}), 1);
    EXPECT_EQ(geo_dominant_axis({2, 1, -2}), 2);
    EXPECT_EQ(geo_perp_dot({1, 0, 0}, {0, 1, 0}), 1);
    EXPECT_EQ(geo_cross_2d({1, 0, 0}, {0, 1, 0}, {}), 1);
}
