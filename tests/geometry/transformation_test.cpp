/*
 * Exercises the one current coordinate system that the geometry calls share: how points are
 * carried over when it changes, which systems are refused, how scaling joins in and who hears of a
 * change. Each test sets a system, converts points between local and global, and compares places
 * or the stamp. A conversion depends on the system in force at the moment of the call, so the
 * order of the calls matters.
 */
#include "geometry/geo_transformation.h"

#include <gtest/gtest.h>

#include "geometry_support.h"

TEST_F(CurrentSystem, PointsKeepTheirPlaceWhenTheSystemChanges) {
    Random_c random;
    for (int i = 0; i < 200; ++i) {
        geo_set_current_transformation(random.System());
        const std::vector<Vector_c> local = {random.Point(), random.Point(), random.Point(), random.Point()};
        std::vector<Vector_c> global = local, carried = local;
        // Must come before the next call, while the system in which the local points were drawn is
        // still the current one.
        geo_transform_points_to_global(4, global.data());
        // On success this replaces the current system and rewrites carried from the old system
        // into the new. Random points may lie nearly on one line; then it returns false and the
        // round is skipped.
        if (!geo_set_transformation_by_three_points(local[0], local[1], local[2], 4, carried.data())) continue;
        expectNear(carried[0], {}, 1e-5);
        EXPECT_NEAR(carried[1].y, 0, 1e-5);
        EXPECT_GT(carried[2].y, 0);
        EXPECT_NEAR(carried[2].z, 0, 1e-5);
        geo_transform_points_to_global(4, carried.data());
        for (int k = 0; k < 4; ++k) expectNear(carried[k], global[k], 1e-5);

        geo_change_transformation(random.System(), 4, carried.data());
        Vector_c axes[3];
        geo_get_global_axes_in_local(axes[0], axes[1], axes[2]);
        // Vectors ignore the origin of a system, so the global axes, taken into the new system and
        // back, must be plain unit axes again.
        geo_transform_vectors_to_global(3, axes);
        expectNear(axes[0], {1, 0, 0});
        expectNear(axes[2], {0, 0, 1});
    }
}

TEST_F(CurrentSystem, EachFormOfPointsIsConvertedAlike) {
    Random_c random;
    geo_set_current_transformation(random.System());
    const Vector_c p = random.Point(), q = random.Point();
    Vector_c expected[2] = {p, q}, segment[2] = {p, q};
    geo_transform_points_to_local(2, expected);
    geo_transform_segments_to_local(1, segment);
    double x[] = {p.x, q.x}, y[] = {p.y, q.y}, z[] = {p.z, q.z};
    geo_transform_coordinates_to_local(2, x, y, z);
    toolArray_c<Vector_c> array;
    array.Add(p);
    array.Add(q);
    geo_transform_point_array_to_local(99, array);  // more than it has
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(segment[i], expected[i]);
        EXPECT_EQ((Vector_c{x[i], y[i], z[i]}), expected[i]);
        EXPECT_EQ(array[i], expected[i]);
    }
}

TEST_F(CurrentSystem, NearlyParallelDirectionsChangeNothing) {
    const Vector_c origin = {1, 2, 3}, x = {1, 7, 3};
    ASSERT_TRUE(geo_set_transformation_by_three_global_points(origin, x, {-9, 2, 3}));
    const geoTransformation_t before = Current();
    expectNear(geoMatrixAxis(before.toGlobal, 0), {0, 1, 0});
    expectNear(before.toGlobal.t, origin);
    Vector_c carried = {5, 6, 7};
    // Seen from origin, x lies along +Y and this point at (0, 10, 0.1), which is atan(0.01) or
    // about 0.57 degrees off. The next call nearly hits the opposite direction, and the third has
    // no x direction at all.
    EXPECT_FALSE(geo_set_transformation_by_three_global_points(origin, x, {1, 12, 3.1}, 1, &carried)) << "0.6 degrees";
    EXPECT_FALSE(geo_set_transformation_by_three_global_points(origin, x, {1, -98, 3.1}, 1, &carried)) << "the other way";
    EXPECT_FALSE(geo_set_transformation_by_three_global_points(origin, origin, {-9, 2, 3}, 1, &carried));
    EXPECT_EQ(carried, (Vector_c{5, 6, 7}));
    EXPECT_EQ(Current().stamp, before.stamp);
}

TEST_F(CurrentSystem, ALevelSystemComesDownToTheGround) {
    for (const double up : {1.0, -1.0}) {  // the z axis of a plan seen from below points down
        // x (0, 1, 0) cross y (-up, 0, 0) gives z = (0, 0, up), so the plane is level both times
        // and only the origin's height of 300 goes. The system after the loop stands upright and
        // ends as the default matrix.
        geo_set_current_transformation(geometry::CoordinateSystem({100, 200, 300}, {0, 1, 0}, {-up, 0, 0}));
        geo_drop_transformation_to_xy_plane();
        expectNear(Current().toGlobal.t, {100, 200, 0});
        expectNear(geoMatrixAxis(Current().toGlobal, 2), {0, 0, up});
    }
    geo_set_current_transformation(geometry::CoordinateSystem({100, 200, 300}, {1, 0, 0}, {0, 0, 1}));
    geo_drop_transformation_to_xy_plane();
    EXPECT_EQ(Current().toGlobal, geoMatrix4x3_t{});
}

TEST_F(CurrentSystem, ScalingAppliesToSystemsMadeByThreePoints) {
    const Vector_c origin = {10, 20, 30}, x = {11, 21, 30}, y = {9, 21, 30};
    ASSERT_TRUE(geo_set_scaling_by_three_points(&origin, &x, &y, 2, 1, 1));
    geoTransformation_t scaling;
    geo_get_scaling_transformation(scaling);
    // The axes are turned by 45 degrees, so doubling along x gives 2 * 0.5 + 1 * 0.5 = 1.5 on the
    // diagonal and 2 * 0.5 - 1 * 0.5 = 0.5 beside it.
    EXPECT_NEAR(scaling.toLocal.r[0][0], 1.5, 1e-9);
    EXPECT_NEAR(scaling.toLocal.r[0][1], 0.5, 1e-9);

    ASSERT_TRUE(geo_set_scaling_by_three_points(&origin, &x, &y, 2, 2, 2));
    ASSERT_TRUE(geo_set_transformation_by_three_global_points(origin, x, y));
    Vector_c point = {11, 21, 30};
    // The point is sqrt(2) from the origin along x, which the factor 2 makes 2 * sqrt(2). The way
    // back has to take the factor out again.
    geo_transform_point_to_local(point);
    expectNear(point, {2 * std::numbers::sqrt2, 0, 0});
    geo_transform_point_to_global(point);
    expectNear(point, x);

    // Keeps the stamp from before the refused calls. They return false and put the default matrix
    // in place of the factors of 2, but the stamp stays.
    geo_get_scaling_transformation(scaling);
    for (const double factor : {0.0, 3.0}) {  // one factor of 0 would flatten the world
        EXPECT_FALSE(geo_set_scaling_by_three_points(&origin, &x, &y, 0, factor, factor));
        geoTransformation_t reset;
        geo_get_scaling_transformation(reset);
        EXPECT_EQ(reset.toLocal, geoMatrix4x3_t{});
        EXPECT_EQ(reset.stamp, scaling.stamp);
    }
}

TEST_F(CurrentSystem, AllLibrariesShareItAndListenersHearOfIt) {
    static std::vector<double> heard;
    heard.clear();
    const applTransformationListener_t listener = [](const geoTransformation_t& system) { heard.push_back(system.toGlobal.t.x); };
    applAddTransformationListener(listener);
    // Added a second time on purpose: the listener must still hear each change once.
    applAddTransformationListener(listener);

    geoTransformation_t system;
    system.toGlobal.t = {5, 0, 0};
    geometry::SetCurrent(system);  // as a sibling library does
    EXPECT_EQ(Current().toGlobal.t.x, 5);
    geo_set_scaling_transformation(system);
    EXPECT_EQ(heard, std::vector<double>{5}) << "once for each change, and not for the scaling";
}

TEST(CurrentSystemAlone, NothingWorksWithoutACallback) {
    std::unique_ptr<trGlobalTranformationsCallback_i> none;
    // The pointer goes in empty and is passed again at the end, so that whatever the first call
    // left in it goes back.
    ResetGlobalTransformationsCallbackInterface(none);
    geoTransformation_t system;
    try {
        geo_get_current_transformation(system);
        ADD_FAILURE();
    } catch (const std::logic_error& error) {
        EXPECT_STREQ(error.what(), "Global transformation callback not set");
    }
    ResetGlobalTransformationsCallbackInterface(none);
}
