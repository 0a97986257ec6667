/*
 * Builds lists of areas with holes, reads them back and combines them as union, intersection and
 * difference. Few results are compared point by point: the random tests rely on areas that must
 * add up, first on an exact grid, then with corners shifted slightly, then on irregular outlines,
 * and their tolerances grow accordingly. Helpers turn polygons into lists, run an operation along
 * with checks of its status and of the list's inner structure, and write the loops of each area as
 * digits. The last tests cover how two areas lie to each other and cutting a square along a
 * polyline.
 */
#include <algorithm>
#include <cmath>

#include "geometry/geo_area_list_check.h"
#include "geometry/geo_boolean.h"
#include "geometry/geo_polygon_split.h"
#include "geometry_support.h"

namespace {

using Polygon_t = std::vector<Vector_c>;

int countOf(const Polygon_t& points) { return static_cast<int>(points.size()); }
// Counter-clockwise from the corner (x1, y1). Index 0 is the lowest corner and index 2 the
// highest, which the overlap computed for random rectangles relies on.
Polygon_t rectangle(double x1, double y1, double x2, double y2) { return {{x1, y1, 0}, {x2, y1, 0}, {x2, y2, 0}, {x1, y2, 0}}; }
// A null list stands for no area at all, as when nothing is left of a difference.
double areaOf(const geoAreaList_t& list) { return list ? geo_area_list_net_area(*list) : 0; }
double areaOf(const Polygon_t& polygon) { return areaOf(geo_area_list_from_polygon(countOf(polygon), polygon.data())); }

// Each result passes through the checks here, so the tests need to look only at areas and shapes.
// They run for a null result as well, and are expected to pass there.
geoAreaList_t combined(const Polygon_t& a, const Polygon_t& b, int operation) {
    geoAreaList_t result = geo_polygon_boolean(countOf(a), a.data(), countOf(b), b.data(), operation);
    EXPECT_EQ(geo_boolean_status_get(), 1);
    EXPECT_TRUE(CheckAreaListInternals(result.get(), false, false, false));
    return result;
}

// The number of loops of each area, as digits.
std::string shapeOf(const geoAreaList_t& list) {
    // A plate with four holes followed by a plain area gives "51". The digits are unambiguous only
    // while an area has fewer than ten loops.
    std::string shape;
    Polygon_t points;
    geo_area_cursor_a cursor = geo_area_cursor_new(list.get());
    while (geo_area_cursor_next_area(cursor)) {
        int loops = 0;
        while (geo_area_cursor_next_loop(cursor, points)) ++loops;
        shape += std::to_string(loops);
    }
    return shape;
}

}  // namespace

TEST(AreaList, ReadsBackWhatWasBuilt) {
    const Polygon_t square = rectangle(0, 0, 10, 10), hole = rectangle(4, 4, 6, 6), other = rectangle(20, 0, 30, 5);
    geoAreaList_t list = geo_area_list_from_polygon(4, square.data());
    // The hole is added while the list has a single area, so pAreas can only be the square. Its
    // points go in reversed, against the direction of the outer loop.
    geo_loop_fill_reversed(*geo_loop_new(*list->pAreas, true), 4, hole.data());
    geo_loop_fill(*geo_loop_new(*geo_area_new(*list), false), 4, other.data());

    EXPECT_EQ(shapeOf(list), "21") << "the oldest area first";
    Polygon_t points;
    geo_area_cursor_a cursor = geo_area_cursor_new(list.get());
    ASSERT_TRUE(geo_area_cursor_next_area(cursor) && geo_area_cursor_next_loop(cursor, points));
    // Reading begins with the last point that was filled in, so the square comes back turned by
    // one corner. The reversed hole comes back as 0, 3, 2, 1.
    EXPECT_EQ(points, (Polygon_t{square[3], square[0], square[1], square[2]}));
    ASSERT_TRUE(geo_area_cursor_next_loop(cursor, points));
    EXPECT_EQ(points, (Polygon_t{hole[0], hole[3], hole[2], hole[1]}));
    // 100 for the square, less 4 for its hole, plus 50 for the other area.
    EXPECT_EQ(geo_area_list_net_area(*list), 146);

    // The cursor has not moved on to the second area, so this is the square with its hole.
    const geo_area_a& area = *cursor.pArea;
    // Points on an edge count as outside, and the edge has some width: 3.96 is 0.04 short of the
    // hole at 4 and is already refused.
    for (const auto& [point, inside] : {std::pair(Vector_c{2, 2, 0}, true), {{5, 5, 0}, false}, {{0, 5, 0}, false}, {{3.96, 5, 0}, false}})
        EXPECT_EQ(geo_point_in_area(point, area), inside) << point.x;

    geo_area_list_move(*list, {100, 0, 0});
    geometry::Extrema_c box;
    ASSERT_TRUE(geo_area_list_get_extrema(*list, box));
    EXPECT_EQ(box.min, (Vector_c{100, 0, 0}));
    EXPECT_EQ(box.max, (Vector_c{130, 10, 0}));
    // The copy is taken after the move, so it equals the area where it now lies. The list holds a
    // second area, and the two lists must therefore differ.
    const geoAreaList_t copy = geo_area_list_from_area(geo_area_copy(area));
    EXPECT_EQ(geo_area_compare(copy->pAreas, &area), geoListEqual);
    EXPECT_EQ(geo_area_list_compare(copy.get(), list.get()), geoListOtherAreas);
}

TEST(AreaList, OutlinesAreCleaned) {
    // Three points have to go: (5, 0) lies on a straight edge, (10.05, 0.05) nearly repeats the
    // corner before it, and the last repeats the first. That leaves the four corners of the
    // square.
    Polygon_t outline = {{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {10.05, 0.05, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}};
    int n = countOf(outline);
    EXPECT_TRUE(geo_polygon_clean(n, outline.data()));
    EXPECT_EQ(geo_loop_points_compare(n, outline.data(), 4, rectangle(0, 0, 10, 10).data()), geoListEqual);
    Polygon_t line = {{0, 0, 0}, {5, 5, 0}, {10, 10, 0}, {3, 3, 0}};
    // The count is read and written by the call, so it has to be set again for the new points.
    n = 4;
    EXPECT_FALSE(geo_polygon_clean(n, line.data()));
}

// Rectangles on a coarse grid share edges, parts of edges and corners, as plates and panels do.
TEST(AreaBoolean, IsExactForRectanglesThatTouch) {
    Random_c random;
    const auto any = [&] {
        const int x = random.Whole(0, 4), y = random.Whole(0, 4);
        return rectangle(x * 100, y * 100, (x + random.Whole(1, 3)) * 100, (y + random.Whole(1, 3)) * 100);
    };
    for (int i = 0; i < 1000; ++i) {
        const Polygon_t a = any(), b = any();
        const double width = std::min(a[2].x, b[2].x) - std::max(a[0].x, b[0].x),
                     height = std::min(a[2].y, b[2].y) - std::max(a[0].y, b[0].y);
        // Both measures must be positive before they are multiplied. Rectangles that are 100 apart
        // in x and in y would otherwise share -100 * -100 = 10000.
        const double common = width > 0 && height > 0 ? width * height : 0;
        ASSERT_NEAR(areaOf(combined(a, b, geoIntersection)), common, 1e-6) << i;
        ASSERT_NEAR(areaOf(combined(a, b, geoUnion)), areaOf(a) + areaOf(b) - common, 1e-6) << i;
        ASSERT_NEAR(areaOf(combined(a, b, geoDifference)), areaOf(a) - common, 1e-6) << i;
    }
}

// The same as they come out of a model that was measured, moved and turned.
TEST(AreaBoolean, AddsUpForEdgesThatNearlyMeet) {
    Random_c random;
    for (const double inexact : {0.02, 0.06, 0.2})
        for (int i = 0; i < 500; ++i) {
            const auto any = [&] {
                const int x = random.Whole(0, 4), y = random.Whole(0, 4);
                Polygon_t p = rectangle(x * 100, y * 100, (x + random.Whole(1, 3)) * 100, (y + random.Whole(1, 3)) * 100);
                // Each corner is shifted on its own, so edges that would coincide end up slightly
                // skew to each other. The 1e6 in x adds the rounding of large coordinates.
                for (Vector_c& corner : p) corner += {1e6 + random.Number(-inexact, inexact), random.Number(-inexact, inexact), 0};
                return p;
            };
            const Polygon_t a = any(), b = any();
            // The overlap is measured here, not computed from the corners. Union plus overlap must
            // give both areas, and difference plus overlap the first, so an error in one operation
            // shows in a sum. The 100 allowed is one percent of the smallest rectangle.
            const double common = areaOf(combined(a, b, geoIntersection));
            ASSERT_NEAR(areaOf(combined(a, b, geoUnion)) + common, areaOf(a) + areaOf(b), 100) << inexact << ' ' << i;
            ASSERT_NEAR(areaOf(combined(a, b, geoDifference)) + common, areaOf(a), 100) << inexact << ' ' << i;
        }
}

// Corners on a grid meet corners and edges of the other outline in every way; every fourth pair is nearly the same outline twice.
TEST(AreaBoolean, AddsUpWhereCornersMeetCorners) {
    Random_c random;
    const auto moved = [&random](Polygon_t p, double by) {
        for (Vector_c& corner : p) corner += {random.Number(-by, by), random.Number(-by, by), 0};
        return p;
    };
    const auto any = [&random] {
        Polygon_t p = random.Star(random.Whole(3, 10), 150, 400);
        const Vector_c by{random.Whole(0, 5) * 100.0, random.Whole(0, 5) * 100.0, 0};
        // Rounding to the grid can make corners coincide or flatten an outline. What is left with
        // less than 5000, half a grid square, is skipped below.
        for (Vector_c& corner : p) corner = Vector_c{std::round(corner.x / 100), std::round(corner.y / 100), 0} * 100 + by;
        return p;
    };
    for (const double inexact : {0.0, 0.02, 0.2})
        for (int i = 0; i < 500; ++i) {
            // For i = 0, 4, 8 and so on b is a itself, shifted once more; with inexact at 0 the
            // two are identical.
            const Polygon_t a = moved(any(), inexact), b = moved(i % 4 ? any() : a, inexact);
            if (areaOf(a) < 5000 || areaOf(b) < 5000) continue;
            const double common = areaOf(combined(a, b, geoIntersection));
            ASSERT_NEAR(areaOf(combined(a, b, geoUnion)) + common, areaOf(a) + areaOf(b), 600) << inexact << ' ' << i;
            ASSERT_NEAR(areaOf(combined(a, b, geoDifference)) + common, areaOf(a), 600) << inexact << ' ' << i;
        }
}

TEST(AreaBoolean, AreasAddUpForRandomOutlines) {
    Random_c random;
    for (int i = 0; i < 300; ++i) {
        const Polygon_t a = random.Star(random.Whole(3, 60), 1000, 5000);
        Polygon_t b = random.Star(random.Whole(3, 60), 1000, 5000);
        const Vector_c by{random.Number(-4000, 4000), random.Number(-4000, 4000), 0};
        for (Vector_c& p : b) p += by;
        // The allowance is a strip 0.05 wide along a boundary of 200000, which makes 10000.
        const double common = areaOf(combined(a, b, geoIntersection)), snapped = 0.05 * 200000;  // along the boundaries
        ASSERT_NEAR(areaOf(combined(a, b, geoUnion)) + common, areaOf(a) + areaOf(b), snapped) << i;
        ASSERT_NEAR(areaOf(combined(a, b, geoDifference)) + common, areaOf(a), snapped) << i;
    }
}

TEST(AreaBoolean, KeepsHolesAndSeparateAreas) {
    const Polygon_t plate = rectangle(0, 0, 100, 100);
    EXPECT_EQ(shapeOf(combined(plate, rectangle(100, 0, 200, 100), geoUnion)), "1") << "side by side";
    EXPECT_EQ(shapeOf(combined(plate, rectangle(100, 100, 200, 200), geoUnion)), "11") << "corner to corner";
    EXPECT_EQ(shapeOf(combined(plate, rectangle(40, 40, 60, 60), geoDifference)), "2") << "a hole";
    EXPECT_EQ(shapeOf(combined(plate, rectangle(40, -10, 60, 110), geoDifference)), "11") << "cut through";
    EXPECT_EQ(combined(plate, rectangle(-10, -10, 110, 110), geoDifference), nullptr);

    // A row of holes, of which a strip then takes some; what lies apart stays.
    geoAreaList_t list;
    // Works on the list in place. The list starts out null, so the first union has to create it.
    const auto change = [&list](const Polygon_t& p, int operation) { return geo_area_list_add_polygon(list, 4, p.data(), operation); };
    EXPECT_TRUE(change(plate, geoUnion));
    // x takes the values 10, 30, 50 and 70, which makes four holes of 10 by 20, 200 each. With the
    // outline that is five loops, the 5 in "51".
    for (int x = 10; x < 90; x += 20) EXPECT_TRUE(change(rectangle(x, 40, x + 10, 60), geoDifference));
    EXPECT_TRUE(change(rectangle(300, 0, 310, 10), geoUnion));
    EXPECT_EQ(shapeOf(list), "51");
    EXPECT_NEAR(areaOf(list), 10000 - 4 * 200 + 100, 1e-6);
    // The strip is 45 long, but the holes at 10 to 20 and 30 to 40 are already gone. It removes
    // only 25 * 10.
    EXPECT_TRUE(change(rectangle(0, 45, 45, 55), geoDifference));
    EXPECT_NEAR(areaOf(list), 10000 - 4 * 200 + 100 - 10 * 25, 1e-6) << "the strip runs over two holes";
    EXPECT_FALSE(change(rectangle(-10, -10, 400, 110), geoDifference)) << "nothing is left";
}

TEST(AreaBoolean, TellsHowAreasLie) {
    const auto relation = [](const Polygon_t& a, const Polygon_t& b) {
        const geoAreaList_t first = geo_area_list_from_polygon(4, a.data()), second = geo_area_list_from_polygon(4, b.data());
        // The extrema of both lists are brought up to date before the areas are compared. The
        // lists stay in local variables because the call works on areas they hold.
        geo_area_list_update_extrema(*first);
        geo_area_list_update_extrema(*second);
        return SolveAreaSpatialRelation(*first->pAreas, *second->pAreas);
    };
    const Polygon_t square = rectangle(0, 0, 10, 10);
    EXPECT_EQ(relation(square, rectangle(20, 0, 30, 10)), geoRelationApart);
    EXPECT_EQ(relation(square, rectangle(10, 0, 30, 10)), geoRelationTouching);
    EXPECT_EQ(relation(square, rectangle(5, 5, 30, 30)), geoRelationOverlapping);
    EXPECT_EQ(relation(square, rectangle(-5, -5, 30, 30)), geoRelationFirstInside);
    EXPECT_EQ(relation(square, rectangle(2, 2, 3, 3)), geoRelationSecondInside);
}

TEST(PolygonSplit, CutsOnlyWhereThePolylineRuns) {
    const Polygon_t square = rectangle(0, 0, 100, 100);
    const struct {
        Polygon_t line;
        bool cuts;
    } cases[] = {
        {{{30, -100, 0}, {30, 200, 0}, {200, 200, 0}, {200, -100, 0}}, true},
        {{{200, 50, 0}, {200, 200, 0}, {-100, 200, 0}, {-100, 50, 0}}, false},  // its closing segment crosses the square
        {{{50, 50, 0}, {50, 200, 0}, {200, 200, 0}, {200, -100, 0}}, false},    // it begins inside
        {{{50, -100, 0}, {50, 200, 0}}, false},
        {{{200, -100, 0}, {200, 200, 0}}, false},
    };
    // The first line runs through the square at x = 30 and goes on around it outside. The two
    // lines of only two points are expected not to cut, though one of them crosses the whole
    // square.
    for (const auto& [line, cuts] : cases) {
        geoAreaList_t parts;
        EXPECT_EQ(geometry::SplitPolygonByLine(4, square.data(), countOf(line), line.data(), parts), cuts) << line[0].x;
        if (!cuts) continue;
        geo_area_cursor_a cursor = geo_area_cursor_new(parts.get());
        Polygon_t part;
        // The order counts: the part from x = 30 to 100 comes first, then the one from 0 to 30.
        for (const double area : {7000, 3000}) {
            ASSERT_TRUE(geo_area_cursor_next_area(cursor) && geo_area_cursor_next_loop(cursor, part));
            EXPECT_NEAR(areaOf(part), area, 1e-6);
        }
    }
}
