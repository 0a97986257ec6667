/*
 * Checks how bars are placed, bent and grouped, using numbers that can be worked out by hand.
 * Distribute turns a spacing rule and a length into places, and MakeBar turns points, radii and
 * hooks into a bar that Length, Check, Box and CentreLine then measure. The group, mesh and spiral
 * tests build on both: a request with sections or a polygon goes in, and bars come out. Points
 * describe the axis of a bar and radii its inner face, so a bend of the axis has the radius plus
 * half the diameter.
 */
#include "armora/bars.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "geometry/vector_math.h"

using namespace reinforcement;

namespace {
constexpr double pi = std::numbers::pi;
}

TEST(Bars, TableOfSpacings) {
    struct Case_s {
        int method, number;
        double spacing, length;
        std::vector<double> places;
    };
    // A target spacing is an upper limit: 900 / 200 = 4.5 gives 5 gaps of 180. A tiny excess adds
    // no gap, so 900.003 / 300 stays at 3. The exact kinds keep the 200 and differ in where the
    // rest of 500 - 2 * 200 = 100 goes; with 250 there is no rest and no additional place.
    const Case_s cases[] = {
        {Spacing_s::ByNumber, 4, 0, 900, {0, 300, 600, 900}},
        {Spacing_s::ByNumber, 1, 0, 900, {450}},
        {Spacing_s::TargetSpacing, 0, 200, 900, {0, 180, 360, 540, 720, 900}},
        {Spacing_s::TargetSpacing, 0, 300, 900, {0, 300, 600, 900}},
        {Spacing_s::TargetSpacing, 0, 300, 900.003, {0, 300.001, 600.002, 900.003}},  // on a part that lies slantwise
        {Spacing_s::TargetSpacing, 0, 200, 150, {0, 150}},
        {Spacing_s::TargetSpacing, 0, 200, 0, {0}},
        {Spacing_s::TargetSpacing, 0, 0, 900, {0, 900}},
        {Spacing_s::ExactRestAtStart, 0, 200, 500, {0, 100, 300, 500}},
        {Spacing_s::ExactRestAtEnd, 0, 200, 500, {0, 200, 400, 500}},
        {Spacing_s::ExactRestHalved, 0, 200, 500, {0, 50, 250, 450, 500}},
        {Spacing_s::ExactRestInMiddle, 0, 200, 500, {0, 200, 300, 500}},
        {Spacing_s::ExactRestInMiddle, 0, 250, 500, {0, 250, 500}},
    };
    for (const Case_s& c : cases) {
        Spacing_s spacing{c.method, c.number, c.spacing, {}};
        const std::vector<double> places = Distribute(spacing, c.length);
        // The sizes have to agree before the loop, which indexes both lists.
        ASSERT_EQ(places.size(), c.places.size()) << c.method << " " << c.spacing << " " << c.length;
        for (size_t i = 0; i < places.size(); ++i) EXPECT_NEAR(places[i], c.places[i], 1e-9);
    }
    // The third step would reach 450, beyond the length of 400, and is dropped.
    EXPECT_EQ(Distribute({Spacing_s::ByList, 0, 0, {100, 100, 250}}, 400), (std::vector<double>{0, 100, 200}));
    // Taken literally this would be a thousand million places; the result is capped.
    EXPECT_LE(Distribute({Spacing_s::TargetSpacing, 0, 0.001, {}}, 1e6).size(), 10000u);
}

TEST(Bars, LengthRunsAlongTheBends) {
    const std::vector<Vector_c> points{{0, 0, 0}, {1000, 0, 0}, {1000, 500, 0}};
    const std::vector<double> radii{42};
    const Bar_s bar = MakeBar(points, radii, 16);  // the axis bends around 50
    // The two legs make 1500. The bend takes 50 from each and puts a quarter circle of 50 * pi / 2
    // in their place, which gives about 1478.5.
    EXPECT_NEAR(Length(bar), 1500 - 100 + 25 * pi, 1e-6);
    EXPECT_EQ(Check(bar), BarFine);
    const std::vector<Vector_c> line = CentreLine(bar, 0.01);
    double chords = 0;
    for (size_t i = 1; i < line.size(); ++i) chords += geometry::Distance(line[i - 1], line[i]);
    EXPECT_NEAR(chords, Length(bar), 0.1);
    // The upright leg has its axis at 1000 and its outer face half a diameter further, at 1008.
    EXPECT_NEAR(Box(bar).max.x, 1008, 1e-6);

    // The axis would bend around 608 and need that much of each leg, but the second is only 500
    // long.
    EXPECT_EQ(Check(MakeBar(points, std::vector<double>{600}, 16)), LegTooShort);
    EXPECT_EQ(Check(MakeBar(std::vector<Vector_c>{{0, 0, 0}, {0, 0, 0}}, {}, 16)), PointsCoincide);
    EXPECT_EQ(Check(MakeBar(std::vector<Vector_c>{{0, 0, 0}}, {}, 16)), TooFewPoints);
}

TEST(Bars, HooksStayWithinTheBar) {
    const std::vector<Vector_c> points{{0, 0, 0}, {1000, 0, 0}};
    for (const double angle : {90.0, 135.0, 180.0}) {
        const Hook_s hook{1, angle, 42, 100};
        const Bar_s bar = MakeBar(points, {}, 16, hook, hook);
        EXPECT_EQ(Check(bar), BarFine) << angle;
        // Each bend starts 50 before the end point, so that the hook does not reach past it; this
        // leaves 900 of the straight part. At 90 degrees each hook adds 78.5 of arc and 100 of
        // straight end, about 1257 in all.
        EXPECT_NEAR(Length(bar), 900 + 2 * (50 * angle * pi / 180 + 100), 1e-6) << angle;
        const geometry::Extrema_c box = Box(bar);
        EXPECT_NEAR(box.min.x, -8, 0.2) << angle;
        EXPECT_NEAR(box.max.x, 1008, 0.2) << angle;
        EXPECT_GT(box.max.z, 90) << "upwards";
        EXPECT_NEAR(box.min.z, -8, 0.2);
    }
}

TEST(Bars, GroupsBeginAndEndWithTheirSections) {
    GroupRequest_s request;
    request.type = 1;
    request.diameter = 10;
    request.radii = {20};
    request.spacing = {Spacing_s::TargetSpacing, 0, 150, {}};
    request.sections = {{{0, 0, 0}, {0, 0, 500}, {0, 400, 500}}, {{1000, 0, 0}, {1000, 0, 200}, {1000, 400, 200}}};
    const std::vector<Bar_s> bars = MakeGroup(request);
    // 1000 / 150 = 6.67 is rounded up to 7 gaps, hence 8 bars.
    ASSERT_EQ(bars.size(), 8u);
    EXPECT_EQ(bars.front().points, request.sections[0]);
    EXPECT_EQ(bars.back().points, request.sections[1]);
    // Sections with different numbers of points cannot be paired, and the result is an empty
    // group.
    request.sections[1].pop_back();
    EXPECT_TRUE(MakeGroup(request).empty());

    request.type = 0;
    request.sections.resize(1);
    request.start = {0, 0, 0};
    request.end = {900, 0, 0};
    request.startOffset = 100;
    const std::vector<Bar_s> plain = MakeGroup(request);
    // The offset leaves 800 of the 900, and 800 / 150 = 5.33 becomes 6 gaps, so the 7 bars run
    // from 100 to 900.
    ASSERT_EQ(plain.size(), 7u);
    EXPECT_NEAR(plain[0].points[0].x, 100, 1e-9);
    EXPECT_NEAR(plain[6].points[0].x, 900, 1e-9);

    request.startOffset = 0;
    request.spacing = {Spacing_s::ByNumber, 13, 0, {}};
    // On a full circle the thirteenth place falls on the first and is left out; on the half circle
    // below both ends are kept.
    EXPECT_EQ(MakeCircularGroup(request, {500, 0, 0}, {0, 500, 0}, {-500, 0, 0}).size(), 12u);
    const auto curved = MakeCurvedGroup(request, {500, 0, 0}, {0, 500, 0}, {-500, 0, 0});
    ASSERT_EQ(curved.size(), 13u);
    EXPECT_NEAR(curved[12].points[2].y, -400, 1e-6) << "turned by half a circle";
}

TEST(Bars, SectionsStandWhereTheyAreHoweverFarApart) {
    GroupRequest_s request;
    const std::vector<Vector_c> along{{0, 0, 0}, {3000, 0, 0}};
    for (const Vector_c& at : {Vector_c{}, Vector_c{0, 300, 0}, Vector_c{0, 300, 800}, Vector_c{0, 0, 800}})
        request.sections.push_back({along[0] + at, along[1] + at});
    request.type = 4;
    // The list repeats the distances between neighbouring sections, 300, 800 and 300, so each bar
    // must land on a section. If the sections were taken as evenly spread over the 1400, the two
    // in the middle would be missed.
    request.spacing = {Spacing_s::ByList, 0, 0, {300, 800, 300}};
    const std::vector<Bar_s> bars = MakeGroup(request);
    ASSERT_EQ(bars.size(), 4u);
    for (size_t i = 0; i < 4; ++i) EXPECT_LT(geometry::Distance(bars[i].points[0], request.sections[i][0]), 1e-6) << i;
}

TEST(Bars, MeshesAreCutByPolygonAndHoles) {
    MeshRequest_s request;
    request.type = 1;
    request.length = 4800;
    request.width = 2400;
    request.longitudinal = {6, {200}, 100, 100};
    request.cross = {6, {200}, 100, 100};
    Mesh_s mesh = MakeMesh(request);
    // 2400 less 100 at both edges leaves 11 gaps of 200, so 12 wires lengthwise; 4600 / 200 gives
    // 24 across.
    EXPECT_EQ(mesh.longitudinal.size(), 12u);
    EXPECT_EQ(mesh.cross.size(), 24u);
    // The cross wires lie on top of the others, so the axes are 3 + 3 apart.
    EXPECT_NEAR(mesh.cross[0].points[0].z, 6, 1e-9);

    // The wires lie at 100, 300 and so on. Those at 1100 and 1300 run into this hole and become
    // two pieces each, 12 + 2. The one at 900 reaches to 903: a hole from 902 cuts it as well, a
    // hole from 903 does not.
    request.holes = {{{1000, 950, 0}, {2000, 950, 0}, {2000, 1350, 0}, {1000, 1350, 0}}};
    EXPECT_EQ(MakeMesh(request).longitudinal.size(), 14u) << "two wires are divided";
    request.holes = {{{1000, 902, 0}, {2000, 902, 0}, {2000, 1350, 0}, {1000, 1350, 0}}};
    EXPECT_EQ(MakeMesh(request).longitudinal.size(), 15u) << "and one that would lie half in the hole";
    request.holes = {{{1000, 903, 0}, {2000, 903, 0}, {2000, 1297, 0}, {1000, 1297, 0}}};
    EXPECT_EQ(MakeMesh(request).longitudinal.size(), 13u) << "those that only touch it stay, on both sides";
    request.holes = {{{1000, -100, 0}, {2000, -100, 0}, {2000, 1350, 0}, {1000, 1350, 0}}};
    for (const Bar_s& wire : MakeMesh(request).cross)
        for (const Vector_c& p : wire.points) EXPECT_TRUE(p.y > -1e-6 && p.y < 2400 + 1e-6) << "a door reaches over the edge: " << p.y;
    request.type = 0;
    request.holes.clear();
    request.polygon = {{0, 0, 0}, {4800, 0, 0}, {0, 2400, 0}};
    mesh = MakeMesh(request);
    // The sloping edge is at x = 4800 - 2 * y. The axis at y = 100 would end at 4600, but the
    // upper corner of the square cut is at y = 103, where the edge is at 4594.
    EXPECT_NEAR(mesh.longitudinal[0].points[1].x, 4600 - 3 * 2, 0.2) << "its corner lies at the edge";

    request.type = 2;
    // Here the polygon is no outline but the profile along which the mesh is bent, so the last
    // cross wires stand on the upright leg.
    request.polygon = {{0, 0, 0}, {1000, 0, 0}, {1000, 0, 500}};
    request.radii = {50};
    mesh = MakeMesh(request);
    EXPECT_EQ(mesh.longitudinal[0].points.size(), 3u);
    EXPECT_GT(mesh.cross.back().points[0].z, 300);
}

TEST(Bars, ASpiralGoesAroundItsSectionForEachSpace) {
    std::vector<Vector_c> section{{0, 0, 0}, {400, 0, 0}, {400, 400, 0}, {0, 400, 0}, {0, 0, 0}};
    OffsetFromFaces(section, std::vector<double>{25}, 10, true);
    // The axis moves in by the cover and half the diameter, 25 + 5 = 30, and the closing point
    // still equals the first.
    EXPECT_EQ(section, (std::vector<Vector_c>{{30, 30, 0}, {370, 30, 0}, {370, 370, 0}, {30, 370, 0}, {30, 30, 0}}));

    GroupRequest_s request;
    request.type = 5;
    request.diameter = 10;
    request.radii = {20};
    request.sections = {section};
    request.end = {0, 0, 1000};
    request.spacing = {Spacing_s::ExactRestAtEnd, 0, 100, {}};
    const std::vector<Bar_s> bars = MakeGroup(request);
    // All turns form a single bar: 1000 / 100 gives 10 turns of 4 legs.
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(Check(bars[0]), BarFine);
    EXPECT_NEAR(geometry::Distance(bars[0].points.back(), {30, 30, 1000}), 0, 1e-6);
    // 40 legs that rise by 25 each, and 39 bends of the axis around 25, a little less than square
    const double leg = std::hypot(340, 25), turn = std::acos(25 * 25 / (leg * leg)), legs = 40 * leg;
    // Each bend saves its two tangents less the arc, about 10.6 here, and some 413 over all 39.
    const double saved = 39 * 25 * (2 * std::tan(turn / 2) - turn);
    EXPECT_NEAR(Length(bars[0]), legs - saved, 0.1);
}
