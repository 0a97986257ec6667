/*
 * Checks bounded planes with holes, convex hulls, segment helpers and a list with a built-in
 * cursor against hand-worked coordinates. The plane tests share one plate at y = 5, so a point's
 * distance from the plane is its y less 5 and the rest can be read off in x and z. Several calls
 * write into their arguments or move the list's cursor, so the order of statements in those tests
 * matters. Tables of cases run through one loop each, and random points serve to fill the hull.
 */
#include "geometry/geo_plane.h"

#include "geometry/geo_polygon_record.h"
#include "geometry/geo_segment.h"
#include "geometry_support.h"

using namespace geometry;

namespace {

Plane_c plate() {  // upright, with a hole
    // The second vertex lies on the straight edge from x = 0 to x = 100, so the first three
    // vertices alone span no plane.
    Plane_c face({{0, 5, 0}, {50, 5, 0}, {100, 5, 0}, {100, 5, 100}, {0, 5, 100}});
    face.Holes().Add(arrayOf({{40, 5, 40}, {60, 5, 40}, {60, 5, 60}, {40, 5, 60}}));
    return face;
}

}  // namespace

TEST(PlaneFace, FindsPointsInsideAndTheNearest) {
    const Plane_c face = plate();
    // The hole runs from 40 to 60 in x and z, and its rim belongs to the face. {20, 9, 30} is 4
    // off the plane, within the 10 allowed, and its nearest point is its projection. {50, 0, 58}
    // falls in the hole, 2 from the rim at z = 60.
    const struct {
        Vector_c point;
        bool inside;
        int hole;
        Vector_c nearest;
    } cases[] = {
        {{20, 9, 30}, true, 0, {20, 5, 30}},    {{50, 5, 45}, false, 1, {50, 5, 40}}, {{60, 5, 50}, true, 0, {60, 5, 50}},
        {{120, 5, 50}, false, 0, {100, 5, 50}}, {{50, 0, 58}, false, 1, {50, 5, 60}},
    };
    for (const auto& c : cases) {
        // Starts at -1 so that the expected 0 proves the call wrote it, even for a point in no
        // hole.
        int hole = -1;
        bool inside;
        Vector_c nearest;
        EXPECT_EQ(face.IsPointInside(c.point, 0.01, 10, &hole), c.inside) << c.point.x;
        EXPECT_EQ(hole, c.hole);
        ASSERT_TRUE(face.GetNearestPoint(c.point, 0.01, nearest, inside));
        EXPECT_EQ(inside, c.inside);
        expectNear(nearest, c.nearest);
    }
    bool offPlane = false;
    // The same point as in the first case, 4 off the plane, now fails because the limit is 1. The
    // hole argument may be null.
    EXPECT_FALSE(face.IsPointInside({20, 9, 30}, 0.01, 1, nullptr, &offPlane));
    EXPECT_TRUE(offPlane);

    geoPointArray_t points = arrayOf({{1, 2, 3}});
    // A failed projection must leave the points as they were, which the next check compares
    // exactly.
    EXPECT_FALSE(Plane_c({{0, 0, 0}, {1, 0, 0}}).ProjectPoints(points)) << "two vertices make no plane";
    EXPECT_EQ(points[0], (Vector_c{1, 2, 3}));
}

TEST(PlaneFace, MayBeginWithANearlyStraightCorner) {
    // The corner at x = 500 sticks out by 0.001 between neighbours 500 away on either side, so a
    // normal taken from that corner alone would rest on a tiny cross product.
    const Plane_c face({{500, -0.001, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}, {0, 0, 0}});
    EXPECT_TRUE(face.IsPointInside({300, 300, 0}, 0.01, 1));
    Vector_c hit;
    double t;
    ASSERT_TRUE(face.GetLineIntersection({300, 300, -50}, {300, 300, 50}, hit, t));
    expectNear(hit, {300, 300, 0});
}

TEST(PlaneFace, CrossesLinesAndOtherFaces) {
    // The floor cuts at z = 20, below the hole, so the cut across the plate stays in one piece.
    // With the side at x = 30, the three planes meet in {30, 5, 20}.
    const Plane_c upright = plate(), floor({{-50, -50, 20}, {150, -50, 20}, {150, 50, 20}, {-50, 50, 20}}),
                  side({{30, -50, -50}, {30, 50, -50}, {30, 50, 150}, {30, -50, 150}});
    std::vector<Segment_t> segments;
    ASSERT_EQ(upright.GetIntersectionSegments(floor, segments, 0.01), 1);
    // The direction is part of the result: the segment runs towards -x, like the cross product of
    // the upright's normal (0, -1, 0) and the floor's (0, 0, 1).
    expectNear(segments[0].start, {100, 5, 20});
    expectNear(segments[0].end, {0, 5, 20});
    Vector_c common;
    ASSERT_TRUE(upright.GetCommonPointInside(floor, side, common));
    expectNear(common, {30, 5, 20});
    geoPointArray_t hits;
    ASSERT_TRUE(upright.GetLoopIntersections({-10, 5, 50}, {110, 5, 50}, hits));
    EXPECT_EQ(hits.Count(), 4) << "two edges of the outline, two of the hole";
    // The order of the hits is left open, so the check looks at z, which is 50 all along the line.
    for (const Vector_c& hit : hits) EXPECT_NEAR(hit.z, 50, 1e-6);

    // Equality depends on the direction of the outline. Reversal keeps the first vertex in place,
    // so a second one restores the very same sequence.
    Plane_c turned = upright;
    turned.ReverseOrientation();
    EXPECT_FALSE(turned == upright);
    EXPECT_EQ(turned.GetVertices()[0], upright.GetVertices()[0]);
    turned.ReverseOrientation();
    EXPECT_TRUE(turned == upright);
}

TEST(ConvexHull, HoldsEveryPoint) {
    Random_c random;
    // Besides the four corners there is a point on an edge and a repeated corner; neither may
    // appear in the hull. The random points stay between 1 and 999, strictly inside.
    geoPointArray_t points = arrayOf({{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}, {500, 0, 0}, {0, 0, 0}});
    for (int i = 0; i < 200; ++i) points.Add({random.Number(1, 999), random.Number(1, 999), 0});
    EXPECT_EQ(GetConvexHull(points).points, (std::vector<Vector_c>{{0, 0, 0}, {1000, 0, 0}, {1000, 1000, 0}, {0, 1000, 0}}));
    // The magnitude is twice the area: 2 * 1000 * 1000.
    EXPECT_EQ(GetConvexHull(points).normalMagnitude, 2e6);
    // Points in one line shrink to the two extremes, here in ascending order, although the middle
    // one was given first.
    EXPECT_EQ(GetConvexHull(arrayOf({{1, 1, 0}, {0, 0, 0}, {2, 2, 0}})).points, (std::vector<Vector_c>{{0, 0, 0}, {2, 2, 0}}));
    EXPECT_EQ(GetConvexHull(arrayOf({{2, 0, 0}, {0, 0, 0}})).points.front().x, 2) << "two points keep their order";
}

TEST(Segments, AreClippedToBoxes) {
    const Extrema_c unit{{0, 0, 0}, {1, 1, 1}};
    // The fourth segment overlaps the box's range in both x and y, yet lies on x + y = 2.5 while
    // the box reaches no further than 2. The fifth follows y = x + 0.5, entering at x = 0 and
    // leaving at y = 1. A miss leaves both ends unchanged.
    const struct {
        Vector_c from, to;
        bool meets;
        Vector_c clippedFrom, clippedTo;
    } cases[] = {
        {{-1, 0.5, 0.5}, {2, 0.5, 0.5}, true, {0, 0.5, 0.5}, {1, 0.5, 0.5}},
        {{2, 0.5, 0.5}, {3, 0.5, 0.5}, false, {2, 0.5, 0.5}, {3, 0.5, 0.5}},
        {{0.5, 1.005, 0.5}, {0.6, 1.005, 0.5}, true, {0.5, 1.005, 0.5}, {0.6, 1.005, 0.5}},  // as good as inside
        {{0.5, 2, 0.5}, {2, 0.5, 0.5}, false, {0.5, 2, 0.5}, {2, 0.5, 0.5}},                 // past a corner
        {{-0.5, 0, 0.5}, {1, 1.5, 0.5}, true, {0, 0.5, 0.5}, {0.5, 1, 0.5}},
    };
    // Taken by copy because clipping overwrites the two ends.
    for (auto c : cases) {
        EXPECT_EQ(ClipSegmentToExtrema(unit, c.from, c.to), c.meets);
        expectNear(c.from, c.clippedFrom);
        expectNear(c.to, c.clippedTo);
    }
}

TEST(Segments, AreMeasuredAndSplit) {
    Vector_c a, b;
    // The segment ends at z = 0.5 and the hit is at z = 1, so the ends don't limit the result. A
    // direction parallel to the plane gives 0.
    EXPECT_EQ(IntersectSegmentWithPlane({0, 0, 1}, 1, {0, 0, 0}, {0, 0, 0.5}, a), 1);
    expectNear(a, {0, 0, 1});
    EXPECT_EQ(IntersectSegmentWithPlane({0, 0, 1}, 1, {0, 0, 0}, {5, 0, 0}, a), 0);
    EXPECT_EQ(GetSegmentsClosestPoints({0, 0, 0}, {10, 0, 0}, {4, -5, 3}, {4, 5, 3}, a, b), 3);
    expectNear(a, {4, 0, 0});
    expectNear(b, {4, 0, 3});
    double distance, squared;
    // The sign tells the side, positive to the left of the direction as seen against the normal.
    // The last point lies in line beyond the end and gets the plain distance to that end.
    for (const auto& [point, expected] : {std::pair(Vector_c{0, 1, 0}, 1.0), {{0, -1, 0}, -1.0}, {{2, 0, 0}, 1.0}}) {
        SignedDistanceToSegment({0, 0, 0}, {1, 0, 0}, point, {0, 0, 1}, distance, squared);
        EXPECT_EQ(distance, expected);
    }

    // The first two cross at {30, 50, 0} and give two pieces each; the third stays whole, which
    // makes five.
    geo_segment_clist cross, pieces;
    clist_insert(cross, {{0, 50, 0}, {100, 50, 0}}, 2);
    clist_insert(cross, {{30, 0, 0}, {30, 100, 0}}, 2);
    clist_insert(cross, {{70, 0, 10}, {70, 100, 10}}, 2);
    ASSERT_TRUE(SplitSegmentsAtIntersections(cross, pieces));
    EXPECT_EQ(pieces.Count(), 5) << "the third passes above the first";
    expectNear(clist_first(pieces)->end, {30, 50, 0});
    // Makes the first segment current, so that the weight below goes to that one.
    clist_first(cross);
    cross.current->weight = 1;
    // The point is in line with the second segment but 900 beyond its end, so the distance must be
    // taken to the segment and not to its line.
    EXPECT_EQ(RemoveFarSegments({30, 1000, 0}, 10, cross), 2) << "the weighted one stays";

    std::vector<Vector_c> loop;
    // The last leg cuts the first at {5, 0, 0}. The loop begins and ends with that crossing and
    // leaves out the stretches before and after it.
    EXPECT_TRUE(FindPolylineSelfCrossings({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {5, 10, 0}, {5, -5, 0}}, loop, 1e-6));
    EXPECT_EQ(loop, (std::vector<Vector_c>{{5, 0, 0}, {10, 0, 0}, {10, 10, 0}, {5, 10, 0}, {5, 0, 0}}));
    EXPECT_FALSE(FindPolylineSelfCrossings({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, loop, 1e-6));
    EXPECT_TRUE(loop.empty());
}

TEST(CursorList, IsWalkedWhileItChanges) {
    geo_point_clist list;
    const auto x = [](const Vector_c* p) { return p ? p->x : -1; };
    // Mode 2 puts each element behind the current one and makes it current, so the list reads 1,
    // 2, 3 with the cursor on 3.
    for (const double value : {1, 2, 3}) clist_insert(list, {value, 0, 0}, 2);
    EXPECT_EQ(x(clist_next(list)), -1);
    EXPECT_EQ(x(clist_next(list)), -1) << "past the tail it stays there";
    clist_insert(list, {0, 0, 0}, 1);
    EXPECT_EQ(x(clist_first(list)), 0) << "without a current element: before the head";
    // The saved position points at element 0 and must survive the removal of other elements, here
    // 2 and 3.
    const auto outer = clist_get_position(list);
    EXPECT_EQ(x(clist_last(list)), 3);
    EXPECT_EQ(x(clist_prev(list)), 2);
    EXPECT_TRUE(clist_remove(list));
    EXPECT_EQ(x(clist_current(list)), 3) << "removal moves on";
    EXPECT_TRUE(clist_remove(list));
    EXPECT_FALSE(clist_remove(list)) << "after the tail there is none";
    clist_set_position(list, outer);
    EXPECT_EQ(x(clist_next(list)), 1);
    EXPECT_EQ(list.Count(), 2);
}
