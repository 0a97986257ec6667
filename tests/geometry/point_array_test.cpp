/*
 * Tests the comparison of point sets, their extents and order, and a plane system for converting
 * coordinates. Shapes are built at random, moved by a random system and compared again, so the
 * expected answer follows from the construction. The plane system is set by one call and used by
 * later ones without being passed along, so it has to be set anew before each conversion.
 */
#include "geometry/geo_point_array.h"

#include "geometry/geo_plane_system.h"
#include "geometry_support.h"

TEST(PointArrays, ShapesAreComparedWhereverTheyLie) {
    Random_c random;
    for (int i = 0; i < 200; ++i) {
        std::vector<Vector_c> points;
        for (int n = random.Whole(1, 20); n > 0; --n) points.push_back(random.Point(3000));
        if (i % 4 == 0 && points.size() > 2) points[2] = points[0] * 0.5 + points[1] * 0.5;  // the first three in one line
        std::vector<Vector_c> other = placed(points, random.System().toGlobal);
        EXPECT_TRUE(geo_point_arrays_congruent(arrayOf(points), arrayOf(other), 0.001));
        // A single point is congruent to any other, so moving it could not make the comparison
        // fail.
        if (points.size() == 1) continue;
        // One point moved by 0.1 spoils a shape that has to agree within 0.001.
        other.back() += random.Direction() * 0.1;
        EXPECT_FALSE(geo_point_arrays_congruent(arrayOf(points), arrayOf(other), 0.001));

        std::vector<Vector_c> mixed = points;
        std::reverse(mixed.begin(), mixed.end());
        // Every point is moved by 0.5, between the two tolerances tried below. The reversal shows
        // that the order doesn't count.
        for (Vector_c& p : mixed) p += random.Direction() * 0.5;
        EXPECT_TRUE(geo_point_arrays_match(arrayOf(points), arrayOf(mixed), 0.6)) << "in any order";
        EXPECT_FALSE(geo_point_arrays_match(arrayOf(points), arrayOf(mixed), 0.4));
    }
    // Each point of the first array has a near one in the second, but both would have to share the
    // same origin. Partners are therefore used up one to one.
    EXPECT_FALSE(geo_point_arrays_match(arrayOf({{}, {}}), arrayOf({{}, {5, 0, 0}}), 0.001)) << "one has no partner";
    EXPECT_TRUE(geo_point_arrays_congruent({}, {}, 0));

    // The canonical place puts the first point at the origin and the second on the x axis, here 10
    // away. A single point just goes to the origin.
    geoPointArray_t upright = arrayOf({{1, 1, 1}, {1, 1, 11}}), single = arrayOf({{3, 4, 5}});
    EXPECT_TRUE(geo_point_array_to_canonical(upright) && geo_point_array_to_canonical(single));
    expectNear(upright[1], {10, 0, 0});
    expectNear(single[0], {});
}

TEST(PointArrays, PolygonsThatStartElsewhere) {
    Random_c random;
    const std::vector<Vector_c> star = random.Star(9);
    std::vector<Vector_c> other = star;
    std::rotate(other.begin(), other.begin() + 4, other.end());
    EXPECT_TRUE(geo_points_differ(9, star.data(), other.data()));
    EXPECT_FALSE(geo_points_differ_cyclic(9, star.data(), other.data()));
    // The cyclic comparison accepts another start but not another direction.
    std::reverse(other.begin(), other.end());
    EXPECT_TRUE(geo_points_differ_cyclic(9, star.data(), other.data())) << "the other way round";
    EXPECT_FALSE(geo_points_differ(0, nullptr, nullptr));
    // With no points the two functions disagree: the plain one finds no difference, the cyclic one
    // reports one.
    EXPECT_TRUE(geo_points_differ_cyclic(0, nullptr, nullptr));
}

TEST(PointArrays, ExtentsCornersAndOrder) {
    std::vector<Vector_c> points = {{1, 1, 7}, {9, 2, 3}, {8, 8, 5}, {0, 9, 4}};
    int index, corners[4], n = 4;
    EXPECT_TRUE(geo_corner_point_indices(4, points.data(), corners, 4));
    // The order is upper right, lower left, upper left, lower right, going by x and y: point 2 has
    // the largest sum, 0 the smallest, 3 the smallest x - y and 1 the largest.
    EXPECT_TRUE(std::ranges::equal(corners, std::vector<int>{2, 0, 3, 1}));
    Vector_c box[4];
    EXPECT_TRUE(geo_point_array_corners(arrayOf(points), 1, box[0], box[1], box[2], box[3]));
    // The margin of 1 widens x and y but not z. The first two corners take the lowest z, the last
    // two the highest.
    EXPECT_TRUE(box[0] == (Vector_c{-1, 0, 3}) && box[1] == (Vector_c{10, 0, 3}) && box[2] == (Vector_c{10, 10, 7}) &&
                box[3] == (Vector_c{-1, 10, 7}));
    EXPECT_TRUE(geo_point_vector_extents({}).IsEmpty());

    const Vector_c close[] = {{0, 0, 0}, {0.005, 0, 0}};
    // The second point is 0.001 away and the first 0.004, yet the earlier one is kept.
    EXPECT_TRUE(geo_nearest_point_index_2d(2, close, {0.004, 0, 0}, index));
    EXPECT_EQ(index, 0) << "nearer, but not by enough";

    geo_sort_points_by_distance(points.data(), 4, points[0]);
    // Sorted from far to near: the squared distances are 102, 81, 74 and 0, so the reference point
    // itself comes last.
    EXPECT_TRUE(points[3] == (Vector_c{1, 1, 7}) && points[0] == (Vector_c{8, 8, 5}));
    // Index -1 still removes a point, while 7, beyond the count, removes none. The count is
    // updated in place, as the falling results show.
    EXPECT_EQ(geo_remove_point(-1, n, points.data()), 3);
    EXPECT_EQ(geo_remove_point(0, n, points.data()), 2);
    EXPECT_EQ(geo_remove_point(7, n, points.data()), 2);
    EXPECT_NE(points[0], (Vector_c{8, 8, 5}));
}

TEST(PlaneSystem, CarriesPointsThereAndBack) {
    Random_c random;
    for (int i = 0; i < 50; ++i) {
        const geoTransformation_t system = random.System();
        const auto at = [&](const Vector_c& p) { return geometry::TransformPoint(system.toGlobal, p); };
        // Neither the 70 along the first axis nor the slanted third point has to be a unit or at a
        // right angle.
        geo_set_plane_system_by_three_points(at({}), at({70, 0, 0}), at({-20, 40, 0}));
        const Vector_c point = random.Point();
        Vector_c moved = point;
        geo_points_to_plane_system(1, &moved);
        expectNear(moved, geometry::TransformPoint(system.toLocal, point), 1e-4);
        geo_coordinates_from_plane_system(1, &moved.x, &moved.y, &moved.z);
        expectNear(moved, point);

        const Vector_c normal = geoMatrixAxis(system.toGlobal, 2);
        Vector_c u, v;
        // The normal need not have unit length. Its cross product check leaves open how the basis
        // is turned about the normal.
        ASSERT_TRUE(geo_plane_basis_from_normal(normal * 30, u, v));
        expectNear(geometry::Cross(u, v), normal);
    }
    Vector_c u, v;
    EXPECT_TRUE(geo_plane_basis_from_normal({0, 0, -1}, u, v));
    EXPECT_TRUE(u == (Vector_c{0, -1, 0}) && v == (Vector_c{-1, 0, 0}));
    // A normal of length 0.0005 is too short to give a direction.
    EXPECT_FALSE(geo_plane_basis_from_normal({0, 0.0005, 0}, u, v));
}
