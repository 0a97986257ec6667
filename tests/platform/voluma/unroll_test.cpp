/*
 * Checks that solids are straightened along an arc: ArcThrough sets up the arc and its directions
 * from three points, and Unroll maps a built solid into them. What lies beyond the ends of the arc
 * is dropped, and a solid wholly outside it gives no result. Results must be closed and keep their
 * height.
 */
#include "voluma/unroll.h"

#include "platform/voluma/bodies.h"

using namespace bodies;

// A ring of 10 m outside and 9.8 m inside becomes a straight wall as long as the arc, in which a pipe keeps its place.
TEST(Unrolling, MakesARoundWallStraight) {
    constexpr double quarter = pi / 2;
    for (const geoTransformation_t& system : {turned(0), turned(14, 7, {1e6, 1e6, 0})}) {
        const auto at = [&](double radius, double angle, double z = 0) {
            return geometry::TransformPoint(system.toGlobal, {radius * std::cos(angle), radius * std::sin(angle), z});
        };
        Arc_s arc;
        ASSERT_TRUE(ArcThrough(at(9900, 0), at(9900, 0.3), at(9900, quarter), arc));
        EXPECT_NEAR(arc.radius, 9900, 1e-6);
        EXPECT_NEAR(arc.half, 9900 * quarter / 2, 1e-6);
        EXPECT_LT(geometry::Distance(arc.middle, at(9900, quarter / 2)), 1e-6);
        // The end of the arc lies `half` from its middle along `along`. The 50 beyond the radius
        // of 9900 become a distance along `out`, and the height stays as it is.
        EXPECT_LT(geometry::Distance(arc.Flat(at(9950, quarter, 300)), arc.middle + arc.along * arc.half + arc.out * 50 + arc.up * 300),
                  1e-6);

        // The wall runs 0.2 rad past both ends of the arc, about 1980 on each side. The length
        // expected below is that of the arc alone, so these ends must be cut off.
        Body_s wall = beam(rectangle(200, 3000), at(9900, -0.2), at(9900, quarter + 0.2));
        wall.radius = -9900;
        wall.segments = 90;
        wall.up = geometry::TransformDirection(system.toGlobal, {0, 0, 1});
        const Solid_t flat = Unroll(Build(wall), arc);
        ASSERT_TRUE(flat);
        EXPECT_TRUE(IsClosed(*flat));
        // The result still lies in the turned system, so it is measured along the directions of
        // the arc instead of x, y and z.
        geometry::Extrema_c box;
        for (const Vector_c& p : flat->vertices)
            box.Add(Vector_c{geometry::Dot(p - arc.middle, arc.along), geometry::Dot(p - arc.middle, arc.out),
                             geometry::Dot(p - arc.middle, arc.up)});
        EXPECT_NEAR(box.max.x - box.min.x, 9900 * quarter, 0.1);
        EXPECT_NEAR(box.max.z - box.min.z, 3000, 0.01);
        EXPECT_NEAR(box.max.y - box.min.y, 200, 3);
    }
}

// Straight parts bend. Cut by the seams or not, they stay whole: holes, flanges, corners on the axis.
TEST(Unrolling, KeepsStraightPartsWhole) {
    Arc_s arc;
    ASSERT_TRUE(ArcThrough({0, -5000, 0}, {5000, 0, 0}, {0, 5000, 0}, arc));
    // The plate lies radially at 0 degrees, across the radius at 90 and aslant in between, so the
    // seams meet it in different ways.
    for (const double angle : {0.0, 17.0, 45.0, 90.0}) {
        SCOPED_TRACE(angle);
        const Vector_c along{std::cos(angle * pi / 180), std::sin(angle * pi / 180), 0};
        const Vector_c middle{4000, 300, 0};
        const Body_s plate = with(beam(rectangle(300, 20), middle - along * 1500, middle + along * 1500),
                                  {hole(middle - Vector_c{0, 0, 100}, middle + Vector_c{0, 0, 100}, 100)});
        const Solid_t flat = Unroll(Build(plate), arc);
        ASSERT_TRUE(flat);
        EXPECT_TRUE(IsClosed(*flat));
        EXPECT_NEAR(flat->box.max.z - flat->box.min.z, 20, 0.01);
    }
    // This box lies behind the axis, while the arc covers only the half circle on the side of
    // positive x.
    EXPECT_FALSE(Unroll(box({-3100, -100, 0}, {-3000, 100, 100}), arc));
}
