/*
 * Checks the matrices made from three points, their inverses and the conversions between systems
 * by sending known points through them. Local coordinates give the simplest test: the origin must
 * become zero, the second point must land on the x axis and the third in the upper half of the XY
 * plane. Further cases settle which points make no frame, what remains in the outputs then, and
 * how plain arrays and small angle helpers behave.
 */
#include "geometry/geo_matrix.h"

#include <gtest/gtest.h>

#include "geometry_support.h"

TEST(Matrix, FramesOfThreePointsLeadThereAndBack) {
    Random_c random;
    for (int i = 0; i < 500; ++i) {
        const Vector_c origin = random.Point(), x = origin + random.Direction() * random.Number(0.1, 1e5);
        Vector_c side = random.Direction();
        // Random directions can nearly coincide, and then there is no frame to test.
        if (!geo_three_points_not_collinear({}, x - origin, side)) continue;
        const Vector_c y = origin + side * random.Number(0.1, 1e5);
        geoMatrix4x3_t toGlobal, toLocal, both;
        ASSERT_TRUE(geo_matrix_from_three_points(origin, x, y, toGlobal) && geo_inverse_matrix_from_three_points(origin, x, y, toLocal));

        Vector_c frame[3] = {origin, x, y};
        geo_transform_points_by_matrix(3, frame, toLocal);
        expectNear(frame[0], {}, 1e-8);
        expectNear(frame[1], {geometry::Distance(origin, x), 0, 0});
        EXPECT_GT(frame[2].y, 0);
        EXPECT_NEAR(frame[2].z, 0, 1e-6);

        // Each matrix is built from the points on its own, so the product shows that they really
        // are inverses. An empty initialiser stands for the identity.
        geo_matrix_multiply(both, toGlobal, toLocal);
        EXPECT_TRUE(geo_matrices_equal(both, {}, 1e-6));

        geoMatrix4x3_t between, back;
        // The second system has its x axis along global y, which makes the expected direction
        // below {0, 1, 0}.
        const Vector_c o2 = random.Point(), x2 = o2 + Vector_c{0, 100, 0}, y2 = o2 + Vector_c{0, 0, 70};
        ASSERT_TRUE(geo_matrix_between_systems(origin, x, y, o2, x2, y2, between));
        expectNear(geometry::TransformPoint(between, origin), o2);
        expectNear(geometry::TransformDirection(between, geometry::Normalised(x - origin)), {0, 1, 0});
        ASSERT_TRUE(geo_matrix_between_local_systems(origin, x, y, o2, x2, y2, between));
        // This variant works in the first system's local coordinates, so zero goes to the second
        // origin as seen from the first. The unchecked form must give the same matrix for valid
        // points.
        expectNear(geometry::TransformPoint(between, {}), geometry::TransformPoint(toLocal, o2));
        geo_matrix_between_local_systems_unchecked(origin, x, y, o2, x2, y2, back);
        EXPECT_TRUE(geo_matrices_equal(between, back, 1e-6));
    }
}

TEST(Matrix, PointsThatMakeNoFrame) {
    struct {
        const char* what;
        Vector_c x, y;
        bool unit, scaled;  // whether there is a frame at scale 1 and at scale 1000
    } const cases[] = {
        {"in one line", {10, 0, 0}, {20, 0, 0}, false, false},
        {"x on the origin", {0.005, 0, 0}, {0, 10, 0}, false, false},
        {"y on the origin", {10, 0, 0}, {0, 0.005, 0}, false, false},
        {"y half a degree from the origin's line, but an edge behind x", {1000, 0, 0}, {1000, 5, 0}, true, true},
        {"a usual corner", {1000, 0, 0}, {300, 200, 0}, true, true},
    };
    for (const auto& [what, x, y, unit, scaled] : cases) {
        // A matrix that no case can produce, so an output left untouched by a failure is
        // recognisable.
        const geoMatrix4x3_t before = geoMatrixFromAxes({1, 2, 3}, {}, {}, {});
        geoMatrix4x3_t out = before;
        EXPECT_EQ(geo_matrix_from_three_points({}, x, y, out), unit) << what;
        // In the cases that succeed, x lies on the global x axis and y in the upper half of the XY
        // plane, so the frame is the identity.
        EXPECT_EQ(out == (unit ? geoMatrix4x3_t{} : before), true) << what;
        // The scaled version moves its points in place, hence the copies of the table's values.
        Vector_c a = x, b = y, c;
        EXPECT_EQ(geo_frame_points_scaled({}, a, b, c, 1000), scaled) << what;
        if (scaled) expectNear(c, {0, 0, 1000}, 1e-6, what);
    }
    // Here x is long enough but y isn't. The function scales x to 1000 before it refuses y, so a
    // failure doesn't mean unchanged input.
    Vector_c x = {5, 0, 0}, y = {0, 0.005, 0}, z;
    EXPECT_FALSE(geo_frame_points_scaled({}, x, y, z, 1000));
    EXPECT_EQ(x, (Vector_c{1000, 0, 0})) << "callers know that x has moved already";
}

TEST(Matrix, PlainNumbersTurnAsMatricesDo) {
    Random_c random;
    const geoTransformation_t a = random.System(), b = random.System();
    double left[9], right[9], product[9];
    for (int axis = 0; axis < 3; ++axis)
        for (int i = 0; i < 3; ++i) {
            // The array keeps the three numbers of an axis together, while the matrix has the axis
            // as its second index. Mixing the two up would turn the opposite way.
            left[3 * axis + i] = a.toGlobal.r[i][axis];
            right[3 * axis + i] = b.toGlobal.r[i][axis];
        }
    geoMatrix4x3_t expected;
    geo_matrix_multiply(expected, a.toGlobal, b.toGlobal);
    geo_matrix3_multiply(product, left, right);
    for (int axis = 0; axis < 3; ++axis)
        expectNear({product[3 * axis], product[3 * axis + 1], product[3 * axis + 2]}, geoMatrixAxis(expected, axis));
}

TEST(Matrix, AnglesAndUnwrapping) {
    EXPECT_DOUBLE_EQ(geo_vector_angle({1, 0, 0}, {1, 1, 0}), std::numbers::pi / 4);
    EXPECT_EQ(geo_vector_angle({1, 0, 0}, {0, 0.009, 0}), 0) << "too short for a direction";
    // A vector of length 0.006 is too short to normalise and comes back as it is; 0.02 is long
    // enough.
    EXPECT_EQ((Vector_c{0.006, 0, 0}).GetNormal(), (Vector_c{0.006, 0, 0}));
    EXPECT_EQ((Vector_c{0.02, 0, 0}).GetNormal(), (Vector_c{1, 0, 0}));

    Vector_c tube[] = {{7, 0, 10}, {7, 10, 0}, {7, 0, -10}};  // a quarter of a turn each
    geo_unwrap_points_around_x_axis(3, tube);
    // A quarter of a circle with radius 10 is 5 pi long. That becomes y, the radius becomes z, and
    // x stays.
    for (int i = 0; i < 3; ++i) expectNear(tube[i], {7, i * 5 * std::numbers::pi, 10});
    Vector_c turned[1] = {{0, 0, 42}};
    const Vector_c offset = {1, 0, 5};
    geo_rotate_points_2d({10, 10, 0}, std::numbers::pi / 2, 1, &offset, turned);
    // The offset of length 1, turned by a quarter, leads from {10, 10} to {10, 9}. Only x and y
    // take part: the point keeps its z of 42 and the offset's 5 is ignored.
    expectNear(turned[0], {10, 9, 42});
}
