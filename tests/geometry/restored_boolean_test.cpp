/*
 * Checks unions, intersections and differences of flat regions, and the merging of coplanar faces,
 * mostly by comparing areas. The helpers build area lists from corner loops and measure them
 * again. Uniting and intersecting replace their second operand with the result and keep the first,
 * whereas the difference writes to a list of its own. So tests that need an operand again make a
 * fresh one or take the difference first. An empty list pointer stands for a region without area.
 */
#include "geometry/geo_restored_boolean.h"

#include <algorithm>

#include "geometry/geo_offset.h"
#include "geometry/geo_polyboolean.h"
#include "geometry/geo_polymesh_builders.h"
#include "geometry_support.h"

using namespace geometry;

namespace {

// Runs counterclockwise from the lower left corner, in the plane z = 0.
std::vector<Vector_c> rectangle(double x, double y, double width, double height) {
    return {{x, y, 0}, {x + width, y, 0}, {x + width, y + height, 0}, {x, y + height, 0}};
}

geoAreaList_t listOf(const std::vector<Vector_c>& outline, std::vector<Vector_c> hole = {}) {
    geoAreaList_t list = geo_area_list_new();
    PolygonWithHoles_c polygon{Polygon_c(outline), {}};
    if (!hole.empty()) polygon.holes.emplace_back(hole);
    AddPolygonToAreaList(polygon, *list);
    return list;
}

// The normal's magnitude is twice the area, hence the halves. Being a magnitude, it does not
// depend on the turn of a loop, so a hole is subtracted whichever way it runs.
double sizeOf(const std::vector<PolygonWithHoles_c>& polygons) {
    double size = 0;
    for (const PolygonWithHoles_c& polygon : polygons) {
        size += polygon.outer.normalMagnitude / 2;
        for (const Polygon_c& hole : polygon.holes) size -= hole.normalMagnitude / 2;
    }
    return size;
}

double sizeOf(const geoAreaList_t& list) { return sizeOf(AreaListToPolygons(list.get())); }

double distanceToOutline(const Vector_c& point, const std::vector<Vector_c>& outline) {
    double nearest = 1e300;
    for (size_t i = 0; i < outline.size(); ++i) {
        // The modulo closes the loop: the last edge leads from the last corner back to the first.
        const Vector_c edge[] = {outline[i], outline[(i + 1) % outline.size()]};
        nearest = std::min(nearest, geo_point_segment_distance(edge, point));
    }
    return nearest;
}

}  // namespace

TEST(PolyBoolean, GridIsAsFineAsTheExtremaAllow) {
    PolyBooleanGrid_t grid;
    EXPECT_TRUE(ComputePolyBooleanGridScaling({{0, 0, 0}, {100, 50, 0}}, grid));
    // The offset moves the middle of the extent, (50, 25), to the origin.
    EXPECT_EQ(grid.offset, (Vector_c{-50, -25, 0}));
    // Both axes use the same number of grid steps from the middle to the border: 50 * 10485 and 25
    // * 20970 are both 524250.
    EXPECT_EQ(grid.scaleX, 10485);
    EXPECT_EQ(grid.scaleY, 20970);
    for (const Vector_c& max : {Vector_c{0, 0, 0}, Vector_c{100, 0, 0}, Vector_c{100, 300'000, 0}}) {
        EXPECT_FALSE(ComputePolyBooleanGridScaling({{}, max}, grid));
        // The grid is shared by all rounds. The first extent is a single point and may leave the
        // scale of 10485 in place or set it to 1; the other two, with a width, must set it to 1.
        EXPECT_EQ(grid.scaleX, max.x || grid.scaleX == 1 ? 1 : 10485);
    }
}

TEST(RestoredBoolean, AreasAddUpAndVerticesStayOnTheInput) {
    Random_c random;
    for (int run = 0; run < 60; ++run) {
        // Far from the origin, with holes in every other one.
        const Vector_c at{random.Number(-1e6, 1e6), random.Number(-1e6, 1e6), 0},
            by{random.Number(-3000, 3000), random.Number(-3000, 3000), 0};
        std::vector<Vector_c> outlines[] = {random.Star(random.Whole(8, 60), 2000), random.Star(random.Whole(3, 60))}, hole;
        for (Vector_c& p : outlines[0]) p += at;
        for (Vector_c& p : outlines[1]) p += at + by;
        // Centred on the star's own middle, so it moves along when the star is placed far away.
        if (run % 2) hole = rectangle(at.x - 200, at.y - 150, 400, 300);
        // Builds a new list on each call, because the operations below overwrite their second
        // operand and the areas are needed from untouched input.
        const auto a = [&] { return listOf(outlines[0], hole); };
        const auto b = [&] { return listOf(outlines[1]); };
        const double sizeA = sizeOf(a()), sizeB = sizeOf(b());

        geoAreaList_t first = a(), united = b(), common = b(), rest;
        ASSERT_TRUE(UniteIntoAreaListByPolyBoolean(first.get(), united, 0.25));
        ASSERT_TRUE(IntersectAreaListsByPolyBoolean(first, common, 0.25));
        ASSERT_TRUE(AreaListBooleanByPolyBooleanRestored(a().get(), b().get(), rest, 0.25, geoDifference));
        // Relative to the input, since the areas vary a lot between runs.
        const double tolerance = 1e-4 * (sizeA + sizeB);
        // What both regions cover is counted twice in the sum of their areas, so union and
        // intersection together must give that sum. In the same way the difference and the
        // intersection must give the first region.
        EXPECT_NEAR(sizeOf(united) + sizeOf(common), sizeA + sizeB, tolerance) << run;
        EXPECT_NEAR(sizeOf(rest) + sizeOf(common), sizeA, tolerance) << run;

        for (const PolygonWithHoles_c& polygon : AreaListToPolygons(united.get())) {
            EXPECT_GT(polygon.outer.normal.z, 0);
            // A corner of the union is either an input corner or a crossing of two edges, so it
            // lies on one of the outlines. The limit of 1e-6 is far below the 0.25 passed to the
            // operation, so rounding to a grid must not show. Only outer loops are measured, as
            // corners of holes may come from the rectangle.
            for (const Vector_c& p : polygon.outer.points)
                EXPECT_LT(std::min(distanceToOutline(p, outlines[0]), distanceToOutline(p, outlines[1])), 1e-6) << run;
        }
    }
}

TEST(RestoredBoolean, RegionsThatShareEdgesAndCorners) {
    // Rectangles of whole cells, united and cut: they lie side by side, touch in corners, leave holes that touch the outline. What they
    // cover is counted cell by cell.
    Random_c random;
    constexpr int cells = 12;
    constexpr double cell = 137.3;
    for (int run = 0; run < 60; ++run) {
        geoMatrix4x3_t turned;
        geo_matrix_identity(turned);
        // Even runs get the angle 0, skip the branch and keep the identity, so edges parallel to
        // the axes are tested as well as turned ones.
        if (const double angle = run % 2 ? random.Number(0, 7) : 0)
            turned = CoordinateSystem({random.Number(-1e5, 1e5), random.Number(-1e5, 1e5), 0}, {std::cos(angle), std::sin(angle), 0},
                                      {-std::sin(angle), std::cos(angle), 0})
                         .toGlobal;
        bool covered[2][cells][cells] = {};
        geoAreaList_t regions[2];
        for (int region = 0; region < 2; ++region)
            for (int i = 0; i < 12; ++i) {
                const int x = random.Whole(0, cells - 1), y = random.Whole(0, cells - 1);
                // Cut off at the border of the field, which also keeps the writes to covered
                // inside the array.
                const int width = std::min(random.Whole(1, 5), cells - x), height = std::min(random.Whole(1, 5), cells - y);
                // The cells of one column lie next to each other in memory, so a single fill marks
                // the whole height. Cells that are already marked stay marked and count once, as
                // in a union.
                for (int u = x; u < x + width; ++u) std::fill_n(&covered[region][u][y], height, true);
                const geoAreaList_t added = listOf(placed(rectangle(x * cell, y * cell, width * cell, height * cell), turned));
                // The region starts out as an empty pointer, so the first rectangle is united into
                // nothing.
                ASSERT_TRUE(UniteIntoAreaListByPolyBoolean(added.get(), regions[region], 0.25));
            }
        int sizes[2] = {}, common = 0;
        for (int x = 0; x < cells; ++x)
            for (int y = 0; y < cells; ++y) {
                sizes[0] += covered[0][x][y];
                sizes[1] += covered[1][x][y];
                common += covered[0][x][y] && covered[1][x][y];
            }
        for (int region = 0; region < 2; ++region) ASSERT_NEAR(sizeOf(regions[region]) / (cell * cell), sizes[region], 0.01) << run;
        geoAreaList_t rest;
        // Has to come before the intersection, which overwrites the second region.
        ASSERT_TRUE(AreaListBooleanByPolyBooleanRestored(regions[0].get(), regions[1].get(), rest, 0.25, geoDifference));
        ASSERT_NEAR(sizeOf(rest) / (cell * cell), sizes[0] - common, 0.01) << run;
        ASSERT_TRUE(IntersectAreaListsByPolyBoolean(regions[0], regions[1], 0.25));
        ASSERT_NEAR(sizeOf(regions[1]) / (cell * cell), common, 0.01) << run;
    }
}

TEST(RestoredBoolean, AnswersWhereTheKitRefuses) {
    // 300 m wide and 600 m away: no place on the grid.
    geoAreaList_t a = listOf(rectangle(6e5, 0, 3e5, 1000)), b = listOf(rectangle(8e5, 0, 3e5, 1000)), none,
                  far = listOf(rectangle(0, 0, 10, 10));
    EXPECT_FALSE(AreaListBooleanByPolyBoolean(a.get(), b.get(), none, geoUnion));
    geoAreaList_t united = listOf(rectangle(8e5, 0, 3e5, 1000));
    // The same operands that were refused above: from x 6e5 to 1.1e6 and 1000 high, which makes
    // 5e8.
    EXPECT_TRUE(UniteIntoAreaListByPolyBoolean(a.get(), united, 0.25));
    EXPECT_NEAR(sizeOf(united), 5e8, 1);
    EXPECT_TRUE(
        UniteIntoAreaListByPolyBoolean(listOf(rectangle(7e5, 0, 1e5, 2000), rectangle(7.5e5, 500, 1000, 1000)).get(), united, 0.25));
    // The part above y 1000 adds 1e5 * 1000 = 1e8. The hole reaches from y 500 to 1500, but its
    // lower half was covered before, so only 1000 * 500 = 5e5 stays open.
    EXPECT_NEAR(sizeOf(united), 6e8 - 5e5, 1) << "of a hole only that is left which nothing else covers";
    EXPECT_TRUE(IntersectAreaListsByPolyBoolean(a, b, 0.25));
    EXPECT_NEAR(sizeOf(b), 1e8, 1);
    b = listOf(rectangle(6e5, 2000, 3e5, 1000));
    // Having nothing in common is a success: the call answers true and leaves an empty pointer as
    // the result.
    EXPECT_TRUE(IntersectAreaListsByPolyBoolean(a, b, 0.25));
    EXPECT_FALSE(b) << "nothing in common";
    EXPECT_NEAR(sizeOf(a), 3e8, 1) << "the first operand stays";

    a = listOf(rectangle(20, 20, 10, 10));
    EXPECT_TRUE(IntersectAreaListsByPolyBoolean(a, far, 0.25));
    EXPECT_FALSE(far) << "nothing in common";
    EXPECT_TRUE(UniteIntoAreaListByPolyBoolean(a.get(), far, 0.25)) << "into nothing";
    EXPECT_NEAR(sizeOf(far), 100, 1e-6);
}

TEST(RestoredBoolean, LongFloorsKeepTheirCorners) {  // where the grid only has whole millimetres
    const geoAreaList_t a = listOf(rectangle(0.45, 0.45, 250'000, 2000));
    geoAreaList_t united = listOf(rectangle(100'000.5, 500.5, 250'000, 2000));
    ASSERT_TRUE(UniteIntoAreaListByPolyBoolean(a.get(), united, 0.25));
    // Both floors measure 5e8; the overlap is counted once. A corner rounded by just 0.05 would
    // shift an edge about 150,000 long and change the area by some 7,500, far more than the 1e-3
    // allowed.
    EXPECT_NEAR(sizeOf(united), 1e9 - (250'000.45 - 100'000.5) * (2000.45 - 500.5), 1e-3);
}

TEST(RestoredBoolean, SpikyOutlinesLeaveThousandsOfHoles) {
    Random_c random;
    const auto a = random.Star(700), b = placed(random.Star(700), {.t = {1234, 567, 0}});
    geoAreaList_t byKit;
    ASSERT_TRUE(AreaListBooleanByPolyBooleanRestored(listOf(a).get(), listOf(b).get(), byKit, 0.25, geoUnion));
    // A second, separate way to compute the same union; the two net areas must agree to one part
    // in ten thousand.
    const geoAreaList_t own = geo_polygon_boolean(700, a.data(), 700, b.data(), geoUnion);
    EXPECT_GT(AreaListToPolygons(byKit.get()).at(0).holes.size(), 2000u);
    EXPECT_GT(AreaListToPolygons(own.get()).at(0).holes.size(), 2000u);
    EXPECT_NEAR(geo_area_list_net_area(*byKit) / geo_area_list_net_area(*own), 1, 1e-4);
}

TEST(CoplanarUnion, MakesOneFaceOfMany) {
    Random_c random;
    for (int run = 0; run < 10; ++run) {
        // A floor of tiles around a hole, in any plane. Its first corner turns inward: that must not turn the floor over.
        const geoMatrix4x3_t at = random.System().toGlobal;
        // An L of area 7500. The square of 50 by 50 added after the loop fills its notch, and
        // together they replace tile 0.
        std::vector<PolygonWithHoles_c> tiles{
            {Polygon_c(placed({{50, 50, 0}, {50, 100, 0}, {0, 100, 0}, {0, 0, 0}, {100, 0, 0}, {100, 50, 0}}, at)), {}}};
        for (int i = 0; i < 25; ++i)
            if (i != 0 && i != 12) tiles.push_back({Polygon_c(placed(rectangle(i % 5 * 100, i / 5 * 100, 100, 100), at)), {}});
        tiles.push_back({Polygon_c(placed(rectangle(50, 50, 50, 50), at)), {Polygon_c()}});  // an empty hole is none
        const auto floor = MergeCoplanarPolygons(tiles);
        ASSERT_EQ(floor.size(), 1u);
        ASSERT_EQ(floor[0].holes.size(), 1u);
        // The floor is 500 by 500 and tile 12, the middle one, is left out: 250,000 - 10,000.
        EXPECT_NEAR(sizeOf(floor), 24e4, 1e-3);
        expectNear(floor[0].outer.normal, tiles[0].outer.normal);
    }
    // Two points span no plane; with such a polygon first, nothing is united, although the second
    // one is sound.
    EXPECT_TRUE(UniteCoplanarPolygons({{Polygon_c({{0, 0, 0}, {1, 0, 0}}), {}}, {Polygon_c(rectangle(0, 0, 9, 9)), {}}}).empty());
}

TEST(CoplanarUnion, KeepsPlanesApart) {
    // Three planes through one point: all are as far from the origin.
    const std::vector<Vector_c> level = rectangle(0, 0, 100, 100);
    std::vector<Vector_c> upright, side;
    for (const Vector_c& p : level) {
        upright.push_back({p.x, 0, p.y});
        side.push_back({0, p.x, p.y});
    }
    const std::vector<PolygonWithHoles_c> faces{
        {Polygon_c(level), {}}, {Polygon_c(upright), {}}, {Polygon_c(side), {}}, {Polygon_c(rectangle(100, 0, 100, 100)), {}}};
    // The first and the last face both lie in z = 0 and form one group; by outline each face stays
    // on its own.
    EXPECT_EQ(GroupCoplanarPolygons(faces).size(), 3u);
    EXPECT_EQ(GroupCoplanarPolygons(faces, geoGroupByOutline).size(), 4u);
    EXPECT_NEAR(sizeOf(MergeCoplanarPolygons(faces)), 4e4, 1e-6);

    // Each face is 5 from the origin along its own normal, so only the opposite normals tell the
    // two planes apart.
    const Polygon_c top({{0, 0, 5}, {100, 0, 5}, {0, 100, 5}}), bottom({{0, 0, -5}, {0, 100, -5}, {100, 0, -5}});
    EXPECT_EQ(MergeCoplanarPolygons({{top, {}}, {bottom, {}}}).size(), 2u) << "the sides of a plate around the origin";
    // The slopes fall 50 over 9000 to either side of a common ridge, so their normals differ by
    // only about 0.6 degrees. That must still be enough to keep them separate.
    const Polygon_c east({{0, 0, 50}, {9000, 0, 0}, {0, 9000, 50}}), west({{0, 0, 50}, {0, 9000, 50}, {-9000, 0, 0}});
    EXPECT_EQ(MergeCoplanarPolygons({{east, {}}, {west, {}}}).size(), 2u) << "the slopes of a flat roof";
}
