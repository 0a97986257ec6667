/*
 * Checks arcs, loops, polylines and rectangles against figures worked out by hand and against
 * shapes placed at random in space. The random tests describe an arc by angles in a local system
 * and send the points through one matrix, so the same lambda yields both the input and the
 * expected result, and the matrix's origin is the centre. The hand-made cases cover the limits:
 * radii too small for their chord, nearly flat arcs, corners shared by two edges and three points
 * on a line.
 */
#include "geometry/geo_arc_element.h"

#include "geometry/geo_planar_loop.h"
#include "geometry/geo_three_point_arc.h"
#include "geometry_support.h"

using namespace geometry;
using std::numbers::pi;

TEST(ArcElement, PointsLieOnTheArcWhereverItIs) {
    // Over a chord of 2, radius 1 gives a half circle. Radius 0.5 cannot span that chord and is
    // still measured as a half circle, 0.5 * pi; radius 0 means the straight chord.
    EXPECT_DOUBLE_EQ(geo_arc_length({0, 0, 0}, {2, 0, 0}, 1), pi);
    EXPECT_DOUBLE_EQ(geo_arc_length({0, 0, 0}, {2, 0, 0}, 0.5), pi / 2);
    EXPECT_DOUBLE_EQ(geo_arc_length({0, 0, 0}, {2, 0, 0}, 0), 2);
    Random_c random;
    for (int i = 0; i < 100; ++i) {
        const geoMatrix4x3_t at = random.System().toGlobal;
        const double radius = random.Number(1000, 5000), half = random.Number(0.2, 1.4);  // half the angle
        // Angles count from local y, so the arc's middle is local(0) and its side is +y. With half
        // below pi / 2 the arc stays shorter than a half circle.
        const auto local = [&](double angle) { return TransformPoint(at, Vector_c{std::sin(angle), std::cos(angle), 0} * radius); };
        const geoElement_t arc{local(-half), local(half), radius, TransformDirection(at, {0, 1, 0})};
        ASSERT_NEAR(geo_arc_length(arc.start, arc.end, radius), 2 * half * radius, 1e-6);
        const double fraction = random.Number(0.1, 0.9), angle = (2 * fraction - 1) * half;
        Vector_c point;
        ASSERT_TRUE(geo_arc_point_at(arc, fraction, point));
        expectNear(point, local(angle), 1e-4);
        ASSERT_TRUE(geo_arc_nearest_point(arc, at.t + (point - at.t) * 1.2 + TransformDirection(at, {0, 0, 50}), point));
        expectNear(point, local(angle), 1e-3, "from outside, above the plane");
        // Radius and side are both negated, which cancels out: the same arc is expected. The query
        // starts from the point found just before.
        ASSERT_TRUE(geo_arc_nearest_point({arc.start, arc.end, -radius, -arc.side}, at.t + (point - at.t) * 1.2, point));
        expectNear(point, local(angle), 1e-3, "a negative radius bulges away from its side");
        ASSERT_TRUE(geo_element_intersection(arc, {at.t, local(angle)}, point, 0.01));
        expectNear(point, local(angle), 1e-3, "met by a radius");
        ASSERT_TRUE(geo_arc_midpoint(at.t, arc.start, arc.end, TransformDirection(at, {0, 0, 1}), point));
        expectNear(point, local(0), 1e-4);
        // The direction is the tangent at the start: the derivative of (sin, cos) at -half is (cos
        // half, sin half).
        ASSERT_TRUE(geo_arc_centre_from_tangent(point, arc.start, arc.end, TransformDirection(at, {std::cos(half), std::sin(half), 0})));
        expectNear(point, at.t, 1e-3);
    }
    Vector_c middle;
    // The arc rises only 50 * 50 / 2e5 = 0.0125 above its chord, well within the tolerance of 0.1.
    ASSERT_TRUE(geo_arc_midpoint({}, {1e5, 50, 0}, {1e5, -50, 0}, {0, 0, 1}, middle));
    expectNear(middle, {1e5, 0, 0}, 0.1, "a flat arc");
}

TEST(PlanarLoop, PointsAreLocatedOnItsEdges) {
    const geoPointArray_t square = arrayOf({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}});
    std::vector<geoLoopPlace_t> places;
    ASSERT_TRUE(geo_locate_point_on_loop({10, 4, 0}, 0.01, square, places));
    ASSERT_EQ(places.size(), 1);
    EXPECT_EQ(places[0].edge, 1);
    EXPECT_NEAR(places[0].fromStart, 4, 1e-9);
    EXPECT_NEAR(places[0].toEnd, 6, 1e-9);
    // The list still holds the place found before. Two entries afterwards mean that the call
    // starts it afresh.
    EXPECT_TRUE(geo_locate_point_on_loop({10, 0, 0}, 0.01, square, places));
    EXPECT_EQ(places.size(), 2) << "a corner belongs to both edges";
    EXPECT_FALSE(geo_locate_point_on_loop({5, 5, 0}, 0.01, square, places));
}

TEST(Polyline, IsOffsetAndIntegrated) {
    geoPointArray_t line = arrayOf({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
    geo_polyline_offset_three_planes(line, 1, 0, 0);
    const Vector_c expected[] = {{0, 1, 0}, {9, 1, 0}, {9, 10, 0}};
    for (int i = 0; i < 3; ++i) expectNear(line[i], expected[i]);
    Vector_c sums;
    const double loads[] = {1, 3}, tooMany[] = {1, 2, 3};
    // 20 is the length of 10 times the mean of the loads 1 and 3.
    ASSERT_TRUE(geo_polyline_integrate(arrayOf({{0, 0, 0}, {10, 0, 0}}), loads, tooMany, {}, 1, sums));
    expectNear(sums, {20, 0, 0});
}

TEST(Rectangle, IsRecognisedAndLoaded) {
    // The z of each corner is its load: 2 over an area of 100 gives the volume 200. In the wedge
    // below, the load grows from 0 to 3 along x, so its centre lies at two thirds of 9.
    const geoPointArray_t square = arrayOf({{0, 0, 2}, {10, 0, 2}, {10, 10, 2}, {0, 10, 2}});
    geoPointArray_t closed = square;
    closed.Add(square[0]);
    EXPECT_TRUE(geo_points_form_rectangle(closed, 0.01));
    EXPECT_FALSE(geo_points_form_rectangle(arrayOf({{0, 0, 0}, {10, 0, 0}, {16, 8, 0}, {6, 8, 0}}), 0.01)) << "a rhombus";
    Vector_c centre;
    double area, volume;
    ASSERT_TRUE(geo_rectangle_load_centre(square, centre) && geo_rectangle_area_volume(square, area, volume));
    expectNear(centre, {5, 5, 0});
    EXPECT_EQ(volume, 200);
    ASSERT_TRUE(geo_rectangle_load_centre(arrayOf({{0, 0, 0}, {9, 0, 3}, {9, 10, 3}, {0, 10, 0}}), centre));
    expectNear(centre, {6, 5, 0}, 1e-9, "a wedge");
}

TEST(ThreePointArc, KnowsItsCircle) {
    const ThreePointArc_c half({1, 0, 0}, {0, 1, 0}, {-1, 0, 0});
    EXPECT_FALSE(half.isStraight);
    // The points run counter-clockwise, yet the normal points down. axisX leads from the centre to
    // the middle of the arc, axisY along the direction of travel there.
    expectNear(half.normal, {0, 0, -1});
    expectNear(half.axisX, {0, 1, 0});
    expectNear(half.axisY, {-1, 0, 0});
    EXPECT_NEAR(half.length, pi, 1e-9);
    // The third argument is the height over the chord's length: 0.5 * 2 = 1, to the right of the
    // chord when positive.
    const ThreePointArc_c bulge({0, 0, 0}, {2, 0, 0}, 0.5);
    expectNear(bulge.middle, {1, -1, 0});
    expectNear(bulge.centre, {1, 0, 0});
    Vector_c top;
    EXPECT_TRUE(ThreePointArc_c({-1000, 0, 0}, {-999.2, 40, 0}, {1000, 0, 0}).ProjectPoint({0, 5, 0}, top))
        << "given by a point near its end";
    expectNear(top, {0, 1000, 0}, 0.1);

    const ThreePointArc_c straight({0, 0, 0}, {1, 0, 0}, {3, 0, 0});
    Vector_c point;
    EXPECT_TRUE(straight.isStraight);
    EXPECT_EQ(straight.length, 3);
    straight.GetPointAt(0.5, point);
    expectNear(point, {1.5, 0, 0});

    Random_c random;
    for (int i = 0; i < 100; ++i) {
        const geoMatrix4x3_t at = random.System().toGlobal;
        const double radius = random.Number(0.1, 5000), sweep = random.Number(0.3, 6);
        const auto local = [&](double angle) { return TransformPoint(at, Vector_c{std::cos(angle), std::sin(angle), 0} * radius); };
        const ThreePointArc_c arc(local(0), local(sweep * random.Number(0.2, 0.8)), local(sweep));
        ASSERT_FALSE(arc.isStraight) << radius << ' ' << sweep;
        ASSERT_NEAR(arc.sweepAngle, sweep, 1e-4);
        for (const double t : {0.0, 0.25, 1.0}) {
            arc.GetPointAt(t, point);
            expectNear(point, local(t * sweep), 1e-2);
        }
        Vector_c byChord;
        arc.GetPointAt(0.5, byChord, true);
        expectNear(byChord, local(sweep / 2), 1e-2);
        ASSERT_TRUE(arc.ProjectPoint(at.t + (local(sweep / 3) - at.t) * 2, point));
        expectNear(point, local(sweep / 3), 1e-2);
        // The point opposite the arc's middle is in the gap for any sweep below a full turn, and 6
        // is the largest here.
        EXPECT_FALSE(arc.ProjectPoint(local(sweep / 2 + pi), point)) << "in the gap";
    }
}
