/*
 * Pins the behaviour of axis-aligned boxes, of simple shapes made for drawing and of point lists,
 * mostly with small numbers that can be checked by hand. A unit box serves as the fixed partner
 * for relations, intersections and rays, and the tolerance decides whether a shared face counts as
 * overlapping or touching. Random input is used just for turned boxes, where containment is
 * checked and not tightness. Several cases also fix what an output holds after a call that returns
 * false.
 */
#include "geometry/geo_extrema.h"

#include <string>

#include "geometry/geo_shape_primitives.h"
#include "geometry/geo_vertex_polygon.h"
#include "geometry_support.h"

using namespace geometry;

namespace {

Extrema_c box(double x1, double y1, double z1, double x2, double y2, double z2) { return {{x1, y1, z1}, {x2, y2, z2}}; }

}  // namespace

TEST(Extrema, TellHowTwoBoxesLie) {
    const Extrema_c unit = box(0, 0, 0, 1, 1, 1);
    // Each row is compared with the unit box, first in space and then looking along -z, where
    // height no longer counts. The box at z = 5 to 6 is apart in space, but its 0.2 to 0.8 lies
    // within 0 to 1 in plan, so there it is inside. A gap of 0.2 exceeds the tolerance of 0.1 and
    // means apart.
    const struct {
        Extrema_c other;
        double tolerance;
        geoAreaSpatialRelation_e relation, seenFromAbove;
    } cases[] = {
        {box(1, 0, 0, 2, 1, 1), 0, geoRelationOverlapping, geoRelationOverlapping},  // a common face
        {box(1, 0, 0, 2, 1, 1), 0.1, geoRelationTouching, geoRelationTouching},
        {box(1.2, 0, 0, 2, 1, 1), 0.1, geoRelationApart, geoRelationApart},
        {box(0.2, 0.2, 5, 0.8, 0.8, 6), 0.1, geoRelationApart, geoRelationSecondInside},
        {box(-1, -1, -1, 2, 2, 2), 0.1, geoRelationFirstInside, geoRelationFirstInside},
        {box(0.5, 0.5, 0.5, 2, 2, 2), 0.1, geoRelationOverlapping, geoRelationOverlapping},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(geo_extrema_relation(unit, c.other, c.tolerance), c.relation);
        EXPECT_EQ(geo_extrema_relation_in_plane(unit, c.other, c.tolerance, {0, 0, -1}), c.seenFromAbove);
    }
    Extrema_c common;
    // The boxes share just the plane x = 1, so the common box has no thickness in x and still
    // counts as an intersection.
    EXPECT_TRUE(geo_extrema_intersect(common, unit, box(1, 0.5, 0, 2, 3, 1)));
    expectNear(common.min, {1, 0.5, 0});
    expectNear(common.max, {1, 1, 1});
    // The output still holds the box from the call above; a failed intersection has to empty it.
    EXPECT_FALSE(geo_extrema_intersect(common, unit, box(2, 0, 0, 3, 1, 1)));
    EXPECT_TRUE(common.IsEmpty());
}

TEST(Extrema, AreHitByRaysWhereTheyEnter) {
    const Extrema_c unit = box(0, 0, 0, 1, 1, 1);
    Vector_c hit;
    // The direction needn't have unit length: half of {2, 0.5, 0} leads from x = -1 to the face at
    // x = 0 and raises y from 0.5 to 0.75.
    ASSERT_TRUE(geo_extrema_ray_hit({-1, 0.5, 0.5}, {2, 0.5, 0}, unit, hit));
    expectNear(hit, {0, 0.75, 0.5});
    ASSERT_TRUE(geo_extrema_ray_hit({0.2, 0.3, 0.4}, {1, 0, 0}, unit, hit));
    expectNear(hit, {0.2, 0.3, 0.4}, 0, "a ray that starts inside");
    EXPECT_FALSE(geo_extrema_ray_hit({-1, 0.5, 0.5}, {-1, 0, 0}, unit, hit)) << "behind the origin";
    EXPECT_FALSE(geo_extrema_ray_hit({-1, 0.5, 0.5}, {0, 1, 0}, unit, hit)) << "alongside";
    // The second argument is the segment's end and not a direction: ending at x = 0.1 reaches into
    // the box, ending at x = -0.1 stops short of it.
    EXPECT_TRUE(geo_extrema_segment_meets({-1, 0.5, 0.5}, {0.1, 0.5, 0.5}, unit));
    EXPECT_FALSE(geo_extrema_segment_meets({-1, 0.5, 0.5}, {-0.1, 0.5, 0.5}, unit)) << "too short";
    EXPECT_TRUE(geo_extrema_plane_crosses(unit, {1, 1, 1}, {0.5, 0.5, 0.5}));
    EXPECT_FALSE(geo_extrema_plane_crosses(unit, {0, 0, 1}, {0, 0, 2}));
}

TEST(Extrema, GrowToPointsOutsideTheirDeadBand) {
    Extrema_c found;
    EXPECT_TRUE(AddPoint(found, {1, 2, 3}));
    EXPECT_EQ(found.min, found.max);
    // The new x is only 0.0005 beyond the box, which is inside the dead band, so nothing grows and
    // the result is false. The next point is 0.002 beyond and is taken over exactly.
    EXPECT_FALSE(AddPoint(found, {1.0005, 2, 3}));
    EXPECT_TRUE(AddPoint(found, {1.002, 2, 3}));
    EXPECT_EQ(found.max.x, 1.002);
    EXPECT_TRUE(IsFlat(found));
    EXPECT_TRUE(Overlaps(box(0, 0, 0, 1, 1, 1), box(1, 0, 0, 2, 1, 1), 0));
    EXPECT_FALSE(Overlaps(box(0, 0, 0, 1, 1, 1), box(1, 0, 0, 2, 1, 1), 0.1));

    // The box around a turned box holds every point of it.
    Random_c random;
    const geoMatrix4x3_t turned = random.System().toGlobal;
    Extrema_c around = box(-3, -2, -1, 1, 2, 3);
    geo_extrema_transform(turned, around);
    for (int i = 0; i < 100; ++i) {
        const Vector_c p{random.Number(-3, 1), random.Number(-2, 2), random.Number(-1, 3)};
        EXPECT_TRUE(geo_extrema_contains_point(TransformPoint(turned, p), around, 1e-6));
    }
    // An empty box has no corners to turn, so it must stay empty and not become a box somewhere.
    Extrema_c nothing;
    geo_extrema_transform(turned, nothing);
    EXPECT_TRUE(nothing.IsEmpty());
}

TEST(Shapes, AreBuiltAsDrawersExpectThem) {
    const ShapePrimitive_t cube = MakeBox({}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    int edges = 0;
    double length = 0;
    for (ShapeEdgeCursor edge(cube); edge != ShapeEdgeCursor::End(cube); ++edge, ++edges) {
        const auto [from, to] = edge.GetSegment();
        length += Distance(from, to);
    }
    // Six faces with four edges each give 24, so an edge shared by two faces is visited twice.
    // With unit edges the total length is 24 too; a step across a face's diagonal would add 1.414
    // instead of 1.
    EXPECT_EQ(edges, 24);
    EXPECT_EQ(length, 24) << "every face is a loop of neighbours";

    geoPointArray_t arrow;
    const Vector_c direction{1, 0, 0};
    ASSERT_TRUE(MakeArrowhead(&direction, 200, 125, nullptr, arrow));
    EXPECT_EQ(std::vector(arrow.begin(), arrow.end()), (std::vector<Vector_c>{{0, 0, 0}, {-200, 62.5, 0}, {-200, -62.5, 0}}));
    // Without a direction the call fails, and the array keeps the three points of the arrowhead
    // before it.
    EXPECT_FALSE(MakeArrowhead(nullptr, 200, 125, nullptr, arrow));
    EXPECT_EQ(arrow.Count(), 3);

    Vector_c arcs[6];
    // The legs are 4 and 10 long. The larger arc comes first, from +x to +y, and the smaller one
    // runs back, so the six points follow the outline of the corner in one direction.
    ASSERT_TRUE(MakeCornerArcs({10, 10, 5}, {10, 14, 5}, {20, 10, 5}, arcs));
    const double r = std::sqrt(0.5);
    const Vector_c expected[] = {{20, 10, 5}, {10 + 10 * r, 10 + 10 * r, 5}, {10, 20, 5},
                                 {10, 14, 5}, {10 + 4 * r, 10 + 4 * r, 5},   {14, 10, 5}};
    for (int i = 0; i < 6; ++i) expectNear(arcs[i], expected[i]);
    EXPECT_DOUBLE_EQ(GetDirectionAngle({0, -1, 0}), -std::numbers::pi / 2);
}

TEST(PointLists, AreComparedAndFlattened) {
    const std::vector<Vector_c> a = {{1, 2, 3}, {4, 5, 6}}, b = {{1, 2, 3}, {4, 5.5, 5}};
    // Coordinates that differ by no more than the tolerance count as equal. At 0.5 the y values 5
    // and 5.5 tie and z decides, 6 against 5; at 0.1 y decides already, with the opposite sign.
    EXPECT_EQ(geo_point_array_compare(2, a.data(), 2, b.data(), 0.5), 1) << "y differs by just the tolerance, z by more";
    EXPECT_EQ(geo_point_array_compare(2, a.data(), 2, b.data(), 0.1), -1);
    // The first points are equal, so the longer list counts as the greater.
    EXPECT_EQ(geo_point_array_compare(2, a.data(), 1, b.data(), 1), 1);
    geoVertexRecord_t records[2] = {{{0, 0, 7}}, {{1, 1, 7.05}}};
    // The heights differ by 0.05, which is more than 0.01, so the points aren't flattened. Below,
    // 0.1 allows it and the second point takes the first one's height of 7.
    EXPECT_FALSE(geo_points_flatten(2, 0.01, records));
    EXPECT_TRUE(geo_points_flatten(2, 20, records)) << "a senseless tolerance becomes 0.1";
    EXPECT_EQ(records[1].point.z, 7);
}
