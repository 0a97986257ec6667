/*
 * Checks rotations, frames and projections against properties that must hold for any input,
 * followed by a few fixed cases. The general rotation takes degrees and the ones about a single
 * axis take radians, some with the opposite sense, so a change of sign in one shows up against the
 * other. That general rotation then serves as the reference for turning and tilting frames. The
 * fixed cases cover planes, snapping to the ends of a line and input without an answer.
 */
#include "geometry/geo_frame.h"

#include "geometry_support.h"

using geometry::Distance;

TEST(Rotations, AboutAnyAxisKeepDistances) {
    Random_c random;
    for (int i = 0; i < 200; ++i) {
        const Vector_c on = random.Point(), axis = random.Direction() * random.Number(0.1, 90), p = on + random.Point(2000);
        const double degrees = random.Number(-400, 400);
        // The second point lies on the axis itself and must stay where it is, whatever the angle.
        Vector_c moved[2] = {p, on + axis};
        ASSERT_TRUE(geo_rotate_points_about_axis(degrees, axis, on, 2, moved));
        EXPECT_NEAR(Distance(moved[0], on), Distance(p, on), 1e-5);
        expectNear(moved[1], on + axis);
        // Turning on by the rest of a full circle has to bring the point back, also for angles
        // beyond 360 or below 0.
        ASSERT_TRUE(geo_rotate_points_about_axis(360 - degrees, axis, on, 1, moved));
        expectNear(moved[0], p, 1e-5);

        Vector_c x = p, y = p, z = p;  // the operations for one axis turn the other way, in radians; about y from x towards z
        const double angle = degrees * std::numbers::pi / 180;
        geo_rotate_points_about_z(angle, on, 1, &z);
        geo_rotate_points_about_axis(-degrees, {0, 0, 1}, on, 1, &x);
        expectNear(x, z, 1e-5);
        x = p;
        geo_rotate_points_about_y(angle, on, 1, &y);
        geo_rotate_points_about_axis(degrees, {0, 1, 0}, on, 1, &x);
        expectNear(x, y, 1e-5);
    }
    Vector_c p = {1, 0, 0};
    EXPECT_FALSE(geo_rotate_points_about_axis(90, {0, 0, 0.005}, {}, 1, &p));
    EXPECT_FALSE(geo_rotate_points_about_axis(90, {0, 0, 1}, {}, 0, &p));
    EXPECT_TRUE(geo_rotate_points_about_axis(90, {0, 0, 1}, {}, 1, &p));
    // A positive angle turns clockwise when seen from the tip of the axis: about +z, +x goes to
    // -y.
    expectNear(p, {0, -1, 0});
}

TEST(Rotations, FramesTurnAsPointsDo) {
    Random_c random;
    for (int i = 0; i < 100; ++i) {
        const geoTransformation_t system = random.System();
        const Vector_c o = system.toGlobal.t, x = geoMatrixAxis(system.toGlobal, 0), y = geoMatrixAxis(system.toGlobal, 1),
                       z = geoMatrixAxis(system.toGlobal, 2);
        const double degrees = random.Number(-180, 180);
        // Gives the expected end of a frame's arm, 1000 from the origin. The frame functions are
        // handed arms of 50 and 9 and must return them turned and stretched to that length.
        const auto turned = [&](const Vector_c& axis, const Vector_c& direction, double by) {
            Vector_c p = o + direction * 1000;
            geo_rotate_points_about_axis(by, axis, o, 1, &p);
            return p;
        };
        Vector_c p1 = o + x * 50, p2 = o + y * 9;
        geo_frame_turn_about_z(o, p1, p2, degrees);
        expectNear(p1, turned(z, x, degrees), 1e-5);
        expectNear(p2, turned(z, y, degrees), 1e-5);
        // The turn above has moved p2, so each operation gets fresh arms.
        p2 = o + y * 9;
        geo_frame_tilt_about_x(o, o + x * 50, p2, degrees);
        expectNear(p2, turned(x, y, degrees), 1e-5);
        p1 = o + x * 50;
        p2 = o + y * 9;
        geo_frame_tilt_about_y(o, p1, p2, degrees);
        expectNear(p1, turned(y, x, degrees), 1e-5);
        // The arm on the tilt axis keeps its direction but is still stretched from 9 to 1000.
        expectNear(p2, o + y * 1000, 1e-5);
    }
}

TEST(Projections, OntoPlanesAndIntoCorners) {
    const geoFrame_t frame = geo_polygon_frame({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}});
    EXPECT_TRUE(frame.x == (Vector_c{10, 0, 0}) && frame.y == (Vector_c{0, 1000, 0}) && frame.z == (Vector_c{0, 0, 1000}));
    // Points in one line span no plane, and the origin is then zero instead of the first point,
    // {1, 0, 0}.
    EXPECT_EQ(geo_polygon_frame({{1, 0, 0}, {10, 0, 0}, {20, 0, 0}}).origin, Vector_c{});

    Vector_c out;
    double distance, t;
    geo_project_point_to_plane(out, {3, 4, 5}, {0, 0, 1}, {9, 0, 1}, {0, 9, 1}, &distance);
    EXPECT_TRUE(out == (Vector_c{3, 4, 1}) && distance == 4);

    // The line runs from z = -1 to 1 and the plane lies at 0.05, so they meet at 1.05 / 2 = 0.525.
    // That is 1.05 from the start and 0.95 from the end: a snap of 0.96 reaches only the end,
    // while 1.2 reaches both and the start wins.
    struct {
        const char* what;
        double normal, snap;
        bool found;
        double t;
    } const cases[] = {
        {"where they meet", 1000, 0.1, true, 0.525}, {"near the start", 1000, 1.2, true, 0},     {"near the end", 1000, 0.96, true, 1},
        {"a short normal", 1, 0.1, true, 0.525},     {"too short a normal", 0.3, 0.1, false, 0},
    };
    for (const auto& [what, normal, snap, found, at] : cases) {
        EXPECT_EQ(geo_line_plane_intersection_snap(out, {0, 0, -1}, {0, 0, 1}, {0, 0, 0.05}, {0, 0, normal}, &t, 0.001, snap), found)
            << what;
        EXPECT_NEAR(t, at, 1e-9) << what;
        if (found) expectNear(out, {0, 0, 2 * at - 1}, 1e-9, what);
    }
    // The result is a length and not a multiple of the direction: 50, although 25 steps of -2
    // would do.
    EXPECT_NEAR(geo_ray_plane_distance({0, 0, 50}, {0, 0, -2}, {}, {0, 0, 1}), 50, 1e-9);
    EXPECT_EQ(geo_ray_plane_distance({0, 0, 50}, {2, 0, 0}, {}, {0, 0, 1}), -1);
}
