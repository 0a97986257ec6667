// A building of two legs, each on a magnetic grid of its own: other bays and storeys typed into the one and the other leave it whole.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
#include "geometry/vector_math.h"
#include "support/ends.h"
#include "support/steps.h"

namespace {

using Lines_t = std::vector<std::string>;

// The constructor makes both grids and the tests draw parts across them. Type then changes one
// grid through its dialog, and ExpectCorners or the axis points tell where the parts went. Parts
// are known by their number in the order of drawing, so a part drawn earlier shifts the numbers
// after it.
class TwoGrids : public Steps {
protected:
    enum Leg_e { Straight, Turned };  // the second one begins at the last line of the first, turned by 60 degrees

    // The straight grid has lines at x 0, 4000, 8500 and 12000 and y 0 and 7000. The turned one
    // starts at (12000, 0) with its axis along (500, 866.0254) and is 14000 long and 6000 wide.
    // Just its x and y are set anew, so the storeys typed before serve for both. The work plane is
    // put back at the end because the tests key in points in the global system.
    TwoGrids() {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
        for (const char* value : {"xcoord \"0 4000 4500 3500\"", "ycoord \"0 7000\"", "zcoord \"0 2*3200\""}) Set(value);
        Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "action WorkPlaneByThreePoints", "keyin !12000,0,0",
            "keyin !12500,866.0254,0", "keyin !11133.9746,500,0"});
        for (const char* value : {"xcoord \"0 5000 2*4500\"", "ycoord \"0 6000\""}) Set(value);
        Do({"push dia_grid_dialog grid_create", "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0",
            "action FitWorkArea", "view3d 0 90"});
    }
    static void Set(const std::string& value) { Do({"set dia_grid_dialog dia_grid_" + value}); }
    // Each pick is on the first line of its grid, 1500 beyond the end: (19750, 13423.4) is 15500
    // along the turned axis, which is 14000 long. A test that moves this line has to pick it
    // elsewhere afterwards.
    static void Type(Leg_e leg, const std::string& value) {
        Do({leg == Turned ? "pick \"View_02 window_1\" 19750 13423.4 0" : "pick \"View_02 window_1\" -1500 0 0",
            "push dia_grid_dialog grid_get"});
        Set(value);
        // The question is answered for values such as xcoord or zcoord. An origin such as x0 or z0
        // is typed without it.
        if (value.find("coord") != value.npos) Do({"answer \"New coordinates\" 1"});
        Do({"push dia_grid_dialog grid_modify"});
    }
    // The profile is set in the dialog before the command starts. A beam has its properties under
    // Part, the other kinds under their own name.
    static void Draw(const std::string& dialog, const std::string& kind, const std::string& profile, const Lines_t& points) {
        const std::string properties = kind == "Beam" ? "Part" : kind;
        Do({"action " + properties + "Properties", "set " + dialog + " profile " + profile, "push " + dialog + " ok",
            "action Create" + kind});
        for (const std::string& point : points) Do({"keyin !" + point});
        Do({"action Interrupt"});
    }
    // Goes round the outline of both legs and back to the start. The inner corner (9113.2487,
    // 7000) is where the line y 7000 meets the far line of the turned leg: that one passes
    // (6803.85, 3000), and 4000 higher it is 4000 / tan 60 = 2309.4 further on.
    static void DrawRound(const std::string& dialog, const std::string& kind, const std::string& profile, const std::string& level) {
        Lines_t points;
        for (const char* corner : {"0,0", "0,7000", "9113.2487,7000", "13803.8476,15124.3557", "19000,12124.3557", "12000,0", "0,0"})
            points.push_back(corner + ("," + level));
        // A panel takes its last point twice to end the input, here as in the other tests, so the
        // closing point is doubled. For a slab the return to the first point is enough.
        if (kind == "ConcretePanel") points.push_back(points.back());
        Draw(dialog, kind, profile, points);
    }
    static int Part(size_t number) { return productmodel::Structural().ObjectIds(DB_PART).at(number); }
    static void ExpectCorners(size_t part, const std::vector<Vector_c>& expected) {
        const std::vector<db_corner_s>& corners = model::store::Db().Get<db_part_s>(Part(part))->contour;
        // A contour may have more corners than are expected, and just the leading ones are
        // compared. With fewer, the check stops before it reads past the end.
        ASSERT_GE(corners.size(), expected.size());
        for (size_t i = 0; i < expected.size(); ++i)
            EXPECT_LT(geometry::Distance(corners[i].p, expected[i]), 0.1)
                << part << ", " << i << ": " << corners[i].p.x << ", " << corners[i].p.y;
    }
};

}  // namespace

TEST_F(TwoGrids, AHigherStoreyTypedIntoBothLiftsWhatLiesOverBothOnce) {
    // The parts are numbered as they are drawn: 0 the slab, 1 the walls round the building, 2 and
    // 3 a wall on each of two storeys, 4 a beam from one leg to the other.
    DrawRound("diaConcreteSlab", "ConcreteSlab", "220", "3200");
    DrawRound("diaConcretePanel", "ConcretePanel", "2980*300", "0");
    for (const char* z : {"0", "3200"})
        Draw("diaConcretePanel", "ConcretePanel", "2980*175",
             {"4187.5,4000," + std::string(z), "8000,4000," + std::string(z), "8000,4000," + std::string(z)});
    Draw("part_attrib", "Beam", "IPE300", {"12000,0,3200", "9113.2487,7000,3200"});
    const auto expectStorey = [](double height, const std::string& when) {
        constexpr int globalBox = 3;
        // Lowest and highest z of parts 0 to 3. For a storey of 3450 the slab lies from 3340 to
        // 3560, the lower walls grow to 3230, and the upper wall keeps its 2980 and ends at 6430.
        const std::pair<double, double> expected[] = {
            {height - 110, height + 110}, {0, height - 220}, {0, height - 220}, {height, height + 2980}};
        for (size_t i = 0; i < std::size(expected); ++i) {
            geometry::Extrema_c box;
            ASSERT_TRUE(models().GetExtrema(Part(i), globalBox, box));
            EXPECT_NEAR(box.min.z, expected[i].first, 0.1) << when << ": " << i;
            EXPECT_NEAR(box.max.z, expected[i].second, 0.1) << when << ": " << i;
        }
        for (const Vector_c& end : models().GetAxisPoints(Part(4))) EXPECT_NEAR(end.z, height, 0.1) << when;
    };
    // Nothing is checked between the two, as the building need be whole again only when both grids
    // have the new storey. A slab lifted by each of them would end at 3700 instead of 3450.
    for (const Leg_e leg : {Straight, Turned}) Type(leg, "zcoord \"0 3450 3200\"");
    expectStorey(3450, "the straight leg first");
    // The other way round, and downwards from 3450, so that neither the order nor the direction
    // decides the result.
    for (const Leg_e leg : {Turned, Straight}) Type(leg, "zcoord \"0 3000 3200\"");
    expectStorey(3000, "the turned leg first");
}

TEST_F(TwoGrids, WallsStayOnTheLinesOfTheOtherLeg) {
    DrawRound("diaConcretePanel", "ConcretePanel", "2980*300", "0");
    DrawRound("diaConcreteSlab", "ConcreteSlab", "220", "3200");
    // The corners come by value because the same outline serves twice: at z 0 for the walls, then
    // at 3200 for the slab.
    const auto expect = [](std::vector<Vector_c> corners) {
        ExpectCorners(0, corners);
        for (Vector_c& corner : corners) corner.z = 3200;
        ExpectCorners(1, corners);
    };
    // The last line of the straight leg goes from 12000 to 13000, but the corner at (12000, 0) is
    // on the turned leg too, which hasn't moved. So the outline stays as drawn.
    Type(Straight, "xcoord \"0 4000 4500 4500\"");
    expect({{0, 0, 0}, {0, 7000, 0}, {9113.249, 7000, 0}, {13803.848, 15124.356, 0}, {19000, 12124.356, 0}, {12000, 0, 0}});
    // The far line shifts by 500 across the axis, (-433.0, 250), which takes the end corner to
    // (13370.835, 15374.356). The inner corner has to stay on y 7000 and slides along it by 500 /
    // sin 60 = 577.35, from 9113.249 to 8535.898.
    Type(Turned, "ycoord \"0 6500\"");
    expect({{0, 0, 0}, {0, 7000, 0}, {8535.898, 7000, 0}, {13370.835, 15374.356, 0}, {19000, 12124.356, 0}, {12000, 0, 0}});
    Type(Turned, "x0 13000");  // it follows the longer leg
    expect({{0, 0, 0}, {0, 7000, 0}, {9535.898, 7000, 0}, {14370.835, 15374.356, 0}, {20000, 12124.356, 0}, {13000, 0, 0}});
}

TEST_F(TwoGrids, WallsStayOnTheLinesOfTheOtherLegWhenAGridIsMoved) {
    DrawRound("diaConcretePanel", "ConcretePanel", "2980*300", "0");
    // Makes room first: the last line of the straight leg is now at 13000, where the move by 1000
    // will bring the start of the turned one.
    Type(Straight, "xcoord \"0 4000 4500 4500\"");
    Do({"pick \"View_02 window_1\" 19750 13423.4 0", "action MoveTranslate", "set Move dx 1000", "push Move dia_move_apply",
        "push Move dia_move_ok"});
    // The corners on the turned leg went 1000 along x, the inner one from 9113.249 to 10113.249.
    // Those at x 0 belong to the straight leg and stayed.
    ExpectCorners(0, {{0, 0, 0}, {0, 7000, 0}, {10113.249, 7000, 0}, {14803.848, 15124.356, 0}, {20000, 12124.356, 0}, {13000, 0, 0}});
}

TEST_F(TwoGrids, LiftWhatLiesOverBothOnce) {
    // The slab reaches from x 8000 to 14000 and so lies over the last bay of the straight leg and
    // the beginning of the turned one.
    Draw("diaConcreteSlab", "ConcreteSlab", "200",
         {"8000,1000,3200", "14000,1000,3200", "14000,4000,3200", "8000,4000,3200", "8000,1000,3200"});
    for (const Leg_e leg : {Straight, Turned}) Type(leg, "z0 500");
    // 3200 + 500 = 3700. Lifted by each grid in turn it would be at 4200.
    ExpectCorners(0, {{8000, 1000, 3700}, {14000, 1000, 3700}, {14000, 4000, 3700}, {8000, 4000, 3700}});
}

TEST_F(TwoGrids, AColumnInTheInnerCornerFollowsThoughAFootingLeadsRoundIt) {
    // The footing follows the first lines of both legs round the outer corner, so it is tied to
    // both grids. The column, part 1, is across the building from it, in the inner corner.
    Draw("diaConcreteStripFooting", "StripFooting", "600*500", {"0,0,0", "12000,0,0", "19000,12124.3557,0", "19000,12124.3557,0"});
    Do({"action CreateColumn", "keyin 9113.2487,7000", "action Interrupt"});
    Type(Turned, "ycoord \"0 6200\"");
    // A far line at 6200 instead of 6000 meets y 7000 further to the left by 200 / sin 60 = 230.9,
    // and 9113.2 - 230.9 = 8882.3. The column slides along the line of the straight leg, so y is
    // unchanged.
    EXPECT_NEAR(models().GetAxisPoints(Part(1)).front().x, 8882.3, 0.1);
    EXPECT_NEAR(models().GetAxisPoints(Part(1)).front().y, 7000, 0.1);
}

// The purlins of the one end above the other: its rafters may turn there, though nothing of them stands on its lines.
TEST_F(Steps, AWingThatIsMovedLeavesTheRoofOfTheHallThatReachesOverIt) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    for (const char* value : {"xcoord \"0 2*6000\"", "ycoord \"0 3*5000\"", "zcoord \"0 3600\""})
        Do({std::string("set dia_grid_dialog dia_grid_") + value});
    // The wing keeps the x spacing typed for the hall and starts at 12000, so its lines are at
    // 12000, 18000 and 24000. The first is also the last line of the hall.
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "set dia_grid_dialog dia_grid_x0 12000",
        "set dia_grid_dialog dia_grid_ycoord \"0 2*5000\"", "push dia_grid_dialog grid_create", "action FitWorkArea"});
    const auto draw = [](const std::string& from, const std::string& to) {
        Do({"action CreateBeam", "keyin !" + from, "keyin !" + to, "action Interrupt"});
    };
    draw("12000,0,3600", "12000,5000,3600");     // a rafter on the line of both
    draw("6000,2500,3800", "12150,2500,3800");   // a purlin
    draw("6000,5000,3800", "12150,5000,3800");   // and one on a line
    draw("18000,5000,3600", "24000,5000,3600");  // of the wing
    // Grids are listed in the order in which they were made, so index 1 is the wing. It goes 1000
    // away from the hall.
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_RASTER).at(1)), "push dia_grid_dialog grid_get",
        "set dia_grid_dialog dia_grid_x0 13000", "push dia_grid_dialog grid_modify"});
    // Two values for each beam in the order drawn. The rafter and both purlins keep their x, even
    // the ends at 12150 beyond the first line of the wing, while its own beam goes from 18000 and
    // 24000 to 19000 and 25000.
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{12000, 12000, 6000, 12150, 6000, 12150, 19000, 25000}));
}

TEST_F(Steps, AWiderHallReachesOverItsNeighbourWhichThenMovesAndGetsHigher) {
    const auto set = [](const char* value) { Do({std::string("set dia_grid_dialog dia_grid_") + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1"});
    for (const char* value : {"xcoord \"0 5*5000\"", "ycoord \"0 16000\"", "zcoord \"0 5400\""}) set(value);
    Do({"push dia_grid_dialog grid_modify"});
    // Taken while there is one grid, so this is the hall whatever is added later.
    const int hall = productmodel::Structural().ObjectIds(DB_RASTER).at(0);
    for (const char* value : {"xcoord \"0 4*4000\"", "ycoord \"0 2*6000\"", "zcoord \"0 2*3400\"", "x0 26300"}) set(value);
    // Points go in pairs, one beam to each pair: three beams, of which two end at 25150, between
    // the last line of the hall at 25000 and the first of its neighbour at 26300.
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea", "action CreateBeam", "keyin !15000,9600,5848", "keyin !20000,9600,5848",
        "keyin !20000,9600,5848", "keyin !25150,9600,5848", "keyin !20000,8200,5945", "keyin !25150,8200,5945", "action Interrupt"});
    // Gets the grid into the dialog first, so that fields not named in values keep what this grid
    // has and not what was typed for the other.
    const auto modify = [&](int grid, std::initializer_list<const char*> values) {
        Do({"objects " + std::to_string(grid), "push dia_grid_dialog grid_get"});
        for (const char* value : values) set(value);
        Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    };
    // Five bays of 5400 end at 27000, beyond the first line of the neighbour at 26300, so for a
    // while the two grids overlap. The next change takes the neighbour to 28300.
    modify(hall, {"xcoord \"0 5*5400\""});
    modify(productmodel::Structural().ObjectIds(DB_RASTER).at(1), {"x0 28300", "zcoord \"0 3600 3400\""});
    // The places aren't compared here, just that the three beams are still there after both
    // changes.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 3U);
}

TEST_F(Steps, AHouseThatComesCloserWithALowerStoreyHasItsOuterWallsAsLowToo) {
    const auto set = [](const std::string& value) { Do({"set dia_grid_dialog dia_grid_" + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    for (const char* value : {"xcoord \"0 6000\"", "ycoord \"0 8000\"", "zcoord \"0 3000\""}) set(value);
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    for (const char* value : {"y0 13000", "zcoord \"0 3500\""}) set(value);
    // The wall is 150 outside the first line of the second house, at y 12850 against 13000, and as
    // high as its storey, 3500.
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea", "action ConcretePanelProperties", "set diaConcretePanel profile 3500*200",
        "push diaConcretePanel ok", "run acmd_create_polygon_profile concrete_panel poso#0:12850:0;6000:12850:0"});
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_RASTER).at(1)), "push dia_grid_dialog grid_get"});
    // Place and storey change in one go, so the wall has to take both from a single modification.
    for (const char* value : {"y0 10500", "zcoord \"0 3000\""}) set(value);
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    const int wall = productmodel::Structural().ObjectIds(DB_PART).at(0);
    // The house came 2500 closer, and so did the wall: 12850 - 2500 = 10350, still 150 outside the
    // line.
    EXPECT_NEAR(models().GetAxisPoints(wall).front().y, 10350, 1);
    // The first number of the profile is the height, which went down with the storey from 3500 to
    // 3000; the thickness of 200 stays.
    EXPECT_EQ(model::store::Db().Get<db_part_s>(wall)->profile, "3000*200");
}

TEST_F(Steps, AnotherBayOfAWingLeavesTheStairOfTheHallAndItsOwnWallsStraight) {
    const auto set = [](const char* value) { Do({std::string("set dia_grid_dialog dia_grid_") + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1"});
    for (const char* value : {"xcoord \"0 7000 6500\"", "ycoord \"0 21400\"", "zcoord \"0 3600\""}) set(value);
    Do({"push dia_grid_dialog grid_modify"});
    // The wing starts at y 22600, beyond the hall that ends at 21400. Both have a line at x 13500,
    // and the wing has one more at 15000.
    for (const char* value : {"xcoord \"0 7000 6500 1500\"", "ycoord \"0 8700\"", "y0 22600"}) set(value);
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea"});
    const auto draw = [](const std::string& kind, const Lines_t& points) {
        Do({"action Create" + kind});
        for (const std::string& point : points) Do({"keyin !" + point});
        Do({"action Interrupt"});
    };
    Do({"answer \"outside\" 1"});
    // The stair lies between y 18300 and 20600, beside the hall. Its slabs touch at x 17640 and
    // 18840, so a shift of one against the others would open a gap or make them overlap.
    draw("ConcreteSlab", {"13740,18300,1800", "17640,18300,1800", "17640,20600,1800", "13740,20600,1800", "13740,18300,1800"});
    draw("ConcreteSlab", {"17640,18300,1800", "18840,18300,1800", "18840,20600,1800", "17640,20600,1800", "17640,18300,1800"});
    draw("ConcretePanel", {"13500,22720,0", "13500,31180,0", "13500,31180,0"});
    Do({"answer \"outside\" 1"});
    draw("ConcreteSlab", {"18840,18300,1800", "22000,18300,1800", "22000,20600,1800", "18840,20600,1800", "18840,18300,1800"});
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_RASTER).at(1)), "push dia_grid_dialog grid_get"});
    set("xcoord \"0 7000 7600 1500\"");
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    // Numbered as drawn: 0, 1 and 3 are slabs of the stair, 2 is the wall of the wing.
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    for (const size_t slab : {1, 3})  // though most of it is nearer to the wing
        for (const db_corner_s& corner : model::store::Db().Get<db_part_s>(parts.at(slab))->contour)
            EXPECT_TRUE(corner.p.x == 17640 || corner.p.x == 18840 || corner.p.x == 22000) << corner.p.x;
    // The bay grew from 6500 to 7600, so the line of the wall went from 13500 to 7000 + 7600 =
    // 14600. Both ends are checked, as a wall with one end left behind would be askew.
    for (const Vector_c& end : models().GetAxisPoints(parts.at(2))) EXPECT_NEAR(end.x, 14600, 0.1);
}

TEST_F(Steps, WhatReachesTowardsTheNextHouseStaysStraight) {
    const auto set = [](const std::string& value) { Do({"set dia_grid_dialog dia_grid_" + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1"});
    // The first house has lines at x 0, 6600 and 14400 and ends at y 9000. The second starts at y
    // 10200 with lines at x 0 and 14700.
    for (const char* value : {"xcoord \"0 6600 7800\"", "ycoord \"0 9000\""}) set(value);
    Do({"push dia_grid_dialog grid_modify"});
    for (const char* value : {"xcoord \"0 14700\"", "ycoord \"0 8800\"", "y0 10200"}) set(value);
    // The beams run from y -650 to 9650 and the wall to 9480, so their far ends are in the gap
    // between the houses. Such an end could go with one grid and the other end with the other.
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea", "action CreateBeam", "keyin !2200,-650,3000", "keyin !2200,9650,3000",
        "keyin !12000,-650,3000", "keyin !12000,9650,3000", "action Interrupt", "action CreateConcretePanel", "keyin !14700,-180,0",
        "keyin !14700,9480,0", "keyin !14700,9480,0", "action Interrupt",
        "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_RASTER).at(0)), "push dia_grid_dialog grid_get"});
    set("xcoord \"0 7300 7800\"");
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    // The new bay moves the lines at 6600 and 14400 by 700. Where each part goes isn't laid down,
    // but its two ends must still have the same x.
    for (const int part : productmodel::Structural().ObjectIds(DB_PART)) {  // a roof beam, and a wall in line with one of that house
        const std::vector<Vector_c> ends = models().GetAxisPoints(part);
        EXPECT_NEAR(ends.at(0).x, ends.at(1).x, 0.1);
    }
    // The four ends of the two beams. The wall, part 2, is left out because it is in line with the
    // second house, whose line at 14700 is changed next.
    const auto places = [] {
        std::vector<Vector_c> ends;
        for (const size_t beam : {0, 1})
            std::ranges::copy(models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).at(beam)), std::back_inserter(ends));
        return ends;
    };
    const std::vector<Vector_c> before = places();
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_RASTER).at(1)), "push dia_grid_dialog grid_get"});
    set("xcoord \"0 12000\"");
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    // Compared exactly and not within a tolerance, since beams that aren't touched keep their very
    // coordinates.
    EXPECT_EQ(places(), before) << "the eaves reach out there from a roof of this house";
}

TEST_F(Steps, AColumnWhereTheLinesOfATurnedWingAndTheHallCrossGoesWithBothOnce) {
    const auto set = [](const std::string& value) { Do({"set dia_grid_dialog dia_grid_" + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1"});
    for (const char* value : {"xcoord \"0 3900 4600 3600\"", "ycoord \"0 5000\""}) set(value);
    // The wing starts at the end of the hall, (12100, 0), and is turned by 30 degrees: 1000 * cos
    // 30 = 866.0254 and 1000 * sin 30 = 500.
    Do({"push dia_grid_dialog grid_modify", "action WorkPlaneByThreePoints", "keyin !12100,0,0", "keyin !12966.0254,500,0",
        "keyin !11600,866.0254,0"});
    for (const char* value : {"xcoord \"0 5300 6200\"", "ycoord \"0 5800\""}) set(value);
    // The column is where the far line of the wing meets y 5000 of the hall. That line starts at
    // (12100 - 2900, 5022.95); going back along it by 22.95 in y takes 39.75 off x, which gives
    // 9160.254.
    Do({"push dia_grid_dialog grid_create", "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0",
        "action FitWorkArea", "action CreateColumn", "keyin !9160.2540,5000,0", "action Interrupt"});
    const Ids_t grids = productmodel::Structural().ObjectIds(DB_RASTER);
    const auto type = [&](size_t grid, const std::string& value) {
        Do({"objects " + std::to_string(grids.at(grid)), "push dia_grid_dialog grid_get"});
        set(value);
        if (value.starts_with("xcoord")) Do({"answer \"New coordinates\" 1"});
        Do({"push dia_grid_dialog grid_modify"});
    };
    // The wing goes first by 2100, and then the hall grows by as much, from 12100 to 3900 + 4600 +
    // 5700 = 14200, so that the two meet again.
    type(1, "x0 14200");
    type(0, "xcoord \"0 3900 4600 5700\"");
    // 9160.254 + 2100 = 11260.254, the crossing of the moved line with y 5000. If the longer bay
    // of the hall took the column along as well, it would be further on.
    EXPECT_NEAR(models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).at(0)).at(0).x, 11260.254, 0.1);
}

// How high that is, and in how many lengths its girders come
struct Bridge_s {
    double hall;  // how high it is
    int lengths;
    double beside;  // the last lines, at the side of a girder
};
class BridgeToHall : public Steps, public testing::WithParamInterface<Bridge_s> {};

TEST_P(BridgeToHall, TakesAllThatBelongsToItAlongWhicheverHouseGetsLower) {
    const auto [height, lengths, beside] = GetParam();
    // The bridge spans from the last line of the tower at 6000 to the first of the hall at 18000,
    // less the distance beside at each end: with 120 it goes from 6120 over a length of 11760.
    const double hall = height, first = 6000 + beside, length = 12000 - 2 * beside;
    const auto set = [](const std::string& value) { Do({"set dia_grid_dialog dia_grid_" + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1"});
    for (const char* value : {"xcoord \"0 6000\"", "ycoord \"0 6000\"", "zcoord \"0 11400\""}) set(value);
    Do({"push dia_grid_dialog grid_modify"});
    set("x0 18000");
    set("zcoord \"0 " + std::to_string(hall) + '"');
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea"});
    const auto draw = [](const std::string& profile, const std::vector<Vector_c>& points) {
        Do({"action PartProperties", "set part_attrib position_depth Middle", "set part_attrib profile " + profile, "push part_attrib ok",
            "action CreateBeam"});
        for (const Vector_c& p : points) Do({"keyin !" + std::to_string(p.x) + ',' + std::to_string(p.y) + ',' + std::to_string(p.z)});
        Do({"action Interrupt"});
    };
    // A point on the slope between the two levels, or above it by the given amount. With a hall of
    // 9000 and nothing beside, x 12000 is halfway and gives (11400 + 9000) / 2 = 10200.
    const auto at = [&](double x, double y, double above = 0) {
        return Vector_c{x, y, std::lerp(11400, hall, (x - first) / length) + above};
    };
    // Two girders, each cut into equal lengths. With two lengths the joint is at x 12000, on no
    // line of either grid.
    for (const double y : {2000, 4000})
        for (int i = 0; i < lengths; ++i) draw("IPE400", {at(first + i * length / lengths, y), at(first + (i + 1) * length / lengths, y)});
    // A cross beam at each place and a post of 900 on it. These points are between the houses, so
    // they have to follow from the slope and not from a line they stand on.
    for (const double x : {7000, 8800, 12400, 16000}) {
        draw("IPE160", {at(x, 2000), at(x, 4000)});
        draw("CHS42.4*3.2", {at(x, 2000), at(x, 2000, 900)});
    }
    draw("CHS42.4*3.2", {at(7000, 2000, 900), at(16000, 2000, 900)});
    draw("CHS88.9*4", {at(6500, 3000, -300), at(17500, 3000, -300)});
    Do({"action CreateContourPlate"});
    for (const Vector_c& p : {at(7000, 2000), at(8800, 2000), at(8800, 4000), at(7000, 4000), at(7000, 2000)})
        Do({"keyin !" + std::to_string(p.x) + ',' + std::to_string(p.y) + ',' + std::to_string(p.z)});
    Do({"action Interrupt"});
    // The four points make two braces, as the command takes them in pairs: one from x 7000 to
    // 8800, the other from 12400 to 16000.
    draw("L60*60*6", {at(7000, 2000, -100), at(8800, 4000, -100), at(12400, 4000, -100), at(16000, 2000, -100)});
    const Ids_t grids = productmodel::Structural().ObjectIds(DB_RASTER), parts = productmodel::Structural().ObjectIds(DB_PART);
    double ofTower = 0, ofHall = 0;
    // Gives the height of each point above where the bridge should be now: its slope as drawn plus
    // the shifts of the two ends, shared out along the length. With the hall 200 lower, the middle
    // should be 100 lower. If the bridge follows rightly, the values are the same after each
    // change.
    const auto aboveBridge = [&] {
        std::vector<double> ends;
        for (const int part : parts)
            for (const Vector_c& end : model::objects::PointsThatLie(part))
                ends.push_back(end.z - at(end.x, 0).z - std::lerp(ofTower, ofHall, (end.x - first) / length));
        return ends;
    };
    const std::vector<double> drawn = aboveBridge();
    const auto type = [](double level) { return "zcoord \"0 " + std::to_string(level) + '"'; };
    // The steps build on each other: after the second the tower is 150 and the hall 200 lower, so
    // the middle is 175 lower. The last two put the levels back, and the shifts are counted from
    // the drawn state, not from the step before.
    for (const auto& [grid, level, way, by] :
         {std::tuple(1, hall - 200, &ofHall, -200.), {0, 11250., &ofTower, -150.}, {1, hall, &ofHall, 0.}, {0, 11400., &ofTower, 0.}}) {
        SCOPED_TRACE(level);
        Do({"objects " + std::to_string(grids.at(size_t(grid))), "push dia_grid_dialog grid_get"});
        set(type(level));
        Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
        *way = by;
        const std::vector<double> now = aboveBridge();
        // Half a millimetre is allowed for each point, compared with its own height above the
        // bridge as drawn, so posts, rail and pipe have to keep their distances too.
        for (size_t i = 0; i < drawn.size(); ++i) EXPECT_NEAR(now[i], drawn[i], 0.5) << "point " << i;
    }
}

// A sloping bridge, a level one, one with girders in two lengths, and one whose girders end 120
// short of the lines, so that nothing of them is on a line.
INSTANTIATE_TEST_SUITE_P(LowerOrAsHigh, BridgeToHall,
                         testing::Values(Bridge_s{9000, 1, 0}, Bridge_s{11400, 1, 0}, Bridge_s{9000, 2, 0}, Bridge_s{9000, 1, 120}));

// From which a walkway leads to a column of the hall
class PlatformInHall : public Steps, public testing::WithParamInterface<bool> {};

TEST_P(PlatformInHall, GoesWithItsOwnGridAndLeavesTheHall) {
    const bool isHallMagnetic = GetParam();
    const auto set = [](const std::string& value) { Do({"set dia_grid_dialog " + value}); };
    Do({"action SelectAll", "action CreateGrid", "answer \"New coordinates\" 1"});
    for (const char* value : {"dia_grid_xcoord \"0 3*6000\"", "dia_grid_ycoord \"0 12000\"", "dia_grid_zcoord \"0 7000\""}) set(value);
    set(isHallMagnetic ? "chkbutMagnetic_1 1" : "chkbutMagnetic_1 0");
    Do({"push dia_grid_dialog grid_modify"});
    // The platform stands inside the hall, from x 5000 to 9000 and y 3500 to 6500. It is made
    // magnetic in both runs, whatever the hall is.
    for (const char* value : {"dia_grid_xcoord \"0 4000\"", "dia_grid_ycoord \"0 3000\"", "dia_grid_zcoord \"0 3000\"", "dia_grid_x0 5000",
                              "dia_grid_y0 3500", "chkbutMagnetic_1 1"})
        set(value);
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea", "action PartProperties", "set part_attrib profile IPE200",
        "set part_attrib position_depth Middle", "push part_attrib ok", "action CreateBeam"});
    // The numbers are used as indices in the lists below and match the order in which the beams
    // are drawn, so a new one belongs at the end.
    const std::vector<std::pair<Vector_c, Vector_c>> steel{
        {{5000, 3500, 0}, {5000, 3500, 2900}},       // 0: posts
        {{9000, 3500, 0}, {9000, 3500, 2900}},       //
        {{4900, 3500, 3000}, {9100, 3500, 3000}},    // 2: a beam over them
        {{9000, 4500, 2900}, {12500, 4500, 0}},      // 3: a stringer of its stair
        {{9000, 3500, 3000}, {9000, 6500, 3000}},    // 4: the beam on which that ends
        {{5000, 6500, 3000}, {9000, 6500, 3000}},    // 5
        {{9000, 6500, 3000}, {12000, 12000, 3000}},  // 6: the walkway
        {{12000, 12000, 0}, {12000, 12000, 7000}},   // 7: the column
        {{6000, 5000, 7100}, {12000, 5000, 7100}},   // 8: a purlin
        {{9000, 0, 7000}, {9000, 12000, 7000}},      // 9: a rafter over a line of the platform
    };
    const auto text = [](const Vector_c& p) {
        return "keyin !" + std::to_string(p.x) + ',' + std::to_string(p.y) + ',' + std::to_string(p.z);
    };
    for (const auto& [a, b] : steel) Do({text(a), text(b)});
    Do({"action Interrupt"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART), grids = productmodel::Structural().ObjectIds(DB_RASTER);
    const auto type = [&](size_t grid, const std::string& value) {
        Do({"objects " + std::to_string(grids.at(grid)), "push dia_grid_dialog grid_get"});
        set("dia_grid_" + value);
        Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    };
    struct Gone_s {
        size_t part, end;
        // The part of the shift that this end takes, for those between a line that moves and one
        // that stays.
        double share = 1;
    };
    // Each end of each part is compared with its drawn place, plus the shift if it is listed in
    // gone. So an end that isn't listed must not have moved, and the grid has to be as drawn apart
    // from the one change tested.
    const auto expect = [&](const std::string& when, double Vector_c::*axis, double by, const std::vector<Gone_s>& gone) {
        for (size_t i = 0; i < steel.size(); ++i)
            for (const size_t end : {0, 1}) {
                Vector_c place = end ? steel[i].second : steel[i].first;
                for (const Gone_s& one : gone)
                    if (one.part == i && one.end == end) place.*axis += by * one.share;
                EXPECT_LT(geometry::Distance(models().GetAxisPoints(parts.at(i)).at(end), place), 0.1) << when << ": " << i << ", " << end;
            }
    };
    type(1, "xcoord \"0 5000\"");
    // The last line of the platform went from 9000 to 10000. The foot of the stair goes along,
    // from 12500 to 13500, so the stringer keeps its slope. The walkway goes at its near end and
    // stays at the column, and the rafter over that line stays with the hall.
    expect("longer", &Vector_c::x, 1000, {{1, 0}, {1, 1}, {2, 1}, {3, 0}, {3, 1}, {4, 0}, {4, 1}, {5, 1}, {6, 0}});
    // Put back before the next change, since the expected places are counted from the drawn ones.
    type(1, "xcoord \"0 4000\"");
    type(1, "zcoord \"0 3400\"");
    // The tops of the posts go from 2900 to 3300, the beams from 3000 to 3400. The stringer goes
    // up at its head and keeps its foot on the ground, as the walkway keeps its end at the column.
    expect("higher", &Vector_c::z, 400, {{0, 1}, {1, 1}, {2, 0}, {2, 1}, {3, 0}, {4, 0}, {4, 1}, {5, 0}, {5, 1}, {6, 0}});
    type(1, "zcoord \"0 3000\"");
    type(0, "xcoord \"0 6000 7000 6000\"");
    // The line at 12000 goes to 13000 and takes the column, the end of the walkway and the end of
    // the purlin along. The rafter at 9000 is halfway between that line and the one at 6000, which
    // stays, so it goes by half, 500.
    if (isHallMagnetic) expect("a wider hall", &Vector_c::x, 1000, {{6, 1}, {7, 0}, {7, 1}, {8, 1}, {9, 0, 0.5}, {9, 1, 0.5}});
}

INSTANTIATE_TEST_SUITE_P(HallMagneticOrNot, PlatformInHall, testing::Bool());

TEST_F(Steps, APlatformBoltedToColumnsOfTheHallGoesUpAlongThem) {
    const auto set = [](const std::string& value) { Do({"set dia_grid_dialog " + value}); };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "answer \"New coordinates\" 1"});
    for (const char* value : {"dia_grid_xcoord \"0 3*6000\"", "dia_grid_ycoord \"0 12000\"", "dia_grid_zcoord \"0 7000\""}) set(value);
    Do({"push dia_grid_dialog grid_modify"});
    // The platform shares the corner (0, 0) with the hall, and its lines at x 0 and 6000 are lines
    // of the hall as well. So the columns are on both grids.
    for (const char* value : {"dia_grid_xcoord \"0 6000\"", "dia_grid_ycoord \"0 4000\"", "dia_grid_zcoord \"0 3000\""}) set(value);
    Do({"push dia_grid_dialog grid_create", "action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle",
        "push part_attrib ok", "action CreateBeam"});
    // Two columns of the hall, two posts of the platform, then its three beams; each entry holds
    // the start and the end, parted by a space.
    for (const char* line : {"0,0,0 0,0,7000", "6000,0,0 6000,0,7000", "0,4000,0 0,4000,3000", "6000,4000,0 6000,4000,3000",
                             "0,0,3000 0,4000,3000", "6000,0,3000 6000,4000,3000", "0,1000,3000 6000,1000,3000"}) {
        const std::string both = line;
        Do({"keyin !" + both.substr(0, both.find(' ')), "keyin !" + both.substr(both.find(' ') + 1)});
    }
    Do({"action Interrupt", "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_RASTER).at(1)),
        "push dia_grid_dialog grid_get"});
    set("dia_grid_zcoord \"0 3500\"");
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    // The columns keep their 7000 although they are on lines of the platform. The posts grow from
    // 3000 to 3500, and both ends of each beam go up with them.
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 7000, 0, 7000, 0, 3500, 0, 3500, 3500, 3500, 3500, 3500, 3500, 3500}));
}

// Six lines through the middle of a round frame, as there are no radial grids: three crossed ones make them.
TEST_F(Steps, AHigherStoreyTypedIntoThreeCrossedGridsLiftsARoundFrameOnce) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    // One line each way through the origin, lengthened by 10500 to all four sides, as with a
    // single coordinate there is no bay to give it a length.
    for (const char* value : {"xcoord 0", "ycoord 0", "zcoord \"0 3600\"", "xleft 10500", "yleft 10500", "xright 10500", "yright 10500"})
        Do({"set dia_grid_dialog dia_grid_" + std::string(value)});
    Do({"answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    // The x and y axes of the second and third grid, turned by 30 and 60 degrees. With the first
    // grid this makes a ray at every 30 degrees.
    for (const char* axes : {"866.025,500,0;-500,866.025,0", "500,866.025,0;-866.025,500,0"}) {
        const std::string points = axes;
        Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !" + points.substr(0, points.find(';')),
            "keyin !" + points.substr(points.find(';') + 1), "push dia_grid_dialog grid_create"});
    }
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0", "action FitWorkArea", "plan"});
    std::vector<std::string> ring;
    for (int i = 0; i < 12; ++i) {
        const double turn = i * std::acos(-1) / 6;
        // Twelve points on a circle of 8000, one on each ray; the second is at 6928.2, 4000. Each
        // string ends in a colon so that a height can be put after it.
        ring.push_back(std::to_string(8000 * std::cos(turn)) + ':' + std::to_string(8000 * std::sin(turn)) + ':');
    }
    // A column at each point and a beam from it to the next one. The remainder leads from the last
    // point back to the first and closes the ring.
    for (size_t i = 0; i < ring.size(); ++i)
        Do({"run acmd_create_column \"\" pos#" + ring[i] + '0',
            "run acmd_create_part_by_two_points beam pos#" + ring[i] + "3600;" + ring[(i + 1) % ring.size()] + "3600"});
    // The different heights of the upper ends, rounded. A single value in the set means that
    // columns and beams are level all round.
    const auto tops = [] {
        std::set<long> tops;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) tops.insert(std::lround(models().GetAxisPoints(id).back().z));
        return tops;
    };
    // The pick is 10400 from the middle, outside the ring at 8000 and still on the line that ends
    // at 10500, so it meets the grid and no part.
    const auto type = [](const std::string& line) {
        Do({"pick \"View_02 window_1\" " + line + " 0", "push dia_grid_dialog grid_get", "set dia_grid_dialog dia_grid_zcoord \"0 3800\"",
            "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    };
    // This is the third grid, turned by 60 degrees: 10400 * cos 60 = 5200 and 10400 * sin 60 =
    // 9006.664.
    type("-5200 -9006.664");
    // While the other grids still have the old storey, the frame stays at 3600, and the list of
    // changes has to name the reason.
    EXPECT_EQ(tops(), std::set<long>{3600}) << "it goes with another one";
    EXPECT_NE(fenestra::drive::Dump("grid_changes").find("another magnetic grid"), std::string::npos);
    for (const char* line : {"-10400 0", "-9006.664 -5200"}) type(line);
    // The first and the second grid have followed, and the frame is up by 200 in all, not by 200
    // for each grid.
    EXPECT_EQ(tops(), std::set<long>{3800});
}
