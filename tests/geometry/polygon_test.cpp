/*
 * Measures polygons in space and checks the results against values known from a flat star before
 * it was moved. Normal, plane distance, area, centroid and direction must not depend on where the
 * polygon lies or which corner comes first. Further tests cover straight and repeated corners,
 * outlines without area, holes, turning corners and the comparison of planes. The last one runs
 * polygons whose vertices carry attributes alongside plain ones. Reversing and dropping corners
 * happens in place, so later checks in a test see the changed polygon.
 */
#include "geometry/geo_polygon.h"

#include "geometry/geo_offset.h"
#include "geometry/geo_vertex_polygon.h"
#include "geometry_support.h"

using geometry::Distance;
using geometry::Dot;

namespace {

Vector_c centroidOf(const std::vector<Vector_c>& p) {
    Vector_c out;
    geo_polygon_centroid(out, static_cast<int>(p.size()), p.data());
    return out;
}

}  // namespace

TEST(Polygons, KeepTheirMeasuresWhereverTheyLieAndStart) {
    Random_c random;
    for (int i = 0; i < 300; ++i) {
        const std::vector<Vector_c> star = random.Star(random.Whole(3, 30));
        const int n = static_cast<int>(star.size());
        const double area = geo_polygon_signed_area_xy(n, star.data());
        if (area < 1000) continue;  // its corners may all lie on one side of the centre
        Vector_c centroid;          // the triangles from the centre add and take away by their sign
        for (int k = 0; k < n; ++k) {
            const Vector_c &a = star[k], &b = star[(k + 1) % n];
            // A triangle from the origin to a and b has its centroid at (a + b) / 3 and the signed
            // area cross / 2. The sum is divided by the whole area after the loop.
            centroid += (a + b) / 3 * (geometry::Cross(a, b).z / 2);
        }
        centroid = centroid / area;

        const geoTransformation_t system = random.System();
        std::vector<Vector_c> p = placed(star, system.toGlobal);
        std::rotate(p.begin(), p.begin() + random.Whole(0, n - 1), p.end());  // an inward corner may come first
        Vector_c normal, x, y, z;
        double distance, size;
        ASSERT_TRUE(geo_polygon_plane(n, p.data(), normal, distance));
        expectNear(normal, geoMatrixAxis(system.toGlobal, 2));
        // The star lay in z = 0, so its plane now passes through the system's origin t, and the
        // distance is t measured along the normal.
        EXPECT_NEAR(distance, Dot(normal, system.toGlobal.t), 1e-3);
        EXPECT_TRUE(geo_polygon_is_planar_default(n, p.data()));
        EXPECT_TRUE(geo_polygon_has_area(p.data(), n, size));
        EXPECT_NEAR(size, area, area * 1e-6);
        expectNear(centroidOf(p), geometry::TransformPoint(system.toGlobal, centroid), 1e-3);
        // Direction is judged from above, in x and y. A plane that stands upright counts as
        // clockwise, hence <= and not <.
        EXPECT_EQ(geo_polygon_is_clockwise(n, p.data()), normal.z <= 0);

        geo_polygon_reverse(n, p.data());
        ASSERT_TRUE(geo_polygon_axes(n, p.data(), x, y, z));
        expectNear(z, -normal, 1e-6, "a reversed polygon shows its other side");
        geo_polygon_make_counter_clockwise(n, p.data());
        // Nearly upright polygons are exempt, since from above they show almost no area to tell a
        // direction by.
        EXPECT_TRUE(std::abs(normal.z) < 1e-3 || !geo_polygon_is_clockwise(n, p.data()));
    }
}

TEST(Polygons, CornersThatDoNotCount) {
    const std::vector<Vector_c> plain = {{0, 0, 5}, {100, 0, 5}, {100, 50, 5}, {0, 50, 5}};
    // The same rectangle with two corners added on its bottom edge and its last corner repeated.
    // Averaging the corners would pull the centroid away from {50, 25, 5}.
    const std::vector<Vector_c> onEdges = {{0, 0, 5}, {20, 0, 5}, {40, 0, 5}, {100, 0, 5}, {100, 50, 5}, {0, 50, 5}, {0, 50, 5}};
    expectNear(centroidOf(plain), {50, 25, 5});
    expectNear(centroidOf(onEdges), {50, 25, 5}, 1e-6, "the first three corners lie in one line");
    Vector_c origin, x, y;
    // The first corner, at x = 20, lies between its neighbours at 0 and 100 and so gives no second
    // axis.
    const Vector_c fromEdge[] = {{20, 0, 5}, {100, 0, 5}, {100, 50, 5}, {0, 0, 5}};
    ASSERT_TRUE(geo_polygon_system_points(fromEdge, 4, origin, x, y));
    expectNear(origin, {100, 0, 5}, 0, "the first corner that turns");

    const std::vector<Vector_c> line = {{0, 0, 0}, {10, 0, 0}, {30, 0, 0}};
    EXPECT_FALSE(geo_polygon_normal(3, line.data(), x));
    // No area counts as clockwise, just as a normal with z = 0 does.
    EXPECT_TRUE(geo_polygon_is_clockwise(3, line.data()));
    EXPECT_EQ(geo_polygon_area(3, line.data()), 0);
    // Without an area to divide by, the centroid is the zero vector.
    EXPECT_EQ(centroidOf(line), Vector_c{});
    EXPECT_FALSE(geo_polygon_system_points(line.data(), 3, origin, x, y));
    // Two corners give a normal that is not a number, so callers of this function have to test for
    // it.
    EXPECT_TRUE(std::isnan(geo_polygon_normal_and_size({line[0], line[1]}).normal.z));
    // A square of side 0.05 is too small for the first function but not for the second.
    const std::vector<Vector_c> small = {{0, 0, 0}, {0.05, 0, 0}, {0.05, 0.05, 0}, {0, 0.05, 0}};
    EXPECT_FALSE(geo_polygon_normal(4, small.data(), x));
    EXPECT_TRUE(geo_polygon_unit_normal(small.data(), 4, x));
    expectNear(x, {0, 0, 1});
}

TEST(Polygons, HolesTakeTheirShare) {
    const Vector_c outer[] = {{0, 0, 0}, {100, 0, 0}, {100, 100, 0}, {0, 100, 0}};
    const Vector_c hole[] = {{50, 0, 0}, {50, 100, 0}, {100, 100, 0}, {100, 0, 0}};  // clockwise: the right half
    const Vector_c* holes[] = {hole, outer};
    const int counts[] = {4, 4};
    Vector_c out;
    geo_polygon_with_holes_centroid(out, 4, outer, 1, counts, holes);
    // 10000 * 50 less 5000 * 75, divided by the remaining 5000, gives x = 25.
    expectNear(out, {25, 50, 0});
    // Now the hole is the outline itself, running counter-clockwise. It is still taken away and
    // not added, so the direction of a hole doesn't matter.
    geo_polygon_with_holes_centroid(out, 4, outer, 1, counts, holes + 1);
    EXPECT_EQ(out, Vector_c{}) << "nothing is left";
}

TEST(Polygons, ReversalPutsTheSecondCornerFirst) {
    Vector_c square[] = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}, sliver[] = {{0, 0, 0}, {0.001, 1, 0}, {0.002, 1, 0}};
    // Returns whether the corners were reversed. The sequence 0, 1, 2, 3 becomes 1, 0, 3, 2, so an
    // index kept from before no longer fits.
    EXPECT_TRUE(geo_polygon_make_counter_clockwise(4, square));
    const Vector_c expected[] = {{0, 1, 0}, {0, 0, 0}, {1, 0, 0}, {1, 1, 0}};
    EXPECT_TRUE(std::ranges::equal(square, expected));
    EXPECT_FALSE(geo_polygon_make_counter_clockwise(4, square));
    // The sliver's signed area is about -0.0005, and it is left as it is.
    EXPECT_FALSE(geo_polygon_make_counter_clockwise(3, sliver)) << "clockwise, but too thin to matter";
}

TEST(Polygons, TurnsAgainstANormal) {
    std::vector<Vector_c> p = {{0, 0, 0}, {100, 0, 0}, {100, 100, 0}, {50, 20, 0}, {0, 100, 0}};  // one inward corner
    // Corner 3 at {50, 20, 0} is the one that turns against +z. Seen against -z the others do, so
    // the search stops at corner 0.
    EXPECT_EQ(geo_first_turn_against_normal(5, p.data(), {0, 0, 1}), 3);
    EXPECT_EQ(geo_first_turn_against_normal(5, p.data(), {0, 0, -1}), 0);
    int n = 5;
    geo_polygon_drop_vertices_along_normal(n, p.data(), {0, 0, -1});  // seen from below the inward corner turns along
    ASSERT_EQ(n, 4);
    expectNear(p[3], {0, 100, 0});

    Random_c random;
    for (int i = 0; i < 50; ++i) {  // what remains is the outline without a turn that way, and no other corner was lost
        const std::vector<Vector_c> star = random.Star(12);
        p = star;
        n = 12;
        geo_polygon_drop_vertices_along_normal(n, p.data(), {0, 0, -1});
        // Neighbours wrap round at both ends, with n added before the subtraction can go below
        // zero. Fewer than three corners have no turn to check.
        for (int k = 0; n > 2 && k < n; ++k) EXPECT_FALSE(geo_vertex_turn_ok(p[(k + n - 1) % n], p[k], p[(k + 1) % n], {0, 0, -1}));
    }
}

TEST(Polygons, PlanesAreCompared) {
    const Vector_c up = {0, 0, 1}, down = {0, 0, -1};
    // The last two arguments are the limits for distance and direction: 5 and 5.05 differ by less
    // than 0.1.
    EXPECT_TRUE(geo_planes_coincide(5, up, 5.05, up, false, 0.1, 0.01));
    EXPECT_FALSE(geo_planes_coincide(5, up, 5.05, up, true, 0.1, 0.01)) << "they don't face each other";
    // With the normal turned, the distance changes sign: -5.05 along -z is the plane z = 5.05,
    // next to z = 5 and facing it.
    EXPECT_TRUE(geo_planes_coincide(5, up, -5.05, down, true, 0.1, 0.01));
    EXPECT_FALSE(geo_planes_coincide(5, up, 5, down, false, 0.1, 0.01));

    Random_c random;
    std::vector<Vector_c> star = random.Star(8), other = star;
    double same, beside, opposite;
    ASSERT_TRUE(geo_polygons_plane_difference(8, star.data(), 8, other.data(), same));
    for (Vector_c& p : other) p.z += 3000;
    ASSERT_TRUE(geo_polygons_plane_difference(8, star.data(), 8, other.data(), beside));
    std::reverse(other.begin(), other.end());
    ASSERT_TRUE(geo_polygons_plane_difference(8, star.data(), 8, other.data(), opposite));
    EXPECT_NEAR(same, 0, 1e-6);
    EXPECT_NEAR(beside, 0.0225, 1e-6);
    // Reversal adds 0.5 to the 0.0225 that comes from the shift of 3000.
    EXPECT_NEAR(opposite, 0.5225, 1e-6);
}

TEST(Polygons, VerticesMayCarryAttributes) {
    Random_c random;
    std::vector<Vector_c> star = random.Star(9);
    // Turned round first, so that both functions for counter-clockwise order have something to do
    // and must then agree corner by corner.
    std::reverse(star.begin(), star.end());
    // The tenth record, like the tenth value below, is room for the insertion.
    std::vector<geoVertexRecord_t> records(10);
    for (int i = 0; i < 9; ++i) records[i] = {star[i], i, 0, {}};
    EXPECT_NEAR(geo_vertex_polygon_signed_area(9, records.data()), geo_polygon_signed_area_xy(9, star.data()), 1e-6);
    EXPECT_EQ(geo_vertex_polygon_make_counter_clockwise(9, records.data()), geo_polygon_make_counter_clockwise(9, star.data()));
    for (int i = 0; i < 9; ++i) EXPECT_EQ(records[i].point, star[i]);

    std::vector<int32_t> values = {10, 11, 12, 13, 14, 15, 16, 17, 18, 0};
    int n = 9;
    const geoVertexRecord_t behind = records[2];
    // False means done and true means no room. The new vertex goes behind index 1, and its point
    // comes from the very array being shifted, so it must arrive with the value it had before.
    EXPECT_FALSE(geo_vertex_polygon_insert(values.data(), records.data(), n, 1, records[5].point, 42, 10));
    // The new place in values repeats the 11 of its predecessor, and 12 moves up by one.
    EXPECT_TRUE(n == 10 && records[2].point == star[5] && records[2].second == 42 && values[2] == 11 && values[3] == 12);
    EXPECT_TRUE(geo_vertex_records_match(records[3], behind, 0, 0));
    EXPECT_TRUE(geo_vertex_polygon_insert(values.data(), records.data(), n, 1, {}, 42, 10)) << "full";
    records[3].real[3] = 0.2;
    // The limit itself still matches: a difference of 0.2 passes with 0.2 and fails with 0.1.
    EXPECT_TRUE(geo_vertex_records_match(records[3], behind, 0, 0.2) && !geo_vertex_records_match(records[3], behind, 0, 0.1));

    geoVertexRecord_t close[] = {{{0, 0, 0}}, {{0.2, 0, 0}}, {{5, 0, 0}}, {{5, 5, 0}}, {{0, 0.1, 0}}};
    // Of three vertices none is removed, although the first two are 0.2 apart. With all five, the
    // second and the last go, the last because it is 0.1 from the first across the closing edge.
    n = 3;
    EXPECT_FALSE(geo_vertex_polygon_remove_short_edges(n, close));
    EXPECT_EQ(n, 3);
    n = 5;
    EXPECT_TRUE(geo_vertex_polygon_remove_short_edges(n, close));
    EXPECT_TRUE(n == 3 && close[2].point == (Vector_c{5, 5, 0}));
}
