/*
 * Checks where lines, planes, segments and parallelograms meet. Random coordinate systems supply
 * planes whose points have a known local height of zero, so a result can be tested on both
 * partners without computing the intersection a second time. Hand-made cases then fix the limits
 * for input that is too small, and what the outputs hold when there is no intersection. Functions
 * for lines treat them as infinite, while clipping works on the segment and changes its ends in
 * place.
 */
#include "geometry/geo_line_plane.h"

#include "geometry_support.h"

using geometry::Dot;

TEST(LinesAndPlanes, IntersectionsLieOnBoth) {
    Random_c random;
    for (int i = 0; i < 500; ++i) {
        const geoTransformation_t one = random.System(), other = random.System();
        const auto in = [](const geoTransformation_t& system, const Vector_c& p) { return geometry::TransformPoint(system.toGlobal, p); };
        // In a system's local coordinates, z is the signed distance from its XY plane, so zero
        // means that the point lies on it.
        const auto height = [](const geoTransformation_t& system, const Vector_c& p) {
            return geometry::TransformPoint(system.toLocal, p).z;
        };
        const Vector_c a = in(one, {0, 0, 0}), b = in(one, {900, 100, 0}), c = in(one, {-100, 700, 0});
        // Planes within about 18 degrees of each other are skipped, because their common line
        // becomes imprecise.
        if (std::abs(Dot(geoMatrixAxis(one.toGlobal, 2), geoMatrixAxis(other.toGlobal, 2))) > 0.95) continue;

        Vector_c hit, hits[2];
        double t;
        const Vector_c p1 = in(other, {0, 0, 0}), p2 = in(other, {0, 0, 800});
        // A line almost parallel to the plane meets it very far away, where the tolerance can't be
        // kept.
        if (geo_line_intersect_triangle_plane(hit, p1, p2, a, b, c, &t) && std::abs(t) < 1e4) {
            EXPECT_NEAR(height(one, hit), 0, 1e-4);
            expectNear(hit, p1 + (p2 - p1) * t, 1e-4);
        }
        const Vector_c a2 = a + geoMatrixAxis(other.toGlobal, 0) * 50, b2 = a2 + geoMatrixAxis(other.toGlobal, 0) * 900,
                       c2 = a2 + geoMatrixAxis(other.toGlobal, 1) * 700;
        // Both functions take the same arguments and must pass the same checks; their points may
        // differ, since any two on the common line will do.
        for (const auto& intersect : {geo_plane_intersect_plane, geo_plane_intersect_plane_in_local}) {
            ASSERT_TRUE(intersect(hits[0], hits[1], a, b, c, a2, b2, c2));
            for (const Vector_c& p : hits) {
                EXPECT_NEAR(height(one, p), 0, 1e-4);
                EXPECT_NEAR(Dot(p - a2, geoMatrixAxis(other.toGlobal, 2)), 0, 1e-4);
            }
            // Two points that coincide would lie on both planes too, but wouldn't define a line.
            EXPECT_GT(geometry::Distance(hits[0], hits[1]), 1);
        }
    }
    Vector_c hits[2];
    EXPECT_FALSE(
        geo_plane_intersect_plane_in_local(hits[0], hits[1], {1, 2, 3}, {100, 2, 3}, {1, 90, 3}, {0, 0, 8}, {100, 0, 8}, {0, 90, 8}));
    // The planes z = 3 and z = 8 are parallel. The call fails and the first output holds the first
    // plane's first point.
    expectNear(hits[0], {1, 2, 3});
}

TEST(LinesAndPlanes, WhatIsTooSmallHasNoIntersection) {
    Vector_c hit;
    // The start value shows that the failing call resets t to 0.
    double t = 7;
    const Vector_c far = {100, 0, 0}, up = {0, 100, 0};
    EXPECT_FALSE(geo_line_intersect_triangle_plane(hit, {0, 0, -1}, {0, 0, 2}, {}, far, up, &t)) << "a line of length 3";
    EXPECT_EQ(t, 0);
    // Shape counts here and not area: this triangle has an area of 1.5 and is refused, the next
    // has 0.75 and is accepted.
    EXPECT_FALSE(geo_line_intersect_triangle_plane(hit, {0, 0, -9}, {0, 0, 9}, {}, {0.1, 0, 0}, {0, 30, 0})) << "a sliver";
    EXPECT_TRUE(geo_line_intersect_triangle_plane(hit, {0, 0, -9}, {0, 0, 9}, {}, {0.5, 0, 0}, {0, 3, 0})) << "small, but no sliver";
    // The plane z = 0 lies one line length before the start at z = 10, hence a parameter of -1.
    EXPECT_TRUE(geo_line_intersect_triangle_plane(hit, {0, 0, 10}, {0, 0, 20}, {}, far, up, &t)) << "a line is infinite";
    EXPECT_EQ(t, -1);
}

TEST(LinesAndPlanes, ParallelogramsAndSegmentsAreCut) {
    // These corners span a square of 100 by 100, whose fourth corner {100, 100, 0} follows from
    // them.
    const Vector_c p, q = {100, 0, 0}, r = {0, 100, 0};
    struct {
        const char* what;
        Vector_c a, b, c, from, to;
    } const cases[] = {
        {"two opposite edges", {50, 0, 0}, {50, 9, 0}, {50, 0, 9}, {50, 0, 0}, {50, 100, 0}},
        {"a diagonal: each corner belongs to two edges", {}, {50, 50, 0}, {0, 0, 90}, {0, 0, 0}, {100, 100, 0}},
        {"the other diagonal", {100, 0, 0}, {0, 100, 0}, {0, 100, 90}, {100, 0, 0}, {0, 100, 0}},
    };
    for (const auto& [what, a, b, c, from, to] : cases) {
        Vector_c out[2];
        ASSERT_TRUE(geo_parallelogram_intersect_plane(out, a, b, c, p, q, r)) << what;
        expectNear(out[0], from, 1e-9, what);
        expectNear(out[1], to, 1e-9, what);
    }

    bool moved;
    Vector_c a = {0, 0, 10}, b = {0, 0, -10};
    // The side the normal points to is kept, so the end at z = -10 moves up to the plane and the
    // other stays.
    EXPECT_TRUE(geo_clip_segment_by_plane(a, b, {}, {0, 0, 1}, moved));
    EXPECT_TRUE(moved && a == (Vector_c{0, 0, 10}) && b == Vector_c{});
    // The segment left by the first clip, z = 10 to 0, is cut further. This normal points down, so
    // the start drops to z = 4, and the last plane at z = 7 then finds nothing above it.
    EXPECT_TRUE(geo_clip_segment_by_plane(a, b, {0, 0, 4}, {0, 0, -3}, moved)) << "the normal may have any length";
    expectNear(a, {0, 0, 4});
    EXPECT_FALSE(geo_clip_segment_by_plane(a, b, {0, 0, 7}, {0, 0, 1}, moved));
}

TEST(LinesAndPlanes, LinesMeetInPlanAndInSpace) {
    const Vector_c along[] = {{0, 0, 0}, {10, 0, 0}}, across[] = {{5, -5, 7}, {5, 5, 7}}, beside[] = {{0, 3, 1}, {10, 3, 1}};
    const Vector_c slanting[] = {{0, -5, 8}, {10, 5, 8}}, upright[] = {{3, 3, 0}, {3, 3, 9}};
    Vector_c hit;
    double t, u;
    EXPECT_TRUE(geo_line_intersect_line_in_plan(hit, along, across, &t, &u));
    // The height comes from the first line, 0, although the second passes at 7.
    EXPECT_TRUE(hit == (Vector_c{5, 0, 0}) && t == 0.5 && u == 0.5);
    EXPECT_FALSE(geo_line_intersect_line_in_plan(hit, along, beside));
    // Without a crossing the output still gets a point: the second line's start for parallel
    // lines, the first line's start when the second is upright.
    EXPECT_EQ(hit, beside[0]);
    EXPECT_FALSE(geo_line_intersect_line_in_plan(hit, along, upright));
    EXPECT_EQ(hit, along[0]);

    EXPECT_TRUE(geo_lines_meeting_point(along, across, hit, &t, &u));
    // For lines at a right angle the point lies halfway between the heights 0 and 7. At 45
    // degrees, below, the expected height is a quarter of the gap of 8.
    expectNear(hit, {5, 0, 3.5});
    EXPECT_TRUE(geo_lines_meeting_point(along, slanting, hit));
    expectNear(hit, {5, 0, 2});
    EXPECT_FALSE(geo_lines_meeting_point(along, beside, hit, &t, &u));
    EXPECT_EQ(t, -1);
}
