// Other bays and storeys typed into a magnetic grid: what belongs together stays together.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ranges>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/segments.h"
#include "geometry/vector_math.h"
#include "support/arcs.h"
#include "support/ends.h"
#include "support/steps.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/world_views.h"

namespace {

// Types other bays and storeys into the dialog of a grid and compares where parts, bolts, cuts and
// loads stand afterwards with numbers worked out by hand. A test makes the grid magnetic, draws a
// small structure through script lines, and then calls Type, which works on the grid that is still
// selected and on the dialog that is still open. Parts are known by their order of drawing, so one
// more in between shifts the later indices. Values set in a property dialog stay for what is drawn
// next, which is why some tests set them back.
class OtherBays : public Steps {
protected:
    // Select All comes before the dialog is opened, so that grid_modify changes the existing grid.
    // The numbers of the tests rest on the lines it has at first: bays of 6000 in x and of 5000 in
    // y, and the levels 0, 3600 and 7200.
    static void MakeMagnetic() {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
    }
    // The text gives the first line and then distances, not positions: "0 6600 4*6000" means 0,
    // 6600, 12600, 18600, 24600 and 30600. The answer has to be given before the push, because the
    // question about new coordinates comes up while that runs.
    static void Type(const std::string& axis, const std::string& coordinates) {
        Do({"set dia_grid_dialog dia_grid_" + axis + "coord \"" + coordinates + "\"", "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify"});
    }
    // Sets nothing but the profile, so depth, plane and rotation are those that the part dialog
    // got last. Both points are written as x,y,z without blanks, and Interrupt ends the command,
    // which would otherwise take the next point as another beam.
    static void Beam(const std::string& profile, const std::string& from, const std::string& to) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "push part_attrib ok", "action CreateBeam", "keyin !" + from,
            "keyin !" + to, "action Interrupt"});
    }
    // The profile is height*thickness, and the points lie at the foot of the wall. The last point
    // is given twice: the repetition ends the row of points, and Interrupt then leaves the
    // command.
    static void Wall(const std::string& profile, const std::string& from, const std::string& to) {
        Do({"action ConcretePanelProperties", "set diaConcretePanel profile " + profile, "push diaConcretePanel ok",
            "action CreateConcretePanel", "keyin !" + from, "keyin !" + to, "keyin !" + to, "action Interrupt"});
    }
    // The first corner is given again to close the outline, so the list must not be empty. Drawn
    // flat, a slab with the depth Behind hangs below its corners, and one with Front stands on
    // them.
    static void Slab(const std::string& thickness, const std::string& depth, const std::vector<std::string>& corners) {
        Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile " + thickness, "set diaConcreteSlab position_depth " + depth,
            "push diaConcreteSlab ok", "action CreateConcreteSlab"});
        for (const std::string& corner : corners) Do({"keyin !" + corner});
        Do({"keyin !" + corners[0], "action Interrupt"});
    }
    // Height comes from the properties, so the places hold x and y alone, and one command sets all
    // of them. The two levels stay in the dialog for the columns that are drawn later.
    static void Posts(const std::string& profile, int bottom, int top, const std::vector<std::string>& places) {
        Do({"action ColumnProperties", "set column_attrib profile " + profile, "set column_attrib bottom " + std::to_string(bottom),
            "set column_attrib top " + std::to_string(top), "push column_attrib ok", "action CreateColumn"});
        for (const std::string& place : places) Do({"keyin " + place});
        Do({"action Interrupt"});
    }
    // The box takes in the thickness of the part, whereas Ends gives points of its axis. The part
    // is counted in the order of drawing, from 0; at() throws when there are fewer.
    static geometry::Extrema_c Box(size_t part) {
        constexpr int globalBox = 3;
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(part), globalBox, box));
        return box;
    }
};

}  // namespace

TEST_F(OtherBays, BoltsGoWithThePlateThatTheyHoldOnALongerBeamAndComeBackWithIt) {
    MakeMagnetic();
    Type("y", "0 7200");
    Beam("HEB300", "1000,5,3000", "1000,7195,3000");
    for (const int y : {1500, 3600, 5700, 6900})
        Beam("PL8*60", "900," + std::to_string(y) + ",3000", "1100," + std::to_string(y) + ",3000");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 16;
    bolts.distX = "100";
    bolts.cutLength = 700;
    Ids_t groups;
    for (size_t i = 1; i < parts.size(); ++i) {
        const double y = models().GetAxisPoints(parts[i]).front().y;
        // Each group joins the beam with one plate. Its points lie 50 to both sides of the beam's
        // axis at x = 1000, at the y that the plate has now.
        groups.push_back(models().CreateBolts(bolts, {parts[0], parts[i]}, {950, y, 3000}, {1050, y, 3000}));
    }
    // Part 0 is the beam, so group i belongs to part i + 1. The middle of the box around the bolts
    // stands for their place.
    const auto places = [&] {
        std::vector<std::pair<int, int>> all;  // of plates and their bolts
        constexpr int globalBox = 3;
        for (size_t i = 0; i < groups.size(); ++i) {
            geometry::Extrema_c box;
            EXPECT_TRUE(models().GetExtrema(groups[i], globalBox, box));
            all.emplace_back(std::lround(models().GetAxisPoints(parts[i + 1]).front().y), std::lround((box.min.y + box.max.y) / 2));
        }
        return all;
    };
    const auto before = places();
    Type("y", "0 7800");
    EXPECT_EQ(places().back().first, 7500);
    for (const auto& [plate, its] : places()) EXPECT_EQ(its, plate);
    Type("y", "0 7200");
    EXPECT_EQ(places(), before);
}

TEST_F(OtherBays, TheBasePlateOfATrussGoesWithTheEndOfItsChordThoughTheSupportStandsLower) {
    MakeMagnetic();
    Type("x", "0 12000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("HEA160", "0,0,3600", "12000,0,3600");
    Do({"action \"Detail 1101\"", "pick \"View_01 window_1\" 6000 0 3600", "keyin !12000,0,2700", "action Interrupt"});
    const double before = Box(1).max.x;
    Type("x", "0 13000");
    EXPECT_NEAR(Box(1).max.x, before + 1000, 0.1);
}

// The grid of the silo begins at 40000 and has its second line at 44000. When the hall gets longer
// by 600, the gallery's end at 32000 goes with the hall to 32600, while its other end stays on the
// silo. The same split shows in height: one end rises from 3600 to 4000, the other stays.
TEST_F(OtherBays, WhatStandsOnAnotherMagneticGridStaysWithThat) {
    MakeMagnetic();
    Do({"set dia_grid_dialog dia_grid_xcoord \"0 4000\"", "set dia_grid_dialog dia_grid_x0 40000", "push dia_grid_dialog grid_create",
        "action FitWorkArea"});
    Beam("HEA300", "40000,0,3600", "40000,5000,3600");     // of a silo
    Beam("HEA300", "32000,2500,3600", "40000,2500,3600");  // a gallery from the hall to the silo
    Beam("HEA300", "6000,0,3600", "12000,0,3600");         // of the hall
    Wall("3600*200", "40000,0,0", "44000,0,0");
    // Picks the grid of the hall again, because the new one is selected now. The dialog still
    // holds 40000 as its origin, so that is set back before the next change is typed.
    Do({"pick \"View_01 window_1\" 12000 -1500 0", "set dia_grid_dialog dia_grid_x0 0"});
    Type("x", "0 6600 4*6000");
    // Two numbers for each part in the order of drawing: the silo's beam, the gallery, the hall's
    // beam and the silo's wall.
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{40000, 40000, 32600, 40000, 6600, 12600, 40000, 44000}));
    Type("z", "0 4000 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{3600, 3600, 4000, 3600, 4000, 4000, 0, 0}));
    EXPECT_NEAR(Box(3).max.z, 3600, 1);
}

// The window lies from 5090 to 6100 in a wall along the first grid, whose line at 6600 goes to
// 8300. The second grid has a line at 6100, just at the window's edge, and that one stays. Both
// edges have to go by 1700, to 6790 and 7800, so the width remains 1010.
TEST_F(OtherBays, AWindowKeepsItsWidthWhateverLineOfAnotherGridMeetsItsEdge) {
    MakeMagnetic();
    Type("x", "0 6600 7300");
    Type("y", "0 6200");
    Do({"set dia_grid_dialog dia_grid_xcoord \"0 6100\"", "set dia_grid_dialog dia_grid_y0 7400", "push dia_grid_dialog grid_create",
        "action FitWorkArea"});
    Wall("3000*240", "0,6500,0", "13900,6500,0");
    // The cut is made while the second grid is selected. The pick then takes the first grid by its
    // line at 6600, and the origin in y, still 7400 from the other one, is put back to 0.
    Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)) +
            " posc#5090:6500:900;6100:6500:900;6100:6500:2100;5090:6500:2100",
        "pick \"View_01 window_1\" 6600 -1500 0", "set dia_grid_dialog dia_grid_y0 0"});
    Type("x", "0 8300 7300");
    geometry::Extrema_c window;
    constexpr int globalBox = 3;
    EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_ANTIMATERIAL).at(0), globalBox, window));
    EXPECT_NEAR(window.min.x, 6790, 1);
    EXPECT_NEAR(window.max.x, 7800, 1);
}

// The deck lies at level 0 and the cellar floor at -5000. With "-5200 5200" only the cellar floor
// moves, so the pool with tops at 0, 0, -1200 and -2050 must stay, though it stands inside the
// storey that changes. With "-5200 5400" the deck itself rises by 200, and the pool with it.
TEST_F(OtherBays, APoolStaysUnderItsDeckWhenTheCellarGetsDeeper) {
    MakeMagnetic();
    Type("z", "-5000 5000");
    // An answer serves one question, so it is given anew before each object that is drawn outside
    // the work area.
    const std::string below = "answer \"Objects outside\" 1";  // the work area
    Do({below});
    Wall("1200*250", "0,0,-1200", "0,10000,-1200");
    Do({below});
    Wall("1800*250", "25000,0,-1800", "25000,10000,-1800");
    Do({"action ConcreteSlabProperties",
        "set diaConcreteSlab profile 250",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        below,
        "action CreateConcreteSlab",
        "keyin !0,0,-1200",
        "keyin !25000,0,-1800",
        "keyin !25000,10000,-1800",
        "keyin !0,10000,-1200",
        "keyin !0,0,-1200",
        "action Interrupt",
        "action ConcreteBeamProperties",
        "set diaConcreteBeam profile 500*300",
        "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok",
        below,
        "action CreateConcreteBeam",
        "keyin !25000,0,-2050",
        "keyin !25000,10000,-2050",
        "action Interrupt"});
    Do({below});
    Wall("3600*250", "12000,0,-5000", "12000,4000,-5000");  // in the cellar
    const auto tops = [] {
        std::vector<int> all;
        for (const size_t part : {0, 1, 2, 3}) all.push_back(int(std::lround(Box(part).max.z)));
        return all;
    };
    // The deck is at -5200 + 5200 = 0 as before. The wall in the cellar, part 4, goes down with
    // its floor.
    Type("z", "-5200 5200");
    EXPECT_EQ(tops(), (std::vector{0, 0, -1200, -2050}));
    EXPECT_NEAR(Box(4).min.z, -5200, 1);
    Type("z", "-5200 5400");
    EXPECT_EQ(tops(), (std::vector{200, 200, -1000, -1850})) << "they go up with the deck, too";
}

TEST_F(OtherBays, APurlinStaysOnAnArchOfAnotherSpan) {
    for (const bool isPolybeam : {false, true}) {
        system.NewModel(isPolybeam ? "polybeam" : "curved beam");
        MakeMagnetic();
        Type("y", "0 12000");
        Do({"action PartProperties", "set part_attrib profile IPE360", "set part_attrib position_depth Middle", "push part_attrib ok"});
        drawArc(isPolybeam, "0,0,0", "0,6000,3000", "0,12000,0");
        Beam("IPE140", "0,1200,1588", "6000,1200,1588");
        // Static, because the callback is a plain function pointer and its lambda can't capture a
        // local variable. Each message replaces the former one, so the last one is examined.
        static std::string told;
        Do({"set dia_grid_dialog dia_grid_ycoord \"0 18000\"", "answer \"New coordinates\" 1"});
        EXPECT_TRUE(vgRunScriptLine("push dia_grid_dialog grid_modify", [](const char* text) { told = text; }));
        EXPECT_NE(told.find("another radius now: 1. BEAM"), told.npos) << told;
        const std::vector<Vector_c> purlin = models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).at(1));
        EXPECT_NEAR(purlin.at(0).y, 1800, 1) << isPolybeam;
        EXPECT_NEAR(purlin.at(0).z, 1446.3, 0.5) << isPolybeam;  // as far outside of the new circle as of the former one
    }
}

// The rafter rises by 638 over 3000, which is an angle of 12.007 degrees, the rotation that both
// purlins get. Over 1800 the angle is 19.5 degrees, and the dialog has to show that one. Giving
// the value back must not turn the purlin any further, so its box may change by less than 1.
TEST_F(OtherBays, APurlinTellsTheRotationThatItHasOnASteeperRafter) {
    MakeMagnetic();
    Type("x", "0 3000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "set part_attrib value_rotation 0", "push part_attrib ok"});
    Beam("IPE240", "0,0,1000", "3000,0,1638");
    for (const char* depth : {"Middle", "Behind"}) {
        Do({"action PartProperties", "set part_attrib value_rotation -12.007", std::string("set part_attrib position_depth ") + depth,
            "push part_attrib ok"});
        Beam("IPE120", "1487.5,0,1377.6", "1487.5,1000,1377.6");
    }
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    Type("x", "0 1800");
    for (const size_t purlin : {1, 2}) {
        const geometry::Extrema_c before = Box(purlin);
        Do({"action PartProperties", "objects " + std::to_string(parts.at(purlin)), "push part_attrib get"});
        // Static for the callback without captures. It collects several pieces of text, so it has
        // to be emptied for the second purlin.
        static std::string told;
        told.clear();
        EXPECT_TRUE(vgRunScriptLine("value part_attrib value_rotation", [](const char* text) { told += text; }));
        EXPECT_NEAR(std::stod(told), -std::atan2(638, 1800) * 180 / M_PI, 0.01);
        Do({"push part_attrib modify"});  // what is read can be given back
        EXPECT_LT(geometry::Distance(before.min, Box(purlin).min), 1);
        EXPECT_LT(geometry::Distance(before.max, Box(purlin).max), 1);
    }
    // Leaves no rotation in the dialog for the beams that are drawn later.
    Do({"action PartProperties", "set part_attrib value_rotation 0", "push part_attrib ok"});
}

// The purlin lies at 3987 in a bay that grows from 5000 to 6000, so it goes to 3987 * 1.2 =
// 4784.4. On the straight rafter, which rises by 875 over 15000, that lifts it by 46.5, from 4048
// to 4094.5. On the arch the gain follows the circle instead.
TEST_F(OtherBays, APurlinThatGoesAlongASlopingRafterRisesWithIt) {
    for (const bool isArched : {false, true}) {
        system.NewModel(isArched ? "arched" : "straight");
        MakeMagnetic();
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        if (isArched)
            drawArc(false, "0,0,3600", "0,7500,4600", "0,15000,3600");
        else
            Beam("HEA240", "0,0,3600", "0,15000,4475");
        Beam("IPE200", isArched ? "0,3987,4490" : "0,3987,4048", isArched ? "6000,3987,4490" : "6000,3987,4048");
        // Posts at the two inner lines; under the straight rafter their heads are at 3600 and
        // 3900, under the arch both at 3000.
        for (const auto& [y, top] : {std::pair("0,5000", 3600), {"0,10000", 3900}}) Posts("HEA140", 0, isArched ? 3000 : top, {y});
        Type("y", "0 6000 4000 5000");
        const Vector_c place = models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).at(1)).front();
        EXPECT_NEAR(place.y, 3987 * 1.2, 1);
        // Height on a circle about y = 7500. Two values are subtracted from each other, so the
        // height of its centre drops out and needn't be known.
        const auto arc = [](double y) { return std::sqrt(28825.0 * 28825 - (y - 7500) * (y - 7500)); };
        EXPECT_NEAR(place.z, isArched ? 4490 + arc(place.y) - arc(3987) : 4048 + (place.y - 3987) * 875 / 15000, 1) << isArched;
    }
}

// The posts stand at 1500 and 4500, evenly about the middle of the first bay. That bay grows by
// 600, its middle goes by 300, and so do both posts and the header. When the storey grows, the
// posts go up from 3600 to 4000 with the level, but the header stays at 3000 as the head of a
// door.
TEST_F(OtherBays, ADoorBetweenPostsThatGoOnKeepsItsSize) {
    MakeMagnetic();
    Do({"action CreateColumn", "keyin 1500,0", "keyin 4500,0", "action Interrupt"});
    Beam("HEA120", "1500,0,3000", "4500,0,3000");
    Type("x", "0 6600 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{1800, 1800, 4800, 4800, 1800, 4800}));
    Type("z", "0 4000 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 4000, 0, 4000, 3000, 3000}));
}

// The row of seats ends 10 beside each line and gets longer with its bay, from 5990 to 6890. The
// step is 1200 long and lies about the middle at 3000. It moves by half of the 900, to 2850 and
// 4050, and must not be stretched with the row that carries it.
TEST_F(OtherBays, AnAisleStepKeepsItsLengthOnARowOfSeats) {
    MakeMagnetic();
    const auto beam = [](const std::string& profile, const std::string& from, const std::string& to) {
        Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile " + profile, "push diaConcreteBeam ok",
            "action CreateConcreteBeam", "keyin " + from, "keyin " + to, "action Interrupt"});
    };
    beam("RCL490*120-130*800", "5990,460,1360", "10,460,1360");  // from line to line, with a ledge
    beam("250*390", "2400,600,1250", "3600,600,1250");
    Type("x", "0 6900 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{6890, 10, 2850, 4050}));
}

// Two kinds of columns: outer ones up to 8000 on the lines, and the gate's up to 5000, set 425
// inside. The levels change from 4200 and 8000 to 3900 and 8900, so the outer columns go to 8900
// while the gate stays at 5000. Then the wider bay moves the gate by 450 and leaves its posts 5150
// apart.
TEST_F(OtherBays, AGateKeepsItsSizeUnderAHeaderBetweenColumns) {
    MakeMagnetic();
    Type("z", "0 4200 3800");
    for (const auto& [top, places] : {std::pair("8000", std::array{"0,0", "6000,0"}), {"5000", {"425,5", "5575,5"}}})
        Do({"action ColumnProperties", std::string("set column_attrib top ") + top, "push column_attrib ok", "action CreateColumn",
            std::string("keyin ") + places[0], std::string("keyin ") + places[1], "action Interrupt"});
    Beam("HEA160", "0,0,5000", "6000,0,5000");
    Type("z", "0 3900 5000");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 8900, 0, 8900, 0, 5000, 0, 5000, 5000, 5000}));
    Type("x", "0 6900 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 0, 6900, 6900, 875, 875, 6025, 6025, 0, 6900}));
}

// The bridge runs from y = 15000 down to 2000 and passes the lines at 10000 and 5000. Those three
// lines go by 1000, the one at 0 stays. The upper end is closer to 0 than to 5000, yet it has to
// go along, with the cross beams at 13000, 9000 and 6000.
TEST_F(OtherBays, AConveyorBridgeKeepsItsLengthWhateverLinesItPasses) {
    MakeMagnetic();
    for (const std::string x : {"0", "1800"}) Beam("SHS100*5", x + ",15000,0", x + ",2000,3483");
    for (const std::string place : {"13000,536", "9000,1608", "6000,2411"}) Beam("SHS100*5", "0," + place, "1800," + place);
    Type("y", "0 6000 2*5000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{16000, 3000, 16000, 3000, 14000, 14000, 10000, 10000, 7000, 7000}));
}

// The rafter rises from 4000 to 5000, now over 7200 and no longer over 6000. The gate goes by half
// of the 1200, to 2100 and 5100. There the rafter is at 4000 + 1000 * 2100 / 7200 = 4292 and at
// 4708, and so must the heads of the posts be, while the door's header stays at 3000.
TEST_F(OtherBays, AGateWhosePostsReachTheRafterKeepsItsWidth) {
    MakeMagnetic();
    Beam("IPE300", "0,0,4000", "6000,0,5000");
    for (const std::string place : {"1500,4250", "4500,4750"}) {
        // Each place is written as x and the height of the head, joined by a comma, and is taken
        // apart here.
        const size_t comma = place.find(',');
        Do({"action ColumnProperties", "set column_attrib top " + place.substr(comma + 1), "push column_attrib ok", "action CreateColumn",
            "keyin " + place.substr(0, comma) + ",0", "action Interrupt"});
    }
    Beam("HEA120", "1500,0,3000", "4500,0,3000");
    Type("x", "0 7200 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 7200, 2100, 2100, 5100, 5100, 2100, 5100}));
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{4000, 5000, 0, 4292, 0, 4708, 3000, 3000})) << "their heads stay at the rafter";
}

// The third level, at 8900, is pushed up to 13400 by a new one at 9000. The deck is drawn at 4800,
// 300 above beams on the level 4500 that stays. The tolerance of 160 allows for the boxes, whose
// tops lie otherwise than the drawn points.
TEST_F(OtherBays, ADeckStaysOnItsBeamsWhenAStoreyComesAboveThem) {
    MakeMagnetic();
    Type("z", "0 4500 4400");
    Do({"action FitWorkArea"});
    Beam("IPE300", "0,0,4500", "6000,0,4500");
    Do({"action CreateContourPlate", "keyin !1000,500,4800", "keyin !5000,500,4800", "keyin !5000,4500,4800", "keyin !1000,4500,4800",
        "keyin !1000,500,4800", "action Interrupt"});
    Beam("IPE300", "0,0,8900", "6000,0,8900");
    Type("z", "0 4500 4500 4400");
    EXPECT_NEAR(Box(1).max.z - Box(0).max.z, 300, 160);
}

// The levels 0, 3600 and 7200 become 0, 4000, 7600 and 11200. The added one lies on top, so the
// column has to end at 7600 and not at the new uppermost level. Taking the storey away again has
// to give back 7200 and 3600.
TEST_F(OtherBays, AStoreyMoreOverAHigherGroundFloorLeavesTheBuildingOnItsGround) {
    MakeMagnetic();  // with the levels 0, 3600 and 7200
    Beam("HEA200", "0,0,0", "0,0,7200");
    Beam("IPE300", "0,0,3600", "6000,0,3600");
    Type("z", "0 4000 2*3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 7600, 4000, 4000}));
    Type("z", "0 2*3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 7200, 3600, 3600})) << "and so does one less";
}

// Three steps near the floor at 3600, with rises of 180. The floor goes up by 400, and the steps
// by 100, 200 and 300. The post stands on the middle step, so it goes by 200 and stays 1000 high,
// while the beam at 4000 goes by the full 400 although the post is close to it.
TEST_F(OtherBays, BeamsOfARoofAboveAStairGoWithTheRoof) {
    MakeMagnetic();
    for (const std::string step : {"2880", "3060", "3240"}) {
        // The step at 2880 is at x = 1000, and each rise of 180 goes 250 farther, so 3060 gives
        // 1250 and 3240 gives 1500. The division comes last to keep whole numbers.
        const std::string x = std::to_string(1000 + (std::stoi(step) - 2880) * 250 / 180);
        Beam("PL250*40", x + ",1000," + step, x + ",2000," + step);
    }
    Do({"action ColumnProperties", "set column_attrib profile SHS40*4", "set column_attrib bottom 3060", "set column_attrib top 4060",
        "push column_attrib ok", "action CreateColumn", "keyin 1250,2000", "action Interrupt"});
    Beam("IPE200", "0,0,4000", "6000,5000,4000");  // askew: the post is within the box around it
    Type("z", "0 4000 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{2980, 2980, 3260, 3260, 3540, 3540, 3260, 4260, 4400, 4400}));
}

// The column stands 5000 outside the grid and ends at 2840, at no level. The rafter's upper end is
// tied to the storey that grows by 400, and its lower end goes up as much, to 3200, so that the
// slope stays. The column's head follows to 3240.
TEST_F(OtherBays, AColumnGoesUpWithTheRafterThatItCarries) {
    MakeMagnetic();
    Do({"action ColumnProperties", "set column_attrib top 2840", "push column_attrib ok", "answer \"Objects outside\" 1",
        "action CreateColumn", "keyin 0,-5000", "action Interrupt"});
    Beam("HEA300", "0,0,3500", "0,-5000,2800");
    Type("z", "0 4000 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 3240, 3900, 3200}));
}

// All three beams go up by the 200 of their storey. The curved one is judged by its arc: the arm
// ends in the middle of that and not at its axis points.
TEST_F(OtherBays, ACurvedHeaderGoesUpWithTheArmThatEndsAtIt) {
    MakeMagnetic();
    Beam("HEA300", "0,0,3250", "12000,0,3250");  // the head of a window
    // With a radius of 18000 over a length of 12000 the middle lies 18000 - sqrt(18000² - 6000²) =
    // 1029 beside the straight line. That is why the arm drawn below ends at y = -1030. The radius
    // is set back to 0 for the beams after it.
    Do({"action PartProperties", "set part_attrib beam_curve \"Plane XZ\"", "set part_attrib radius 18000", "push part_attrib ok"});
    Beam("HEA300", "0,0,3000", "12000,0,3000");
    Do({"action PartProperties", "set part_attrib radius 0", "push part_attrib ok"});
    Beam("HEA300", "6000,0,3250", "6000,-1030,3000");
    Type("z", "0 3800 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{3450, 3450, 3200, 3200, 3450, 3200}));
}

TEST_F(OtherBays, BracketsAndShortPiecesKeepTheirLength) {
    MakeMagnetic();
    Do({"action CreateColumn", "keyin 0,0", "action Interrupt"});
    Beam("HEA300", "0,0,3000", "0,800,3000");       // a bracket
    Beam("HEA300", "0,600,3300", "6000,600,3300");  // the crane girder on it
    Beam("HEA300", "6000,2500,0", "6000,3000,0");   // a piece for itself
    Beam("HEA300", "12000,0,0", "12000,5000,0");    // a stand, with steps
    Beam("HEA300", "12000,10,290", "12000,1190,290");
    Beam("HEA300", "12000,3810,290", "12000,4990,290");
    Type("y", "0 6000 2*5000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0, 0, 0, 800, 600, 600, 3500, 4000, 0, 6000, 10, 1190, 4810, 5990}));
}

// The level rises by 500. The first beam lies on it beyond the last lines of the grid, and the
// seat, 600 beside the beam and 200 above it, goes up with it by 500. The beam at 5000 and its
// post stand just as close to the seat, yet they belong to no level and must stay.
TEST_F(OtherBays, WhatStandsLooselyBesideABeamBeyondTheGridGoesUpWithIt) {
    MakeMagnetic();
    Do({"answer \"Objects outside\" 1"});
    Beam("HEA300", "30000,15000,3600", "38000,15000,3600");
    Do({"action FitWorkArea"});
    Beam("HEA300", "37000,15600,3800", "37000,15600,4200");  // a seat
    for (const auto& [from, to] : {std::pair("37000,15600,5000", "45000,15600,5000"), {"45000,15600,0", "45000,15600,5000"}}) {
        Do({"answer \"Objects outside\" 1"});
        Beam("HEA300", from, to);  // of another building
    }
    // The second level goes from 7200 to 7700, too.
    Type("z", "0 4100 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{4100, 4100, 4300, 4700, 5000, 5000, 0, 5000}));
}

// Girders on two grids, a beam lying 290 above them from one to the other, and joists 290 above
// that. With 1200 more for both grids all of them have to go up alike: to 4800, 5090 and 5380.
// Were the grids worked off one by one, the beam would be askew for a while.
TEST_F(OtherBays, ABeamOverTwoGridsLiesOnItsGirdersAgainWhenBothAreHigher) {
    MakeMagnetic();
    Do({"set dia_grid_dialog dia_grid_x0 35000", "push dia_grid_dialog grid_create", "action FitWorkArea"});
    Beam("HEA300", "30000,0,3600", "30000,5000,3600");
    Beam("HEA300", "35000,0,3600", "35000,5000,3600");
    Beam("HEA300", "30000,2500,3890", "35000,2500,3890");
    for (const std::string x : {"32000", "33500"}) Beam("HEA300", x + ",1500,4180", x + ",3500,4180");  // joists on it
    // Both grids stay selected for the change. The toggle clears the marks of the fields, and only
    // the one for heights is set again, so the differing origins in x aren't written over.
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close", "action SelectAll",
        "push dia_grid_dialog grid_toggle", "set dia_grid_dialog chkbutZCoordEnabled 1", "answer \"New coordinates\" 1"});
    const size_t parts = productmodel::Structural().ObjectIds(DB_PART).size();
    Type("z", "0 4800 3600");  // no warning either: both connections are right in the end
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{4800, 4800, 4800, 4800, 5090, 5090, 5380, 5380, 5380, 5380}));
    // Connections are parts too, so a plate that was made meanwhile and left behind would show in
    // the number.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), parts) << "no tapered plate";
}

TEST_F(OtherBays, ALeaningTowerOfWeldedTubesKeepsItsBrace) {
    MakeMagnetic();
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("SHS150*8", "3000,0,0", "3314,0,6000");
    Beam("SHS150*8", "3000,3000,0", "3314,3000,6000");
    Beam("SHS100*5", "3262,0,5000", "3262,3000,5000");
    Beam("L80*80*8", "3000,0,0", "3262,3000,5000");
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close", "action SelectAll"});
    Type("y", "0 5600 2*5000");
    const std::vector<int> ends = Ends(&Vector_c::y);
    // The automatic connections add parts after the four that were drawn, so just the first eight
    // numbers are compared.
    EXPECT_EQ(std::vector(ends.begin(), ends.begin() + 8), (std::vector{0, 0, 3000, 3000, 0, 3000, 0, 3000}));
}

// The rafter rises by 1000, now over 24000 and not over 20000. At the line at 10000, which stays,
// it sinks from 4500 to 4417. Purlin and post don't move in plan but have to go down by the same
// 83, to 4707 and 4417.
TEST_F(OtherBays, APurlinAndAPostStayAtARafterThatGetsFlatter) {
    MakeMagnetic();
    Type("x", "0 2*10000");
    Beam("HEA300", "0,0,4000", "20000,0,5000");
    Beam("HEA300", "10000,0,4790", "10000,5000,4790");
    Do({"action ColumnProperties", "set column_attrib top 4500", "push column_attrib ok", "action CreateColumn", "keyin 10000,0",
        "action Interrupt"});
    Type("x", "0 10000 14000");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{4000, 5000, 4707, 4707, 0, 4417}));
}

// The truss hangs below the level 3600, which goes up by 800. Its lower chord at 2100 is as low as
// the head of a door, and such heads stay; here the chord is tied to the upper one by posts and
// diagonals, so it has to go to 2900 with them.
TEST_F(OtherBays, ATrussUnderAFloorGoesUpInOnePiece) {
    MakeMagnetic();
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("SHS100*5", "0,0,2100", "6000,0,2100");  // no higher than a door
    Beam("SHS100*5", "0,0,3300", "6000,0,3300");
    for (const char* x : {"1500", "3000", "4500"}) Beam("SHS100*5", std::string(x) + ",0,2100", std::string(x) + ",0,3300");
    Beam("L80*80*8", "0,0,3300", "1500,0,2100");
    Beam("L80*80*8", "1500,0,2100", "3000,0,3300");
    Beam("L80*80*8", "3000,0,3300", "4500,0,2100");
    Beam("L80*80*8", "4500,0,2100", "6000,0,3300");
    Type("z", "0 4400 3600");
    EXPECT_EQ(Ends(&Vector_c::z),
              (std::vector{2900, 2900, 4100, 4100, 2900, 4100, 2900, 4100, 2900, 4100, 4100, 2900, 2900, 4100, 4100, 2900, 2900, 4100}));
}

// The wall is 3000 high and the levels are 2700 and 3200. While nothing lies on it, its top stays.
// Then a slab of 200 is put with its top at 3200, so its underside touches the wall. The levels
// 3000 and 3400 lift the slab by 200, and the wall has to reach 3200. The door's head stays at
// 2260 in both cases.
TEST_F(OtherBays, WallsReachTheirSlabAndDoorsStayAsHighThoughAnotherLevelLiesBetween) {
    MakeMagnetic();
    Type("z", "0 2700 500");
    Wall("3000*365", "0,0,0", "6000,0,0");
    // The work plane is turned upright to draw the door on the face of the wall, and laid flat
    // again afterwards, or the slab below would be drawn upright as well.
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,0,1000", "action CutWithPolygon",
        "pick \"View_01 window_1\" 500 0 1000", "keyin !2000,0,0", "keyin !3760,0,0", "keyin !3760,0,2260", "keyin !2000,0,2260",
        "keyin !2000,0,0", "action Interrupt", "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    const Ids_t doors = productmodel::Structural().ObjectIds(DB_ANTIMATERIAL);
    ASSERT_EQ(doors.size(), 1u);
    const auto heightOfDoor = [&] {
        geometry::Extrema_c box;
        constexpr int globalBox = 3;
        EXPECT_TRUE(models().GetExtrema(doors[0], globalBox, box));
        return box.max.z;
    };
    Type("z", "0 2800 500");
    EXPECT_NEAR(Box(0).max.z, 3000, 1) << "nothing lies on it";
    EXPECT_NEAR(heightOfDoor(), 2260, 1);
    // Goes back to the first levels, so that the second part of the test starts from the same
    // place.
    Type("z", "0 2700 500");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,0,3200", "keyin !6000,0,3200", "keyin !6000,5000,3200",
        "keyin !0,5000,3200", "keyin !0,0,3200", "action Interrupt"});
    Type("z", "0 3000 400");
    EXPECT_NEAR(Box(0).min.z, 0, 1);
    EXPECT_NEAR(Box(0).max.z, 3200, 1);
    EXPECT_NEAR(heightOfDoor(), 2260, 1);
}

TEST_F(OtherBays, AGirderThatWasMovedOffItsColumnIsNotCutThereAgain) {
    MakeMagnetic();
    Type("x", "0 6000 6000");
    Do({"action CreateColumn", "keyin 6000,0", "keyin 12000,0", "action Interrupt"});
    Beam("HEA300", "6000,0,3600", "12000,0,3600");
    const int girder = productmodel::Structural().ObjectIds(DB_PART).back();
    // The message about the parts that were moved apart is expected before the move is applied.
    // The distance is then set back to 0, as the dialog keeps it.
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "objects " + std::to_string(girder),
        "action MoveTranslate", "set Move dx 700", "expect \"moved apart\"", "push Move dia_move_apply", "set Move dx 0", "close Move",
        "action SelectAll"});
    Type("x", "0 6000 7000");
    geometry::Extrema_c asBuilt;
    // The solid is measured here and not the box of the uncut beam, because the cut is what
    // matters.
    constexpr int solid = 0;
    ASSERT_TRUE(models().GetExtrema(girder, solid, asBuilt));
    EXPECT_NEAR(asBuilt.max.x, 13700, 1);
    EXPECT_NEAR(Box(4).max.x, 12810, 10) << "the plate that it has left stays at its column";
}

// Both flights and the landing share 20 rises of 180 between the floors 3600 apart. With 3900 a
// rise is 195. The first flight ends after 9 rises, the landing lies at the 10th, and the second
// flight ends at the 19th, which gives 1755, 1950 and 3705.
TEST_F(OtherBays, TheLandingBetweenTwoFlightsSideBySideGoesWithTheirSteps) {
    MakeMagnetic();
    const auto flight = [](int x, int from, int going, std::vector<std::string> underside) {  // nine rises of 180
        const std::string at = "keyin !" + std::to_string(x) + ",";
        std::vector<std::string> lines{"action CreateConcreteSlab"};
        // Two points for each step, at the foot and at the head of its riser. A flight that goes
        // to smaller y begins at 5500, the other one at 3070, and treads are 270 deep. The corners
        // of the underside follow, and then the first point again closes the outline.
        for (int i = 0; i < 9; ++i)
            for (const int step : {i, i + 1})
                lines.push_back(at + std::to_string((going < 0 ? 5500 : 3070) + going * i) + "," + std::to_string(from + 180 * step));
        for (const std::string& corner : underside) lines.push_back(at + corner);
        lines.push_back(at + std::to_string(going < 0 ? 5500 : 3070) + "," + std::to_string(from));
        lines.push_back("action Interrupt");
        Do(lines);
    };
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 1200", "set diaConcreteSlab position_depth Front",
        "push diaConcreteSlab ok"});
    flight(0, 0, -270, {"3070,1620", "3070,1420", "5200,0"});
    flight(1250, 1800, 270, {"5500,3420", "5500,3220", "3370,1800"});
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,1870,1800", "keyin !2450,1870,1800", "keyin !2450,3070,1800",
        "keyin !0,3070,1800", "keyin !0,1870,1800", "action Interrupt"});
    Type("z", "0 3900 3600");
    EXPECT_NEAR(Box(0).max.z, 9 * 195, 1);
    EXPECT_NEAR(Box(1).max.z, 19 * 195, 1);
    EXPECT_NEAR(Box(2).max.z, 10 * 195, 1);
}

// The gate's posts at 5750 and 9250 stand evenly about the middle, which goes by 1500 as the bay
// grows from 15000 to 18000. The gate stays 3500 wide. The rails between it and the lines get
// longer, and the footings, the beam between these and the pile under one of them follow the
// posts.
TEST_F(OtherBays, AGateWithWallRailsStaysAsWideOnItsFootings) {
    MakeMagnetic();
    Type("x", "0 15000");
    Do({"action CreateColumn", "keyin 5750,0", "keyin 9250,0", "action Interrupt"});
    Beam("HEA300", "5750,0,3300", "9250,0,3300");
    Beam("HEA300", "0,0,1500", "5750,0,1500");
    Beam("HEA300", "9250,0,1500", "15000,0,1500");
    Do({"action CreatePadFooting", "keyin 5750,0", "keyin 9250,0", "action Interrupt"});
    Beam("HEA300", "6350,0,-100", "8650,0,-100");  // between the footings
    // The levels of the concrete column are set back to 0 and 3600 after the pile is drawn,
    // because they stay in the dialog.
    Do({"action ConcreteColumnProperties", "set diaConcreteColumn bottom -2000", "set diaConcreteColumn top -600",
        "push diaConcreteColumn ok", "action CreateConcreteColumn", "answer \"Objects outside\" 1", "keyin 9250,0", "action Interrupt",
        "action ConcreteColumnProperties", "set diaConcreteColumn bottom 0", "set diaConcreteColumn top 3600",
        "push diaConcreteColumn ok"});  // a pile
    Type("x", "0 18000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{7250, 7250, 10750, 10750, 7250, 10750, 0, 7250, 10750, 18000, 7250, 7250, 10750, 10750, 7850,
                                               10150, 10750, 10750}));
}

// The cellar's floor goes from -3200 to -3400, and the ground stays at 0, as -3400 + 3400 shows.
// The footing belongs to the ground, so its box may not change at either end.
TEST_F(OtherBays, ADeeperCellarLeavesTheFootingsBesideItAsTheyAre) {
    MakeMagnetic();
    Type("z", "-3200 3200 4500");
    Do({"action CreatePadFooting", "keyin 0,10000", "action Interrupt"});
    const geometry::Extrema_c before = Box(0);
    Type("z", "-3400 3400 4500");
    EXPECT_NEAR(Box(0).min.z, before.min.z, 1);
    EXPECT_NEAR(Box(0).max.z, before.max.z, 1);
}

// The three lengths meet at 5000 and 10000, where no line is: those stand at every 3000 first and
// at every 3600 afterwards, but for the last bay. Both parts at a joint lie closest to other
// lines, and still have to end at the same place.
TEST_F(OtherBays, AWallOnSteppedFootingsStaysClosedAtItsJoints) {
    MakeMagnetic();
    Type("x", "0 5*3000");
    Type("z", "-4500 4500");
    for (const auto& [from, to, foot] :
         {std::tuple("0", "5000", ",3000,-800"), {"5000", "10000", ",3000,-1100"}, {"10000", "15000", ",3000,-1400"}}) {
        const std::string start = std::string(from) + foot, end = std::string(to) + foot;
        const std::string outside = "answer \"Objects outside\" 1";  // the work area
        Do({outside, "action StripFootingProperties", "set diaConcreteStripFooting profile 400*1800", "push diaConcreteStripFooting ok",
            "action CreateStripFooting", "keyin !" + start, "keyin !" + end, "keyin !" + end, "action Interrupt"});
        Do({outside});
        Wall("2100*300", start, end);
        // Drops the answers that nothing has asked for. Left over, one of them could reply to a
        // later question.
        fenestra::drive::UnusedAnswers();  // some lie within it
    }
    Type("x", "0 4*3600 3000");
    // Footings and walls are drawn in turn, so part + 2 is the next footing after a footing and
    // the next wall after a wall.
    for (const size_t part : {0, 1, 2, 3}) EXPECT_NEAR(Box(part).max.x, Box(part + 2).min.x, 1) << part;
}

// The levels 3600 and 7200 become 3800 and 7200: the storey below changes, but the level of the
// rafters doesn't. The tie at 5000 lies between them and could follow either level. As it is
// welded to the rafters, it stays.
TEST_F(OtherBays, AWeldedTrussStaysWithTheLevelOfItsRafters) {
    MakeMagnetic();
    Beam("HEA300", "0,0,7200", "0,5000,7800");
    Beam("HEA300", "0,10000,7200", "0,5000,7800");
    Beam("HEA300", "0,0,5000", "0,10000,5000");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // Both rafters are welded to the tie, which is the main part each time.
    for (const int rafter : {0, 1})
        Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[2]) + " obj#" + std::to_string(parts[size_t(rafter)])});
    Type("z", "0 3800 3400");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{7200, 7800, 7200, 7800, 5000, 5000}));

    Do({"action ColumnProperties", "set column_attrib top 4850", "push column_attrib ok", "action CreateColumn", "keyin 0,0",
        "action Interrupt", "action ColumnProperties", "set column_attrib top 3600", "push column_attrib ok"});  // it carries the truss
    // Now the upper level rises by 400. The truss goes to 7600, 8200 and 5400, and the column that
    // carries it, drawn to 4850 at first, follows with its head to 5250.
    Type("z", "0 3800 3800");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{7600, 8200, 7600, 8200, 5400, 5400, 0, 5250}));
}

// One change gives two warnings: the first panel is locked and stays behind, so it no longer meets
// its neighbour, and the curved beam gets another span. Both have to be in the status bar and in
// the message window. After the next command the status bar may not repeat them.
TEST_F(OtherBays, AllWarningsOfOneChangeAreReadAtTheWindow) {
    MakeMagnetic();
    for (const char* panel : {"0 6000", "6000 12000"}) {
        const std::string ends = panel, from = ends.substr(0, ends.find(' ')), to = ends.substr(ends.find(' ') + 1);
        Wall("3600*200", from + ",0,0", to + ",0,0");
    }
    Do({"action CreateCurvedBeam", "keyin 0,5000,0", "keyin 3000,6000,0", "keyin 6000,5000,0", "action Interrupt"});
    models().SetAttribute(productmodel::Structural().ObjectIds(DB_PART).front(), "OBJECT_LOCKED", 1);
    // Written out in place of Type, because the message that a part is locked has to be announced
    // as well before the push.
    Do({"action SelectAll", "set dia_grid_dialog dia_grid_xcoord \"0 7500 4*6000\"", "answer \"New coordinates\" 1", "expect \"locked\"",
        "push dia_grid_dialog grid_modify"});
    const std::string shown = daf_getstatusbartext("main_frame", "status_text_1");
    Do({"action ShowMessages"});
    // The status text was read before the window was opened, since opening it is a command too and
    // may change that text.
    for (const std::string& told : {shown, fenestra::drive::Text("MessageDialog", "MessagesScroll")})
        for (const char* warning : {"now stand apart, or in each other: 1. PANEL, PANEL", "have another radius now: 1. BEAM"})
            EXPECT_NE(told.find(warning), told.npos) << told;
    dad_setcurrentdialog("MessageDialog");
    EXPECT_STREQ(dad_gettabbeditem("channels"), "messages_tab");
    Do({"menu main_menu Window/MessageDialog", "action SelectAll", "action acmd_save_model"});
    EXPECT_EQ(std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("radius"), std::string::npos) << "that was before";
}

// Four bays grow from 5000 to 7000, so the last column goes by 8000, farther than a bay is wide.
// On the way parts may seem to collide or to lose their connections. The report has to start with
// the plain sentence and not with a warning that no longer holds at the end.
TEST_F(OtherBays, WhatLastsOnlyWhileBeamsGoFarToOtherBaysIsNotTold) {
    MakeMagnetic();
    Type("x", "0 4*5000");
    Posts("HEA200", 0, 3600, {"0,0", "5000,0", "10000,0", "15000,0", "20000,0"});
    for (int x = 0; x < 20000; x += 5000) Beam("IPE180", std::to_string(x) + ",0,3600", std::to_string(x + 5000) + ",0,3600");
    Beam("L70*70*7", "15000,0,300", "20000,0,3300");
    Do({"action FitWorkArea", "action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
        "action SelectAll"});
    Type("x", "0 4*7000");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_TRUE(told.starts_with("Parts went along with the lines of the grid.")) << told;
    applView_t view;
    // The last line is now at 4 * 7000 = 28000. The work area was fitted to 20000, so it must have
    // grown, or the columns there would be out of sight.
    ASSERT_TRUE(wrld_get_view_record(applGetCurrentView(), view));
    EXPECT_GT(view.box_max.x, 28000) << "the work area still holds them";
}

// The stair falls from 2900 to 0 over 4475, and the floor goes up by 200, so its foot stands at
// another angle. The foot has a connection to the slab, whose anchors get other distances. The
// warning has to name the stringer by its number.
TEST_F(OtherBays, TheFootOfASteeperStairNamesItsAnchorsThatMayBeCastAlready) {
    MakeMagnetic();
    Type("z", "0 3000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("IPE300", "0,5000,3000", "6000,5000,3000");
    Beam("UPE200", "3000,5000,2900", "3000,9475,0");
    // Taken directly after the stringer is drawn, as it asks for the last number given to a part.
    const std::string stringer = std::to_string(models().db_last_object_id(DB_PART));
    Slab("250", "Behind", {"-300,-300,-30", "6300,-300,-30", "6300,11000,-30", "-300,11000,-30"});
    Do({"action \"Detail 1101\"", "pick \"View_01 window_1\" 3000 7237 1450", "keyin 3000,9475,0", "action Interrupt", "action SelectAll"});
    Type("z", "0 3200");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_TRUE(told.starts_with("Anchors stand at other distances from each other now")) << told;
    EXPECT_NE(told.find(": BEAM " + stringer), std::string::npos) << told;
}

TEST_F(OtherBays, AHaunchStaysWholeWhenItsWallMoves) {
    MakeMagnetic();
    Do({"action CreateColumn", "keyin !0,0,0", "action Interrupt"});
    Do({"action PartProperties", "set part_attrib rotation Front", "push part_attrib ok"});
    Beam("PL16*190", "0,0,3600", "0,15000,4500");
    Beam("PL16*190", "0,165,3194", "0,2165,3714");  // the flange, and the web behind it
    Do({"action CreateContourPlate", "keyin !0,165,3594", "keyin !0,2165,3714", "keyin !0,165,3194", "keyin !0,165,3594"});
    // Parts 2 and 3 are the flange and the web; column and rafter come before them.
    const auto lengths = [] { return std::pair(Box(2).max.y - Box(2).min.y, Box(3).max.y - Box(3).min.y); };
    const auto before = lengths();
    Type("y", "-100 5100 2*5000");
    EXPECT_NEAR(lengths().first, before.first, 0.5);
    EXPECT_NEAR(lengths().second, before.second, 0.5);
    EXPECT_NEAR(Box(3).min.y, 65, 1);
}

TEST_F(OtherBays, AStairAcrossTheBayKeepsItsGoing) {
    MakeMagnetic();
    Beam("UPN200", "2000,1500,0", "2000,4200,1800");
    for (int step = 1; step < 10; ++step) {
        const std::string at = std::to_string(1500 + 270 * step) + "," + std::to_string(180 * step);
        Beam("PL30*250", "2040," + at, "2960," + at);
    }
    Type("y", "0 6500 2*5000");
    EXPECT_EQ(Ends(&Vector_c::y)[1] - Ends(&Vector_c::y)[0], 2700);
    for (size_t step = 2; step < 10; ++step) EXPECT_NEAR(Box(step).min.y - Box(step - 1).min.y, 270, 0.5) << step;
    EXPECT_EQ(Ends(&Vector_c::y)[1], 5700) << "with the nearer line";
}

TEST_F(OtherBays, AStairGoesInOnePieceWithItsLandingAtTheWall) {
    MakeMagnetic();
    const auto at = [](int x, int y, int z) { return std::to_string(x) + "," + std::to_string(y) + "," + std::to_string(z); };
    for (int step = 1; step < 10; ++step) {
        Beam("PL30*250", at(1500 + 270 * step, 550, 180 * step), at(1500 + 270 * step, 1450, 180 * step));
        Beam("PL30*250", at(4200 - 270 * step, 1850, 1800 + 180 * step), at(4200 - 270 * step, 2750, 1800 + 180 * step));
    }
    Beam("UPN200", "1500,550,0", "4200,550,1800");
    Beam("UPN200", "4200,550,1800", "5900,550,1800");
    Beam("UPN200", "5900,550,1800", "5900,2750,1800");
    Type("x", "0 7200 4*6000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    for (int step = 1; step < 10; ++step) {
        // Steps of both flights are drawn in turn, and each has two equal values, as it lies
        // across. So step n has its first flight at 4n - 4 and its second at 4n - 2. For n = 1
        // that is 1770 + 1200 = 2970 and 3930 + 1200 = 5130.
        EXPECT_EQ(ends[size_t(4 * step - 4)], 2700 + 270 * step);
        EXPECT_EQ(ends[size_t(4 * step - 2)], 5400 - 270 * step);
    }
    // 18 steps give 36 values; the three stringers come after these.
    EXPECT_EQ(std::vector(ends.begin() + 36, ends.end()), (std::vector{2700, 5400, 5400, 7100, 7100, 7100}));
}

// The opening from 1000 to 5000 lies about the middle of the first bay, 3000, and goes by half of
// the 1200. The steps below have no line of their own and have to go by the same 600, so that the
// stair still comes out in the opening.
TEST_F(OtherBays, AStairGoesWithTheOpeningInTheFloorAbove) {
    MakeMagnetic();
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !0,0,3600", "keyin !12000,0,3600", "keyin !12000,5000,3600",
        "keyin !0,5000,3600", "keyin !0,0,3600", "action Interrupt", "action CutWithPolygon", "pick \"View_01 window_1\" 100 100 3600",
        "keyin !1000,1000,3600", "keyin !5000,1000,3600", "keyin !5000,2000,3600", "keyin !1000,2000,3600", "keyin !1000,1000,3600",
        "action Interrupt"});
    for (int step = 1; step < 15; ++step) {
        const std::string x = std::to_string(1000 + 270 * step), z = std::to_string(240 * step);
        Beam("PL30*250", x + ",1050," + z, x + ",1950," + z);
    }
    Type("x", "0 7200 4*6000");
    // The plates are drawn on their middle and are 30 thick in x, so their faces are 15 beside the
    // drawn place.
    constexpr int ofOpening = 600, halfStep = 15;
    EXPECT_NEAR(Box(1).min.x, 1000 + 270 - halfStep + ofOpening, 1);
    EXPECT_NEAR(Box(14).max.x, 1000 + 14 * 270 + halfStep + ofOpening, 1);
}

TEST_F(OtherBays, AConcreteStairGoesInOnePieceWithItsLanding) {
    MakeMagnetic();
    Type("x", "0 2500 1900");
    Type("z", "0 1400");
    Slab("200", "Behind", {"200,200,700", "1250,200,700", "1250,5200,700", "200,5200,700"});
    const auto flight = [&](const std::string& y, const std::string& side, const std::vector<std::string>& section) {
        Do({"action WorkPlaneByThreePoints", "keyin !0," + y + ",0", "keyin !1000," + y + ",0", "keyin !0," + y + ",1000"});
        std::vector<std::string> corners;
        // A corner of the section is written as x, a blank and z. The first four characters are
        // the x, so that has to have four digits. The y of the flight is put in between.
        for (const std::string& corner : section) corners.push_back(corner.substr(0, 4) + ',' + y + ',' + corner.substr(5));
        Slab("1200", side, corners);
    };
    flight("5200", "Front",
           {"2200 0", "2200 175", "1950 175", "1950 350", "1700 350", "1700 525", "1450 525", "1450 700", "1250 700", "1250 500",
            "1172 500", "1886 0"});
    flight("200", "Behind",
           {"1450 700", "1450 875", "1700 875", "1700 1050", "1950 1050", "1950 1225", "2200 1225", "2200 1400", "2400 1400", "2400 1200",
            "2478 1200", "1764 700"});
    // Lays the work plane flat again, which the flights had turned upright.
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    std::vector<double> before;
    for (const size_t part : {0, 1, 2})
        for (const double x : {Box(part).min.x, Box(part).max.x}) before.push_back(x);
    Type("x", "0 2900 1500");
    for (const size_t part : {0, 1, 2}) {
        // Each part has put two values into the list, so 2 * part is its lower face and the next
        // one its upper face.
        EXPECT_NEAR(Box(part).min.x - before[2 * part], 400, 0.1) << "with the floor on line 2";
        EXPECT_NEAR(Box(part).max.x - before[2 * part + 1], 400, 0.1);
    }
}

TEST_F(OtherBays, UpstandsAndRailingsStayRoundTheirOpening) {
    MakeMagnetic();
    Type("x", "0 6500 1900");
    Do({"action CreateConcreteSlab",
        "keyin 0,0,0",
        "keyin 8400,0,0",
        "keyin 8400,5000,0",
        "keyin 0,5000,0",
        "keyin 0,0,0",
        "action ConcreteBeamProperties",
        "set diaConcreteBeam profile 200*150",
        "set diaConcreteBeam position_depth Front",
        "push diaConcreteBeam ok",
        "action CreateConcreteBeam",
        "keyin 6925,700,125",
        "keyin 6925,1700,125",
        "keyin 8075,700,125",
        "keyin 8075,1700,125",
        "action CutWithPolygon",
        "pick \"View_01 window_1\" 5000 0 125",
        "keyin 7000,700,125",
        "keyin 8000,700,125",
        "keyin 8000,1700,125",
        "keyin 7000,1700,125",
        "keyin 7000,700,125",
        "action Interrupt"});
    Do({"action ColumnProperties", "set column_attrib profile SHS40*4", "set column_attrib bottom 275", "set column_attrib top 1275",
        "push column_attrib ok", "action CreateColumn", "keyin 6925,700", "keyin 6925,1700", "action Interrupt"});
    Beam("SHS40*4", "6925,700,1275", "6925,1700,1275");
    Type("x", "0 6500 2300");
    const Ids_t openings = productmodel::Structural().ObjectIds(DB_ANTIMATERIAL);
    ASSERT_EQ(openings.size(), 1u);
    geometry::Extrema_c opening;
    constexpr int globalBox = 3;
    ASSERT_TRUE(models().GetExtrema(openings[0], globalBox, opening));
    EXPECT_NEAR(opening.min.x, 7400, 1);
    EXPECT_NEAR(Box(1).max.x, opening.min.x, 0.1);
    EXPECT_NEAR(Box(2).min.x, opening.max.x, 0.1);
    const std::vector<int> x = Ends(&Vector_c::x);
    // The last six values are those of two posts and the rail over them, which lie at the same x.
    EXPECT_EQ(std::vector(x.end() - 6, x.end()), std::vector<int>(6, 7325)) << "a railing on an upstand";
}

// The storey gets higher by 600. The corbel, drawn as an upright slab with a height of 400, may
// not be stretched with the column that it belongs to. The beam lies on it at 2700, so the two
// have to go up together and still touch.
TEST_F(OtherBays, ACorbelStaysAsDeepInAHigherStoreyUnderItsBeam) {
    MakeMagnetic();
    Do({"action CreateConcreteColumn",
        "keyin 0,0",
        "action Interrupt",
        "action WorkPlaneByThreePoints",
        "keyin !0,0,0",
        "keyin !0,1000,0",
        "keyin !0,0,1000",
        "action ConcreteSlabProperties",
        "set diaConcreteSlab profile 400",
        "push diaConcreteSlab ok",
        "action CreateConcreteSlab",
        "keyin !0,200,2700",
        "keyin !0,500,2700",
        "keyin !0,500,2500",
        "keyin !0,200,2300",
        "keyin !0,200,2700",
        "action Interrupt",
        "action WorkPlaneByThreePoints",
        "keyin !0,0,0",
        "keyin !1000,0,0",
        "keyin !0,1000,0",
        "action ConcreteBeamProperties",
        "set diaConcreteBeam profile 300*300",
        "set diaConcreteBeam position_depth Front",
        "push diaConcreteBeam ok",
        "action CreateConcreteBeam",
        "keyin !0,350,2700",
        "keyin !6000,350,2700",
        "action Interrupt"});
    Type("z", "0 4200 3600");
    EXPECT_NEAR(Box(1).max.z - Box(1).min.z, 400, 0.1);
    EXPECT_NEAR(Box(2).min.z, Box(1).max.z, 0.1);
}

// The beams were put at 3400, 4500 and 6000 while the grid had its levels at 3600 and 7200. The
// new text adds up to 0, 3400, 4500, 6000 and 7200, which are just those heights. So they stay and
// aren't moved by the difference between old and new levels.
TEST_F(OtherBays, FloorsThatWereMovedByHandStayWhenTheirLevelsAreTyped) {
    MakeMagnetic();
    for (const std::string level : {"3400", "4500", "6000"}) Beam("HEA300", "0,0," + level, "6000,0," + level);
    Type("z", "0 3400 1100 1500 1200");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{3400, 3400, 4500, 4500, 6000, 6000}));
}

TEST_F(OtherBays, WhatIsBuiltBesideItsLinesFollowsThemAlsoToWhereItStands) {  // and wasn't moved there by hand
    MakeMagnetic();
    Type("x", "0 2*6000");
    Type("z", "0 2*3400");
    for (const std::string x : {"-300", "12300"})
        for (const std::string y : {"0", "3000"}) Wall("3000*240", x + "," + y + ",0", x + ",2500,0");
    for (const std::string z : {"3200", "6600"})
        for (const std::string y : {"2000", "4000"}) Beam("IPE300", "0," + y + "," + z, "6000," + y + "," + z);
    Type("x", "0 6000 6300");
    const std::vector<int> x = Ends(&Vector_c::x);
    // Four walls give the first eight values. The beams lie along x, so their values here would be
    // of no use.
    EXPECT_EQ(std::vector(x.begin(), x.begin() + 8), (std::vector{-300, -300, -300, -300, 12600, 12600, 12600, 12600}));
    Type("z", "0 3400 3200");
    const std::vector<int> z = Ends(&Vector_c::z);
    EXPECT_EQ(std::vector(z.begin() + 8, z.end()), (std::vector{3200, 3200, 3200, 3200, 6400, 6400, 6400, 6400}));
    Type("x", "0 2*6000");
    EXPECT_EQ(Ends(&Vector_c::x)[4], 12300);
}

// The beams lie 200 below their level. It goes from 4050 to 4000 and then to 3800, the height that
// the steel has after the first change. They have to be at 3600 in the end, still 200 below, and
// not to be taken for beams that already lie on the level.
TEST_F(OtherBays, FloorsFollowTheirLevelsThoughTheseGetAsLowAsTheirSteel) {
    MakeMagnetic();
    Type("z", "0 4050");
    for (const std::string y : {"0", "5000"}) Beam("IPE300", "0," + y + ",3850", "6000," + y + ",3850");
    Type("z", "0 4000");
    Type("z", "0 3800");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{3600, 3600, 3600, 3600}));

    system.NewModel("both floors");
    MakeMagnetic();
    // Levels at 4100 and 7550 with beams 50 below them. Both levels come down by 50, so each now
    // lies where its beams were.
    Type("z", "0 4100 3450");
    for (const std::string z : {"4050", "7500"}) Beam("IPE300", "0,2500," + z, "6000,2500," + z);
    Type("z", "0 4050 3450");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{4000, 4000, 7450, 7450}));
}

// The tubes lean from y = 3000 to 921.5 over 3600, so at the height 2000 they are at 1845.3. The
// storey gets lower by 200 and they lean more: 3000 - 2078.5 * 2000 / 3400 = 1777. The ledger
// keeps its height and has to go there.
TEST_F(OtherBays, ALedgerStaysBetweenItsLeaningTubesWhenTheirStoreyGetsLower) {
    MakeMagnetic();
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const std::string x : {"1000", "2100"}) Beam("SHS100*5", x + ",3000,0", x + ",921.5,3600");
    Beam("SHS60*4", "1000,1845.3,2000", "2100,1845.3,2000");
    Type("z", "0 3400 3800");
    const std::vector<int> y = Ends(&Vector_c::y);
    EXPECT_EQ(std::vector(y.begin() + 4, y.end()), (std::vector{1777, 1777}));
}

TEST_F(OtherBays, TheFrameOfAMachineKeepsItsSizeAndStaysOnItsPad) {
    MakeMagnetic();
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 250", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin !1500,1000,0", "keyin !4700,1000,0", "keyin !4700,3000,0",
        "keyin !1500,3000,0", "keyin !1500,1000,0", "action Interrupt"});
    Do({"action ColumnProperties", "set column_attrib top 1500", "push column_attrib ok", "action CreateColumn", "keyin 2000,1500",
        "keyin 4000,1500", "action Interrupt"});
    Beam("HEA160", "2000,1500,1500", "4000,1500,1500");
    Type("x", "0 7000 4*6000");
    EXPECT_NEAR(Box(0).min.x, 2500, 0.1);
    const std::vector<int> x = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(x.begin() + 2, x.end()), (std::vector{3000, 3000, 5000, 5000, 3000, 5000}));
}

// The left house has its floors at 0 and 2900, the right one at 1450 and 4350, and all are levels
// of one grid. The level 2900 goes to 3050, so only the left house may change. Its stair has 16
// rises, which grow from 181.25 to 190.625.
TEST_F(OtherBays, HousesInARowFollowTheirOwnLevelsOnly) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Type("z", "0 3*1450");
    for (const std::string z : {"0", "2900"}) Slab("200", "Behind", {"0,0," + z, "6000,0," + z, "6000,8000," + z, "0,8000," + z});
    for (const std::string z : {"1450", "4350"})
        Slab("200", "Behind", {"6000,0," + z, "12000,0," + z, "12000,8000," + z, "6000,8000," + z});
    constexpr int steps = 16;
    constexpr double rise = 2900.0 / steps;
    std::vector<double> expected;
    const auto step = [&](int i, int x, int y) {
        const std::string z = std::to_string(rise * i), at = std::to_string(x) + ",";
        Beam("PL30*250", at + std::to_string(y) + "," + z, at + std::to_string(y + 900) + "," + z);
        expected.push_back(3050.0 / steps * i);
    };
    // Step 8 is left out, since the landing lies there. The x goes up to the landing and comes
    // back, and the second half is drawn beside the first one.
    for (int i = 1; i < steps; ++i)
        if (i != steps / 2) step(i, 1000 + 250 * std::min(i, steps - i), i < steps / 2 ? 1000 : 2100);
    // At 1450 = 8 * 181.25 the landing has the height of a floor next door, which stays. It still
    // has to go to 8 * 190.625 = 1525, as its own stair does.
    Slab("150", "Behind", {"3000,1000,1450", "4000,1000,1450", "4000,3000,1450", "3000,3000,1450"});  // the landing, as high as next door
    // The winders at 9 and 10 old rises belong to the other house and keep their heights.
    Slab("200", "Behind", {"7000,2000,1631.25", "8000,2000,1631.25", "8000,2577,1631.25"});           // winders there
    Slab("200", "Behind", {"7000,2000,1812.5", "8000,2577,1812.5", "7577,3000,1812.5"});
    Type("z", "0 1450 1600 1300");
    const auto top = [](size_t part) { return Box(part).max.z; };
    EXPECT_EQ((std::vector{top(0), top(1), top(2), top(3)}), (std::vector{0.0, 3050.0, 1450.0, 4350.0}));
    // Four slabs come first, so the steps begin with part 4. After 14 of them come the landing and
    // both winders.
    for (size_t i = 0; i < expected.size(); ++i) EXPECT_NEAR(top(4 + i), expected[i], 0.1) << i;
    EXPECT_NEAR(top(4 + expected.size()), 1525, 0.1);
    EXPECT_NEAR(top(5 + expected.size()), 1631.25, 0.1);
    EXPECT_NEAR(top(6 + expected.size()), 1812.5, 0.1);
}

// The railing is 1000 high, and levels lie near its foot, its head or in between. What counts is
// the floor below it: on the floor at 0 nothing may move, not even when the level 1000 at its head
// goes to 1150. On the floor at 500 all goes up by 150.
TEST_F(OtherBays, ARailingStaysAsHighOnItsFloorWhateverLevelIsNear) {
    struct Case_s {
        int floor;
        std::string before, after;
        int floorThen;
    };
    // The fields are the floor, the levels before and after, and the height of the floor then.
    for (const Case_s& c :
         {Case_s{0, "0 500 2500", "0 650 2500", 0}, {500, "0 500 1200", "0 650 1050", 650}, {0, "0 1000 2000", "0 1150 2000", 0}}) {
        system.NewModel(c.before + std::to_string(c.floor));
        MakeMagnetic();
        Type("z", c.before);
        const std::string z = std::to_string(c.floor), head = std::to_string(c.floor + 1000);
        Slab("200", "Behind", {"0,0," + z, "4000,0," + z, "4000,1500," + z, "0,1500," + z});
        Posts("SHS40*4", c.floor, c.floor + 1000, {"100,100", "3900,100"});
        Beam("SHS40*4", "100,100," + head, "3900,100," + head);
        Type("z", c.after);
        const std::vector<int> ends = Ends(&Vector_c::z);
        // The last six values are of two posts, from foot to head, and of the rail, which lies at
        // the height of the heads.
        EXPECT_EQ(std::vector(ends.end() - 6, ends.end()),
                  (std::vector{c.floorThen, c.floorThen + 1000, c.floorThen, c.floorThen + 1000, c.floorThen + 1000, c.floorThen + 1000}))
            << c.before;
    }
}

TEST_F(OtherBays, AFreeStandingTowerStaysAsLarge) {
    MakeMagnetic();
    Type("x", "0 2*24000");
    Type("y", "0 12000");
    Posts("HEA140", 0, 3600, {"4500,1000", "7500,1000", "4500,6000", "7500,6000"});
    for (const std::string y : {"1000", "6000"}) Beam("IPE140", "4500," + y + ",3600", "7500," + y + ",3600");
    for (const std::string x : {"4500", "7500"}) Beam("IPE140", x + ",1000,3600", x + ",6000,3600");
    Type("x", "-500 24500 24000");
    EXPECT_EQ(Ends(&Vector_c::x),
              (std::vector{4000, 4000, 7000, 7000, 4000, 4000, 7000, 7000, 4000, 7000, 4000, 7000, 4000, 4000, 7000, 7000}));
}

// Posts at 6000 and 12000 divide the bay of 18000 into thirds, and at 24000 the thirds are 8000
// and 16000. The rails between them follow to the new posts. The beam at 9000 stays in the middle,
// at 12000, and the trimmer that goes from it to the line gets longer with both its ends.
TEST_F(OtherBays, WhatDividesABayEvenlyGoesOnDoingSoWithThePiecesBetween) {
    MakeMagnetic();
    Type("x", "0 18000");
    Posts("HEA200", 0, 5000, {"0,0", "18000,0"});
    Posts("IPE200", 0, 5000, {"6000,0", "12000,0"});  // of a gable
    for (const auto& [from, to] : {std::pair("0", "6000"), {"6000", "12000"}, {"12000", "18000"}})
        Beam("SHS100*5", std::string(from) + ",0,1500", std::string(to) + ",0,1500");
    Beam("IPE240", "9000,5000,3600", "9000,10000,3600");  // a floor, with a trimmer
    Beam("IPE200", "9000,8000,3600", "18000,8000,3600");
    Type("x", "0 24000");
    EXPECT_EQ(Ends(&Vector_c::x),
              (std::vector{0, 0, 24000, 24000, 8000, 8000, 16000, 16000, 0, 8000, 8000, 16000, 16000, 24000, 12000, 12000, 12000, 24000}));
}

TEST_F(OtherBays, PlatesGoOnEndingOnJoistsAndPostsThatDivideTheirBay) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Type("y", "0 4000");
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    for (const std::string x : {"0", "6000"}) Beam("IPE300", x + ",0,3600", x + ",4000,3600");
    for (const std::string y : {"1000", "2000", "3000"}) Beam("IPE200", "0," + y + ",3600", "6000," + y + ",3600");
    const auto plate = [](const std::vector<std::string>& corners) {
        Do({"action ContourPlateProperties", "set contour_plate_dialog position_depth Front", "push contour_plate_dialog ok",
            "action CreateContourPlate"});
        for (const std::string& corner : corners) Do({"keyin !" + corner});
        Do({"keyin !" + corners[0], "action Interrupt"});
        // The number of parts less one is the index of the plate that was drawn just now.
        return productmodel::Structural().ObjectIds(DB_PART).size() - 1;
    };
    const auto onJoists = [&plate](const std::string& from, const std::string& to) {
        return plate({"-90," + from + ",3600", "5997," + from + ",3600", "5997," + to + ",3600", "-90," + to + ",3600"});
    };
    const size_t first = onJoists("-50", "997.5"), second = onJoists("1002.5", "2997.5"), last = onJoists("3002.5", "4050");
    const size_t landing = plate({"-92,3100,3600", "-400,3100,3600", "-400,4000,3600", "-92,4000,3600"});
    Type("y", "0 4400");
    const auto reach = [](size_t part) {
        const geometry::Extrema_c box = Box(part);
        return std::pair(box.min.y, box.max.y);
    };
    EXPECT_EQ(reach(first), std::pair(-50., 1097.5));
    EXPECT_EQ(reach(second), std::pair(1102.5, 3297.5));
    EXPECT_EQ(reach(last), std::pair(3302.5, 4450.));
    // The landing touches the edge but rests on no joist, so it goes by the 400 of its line and
    // keeps its 900.
    EXPECT_EQ(reach(landing), std::pair(3500., 4400.)) << "it holds none of them";
    Beam("IPE200", "6000,0,3000", "12000,0,3000");
    Posts("HEA160", 0, 3000, {"8000,0", "10000,0"});
    const size_t panel = plate({"8000,-90,0", "10000,-90,0", "10000,-90,1000", "8000,-90,1000"});
    // The bay between 6000 and 12000 gets 600 wider. Its posts at the thirds go to 8200 and 10400,
    // and the panel from post to post goes along with both edges.
    Type("x", "0 6000 6600");
    EXPECT_NEAR(Box(panel).min.x, 8200, 1);
    EXPECT_NEAR(Box(panel).max.x, 10400, 1);
}

// The bay shrinks from 24000 to 20000. Posts at 6000 and 18000 keep their quarters, 5000 and
// 15000. The third one is 250 beside the splice of the rafters at 12000; it keeps that distance
// and goes to 9750. By its share of the bay alone it would come to 9792.
TEST_F(OtherBays, PostsOfAGableShareItsWidthThoughOneStandsBesideTheSplice) {
    MakeMagnetic();
    Type("x", "0 24000");
    Do({"action FitWorkArea"});
    for (const std::string y : {"0", "5000"}) {
        Beam("IPE500", "0," + y + ",3500", "12000," + y + ",4550");
        Beam("IPE500", "12000," + y + ",4550", "24000," + y + ",3500");
    }
    for (const auto& [at, head] : {std::pair("6000", 4025), {"11750", 4528}, {"18000", 4025}}) {
        const std::string x = at, z = std::to_string(head);
        Posts("IPE270", 0, head - 250, {x + ",0"});
        Beam("CHS88.9*4", x + ",0," + z, x + ",5000," + z);  // a strut
    }
    Type("x", "0 20000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    // Four rafters give the first eight values. Then a post and its strut follow each other, four
    // equal values for each place.
    const std::vector postsAndStruts(ends.begin() + 8, ends.end());
    EXPECT_EQ(postsAndStruts, (std::vector{5000, 5000, 5000, 5000, 9750, 9750, 9750, 9750, 15000, 15000, 15000, 15000}));
}

// The middle bay grows by 600. The hung beam passes the lines at 6000 and 12000 by 1300 and 800,
// and both overhangs stay: 4700 and 13400. The door goes by 300 as the middle does. The rails
// between columns and door get longer, though they lie 97 before the axes of the posts that they
// end at.
TEST_F(OtherBays, AHungBeamKeepsItsOverhangsAndRailsBeforeTheirPostsReachADoor) {
    MakeMagnetic();
    Type("x", "0 3*6000");
    Type("z", "0 4000");
    for (const std::string x : {"0", "6000", "12000", "18000"}) Beam("IPE300", x + ",0,4000", x + ",8000,4000");
    const auto reach = [](size_t part) {
        const std::vector<Vector_c> ends = models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).at(part));
        return std::pair(int(std::lround(ends.front().x)), int(std::lround(ends.back().x)));
    };
    Beam("IPE200", "4700,4000,3700", "12800,4000,3700");  // under the girders, for a hoist
    Posts("HEA200", 0, 4000, {"6000,0", "12000,0"});
    Beam("IPE300", "6000,0,4000", "12000,0,4000");
    Posts("HEA200", 0, 3700, {"7500,0", "10500,0"});
    Beam("HEA120", "7500,0,3000", "10500,0,3000");
    Do({"action PartProperties", "set part_attrib position_plane Left", "set part_attrib rotation Front", "push part_attrib ok"});
    Beam("UPE200", "6000,97,1500", "7500,97,1500");
    Beam("UPE200", "10500,97,1500", "12000,97,1500");
    // Plane and rotation are set back for the tests after this one.
    Do({"action PartProperties", "set part_attrib position_plane Middle", "set part_attrib rotation Top", "push part_attrib ok"});
    Type("x", "0 6000 6600 6000");
    EXPECT_EQ(reach(4), std::pair(4700, 13400));
    EXPECT_EQ(reach(8), std::pair(7800, 7800)) << "the door stays in the middle";
    EXPECT_EQ(reach(11), std::pair(6000, 7800));
    EXPECT_EQ(reach(12), std::pair(10800, 12600));
}

// The bay grows from 9000 to 12000, and the beams at its thirds go to 4000 and 8000. What ends at
// one goes with it: the hanger, the trimmers from third to third, and the stringer that starts
// there and keeps its run of 4500. The beam at 4000, between two thirds, keeps its 1000 from the
// nearer one.
TEST_F(OtherBays, WhatTouchesBeamsAndPostsThatDivideABayGoesWithThem) {
    MakeMagnetic();
    Type("y", "0 9000");
    for (const std::string x : {"0", "6000", "12000"}) Beam("IPE360", x + ",0,3600", x + ",9000,3600");
    for (const std::string y : {"3000", "6000"}) Beam("IPE240", "0," + y + ",3600", "6000," + y + ",3600");
    Posts("SHS60*4", 2800, 3400, {"1000,3000"});  // a hanger
    for (const std::string x : {"2000", "3200"}) Beam("IPE160", x + ",3000,3600", x + ",6000,3600");
    Beam("IPE160", "2000,4000,3600", "3200,4000,3600");  // beside a duct
    Beam("UPE200", "4000,3000,3600", "4000,7500,0");     // of a stair
    Posts("IPE270", 0, 3600, {"12000,3000", "12000,6000"});
    Posts("SHS100*5", 0, 2250, {"12000,4000"});
    Beam("SHS100*5", "12000,3000,2250", "12000,4000,2250");  // over a door
    Type("y", "0 12000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0,    12000, 0,    12000, 0,    12000, 4000, 4000, 8000, 8000, 4000, 4000, 4000, 8000,
                                               4000, 8000,  5000, 5000,  4000, 8500,  4000, 4000, 8000, 8000, 5000, 5000, 4000, 5000}));
}

// Joists at every 1800 come to lie at 1920 and then at 1620. The two beams of a frame are 1200
// apart, as wide as the opening, and have to stay so while the joists and the headers around them
// move. One group is level, one rises by 4 in 100, and one has no joists across.
TEST_F(OtherBays, TheFrameRoundAnOpeningKeepsItsWidthBetweenJoistsThatMoveApart) {
    MakeMagnetic();
    Type("y", "0 9000");
    const auto beam = [](const char* profile, int slope, int x, int y, int toX, int toY) {
        // The height follows from y, so ends on the sloping roof lie on its plane: at y = 1800
        // with a slope of 4 that is 4072.
        const auto at = [slope](int x, int y) {
            return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(4000 + y * slope / 100);
        };
        Beam(profile, at(x, y), at(toX, toY));
    };
    std::vector<size_t> first;  // of the two beams that are as far apart as the opening is wide
    const auto frame = [&](const char* profile, int slope, int x, int toX, int y, int toY) {
        first.push_back(productmodel::Structural().ObjectIds(DB_PART).size());
        for (const int place : {y, toY}) beam(profile, slope, x, place, toX, place);
    };
    for (const auto& [x, slope] : {std::pair(0, 0), {12000, 4}}) {
        for (const int girder : {x, x + 6000}) beam("IPE400", slope, girder, 0, girder, 9000);
        for (int y = 0; y <= 9000; y += 1800) beam("IPE240", slope, x, y, x + 6000, y);
        for (const int header : {x + 2000, x + 3300}) beam("IPE200", slope, header, 3600, header, 5400);
        frame("UPE120", slope, x + 2000, x + 3300, 3900, 5100);
    }
    for (const int joist : {20000, 22000}) beam("IPE240", 0, joist, 0, joist, 9000);
    frame("IPE160", 0, 20000, 22000, 4000, 5200);
    for (const std::string span : {"9600", "8100"}) {
        Type("y", "0 " + span);
        const std::vector<int> ends = Ends(&Vector_c::y);
        // Both beams of a frame lie across, so 2 * one is the place of the first and 2 * one + 2
        // that of the second.
        for (const size_t one : first) EXPECT_EQ(ends.at(2 * one + 2) - ends.at(2 * one), 1200) << span << ", part " << one;
    }
}

// Thirds of 12000 are 4000 and 8000, and the second joist lies 100 beside its third. In a bay of
// 15000 the thirds are 5000 and 10000, and the 100 remain, which gives 10100. Sharing by its exact
// place would give 10125.
TEST_F(OtherBays, TwoJoistsOfWhichOneStandsALittleAsideGoOnDividingTheirBay) {
    MakeMagnetic();
    Type("y", "0 12000");
    Beam("HEA300", "0,0,4000", "0,12000,4000");
    Beam("HEA300", "6000,0,4000", "6000,12000,4000");
    for (const std::string y : {"4000", "8100"}) Beam("IPE200", "0," + y + ",4000", "6000," + y + ",4000");
    Type("y", "0 15000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0, 15000, 0, 15000, 5000, 5000, 10100, 10100}));
}

// Two wind posts divide 18000 into thirds, and the first goes from 6000 to 7000. The door's posts
// stand 200 and 1300 beside it and go by the same 1000. The header, which begins 50 inside of
// them, goes along, so the door is still 1100 wide.
TEST_F(OtherBays, ADoorBesideAWindPostGoesWithIt) {
    MakeMagnetic();
    Type("y", "0 18000");
    Posts("HEA300", 0, 6000, {"0,0", "0,18000"});
    Posts("IPE270", 0, 5600, {"0,6000", "0,12000"});
    Posts("SHS100*5", 0, 2250, {"0,6200", "0,7300"});
    Beam("SHS100*5", "0,6250,2250", "0,7250,2250");
    Type("y", "0 21000");
    const std::vector<int> y = Ends(&Vector_c::y);
    EXPECT_EQ(std::vector(y.begin() + 4, y.end()), (std::vector{7000, 7000, 14000, 14000, 7200, 7200, 8300, 8300, 7250, 8250}));
}

// The line at 18600 goes to 18000, and the others stay where they were, since the last bays make
// up for it. Everything has to go by -600, also the posts near the lines at 6000 and 12000. The
// joint of the rail is tried once beside the line at 12000 and once exactly on it.
TEST_F(OtherBays, APlatformOnItsPostsGoesInOnePieceThoughItsRailingIsJoinedAtALine) {
    for (const std::string joint : {"11712", "12000"}) {
        SCOPED_TRACE(joint);
        system.NewModel("joint at " + joint);
        MakeMagnetic();
        Type("x", "0 2*6000 6600 5400 6000");
        for (const std::string y : {"150", "3150"}) {
            Posts("HEA120", 0, 2760, {"7600," + y, "11350," + y, "14850," + y, "18600," + y});
            Beam("IPE240", "7500," + y + ",3000", "18700," + y + ",3000");
        }
        for (const std::string x : {"7600", "8850", "10100", "11350", "12500", "13700", "14850", "16100", "17350", "18600"})
            Beam("IPE160", x + ",150,3000", x + ",3150,3000");
        const std::vector<std::string> rail = {"10325", joint, "13100", "14487", "15875", "17262", "18650"};
        for (size_t i = 0; i < rail.size(); ++i) {
            Posts("SHS40*4", 3006, 4100, {rail[i] + ",150"});
            // There is no piece before the first post.
            if (i) Beam("SHS40*4", rail[i - 1] + ",150,3550", rail[i] + ",150,3550");
        }
        // Read from the model as it was drawn, so that the list needn't be written out for the two
        // joints.
        std::vector<int> expected = Ends(&Vector_c::x);
        for (int& x : expected) x -= 600;
        Type("x", "0 5*6000");
        EXPECT_EQ(Ends(&Vector_c::x), expected);
    }
}

// The bay shrinks from 4000 to 3700, and the outermost posts keep 200 to both lines: 200 and 3500.
// Those between keep their share of the distance: 1400 goes to 200 + 1200 * 3300 / 3600 = 1300,
// and 1500 goes to 1392. The pieces of the rails have to follow to the same places.
TEST_F(OtherBays, PostsOfARailingStayEvenBetweenTheOutermostHoweverItsRailsArePieced) {
    constexpr int kneeRail = 3550, handRail = 4100;
    const struct {
        const char* what;
        int second, third;         // posts
        int handRails, kneeRails;  // pieces: one, from post to post, or from line to line over the posts
        int secondNow, thirdNow;
    } railings[] = {{"one hand rail", 1400, 2600, 1, 5, 1300, 2400},
                    {"pieces from post to post", 1400, 2600, 1, 3, 1300, 2400},
                    {"a hand rail in pieces", 1400, 2600, 5, 5, 1300, 2400},
                    {"posts at other distances", 1500, 2500, 1, 5, 1392, 2308}};
    for (const auto& [what, second, third, handRails, kneeRails, secondNow, thirdNow] : railings) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        MakeMagnetic();
        Type("y", "0 4000");
        std::vector<int> expected;
        const auto draw = [&](const std::string& profile, int height, int pieces) {
            const std::vector<int> all = {0, 200, second, third, 3800, 4000}, now = {0, 200, secondNow, thirdNow, 3500, 3700};
            // One piece reaches over all six places, so the step is 5. Three pieces leave out the
            // first and the last place and go from post to post. Five pieces end at every place,
            // the lines included.
            const size_t first = pieces == 3 ? 1 : 0, step = pieces == 1 ? all.size() - 1 : 1;
            for (size_t i = first; i + step < all.size() - first; i += step) {
                Beam(profile, "0," + std::to_string(all[i]) + "," + std::to_string(height),
                     "0," + std::to_string(all[i + step]) + "," + std::to_string(height));
                expected.insert(expected.end(), {now[i], now[i + step]});
            }
        };
        draw("IPE200", 3000, 1);
        for (const auto& [was, is] : {std::pair(200, 200), {second, secondNow}, {third, thirdNow}, {3800, 3500}}) {
            Posts("CHS42.4*3.2", 3000, 4100, {"0," + std::to_string(was)});
            expected.insert(expected.end(), {is, is});
        }
        draw("CHS42.4*3.2", handRail, handRails);
        draw("CHS33.7*2.6", kneeRail, kneeRails);
        Type("y", "0 3700");
        EXPECT_EQ(Ends(&Vector_c::y), expected);
        const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
        EXPECT_EQ(told.find("another distance"), told.npos) << told;
    }
}

// The bay from 12000 to 18000 grows by 1200. The last post, at 14250, stays, and so must the end
// of the rail, 150 past it at 14400. The rail's joint at 7500 is in a bay that doesn't change.
TEST_F(OtherBays, AHandRailInTwoLengthsReachesAsFarPastItsLastPostAsBefore) {
    MakeMagnetic();
    Type("y", "0 5*6000");
    Beam("IPE300", "0,6000,0", "0,12000,0");
    Beam("IPE300", "0,12000,0", "0,18000,0");
    std::vector<std::string> posts;
    for (int y = 750; y < 15000; y += 1500) posts.push_back("0," + std::to_string(y));
    Posts("CHS42.4*3.2", 0, 1050, posts);
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("CHS42.4*3.2", "0,600,1050", "0,7500,1050");
    Beam("CHS42.4*3.2", "0,7500,1050", "0,14400,1050");
    Type("y", "0 2*6000 7200 2*6000");
    const std::vector<int> y = Ends(&Vector_c::y);
    // The last post and then both lengths of the rail.
    EXPECT_EQ(std::vector(y.end() - 6, y.end()), (std::vector{14250, 14250, 600, 7500, 7500, 14400}));
}

// Both rails reach 150 past the first and the last post. In a last bay of 5000 the post at 17250
// goes to 12000 + 5250 * 5 / 6 = 16375, so the rails end at 16525. In a first bay of 5000 the post
// at 750 goes to 625, and the rails begin at 475.
TEST_F(OtherBays, AKneeRailReachesAsFarPastItsLastPostAsTheHandRailAbove) {
    const struct {
        const char* bays;
        int low, high;
    } cases[] = {{"0 2*6000 5000", 600, 16525}, {"0 5000 2*6000", 475, 16400}, {"0 2*6000 7200", 600, 18450}};
    for (const auto& [bays, low, high] : cases) {
        SCOPED_TRACE(bays);
        system.NewModel(bays);
        MakeMagnetic();
        Type("y", "0 3*6000");
        for (const int y : {0, 6000, 12000}) Beam("UPE200", "0," + std::to_string(y) + ",0", "0," + std::to_string(y + 6000) + ",0");
        std::vector<std::string> posts;
        for (int y = 750; y < 18000; y += 1500) posts.push_back("0," + std::to_string(y));
        Posts("CHS42.4*3.2", 0, 1100, posts);
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        Beam("CHS42.4*3.2", "0,600,1100", "0,17400,1100");
        Beam("CHS42.4*3.2", "0,600,550", "0,17400,550");
        Type("y", bays);
        const std::vector<int> y = Ends(&Vector_c::y);
        EXPECT_EQ(std::vector(y.end() - 4, y.end()), (std::vector{low, high, low, high}));
    }
}

// Two lengths meet at 7500, between two posts, or at 9750, above one. The second bay grows by
// 1200, and the second length reaches into the third one, so each could be moved by itself. Their
// common end has to stay common, and over the post if it was there.
TEST_F(OtherBays, TwoLengthsOfARailingStillMeetInABayThatGetsWider) {
    const struct {
        const char* joint;
        int firstEdge;  // the bay where the edge beams begin
        bool isOverPost;
    } railings[] = {{"7500", 1, false}, {"9750", 0, true}};
    for (const auto& [joint, firstEdge, isOverPost] : railings) {
        SCOPED_TRACE(joint);
        system.NewModel(joint);
        MakeMagnetic();
        Type("y", "0 3*6000");
        for (int bay = firstEdge; bay < 3; ++bay)
            Beam("IPE200", "0," + std::to_string(6000 * bay) + ",0", "0," + std::to_string(6000 * (bay + 1)) + ",0");
        std::vector<std::string> posts;
        for (int y = 750; y < 18000; y += 1500) posts.push_back("0," + std::to_string(y));
        Posts("CHS42.4*3.2", 0, 1100, posts);
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        Beam("CHS42.4*3.2", "0,600,1100", std::string("0,") + joint + ",1100");
        Beam("CHS42.4*3.2", std::string("0,") + joint + ",1100", "0,17400,1100");
        Type("y", "0 6000 7200 6000");
        const std::vector<int> y = Ends(&Vector_c::y);
        EXPECT_EQ(y.end()[-3], y.end()[-2]);
        // The four values of the rails are left out. A post stands upright and has two equal
        // values in y, so 2 means that one is below the joint.
        EXPECT_EQ(std::count(y.begin(), y.end() - 4, y.end()[-2]), isOverPost ? 2 : 0) << "ends of its post";
    }
}

// The bay grows by 600. Without a panel the two inner posts share the distance between the outer
// ones, which go to 200 and 4400: 200 + 1300 * 4200 / 3600 = 1717, and 2883. A panel between them
// has a fixed width, so they stay 1000 apart and go by 300 both.
TEST_F(OtherBays, PostsUnderAHandRailShareTheBayWithTheirPlatesUnlessAPanelHoldsThem) {
    for (const bool hasPanel : {false, true}) {
        system.NewModel(hasPanel ? "panel" : "rails");
        MakeMagnetic();
        Type("y", "0 4000 4000");
        Beam("IPE200", "0,0,3000", "0,8000,3000");
        Posts("CHS42.4*3.2", 3010, 4100, {"0,200", "0,1500", "0,2500", "0,3800", "0,5300", "0,6800", "0,7800"});
        Beam("CHS42.4*3.2", "0,0,4100", "0,8000,4100");
        Do({"action CreateContourPlate"});
        // Plates of 100 by 100 round the feet of both posts. The command stays active, and the
        // repeated first corner ends each outline, so the panel can follow in the same command.
        for (const std::string low : {"1450", "2450"}) {
            const std::string high = std::to_string(std::stoi(low) + 100);
            for (const std::string& corner : {"-50," + low, "50," + low, "50," + high, "-50," + high, "-50," + low})
                Do({"keyin !" + corner + ",3005"});
        }
        if (hasPanel) Do({"keyin !0,1525,3200", "keyin !0,2475,3200", "keyin !0,2475,3900", "keyin !0,1525,3900", "keyin !0,1525,3200"});
        Do({"action Interrupt"});
        Type("y", "0 4600 4000");
        const auto middle = [](size_t part) { return std::lround((Box(part).min.y + Box(part).max.y) / 2); };
        // The beam is part 0, the posts are parts 1 to 7 and the hand rail is part 8, so the first
        // plate is part 9.
        constexpr size_t second = 2, third = 3, plate = 9;
        EXPECT_EQ(middle(second), hasPanel ? 1800 : 1717);
        EXPECT_EQ(middle(third), hasPanel ? 2800 : 2883);
        EXPECT_EQ(middle(plate), middle(second));
    }
}

// Three fields with nine bars each. The distance of 120 becomes 140 in a bay of 4600, as (4600 -
// 400) / 30 shows, and 110 in one of 3700. The warning about gaps depends on the bay before: from
// 110 back to 120 they get wider again and are named, too.
TEST_F(OtherBays, BarsOfARailingStayEvenBetweenItsPostsAndAreNamedWhereTheirGapsGetTooWide) {
    constexpr int fields = 3, perField = 10;
    const auto barsAt = [](int distance) {
        std::vector<int> places;
        for (int i = 1; i < fields * perField; ++i)
            if (i % perField) places.push_back(200 + distance * i);
        return places;
    };
    const struct {
        const char* what;
        int foot;  // of the bars
        std::vector<std::pair<const char*, const char*>> kneeRails;
    } railings[] = {{"a knee rail in each field", 3100, {{"200", "1400"}, {"1400", "2600"}, {"2600", "3800"}}},
                    {"one knee rail", 3100, {{"150", "3850"}}},
                    {"bars on the beam", 3000, {}}};
    for (const auto& [what, foot, kneeRails] : railings) {
        system.NewModel(what);
        MakeMagnetic();
        Type("y", "0 4000");
        Beam("IPE300", "0,0,3000", "0,4000,3000");
        Posts("SHS50*4", 3000, 4100, {"0,200", "0,1400", "0,2600", "0,3800"});
        Beam("SHS50*4", "0,150,4100", "0,3850,4100");
        for (const auto& [from, to] : kneeRails) Beam("SHS50*4", "0," + std::string(from) + ",3100", "0," + std::string(to) + ",3100");
        std::vector<std::string> bars;
        for (const int y : barsAt(120)) bars.push_back("0," + std::to_string(y));
        Posts("D12", foot, 4100, bars);
        const struct {
            const char* bay;
            int distance;
            bool isNamed;
        } bays[] = {{"0 4600", 140, true}, {"0 3700", 110, false}, {"0 4000", 120, true}};
        for (const auto& [bay, distance, isNamed] : bays) {
            SCOPED_TRACE(what + std::string(", ") + bay);
            Type("y", bay);
            std::vector<int> places;
            // Bars are found by their profile, since the number of knee rails before them differs
            // from case to case.
            for (const db_part_s& part : productmodel::Structural().Each<db_part_s>())
                if (part.profile == "D12") places.push_back(int(std::lround(models().GetAxisPoints(part.id).front().y)));
            EXPECT_EQ(places, barsAt(distance));
            const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
            EXPECT_EQ(told.find("wider gaps") != told.npos, isNamed) << told;
            EXPECT_EQ(told.find("another distance"), told.npos) << told;
        }
    }
}

TEST_F(OtherBays, ABarThatComesFartherFromThePostBesideItIsNamed) {
    MakeMagnetic();
    Type("y", "0 4000");
    Beam("IPE300", "0,0,3000", "0,4000,3000");
    Posts("SHS50*4", 3000, 4100, {"0,260", "0,1420", "0,2580", "0,3740"});
    Posts("D12", 3000, 4100, {"0,130"});  // it stays beside the line
    Type("y", "0 6000");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("wider gaps"), told.npos) << told;
}

TEST_F(OtherBays, ARailingThatEndsAtAStairBehindALineGoesWithThatLine) {
    MakeMagnetic();
    Type("y", "0 3500 3500");
    Beam("IPE200", "0,0,3000", "0,7000,3000");
    Posts("CHS42.4*3.2", 3000, 4100, {"0,200", "0,1750", "0,3300", "0,3700", "0,4450"});
    Beam("CHS42.4*3.2", "0,0,4100", "0,4450,4100");
    Type("y", "0 3200 3500");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0, 6700, 200, 200, 1600, 1600, 3000, 3000, 3400, 3400, 4150, 4150, 0, 4150}));
}

// The beam lies at 2870, below its level 3000, and the railing stands about 71 beside it. All of
// these go up by 300. The steps or rungs right behind end at about the same height but are divided
// anew, and they must not draw the railing along with one of them.
TEST_F(OtherBays, ARailingBesideItsBeamRisesWithThatThoughALadderOrStairIsNear) {
    const struct {
        const char* what;
        int beside, firstStep, rise, going;
    } ways[] = {{"ladder", 5750, 250, 250, 0}, {"stair", 5620, 200, 200, 260}};
    for (const auto& [what, beside, firstStep, rise, going] : ways) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        MakeMagnetic();
        Type("z", "0 3000 6000");
        Do({"action FitWorkArea"});
        Beam("IPE200", "6000,0,2870", "6000,4500,2870");
        Posts("CHS42.4*3.2", 2790, 4079, {"5928.8,2400", "5928.8,3400"});
        Beam("CHS42.4*3.2", "5928.8,2350,4079", "5928.8,3450,4079");
        // A ladder has a rung at the level itself: 12 of them, from 250 to 3000. The stair ends
        // one rise below the floor: 14 steps, from 200 to 2800.
        const int steps = (3000 - firstStep) / rise + (going ? 0 : 1);
        for (int i = 0; i < steps; ++i) {
            const std::string x = std::to_string(beside - going * (steps - 1 - i)) + ",", z = "," + std::to_string(firstStep + rise * i);
            Beam(going ? "PL30*260" : "D20", x + "1780" + z, x + "2220" + z);
        }
        Type("z", "0 3300 6300");
        std::vector<int> ends = Ends(&Vector_c::z);
        // Keeps the beam, the two posts and the rail, which were drawn first; the steps aren't
        // compared.
        ends.resize(8);
        EXPECT_EQ(ends, (std::vector{3170, 3170, 3090, 4379, 3090, 4379, 4379, 4379}));
    }
}

// Joists at quarters of 5000 go to 1500, 3000 and 4500. The post has the same y as the first of
// them but stands at x = 15000 on a footing of its own, 9000 beyond their end. Both it and the
// footing stay at 1250.
TEST_F(OtherBays, APostStaysOnItsPadThoughItStandsInLineWithJoists) {
    MakeMagnetic();
    for (const std::string y : {"1250", "2500", "3750"}) Beam("IPE200", "0," + y + ",3600", "6000," + y + ",3600");
    Posts("SHS100*5", 0, 2000, {"15000,1250"});
    Do({"action PadFootingProperties", "set diaConcretePadFooting top -50", "set diaConcretePadFooting bottom -600",
        "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 15000,1250", "action Interrupt"});
    Type("y", "0 6000 2*5000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{1500, 1500, 3000, 3000, 4500, 4500, 1250, 1250, 1250, 1250}));
}

// The stair begins at 3080, close behind the line at 3000, which goes by 300. It passes the line
// at 4500, which stays, and one of its steps lies near that. No step may be held back there, so
// all values go by 300 alike.
TEST_F(OtherBays, AStairThatPassesALineGoesInOnePieceWithTheFloorAtItsHead) {
    MakeMagnetic();
    Type("x", "0 3000 1500 6000");
    Beam("UPN200", "3080,1500,3000", "7880,1500,0");
    for (int i = 1; i < 16; ++i) {  // one of them at the line
        const std::string at = std::to_string(3080 + 300 * i) + ",", z = "," + std::to_string(3000 - 3000 * i / 16);
        Beam("PL30*250", at + "1500" + z, at + "2500" + z);
    }
    std::vector<int> expected = Ends(&Vector_c::x);
    for (int& x : expected) x += 300;
    Type("x", "0 3300 1200 6000");
    EXPECT_EQ(Ends(&Vector_c::x), expected);
}

// The slab leaves out a shaft of 2200 by 2200 at its edge. The bay goes from 6000 to 7000, and the
// shaft keeps its size, so the volume must be (6 * 7 - 2.2 * 2.2) * 0.2 = 7.432 cubic metres. A
// slab whose recess was stretched with the bay would have another volume.
TEST_F(OtherBays, AFloorGoesOnEndingAtTheShaftRoundWhichItIsCast) {
    MakeMagnetic();
    Type("y", "0 6000");
    const std::string bottom = ",0";
    for (const auto& [from, to] : {std::pair("3800,1900", "6000,1900"), {"3800,3900", "6000,3900"}, {"3900,2000", "3900,3800"}})
        Wall("7800*200", from + bottom, to + bottom);
    Wall("1500*200", "3900,2600,2100", "3900,3200,2100");  // above its door
    Slab("200", "Behind",
         {"0,0,3600", "6000,0,3600", "6000,1800,3600", "3800,1800,3600", "3800,4000,3600", "6000,4000,3600", "6000,6000,3600",
          "0,6000,3600"});
    const auto volume = [] {
        model::store::Value_t value = 0.0;
        EXPECT_TRUE(models().GetReportValue(productmodel::Structural().ObjectIds(DB_PART).at(4), "VOLUME", value));
        // The report gives cubic millimetres. The value has to be a double after the call, or
        // std::get throws.
        return std::get<double>(value) / 1e9;
    };
    Type("y", "0 7000");
    EXPECT_NEAR(volume(), (6 * 7 - 2.2 * 2.2) * 0.2, 1e-6);
    // From the outer face of the first wall to the outer face of the second one.
    EXPECT_NEAR(Box(1).max.y - Box(0).min.y, 2200, 0.1);
    Type("y", "0 5400");
    EXPECT_NEAR(volume(), (6 * 5.4 - 2.2 * 2.2) * 0.2, 1e-6);
}

// The middle level goes from 3000 to 3300 and the upper one stays at 6600. The gallery lies on the
// level with every beam and goes up; rails at 4500, ties at 5600 and the tower outside have no
// level and stay. The second change lifts the upper level alone, and just the heads of the columns
// follow it.
TEST_F(OtherBays, ALevelPullsOnlyWhatHasItAllAlong) {
    MakeMagnetic();
    Type("x", "0 3*6000");
    Type("y", "0 5000");
    Type("z", "0 3000 3600");
    Posts("HEA200", 0, 6600, {"0,0", "6000,0", "12000,0", "18000,0", "0,5000", "6000,5000"});
    for (const std::string y : {"0", "5000"}) Beam("IPE240", "0," + y + ",3000", "6000," + y + ",3000");  // a gallery in one bay
    for (const std::string x : {"0", "6000"}) Beam("IPE240", x + ",0,3000", x + ",5000,3000");
    for (const std::string x : {"0", "6000", "12000"}) {
        const std::string to = std::to_string(std::stoi(x) + 6000);
        Beam("SHS100*5", x + ",-150,4500", to + ",-150,4500");  // rails of the wall
        Beam("SHS100*5", x + ",0,5600", to + ",0,5600");        // ties under the eaves
    }
    Do({"answer \"Objects outside\" 1"});
    Posts("HEA140", 0, 9000, {"1000,8000", "4000,8000"});  // a tower beside the hall
    Beam("IPE140", "1000,8000,8000", "4000,8000,8000");
    std::vector<int> expected = Ends(&Vector_c::z);
    // Six columns give twelve values, then come the four beams of the gallery.
    for (size_t i = 12; i < 20; ++i) expected[i] = 3300;
    Type("z", "0 3300 3300");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
    Type("z", "0 3300 3600");
    // The odd places are the heads of the columns; their feet stay at 0.
    for (size_t i = 1; i < 12; i += 2) expected[i] = 6900;
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

// The beam at 3000 lies 600 below the floor and stays when that comes down to 3300. Now it is 300
// below, as close as a door's head that goes along. On the way back it must not be lifted to 3300
// for that reason.
TEST_F(OtherBays, WhoTypesTheOldLevelsGetsHisOldBuildingBack) {
    MakeMagnetic();
    Beam("IPE300", "0,0,3600", "6000,0,3600");
    Beam("IPE160", "0,0,3000", "6000,0,3000");  // under the lower floor it will hang as closely as a door head does
    Type("z", "0 3300 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{3300, 3300, 3000, 3000}));
    Type("z", "0 3600 3600");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{3600, 3600, 3000, 3000}));
}

// The levels at 3600 and 7200 both go up by 400. The landing reaches 1300 out of the grid, to a
// beam and a post that touch no line. They hang on to the floor's edge and go up with it, so
// everything that isn't on the ground gets 400 more.
TEST_F(OtherBays, AnEscapeStairBesideTheGridGoesUpWithItsFloor) {
    MakeMagnetic();
    Type("x", "0 6000");
    for (const std::string z : {"3600", "7200"}) {
        for (const std::string y : {"0", "5000"}) Beam("IPE300", "0," + y + "," + z, "6000," + y + "," + z);
        for (const std::string x : {"0", "6000"}) Beam("IPE300", x + ",0," + z, x + ",5000," + z);
    }
    Beam("IPE160", "6000,0,3600", "7300,0,3600");  // a landing
    Beam("IPE160", "7300,0,3600", "7300,1050,3600");
    Posts("SHS80*5", 0, 3600, {"7300,0"});
    std::vector<int> expected = Ends(&Vector_c::z);
    for (int& z : expected) z += z ? 400 : 0;
    Type("z", "0 4000 3600");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

// The floor rises from 5200 to 5400. Walls with tops at 8400 stand outside, one 350 beside the
// first line of columns and one across behind it. The columns close to these have to get longer
// like the others, so that all four end at the beams.
TEST_F(OtherBays, AllColumnsGoUpWithTheirBeamsThoughWallsStandOutsideBesideSome) {
    MakeMagnetic();
    Type("x", "0 8100");
    Type("y", "0 16200");
    Type("z", "0 5200 3200");
    Do({"action FitWorkArea"});
    Posts("HEB300", 0, 5200, {"0,0", "8100,0", "0,16200", "8100,16200"});
    for (const std::string y : {"0", "16200"}) Beam("IPE500", "0," + y + ",5200", "8100," + y + ",5200");
    Wall("8450*200", "-350,10000,-50", "-350,16000,-50");
    Do({"answer \"outside work area\" 1"});
    Wall("8450*200", "-3250,10100,-50", "-450,10100,-50");
    Type("z", "0 5400 3200");
    const std::vector<int> ends = Ends(&Vector_c::z);
    // Four columns and two beams give twelve values; the walls come after them.
    EXPECT_EQ(std::vector(ends.begin(), ends.begin() + 12), (std::vector{0, 5400, 0, 5400, 0, 5400, 0, 5400, 5400, 5400, 5400, 5400}));
}

// The upper level goes from 5500 to 5700. The arms at 5200 reach 1200 out over the last column and
// carry a tray at 5320. All of it goes up by 200, in the second case also with a grid line at
// 6000, which the arms don't reach and where no column stands.
TEST_F(OtherBays, ArmsOfAPipeRackGoUpWithTheirStoreyAlsoWhereTheGridHasALineBeyondTheColumns) {
    for (const std::string y : {"0 4000", "0 4000 2000"}) {
        SCOPED_TRACE(y);
        system.NewModel(std::to_string(y.size()));
        MakeMagnetic();
        Type("x", "0 6000");
        Type("y", y);
        Type("z", "0 4500 1000");
        Posts("HEB200", 0, 5500, {"0,0", "0,4000", "6000,0", "6000,4000"});
        for (const std::string x : {"0", "6000"}) Beam("IPE270", x + ",0,5500", x + ",4000,5500");
        for (const std::string at : {"0", "4000"}) Beam("IPE270", "0," + at + ",5500", "6000," + at + ",5500");
        for (const std::string x : {"0", "6000"}) Beam("HEA140", x + ",4000,5200", x + ",5200,5200");
        Beam("UPE200", "0,4600,5320", "6000,4600,5320");  // a tray lies on them
        std::vector<int> expected = Ends(&Vector_c::z);
        for (int& z : expected) z += z > 0 ? 200 : 0;
        Type("z", "0 4700 1000");
        EXPECT_EQ(Ends(&Vector_c::z), expected);
    }
}

// The roof rises from 5900 at the first column to 6730 at the last, so just one side lies on the
// topmost level. When that goes up by 500, the whole slope has to go along, with all heads of
// columns. The floor at 3000 stays.
TEST_F(OtherBays, ColumnsReachASlopingRoofAboveTheTopmostLevelInAHigherStorey) {
    MakeMagnetic();
    Type("x", "0 6000 8000");
    Type("z", "0 3000 2900");
    const std::vector<std::pair<std::string, int>> lines = {{"0", 5900}, {"6000", 6400}, {"14000", 6730}};
    for (const std::string y : {"0", "6000"})
        for (size_t i = 0; i < lines.size(); ++i) {
            const auto at = [&](size_t line) { return lines[line].first + "," + y + "," + std::to_string(lines[line].second); };
            Posts("HEB200", 0, lines[i].second, {lines[i].first + "," + y});
            if (i) Beam("IPE330", at(i - 1), at(i));
            if (i) Beam("IPE300", lines[i - 1].first + "," + y + ",3000", lines[i].first + "," + y + ",3000");
        }
    std::vector<int> expected = Ends(&Vector_c::z);
    // Whatever lies above 5000 belongs to the roof.
    for (int& z : expected) z += z > 5000 ? 500 : 0;
    Type("z", "0 3000 3400");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

// Level 0 stays, as -3300 + 3300 shows, while the cellar's floor goes down by 300. The canopy
// stands on the street and mustn't change. The first wall keeps its top at -300 below the deck;
// the second one, outside, still reaches 0 and gets deeper, from -3250 to -3550.
TEST_F(OtherBays, ACanopyBesideTheBuildingStaysOnItsPostsAndWallsReachTheStreetWhenTheCellarGetsDeeper) {
    for (const bool hasCanopy : {false, true}) {
        SCOPED_TRACE(hasCanopy);
        system.NewModel(hasCanopy ? "canopy" : "walls");
        MakeMagnetic();
        Type("x", "0 18000");
        Type("y", "0 12000");
        Type("z", "-3000 3000");
        const std::string below = "answer \"Objects outside\" 1";  // the work area
        Do({"action FitWorkArea", below});
        Wall("2700*300", "0,0,-3000", "18000,0,-3000");
        Do({below});
        Wall("3250*300", "18150,1350,-3250", "28150,1350,-3250");
        if (hasCanopy) {
            Do({"action FitWorkArea", "answer \"Objects outside\" 1"});
            Posts("HEA140", 0, 2800, {"20000,1350", "24000,1350"});
            Beam("IPE180", "20000,1350,2800", "24000,1350,2800");
        }
        std::vector<int> canopy = Ends(&Vector_c::z);
        // Two walls give the first four values; the rest is the canopy, and nothing is left in the
        // case without one.
        canopy.erase(canopy.begin(), canopy.begin() + 4);
        Type("z", "-3300 3300");
        const std::vector<int> z = Ends(&Vector_c::z);
        EXPECT_EQ(std::vector(z.begin() + 4, z.end()), canopy);
        EXPECT_NEAR(Box(0).max.z, -300, 1);  // under its deck
        EXPECT_NEAR(Box(1).max.z, 0, 1);
        EXPECT_NEAR(Box(1).min.z, -3550, 1);
    }
}

// The eaves are at the level 6000, which goes up by 1000. Columns on one side end there, those on
// the other side at 6300. Rafters, purlins at 6520 and both kinds of columns have to go up by the
// same 1000.
TEST_F(OtherBays, ARoofGoesUpWithItsEavesThoughNotAllColumnsEndThere) {
    MakeMagnetic();
    Type("x", "0 15000");
    Type("z", "0 6000");
    Do({"action FitWorkArea", "answer \"Objects outside\" 1"});
    Posts("HEA200", 0, 6000, {"0,0", "0,5000"});
    Posts("HEA200", 0, 6300, {"15000,0", "15000,5000"});  // under a parapet
    for (const std::string y : {"0", "5000"}) {
        Beam("IPE300", "0," + y + ",6000", "7500," + y + ",7300");
        Beam("IPE300", "15000," + y + ",6000", "7500," + y + ",7300");
    }
    for (const std::string purlin : {"3000,0,6520", "12000,0,6520"}) {
        // The other end of the purlin lies at y = 5000, with the same x and height.
        std::string end = purlin;
        Beam("IPE140", purlin, end.replace(end.find(",0,"), 3, ",5000,"));
    }
    std::vector<int> expected = Ends(&Vector_c::z);
    for (int& z : expected) z += z ? 1000 : 0;
    Type("z", "0 7000");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

// The posts at 2000 and 4000 stand at the thirds of the bay, where posts of equal rank would share
// it. Between two rails they are the sides of a window, so they stay 2000 apart and go by half of
// the 1500, to 2750 and 4750.
TEST_F(OtherBays, AWindowBetweenTwoRailsKeepsItsWidth) {
    for (const std::string end : {"2500", "2560"}) {  // also under a flat roof that falls
        system.NewModel("up to " + end);
        MakeMagnetic();
        Beam("SHS100*5", "0,0,1000", "6000,0,1000");
        Beam("SHS100*5", "0,0,2500", "6000,0," + end);
        Posts("SHS100*5", 1000, 2500, {"2000,0", "4000,0"});
        Type("x", "0 7500 4*6000");
        EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 7500, 0, 7500, 2750, 2750, 4750, 4750})) << end;
    }
}

// The gallery lies at 2750, 50 below its level, and the rails on the outer walls at 2900 and 3000.
// The level goes up by 200 or by 300 and the next one stays at 5000. Only what lies at 2750 goes
// up.
TEST_F(OtherBays, AGalleryGoesUpAloneThoughRailsOfTheWallsLieAtItsLevels) {
    for (const int rise : {200, 300}) {
        SCOPED_TRACE(rise);
        system.NewModel("higher by " + std::to_string(rise));
        MakeMagnetic();
        Type("x", "0 2*6000");
        Type("y", "0 20000");
        Type("z", "0 2800 2200");
        for (const std::string y : {"1000", "4800"}) Beam("IPE200", "7000," + y + ",2750", "11000," + y + ",2750");
        for (const std::string x : {"7000", "11000"}) Beam("IPE140", x + ",1000,2750", x + ",4800,2750");
        Beam("IPE120", "0,-225,3000", "6000,-225,3000");
        Beam("IPE120", "6000,-225,3000", "12000,-225,3000");
        for (const int y : {0, 5000, 10000, 15000})
            Beam("IPE120", "12000," + std::to_string(y) + ",2900", "12000," + std::to_string(y + 5000) + ",2900");
        std::vector<int> expected = Ends(&Vector_c::z);
        for (int& z : expected) z += z == 2750 ? rise : 0;
        // The second distance gets smaller by as much as the first grows, so the top stays at
        // 5000.
        Type("z", "0 " + std::to_string(2800 + rise) + " " + std::to_string(2200 - rise));
        EXPECT_EQ(Ends(&Vector_c::z), expected);
    }
}

// The lean-to hangs on the main columns with rafters from 4600 down to 3895, below the level 5000.
// That level goes up by 400. The rafters, the lower columns and the beam at 3650 all keep their
// distance to it, so everything above the ground gets 400.
TEST_F(OtherBays, ALeanToGoesUpWithItsEavesBeam) {
    MakeMagnetic();
    Type("y", "0 20000 4000");
    Type("z", "0 5000");
    for (const std::string x : {"0", "6000"}) {
        Posts("HEA200", 0, 5000, {x + ",0", x + ",20000"});
        Posts("HEA120", 0, 3895, {x + ",24000"});
        Beam("IPE160", x + ",20000,4600", x + ",24000,3895");
    }
    Beam("IPE160", "0,24000,3650", "6000,24000,3650");
    std::vector<int> expected = Ends(&Vector_c::z);
    for (int& z : expected) z += z ? 400 : 0;
    Type("z", "0 5400");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

// Level 3300 goes to 3500, the eaves at 5000 stay. The lean-to goes up by 200 with both ends of
// its rafters, so 4000 gets 4200. Rails at 3950 on the main columns lie just beside the upper ends
// of the rafters, but belong to the gable and stay.
TEST_F(OtherBays, RailsOfAGableStayWhereALeanToGetsHigher) {
    MakeMagnetic();
    Type("y", "0 20000 4000");
    Type("z", "0 3300 1700");
    for (const std::string x : {"0", "6000"}) {
        Posts("HEA200", 0, 5000, {x + ",0", x + ",10000", x + ",20000"});
        Posts("HEA120", 0, 3300, {x + ",24000"});
        Beam("IPE160", x + ",20000,4000", x + ",24000,3300");
    }
    Beam("IPE160", "0,24000,3300", "6000,24000,3300");
    std::vector<int> expected = Ends(&Vector_c::z);
    // Worked out before the rails are drawn; these are added to the list as four unchanged values.
    for (int& z : expected) z += z == 3300 || z == 4000 ? 200 : 0;
    for (const std::string y : {"0", "10000"}) Beam("IPE120", "0," + y + ",3950", "0," + std::to_string(std::stoi(y) + 10000) + ",3950");
    expected.insert(expected.end(), 4, 3950);
    Type("z", "0 3500 1500");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

TEST_F(OtherBays, APartitionGetsShorterBeforeItWouldStandBeyondTheNextLine) {
    MakeMagnetic();
    Type("y", "0 4000");
    Posts("SHS80*4", 0, 2300, {"3000,400", "3000,4000"});
    Beam("SHS60*4", "3000,400,1500", "3000,4000,1500");
    Type("y", "0 3500");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{400, 400, 3500, 3500, 400, 3500}));
    Type("y", "0 4000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{400, 400, 4000, 4000, 400, 4000}));
}

// Purlins at every 2000, beginning at 500, in a bay that grows from 8000 to 10000: all places are
// multiplied by 1.25. The truss below begins beside the second purlin and ends free. It must not
// hold that one back, or the row would become uneven.
TEST_F(OtherBays, PurlinsShareTheirBayThoughATrussTouchesThem) {
    MakeMagnetic();
    Type("x", "0 8000");
    for (const std::string y : {"0", "5000"}) {
        Posts("HEA200", 0, 4000, {"0," + y});
        Posts("HEA200", 0, 4400, {"8000," + y});
        Beam("IPE300", "0," + y + ",4000", "8000," + y + ",4400");
    }
    for (const int x : {500, 2500, 4500, 6500}) {
        const std::string z = std::to_string(4000 + x / 20);
        Beam("IPE140", std::to_string(x) + ",0," + z, std::to_string(x) + ",5000," + z);
    }
    Beam("SHS80*4", "2000,2500,4060", "6000,2500,4060");  // from one of them to beside the others
    Type("x", "0 10000");
    const std::vector<int> x = Ends(&Vector_c::x);
    // Two columns and a rafter for each of two frames make twelve values before the purlins.
    EXPECT_EQ(std::vector(x.begin() + 12, x.begin() + 20), (std::vector{625, 625, 3125, 3125, 5625, 5625, 8125, 8125}));
}

// The roof spans 18000 without columns at the inner lines. The first of these goes from 6000 to
// 5100, and the total to 17100. The purlins share the whole roof: 5800 * 0.95 = 5510. The one at
// 5800 is 200 beside the line that moved, and going with that would give 4900.
TEST_F(OtherBays, PurlinsShareTheirRoofThoughOneLiesBesideALineWithoutColumns) {
    MakeMagnetic();
    Type("x", "0 3*6000");
    for (const std::string y : {"0", "5000"}) {
        Posts("HEA200", 0, 4000, {"0," + y, "18000," + y});
        for (const std::string foot : {"0,", "18000,"}) Beam("IPE300", foot + y + ",4000", "9000," + y + ",4450");
    }
    for (const int x : {4400, 5800, 7200}) {
        const std::string z = std::to_string(4000 + x / 20);
        Beam("IPE140", std::to_string(x) + ",0," + z, std::to_string(x) + ",5000," + z);
    }
    Type("x", "0 5100 2*6000");
    const std::vector<int> x = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(x.end() - 6, x.end()), (std::vector{4180, 4180, 5510, 5510, 6840, 6840}));
}

// The stringer falls from 2800 to 0 over 4320, and its upper end goes up by 200. A post at 1200 is
// at 1 - 1200 / 4320 = 0.72 of the height, so it goes up by 144, from 2022 to 2166. The others get
// 103 and 61 in the same way. No step tells the posts this; the stringer itself has to.
TEST_F(OtherBays, ARailingStaysOnAStringerWithoutSteps) {
    MakeMagnetic();
    Type("x", "0 6000");
    Type("z", "0 2800");
    Beam("IPE200", "0,0,2800", "0,3000,2800");
    Beam("UPE200", "0,1000,2800", "4320,1000,0");
    for (const auto& [x, foot] : {std::pair("1200", 2022), {"2100", 1439}, {"3000", 856}})
        Posts("SHS40*4", foot, foot + 1000, {x + std::string(",1000")});
    Type("z", "0 3000");
    const std::vector<int> z = Ends(&Vector_c::z);
    // The beam and the stringer have four values, so 4, 6 and 8 are the feet of the posts.
    EXPECT_EQ(std::vector({z[4], z[6], z[8]}), (std::vector{2166, 1542, 917}));
}

// One slab lies over two grids, and these are changed one after the other. Wall and slab fit at
// first: 3380 + 220 = 3600. In the end the slab's top is at 3800, and the wall has to reach its
// underside, no matter which of the two grids was changed first.
TEST_F(OtherBays, WallsReachTheirSlabOverTwoGridsInWhicheverOrderTheirLevelsAreTyped) {
    for (const std::vector<std::string>& order : {std::vector<std::string>{"27000", "6000"}, {"6000", "27000"}}) {
        SCOPED_TRACE(order[0]);
        system.NewModel("first at " + order[0]);
        MakeMagnetic();
        Type("x", "0 2*6000");
        Type("y", "0 6000");
        Type("z", "0 2*3600");
        Do({"set dia_grid_dialog dia_grid_x0 15000", "push dia_grid_dialog grid_create", "action FitWorkArea"});
        Slab("220", "Behind", {"0,0,3600", "27000,0,3600", "27000,6000,3600", "0,6000,3600"});
        Beam("IPE300", "0,0,7200", "6000,0,7200");
        Wall("3380*200", "0,0,0", "12000,0,0");
        for (const std::string& grid : order) {
            // The pick takes one grid by a line of its own, and grid_get reads its lines into the
            // dialog, so that grid_modify changes nothing but the heights.
            Do({"pick \"View_01 window_1\" " + grid + " -1500 0", "push dia_grid_dialog grid_get"});
            if (grid == "6000") Do({"answer \"New coordinates\" 1"});  // the other one has nothing of its own
            Do({"set dia_grid_dialog dia_grid_zcoord \"0 3800 3600\"", "push dia_grid_dialog grid_modify"});
        }
        EXPECT_NEAR(Box(2).max.z, Box(0).min.z, 1);
        EXPECT_NEAR(Box(0).max.z, 3800, 1);
    }
}

// The landing at 1700 is halfway up to 3400. When the floor goes to 3601, it has to lie at 1800.5.
// Its beams carry nothing else and are tied to no level, so they have to follow the stair's 20
// equal rises and not keep their height.
TEST_F(OtherBays, BeamsThatCarryNothingButALandingGoWithIt) {
    MakeMagnetic();
    Type("x", "0 2800");
    Type("y", "0 5450");
    Type("z", "0 3400");
    for (const std::string x : {"0", "2800"}) {
        Posts("SHS140*5", 0, 3400, {x + ",0", x + ",5450"});
        Beam("UPE180", x + ",0,1700", x + ",5450,1700");
    }
    Beam("UPE180", "2800,4050,1700", "0,4050,1700");
    Beam("UPE180", "0,1400,3400", "2800,1400,3400");
    for (const std::string x : {"200", "1300"}) Beam("UPE180", x + ",1400,0", x + ",4050,1610");
    for (const std::string x : {"1500", "2600"}) Beam("UPE180", x + ",4050,1700", x + ",1400,3310");
    // Steps 1 to 9 go up in the first flight and 11 to 19 come back in the second. Number 10 is
    // the landing itself and gets no plate.
    for (int i = 1; i < 20; ++i) {
        const int y = i < 10 ? 1400 + 272 * i : 4050 - 272 * (i - 10);
        const std::string at = "," + std::to_string(y) + "," + std::to_string(170 * i);
        if (i != 10) Beam("PL250*40", (i < 10 ? "200" : "1500") + at, (i < 10 ? "1300" : "2600") + at);
    }
    Type("z", "0 3601");
    // These are the two beams along y and the one across at the landing.
    for (const size_t beam : {2, 5, 6}) EXPECT_NEAR(Box(beam).max.z, 1800.5, 0.1) << beam;
}

// The same frame is drawn twice, on one line in y and on two, and the heights must agree. With one
// line the frame has no bay in y, so a rule that looks for a line on both sides would fail it. The
// beam at 4500 has no floor below it in its bay and stays.
TEST_F(OtherBays, AFrameOnASingleLineGoesByItsLevelsAsInABuilding) {
    std::vector<std::vector<int>> heights;
    for (const std::string lines : {"0", "0 6000"}) {
        system.NewModel("Lines " + lines);
        MakeMagnetic();
        Type("x", "0 3*6000");
        Type("y", lines);
        Type("z", "0 3000 3500 4000");
        Posts("HEB240", 0, 3500, {"0,0", "12000,0", "18000,0"});
        Posts("HEB240", 3500, 10500, {"0,0", "12000,0", "18000,0"});
        Posts("HEB240", 0, 10500, {"6000,0"});
        for (const std::string z : {",0,3000", ",0,6500", ",0,10500"}) {
            Beam("IPE300", "0" + z, "6000" + z);
            Beam("IPE300", "6000" + z, "12000" + z);
            if (z != ",0,3000") Beam("IPE300", "12000" + z, "18000" + z);
        }
        Beam("IPE200", "12000,0,4500", "18000,0,4500");
        Type("z", "0 4000 3500 4000");
        heights.push_back(Ends(&Vector_c::z));
    }
    EXPECT_EQ(heights[0], heights[1]);
    EXPECT_EQ(heights[0].back(), 4500);  // no floor lies below it
}

TEST_F(OtherBays, ADoorBetweenPiecesOfOneWallKeepsItsWidth) {
    struct {
        const char* what;
        std::vector<int> pieces, later;  // where they begin and end
        // A case that doesn't give a bay uses 6600, which is 600 less than the 7200 that are
        // drawn.
        const char* bay = "6600";
    } const cases[] = {{"near the first line", {110, 1000, 2000, 7090}, {110, 1000, 2000, 6490}},
                       {"near the second line, in a wider bay", {0, 5000, 6000, 7200}, {0, 6200, 7200, 8400}, "8400"},
                       {"two doors", {0, 1000, 2000, 4000, 5000, 7200}, {0, 1000, 2000, 4000, 5000, 6600}},
                       {"a wall that goes on beyond the line", {0, 5900, 6900, 14400}, {0, 5300, 6300, 13800}},
                       {"farther before that line", {0, 4100, 5100, 14400}, {0, 4900, 5900, 15200}, "8000"},
                       {"a gate between short pieces", {0, 1000, 5000, 7200}, {0, 1000, 5000, 7800}, "7800"},
                       {"piers on both sides of a gate", {0, 600, 6600, 7200}, {0, 600, 6000, 6600}}};
    for (const auto& [what, pieces, later, bay] : cases) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        MakeMagnetic();
        Type("x", "0 2*7200");
        for (size_t i = 0; i < pieces.size(); i += 2)
            Wall("3300*150", std::to_string(pieces[i]) + ",0,0", std::to_string(pieces[i + 1]) + ",0,0");
        Type("x", std::string("0 ") + bay + " 7200");
        EXPECT_EQ(Ends(&Vector_c::x), later);
        // The old bay has to bring back each piece, also in the cases where the pieces have
        // changed lines.
        Type("x", "0 2*7200");
        EXPECT_EQ(Ends(&Vector_c::x), pieces);
    }
}

// Three equal openings at 1000, 2200 and 3400 stay where they are, in the wall and in the slab
// alike. The windows at 400 and 3600 are equal too, but each stands 400 beside its own line, so
// the second one goes by the full 500 to 4100 and the first stays.
TEST_F(OtherBays, ARowOfEqualOpeningsStaysTogetherUnlessItReachesFromLineToLine) {
    MakeMagnetic();
    Type("x", "0 6000");
    Wall("3000*300", "0,0,0", "6000,0,0");
    Slab("200", "Behind", {"0,0,3500", "6000,0,3500", "6000,5000,3500", "0,5000,3500"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The two texts hold y and z of the lower and the upper edge, so one function can cut the
    // upright wall and the flat slab.
    const auto cut = [](int part, int x, int width, const std::string& low, const std::string& high) {  // y and z
        const std::string from = std::to_string(x) + ':', to = std::to_string(x + width) + ':';
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(part) + " posc#" + from + low + ';' + to + low + ';' + to + high +
            ';' + from + high});
    };
    for (const int x : {1000, 2200, 3400}) {
        cut(parts[0], x, 400, "0:300", "0:700");
        cut(parts[1], x, 400, "1000:3500", "1400:3500");
    }
    for (const int x : {400, 3600}) cut(parts[0], x, 2000, "0:1000", "0:2200");  // windows, each beside its line
    Type("x", "0 6500");
    std::vector<int> places;
    for (const int id : productmodel::Structural().ObjectIds(DB_ANTIMATERIAL)) {
        geometry::Extrema_c box;
        constexpr int globalBox = 3;
        EXPECT_TRUE(models().GetExtrema(id, globalBox, box));
        places.push_back(int(std::lround(box.min.x)));
    }
    // The cuts in wall and slab were made in turn, which is why each place of the row appears
    // twice.
    EXPECT_EQ(places, (std::vector{1000, 1000, 2200, 2200, 3400, 3400, 400, 4100}));
}

// Pads of 1600 at 0 and 4500 end at 800 and 3700, just where the strip footing does. Piers of 1200
// end at 600 and 3900, where the wall does. The second ends have to go with the far pad and pier,
// by 1500, back to 0, and by -900 against the first bay.
TEST_F(OtherBays, FootingsFromPadToPadAndWallsFromPierToPierGoOnEndingThere) {
    MakeMagnetic();
    Type("x", "0 4500");
    Do({"action PadFootingProperties",
        "set diaConcretePadFooting profile 1600*1600",
        "set diaConcretePadFooting top -600",
        "set diaConcretePadFooting bottom -1100",
        "push diaConcretePadFooting ok",
        "answer \"Objects outside\" 1",
        "action CreatePadFooting",
        "keyin 0,0",
        "keyin 4500,0",
        "action Interrupt",
        "action ConcreteColumnProperties",
        "set diaConcreteColumn profile 1200*400",
        "push diaConcreteColumn ok",
        "action CreateConcreteColumn",
        "keyin 0,0",
        "keyin 4500,0",
        "action Interrupt",
        "action StripFootingProperties",
        "set diaConcreteStripFooting profile 300*500",
        "set diaConcreteStripFooting position_depth Behind",
        "push diaConcreteStripFooting ok",
        "action CreateStripFooting",
        "keyin !800,0,-600",
        "keyin !3700,0,-600",
        "keyin !3700,0,-600",
        "action Interrupt"});
    Wall("3000*200", "600,0,0", "3900,0,0");
    const auto ends = [] {
        const std::vector<int> all = Ends(&Vector_c::x);
        // The strip footing and the wall were drawn last and give four values.
        return std::vector(all.end() - 4, all.end());
    };
    for (const auto& [bay, by] : {std::pair("0 6000", 1500), {"0 4500", 0}, {"0 3600", -900}}) {
        Type("x", bay);
        EXPECT_EQ(ends(), (std::vector{800, 3700 + by, 600, 3900 + by})) << bay;
    }
}

// The first bay grows by 800. The doors at 1000 and 4000 stay, and just the last wall gets longer,
// to 8000. The lintels begin at 2135 and are 515 high, so they fill up to the top of the walls at
// 2650; they have to stay where their doors are.
TEST_F(OtherBays, LintelsStayOverTheirDoors) {
    MakeMagnetic();
    Type("x", "0 2*7200");
    for (const auto& [from, to] : {std::pair("0", "1000"), {"2000", "4000"}, {"5000", "7200"}})
        Wall("2650*200", std::string(from) + ",0,0", std::string(to) + ",0,0");
    for (const auto& [from, to] : {std::pair("1000", "2000"), {"4000", "5000"}})
        Wall("515*200", std::string(from) + ",0,2135", std::string(to) + ",0,2135");
    Type("x", "0 8000 7200");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 1000, 2000, 4000, 5000, 8000, 1000, 2000, 4000, 5000}));
}

TEST_F(OtherBays, ADoorBesideALineLeavesTheWallThatEndsThere) {
    MakeMagnetic();
    Type("x", "0 3*5000");
    Wall("3300*150", "0,0,0", "5000,0,0");
    Wall("3300*150", "5900,0,0", "12400,0,0");
    Type("x", "0 5000 5600 5000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector<int>{0, 5000, 5900, 13000}));
}

// Here the gap between the walls is the whole bay from 5000 to 10000. It has to grow to 6000 with
// the line, while a door would keep its width. The posts and the beam at y = 4000 stand on the
// same lines and follow them in the same way.
TEST_F(OtherBays, AnOpenBayIsNoDoorAndNoGate) {
    MakeMagnetic();
    Type("x", "0 3*5000");
    Wall("3300*150", "0,0,0", "5000,0,0");
    Wall("3300*150", "10000,0,0", "15000,0,0");
    Posts("HEA140", 0, 2600, {"5000,4000", "10000,4000"});
    Beam("IPE140", "5000,4000,2600", "10000,4000,2600");
    Type("x", "0 5000 6000 5000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 5000, 11000, 16000, 5000, 5000, 11000, 11000, 5000, 11000}));
}

// Posts at 2000 and 4000 could be read as dividing the bay into thirds, which would give 2333 and
// 4667. With the header over them they make a door, so they go by half of the 1000, to 2500 and
// 4500.
TEST_F(OtherBays, ADoorThatStandsAtTheThirdsOfItsBayKeepsItsWidth) {
    MakeMagnetic();
    Posts("SHS100*5", 0, 2300, {"2000,0", "4000,0"});
    Beam("SHS100*5", "2000,0,2350", "4000,0,2350");
    Type("x", "0 7000 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{2500, 2500, 4500, 4500, 2500, 4500}));
}

// The gate stands about the middle of 25000 and goes by 500. Its leaves hang 190 before the posts
// and meet at the middle with a gap of 60. Each leaf has its outer edge 70 past a post. All 18
// values have to go by the same 500, so neither the gap nor the edges change.
TEST_F(OtherBays, BothLeavesOfAGateGoWithItsPosts) {
    MakeMagnetic();
    Type("y", "0 25000");
    Posts("IPE240", 0, 6000, {"0,10400", "0,14600"});
    Beam("IPE200", "0,10400,4420", "0,14600,4420");
    for (const auto& [from, to] : {std::pair("10330", "12470"), {"12530", "14670"}}) {
        Posts("SHS60*4", 60, 4510, {std::string("-190,") + from, std::string("-190,") + to});
        Beam("SHS60*4", std::string("-190,") + from + ",120", std::string("-190,") + to + ",120");
    }
    Type("y", "0 26000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{10900, 10900, 15100, 15100, 10900, 15100, 10830, 10830, 12970, 12970, 10830, 12970, 13030,
                                               13030, 15170, 15170, 13030, 15170}));
}

TEST_F(OtherBays, ALongOpeningStaysOnTheWallThatCarriesItsEdge) {
    MakeMagnetic();
    Type("x", "0 3*5000");
    Slab("200", "Behind", {"0,0,3600", "15000,0,3600", "15000,5000,3600", "0,5000,3600"});
    Wall("1400*250", "12125,1000,2000", "12125,4000,2000");  // of a basin
    Do({"action CutWithPolygon", "pick \"View_01 window_1\" 14000 4500 3600"});
    for (const std::string corner : {"2500,1000", "12000,1000", "12000,4000", "2500,4000", "2500,1000"}) Do({"keyin !" + corner + ",3600"});
    Do({"action Interrupt"});
    Type("x", "0 2*5000 6000");
    geometry::Extrema_c opening;
    constexpr int globalBox = 3;
    EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_ANTIMATERIAL).at(0), globalBox, opening));
    EXPECT_NEAR(opening.min.x, 2500, 1);
    EXPECT_NEAR(opening.max.x, 12000, 1);
}

TEST_F(OtherBays, TheOldBaysBringAllBackThoughThoseOfTheOtherAxisHaveChangedSince) {
    MakeMagnetic();
    Type("x", "0 20000");
    Beam("HEA100", "8000,3000,0", "8000,4000,0");  // at 15 m line 2 is nearer
    Type("x", "0 15000");
    Type("y", "0 6000 2*5000");
    Type("x", "0 20000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{8000, 8000}));
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{4000, 5000}));
}

// The purlin lies at a third of the span on a rafter that rises by 1600. Span and ridge are
// changed one by one and put back in the same order, so in between there is a roof that was not
// drawn. After four changes the place may differ by less than a thousandth of a millimetre.
TEST_F(OtherBays, PurlinsLieWhereTheyLayWhenBayAndRidgeComeBackOneAfterTheOther) {
    MakeMagnetic();
    Type("x", "0 3400");
    Type("z", "0 2400 1600");
    Beam("IPE180", "0,0,2400", "3400,0,4000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("UPE80", "1133.333,0,2977.541", "1133.333,3000,2977.541");
    const auto place = [] { return models().GetAxisPoints(productmodel::Structural().ObjectIds(DB_PART).at(1)).front(); };
    const Vector_c before = place();
    for (const auto& [axis, typed] : {std::pair("x", "0 3600"), {"z", "0 2400 1800"}, {"x", "0 3400"}, {"z", "0 2400 1600"}})
        Type(axis, typed);
    EXPECT_LT(geometry::Distance(before, place()), 0.001);
}

TEST_F(OtherBays, APostGoesWithTheComponentOnWhichItStands) {
    MakeMagnetic();
    Posts("SHS200*10", -400, 0, {"4500,2000"});
    Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)), "action DefineCustomComponent",
        "set diaCustomObjectCreate Optionmenu_120 Part", "set diaCustomObjectCreate ConnectionName Pad",
        "push diaCustomObjectCreate NextButton", "push diaCustomObjectCreate NextButton", "keyin 4500,2000,0",
        "push diaCustomObjectCreate FinishButton", "action ComponentCatalog", "set ElementCatalogDialog optMnuCollections Custom",
        "select ElementCatalogDialog tableElements 1", "activate ElementCatalogDialog tableElements 1", "keyin 4500,3000,0",
        "action Interrupt", "close ElementCatalogDialog"});
    Posts("SHS100*5", 0, 1900, {"4500,3000"});
    // The other dialogs have changed the selection, so the grid is selected and its dialog opened
    // again.
    Do({"action SelectAll", "action CreateGrid"});
    Type("x", "0 9000 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{7500, 7500, 7500, 7500, 7500, 7500}));
}

// The girder goes up by 300 with its level. The posts end 50 below its axis and go to 5150. The
// door's head at 4700 lies 200 below the girder, and so it goes along to 5000, unlike a head at
// the usual height of a door.
TEST_F(OtherBays, TheHeadOfADoorGoesWithTheGirderCloseAboveIt) {
    MakeMagnetic();
    Type("z", "0 4900 1400");
    Beam("SHS100*5", "0,0,4900", "6000,0,4900");
    Posts("SHS80*5", 0, 4850, {"400,0", "4600,0"});
    Beam("SHS80*5", "400,0,4700", "4600,0,4700");
    Type("z", "0 5200 1400");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{5200, 5200, 0, 5150, 0, 5150, 5000, 5000}));
}

// The levels are now 0, 4000 and 7300. The walls end at 7800, 600 above the roof, and have to keep
// that: 7900. The piece above the door begins at 2100 and stays there, so the door keeps its
// height; its top follows the floor from 3600 to 4000.
TEST_F(OtherBays, AShaftKeepsItsDoorsAndItsHeightAboveTheRoof) {
    MakeMagnetic();
    Type("z", "0 3600 3600 3000");
    for (const std::string z : {"3600", "7200"}) Slab("200", "Behind", {"0,0," + z, "6000,0," + z, "6000,5000," + z, "0,5000," + z});
    for (const auto& [from, to] : {std::pair("2000,1000,0", "2000,2000,0"), {"2000,3000,0", "2000,4000,0"}}) Wall("7800*200", from, to);
    Wall("1500*200", "2000,2000,2100", "2000,3000,2100");  // above a door
    Type("z", "0 4000 3300");                              // and the third storey is no longer wanted
    for (const size_t wall : {2, 3}) EXPECT_NEAR(Box(wall).max.z, 7900, 0.1);
    EXPECT_NEAR(Box(4).min.z, 2100, 0.1);
    EXPECT_NEAR(Box(4).max.z, 4000, 0.1);
}

// The haunch is a triangle drawn as a slab with a thickness of 3600, so its height is the
// thickness of the slab and not the distance of two points. It has to grow to 4200 like the wall
// beside it, with both feet at 0.
TEST_F(OtherBays, AHaunchInACornerGetsAsHighAsItsWall) {
    MakeMagnetic();
    Wall("3600*400", "0,0,0", "6000,0,0");
    Slab("3600", "Front", {"200,200,0", "500,200,0", "200,500,0"});
    Type("z", "0 4200 3600");
    for (const size_t part : {0, 1}) {
        EXPECT_NEAR(Box(part).min.z, 0, 0.1);
        EXPECT_NEAR(Box(part).max.z, 4200, 0.1);
    }
}

// Three cases of things that pass or border something. First a beam that ends 150 past the column
// at 3000: the line after that comes in by 600 and takes its own column along, but not the end of
// the beam.
TEST_F(OtherBays, ABeamKeepsItsOverhangAndHeadersStayBesideTheirOpening) {
    MakeMagnetic();
    Type("x", "0 3000 1500 6000");
    Posts("HEA200", 0, 3600, {"0,0", "3000,0", "4500,0"});
    Beam("HEB300", "-150,0,3750", "3150,0,3750");  // on two columns
    Type("x", "0 3000 900 6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 0, 3000, 3000, 3900, 3900, -150, 3150}));

    // Overhangs from 320 to 600 stay the same at both ends when the span shrinks by 2000.
    for (const int out : {320, 400, 600}) {  // of the rafters of a roof
        system.NewModel("eaves" + std::to_string(out));
        MakeMagnetic();
        Type("x", "0 18000");
        Posts("HEA200", 0, 3600, {"0,0", "18000,0"});
        Beam("IPE400", std::to_string(-out) + ",0,3600", std::to_string(18000 + out) + ",0,3600");
        Type("x", "0 16000");
        EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 0, 16000, 16000, -out, 16000 + out}));
    }

    system.NewModel("opening");
    MakeMagnetic();
    Slab("200", "Behind", {"0,0,3500", "6000,0,3500", "6000,5000,3500", "0,5000,3500"});
    Do({"action CutWithPolygon", "pick \"View_01 window_1\" 5000 0 3500", "keyin !1600,200,3500", "keyin !3600,200,3500",
        "keyin !3600,2400,3500", "keyin !1600,2400,3500", "keyin !1600,200,3500", "action Interrupt"});
    for (const std::string y : {"0", "5000"}) Beam("IPE360", "0," + y + ",3300", "6000," + y + ",3300");
    for (const std::string x : {"1500", "3700"}) Beam("IPE240", x + ",0,3300", x + ",5000,3300");
    Beam("IPE200", "1500,2500,3300", "3700,2500,3300");
    Type("x", "-1000 7000 4*6000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(ends.end() - 6, ends.end()), (std::vector{500, 500, 2700, 2700, 500, 2700}));
    Type("y", "0 6000 2*5000");
    EXPECT_EQ(Ends(&Vector_c::y).back(), 2500) << "the opening lies beside line A";
}

TEST_F(OtherBays, ARoofBeamOnWallsBesideTheirLinesGetsLonger) {
    MakeMagnetic();
    Type("y", "0 8000");
    for (const std::string y : {"-150", "8150"}) Wall("3000*240", "0," + y + ",0", "6000," + y + ",0");
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE400", "2000,-650,3000", "2000,8650,3000");
    Type("y", "0 6300");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{-150, -150, 6450, 6450, -650, 6950}));
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
}

// The walls differ by 330 in height and keep their tops, so the slope falls from 330 in 6000 to
// 330 in 9000. The rafter, now 10200 long with its eaves of 600, rises by 374 from end to end. The
// roof plate stays 243 above it at both ends.
TEST_F(OtherBays, ASlopingRafterLiesOnItsWallsInAWiderBayAndTheyStayOnTheirFootings) {
    MakeMagnetic();
    Type("y", "0 6000");
    Wall("3000*200", "0,0,0", "6000,0,0");
    Wall("3330*200", "0,6000,0", "6000,6000,0");
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE240", "3000,-600,3007", "3000,6600,3403");
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok", "action CreateContourPlate"});
    for (const char* corner : {"0,-600,3250", "6000,-600,3250", "6000,6600,3646", "0,6600,3646", "0,-600,3250"})
        Do({std::string("keyin !") + corner});
    Do({"action Interrupt"});
    Type("y", "0 9000");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 0, 0, 0, 3016, 3390, 3259, 3633}));
}

// The first bay grows by 3000, and the ridge stays at 6060 on its wall. The lower wall is 200
// thick and 3000 high, and the rafter lies on its outer edge at y = -100. A line from there to the
// ridge at 8000 has the height 2849 at -500. The second rafter just goes along.
TEST_F(OtherBays, RaftersThatMeetOverAWallStillMeetWhenOneBayGetsWider) {
    MakeMagnetic();
    Type("y", "0 5000 5000");
    for (const auto& [height, y] : {std::pair("3000*200", ",0,0"), {"6000*200", ",5000,0"}, {"3000*200", ",10000,0"}})
        Wall(height, std::string("0") + y, std::string("6000") + y);
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE240", "1000,-500,2760", "1000,5000,6060");
    Beam("IPE240", "1000,5000,6060", "1000,10500,2760");
    Type("y", "0 8000 5000");
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 0, 0, 0, 0, 0, 2849, 6060, 6060, 2760}));
}

// The outer walls pass all four lines, and the inner ones stand at them in two pieces with a door
// between. The line at 14600 goes by 900 and takes its inner walls to 15500. Those at 7900 stay,
// although the outer walls that they end at get longer.
TEST_F(OtherBays, InnerWallsStayOnTheirLinesBetweenOuterWallsThatPassThem) {
    MakeMagnetic();
    Type("x", "0 7900 6700 8200");
    Type("y", "0 7500");
    for (const std::string z : {",0", ",3650"}) {
        for (const std::string y : {",0", ",7500"}) Wall("3450*240", "0" + y + z, "22800" + y + z);
        for (const std::string x : {"7900", "14600"}) {
            Wall("3450*200", x + ",120" + z, x + ",3000" + z);
            Wall("3450*200", x + ",4010" + z, x + ",7380" + z);
        }
    }
    Type("x", "0 7900 7600 8200");
    const std::vector<int> x = Ends(&Vector_c::x);
    // Two outer walls of the lower storey come first, then its four inner ones.
    EXPECT_EQ(std::vector(x.begin() + 4, x.begin() + 12), (std::vector{7900, 7900, 7900, 7900, 15500, 15500, 15500, 15500}));
}

// The slab's top is at 3780, 180 above the level of the steel, and the stair has 21 rises of 180
// up to it. The level goes up by 210, the slab with it to 3990, and a rise becomes 190. The
// stringer ends at the beam and not at the slab, so it goes to 3810.
TEST_F(OtherBays, AStairReachesTheSlabAboveTheLevelOfTheSteel) {
    MakeMagnetic();
    Slab("160", "Behind", {"5000,0,3780", "9000,0,3780", "9000,3000,3780", "5000,3000,3780"});
    constexpr int steps = 21;
    for (int i = 1; i < steps; ++i) {
        const std::string at = std::to_string(600 + 220 * i) + ",", z = "," + std::to_string(180 * i);
        Beam("PL30*250", at + "1000" + z, at + "1900" + z);
    }
    Beam("UPN200", "600,1000,0", "5000,1000,3600");
    Type("z", "0 3810 3600");
    const std::vector<int> z = Ends(&Vector_c::z);
    // The slab has the values 0 and 1, so step i begins at 2 * i.
    for (size_t i = 1; i < steps; ++i) EXPECT_NEAR(z[2 * i], 190 * double(i), 0.6) << i;
    EXPECT_EQ(z.back(), 3810) << "the stringer ends at its beam";
}

// The upper chord lies on a level that goes from 2500 to 3500 and the lower one stays. All parts
// are welded to the lower chord, but being one assembly may not hold them back: the chord has to
// go up and the posts have to get longer.
TEST_F(OtherBays, AWeldedGirderFromLevelToLevelGetsHigher) {
    MakeMagnetic();
    Type("z", "0 2500");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("HEA180", "0,0,0", "6000,0,0");
    Beam("HEA160", "0,0,2500", "6000,0,2500");
    Posts("SHS80*5", 0, 2500, {"0,0", "6000,0"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    for (const size_t part : {1, 2, 3})
        Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[0]) + " obj#" + std::to_string(parts[part])});
    Type("z", "0 3500");
    EXPECT_EQ(Ends(&Vector_c::z), (std::vector{0, 0, 3500, 3500, 0, 3500, 0, 3500}));
}

// The level of the gallery goes from 2800 to 3000, the one above stays at 5500. Its beams go along
// and the 16 rises of the stair grow from 175 to 187.5. The lean-to ends at 3000 and the track of
// the door lies at 4300, but neither is a part of the gallery, so they stay.
TEST_F(OtherBays, AHigherGalleryTakesOnlyItsStairAlong) {
    MakeMagnetic();
    Type("x", "0 3*6000");
    Type("z", "0 2800 2700");
    for (const std::string y : {"0", "5000"}) Beam("IPE200", "0," + y + ",2800", "6000," + y + ",2800");
    for (const std::string x : {"0", "6000"}) Beam("IPE200", x + ",0,2800", x + ",5000,2800");
    for (int i = 1; i < 16; ++i) {
        const std::string at = std::to_string(6000 + 270 * (16 - i)) + ",", z = "," + std::to_string(175 * i);
        Beam("PL30*250", at + "1000" + z, at + "1900" + z);
    }
    Posts("HEA140", 0, 3090, {"18000,0", "18000,5000"});  // a lean-to
    for (const std::string y : {"0", "5000"}) Beam("IPE240", "12000," + y + ",4000", "18000," + y + ",3000");
    Posts("HEA200", 0, 5500, {"0,15000", "6000,15000"});
    Beam("SHS80*5", "0,15135,4300", "6000,15135,4300");  // the track of a door
    Type("z", "0 3000 2500");
    const std::vector<int> z = Ends(&Vector_c::z);
    for (size_t i = 0; i < 8; ++i) EXPECT_EQ(z[i], 3000);
    for (size_t i = 1; i < 16; ++i) EXPECT_NEAR(z[6 + 2 * i], 187.5 * double(i), 0.6) << i;
    // Four beams and 15 steps give 38 values; the rest is compared with how it was drawn.
    EXPECT_EQ(std::vector(z.begin() + 38, z.end()), (std::vector{0, 3090, 0, 3090, 4000, 3000, 4000, 3000, 0, 5500, 0, 5500, 4300, 4300}));
}

TEST_F(OtherBays, ACoreKeepsItsSizeOnItsRaftAndBesideAWallThatGoesRoundTheCorner) {
    MakeMagnetic();
    Type("x", "0 8000 8000");
    for (const std::string y : {"1400", "6200"}) Wall("3000*250", "875," + y + ",0", "7125," + y + ",0");
    for (const std::string x : {"1000", "7000"}) Wall("3000*250", x + ",1525,0", x + ",6075,0");
    Slab("500", "Behind", {"475,1000,0", "7525,1000,0", "7525,6600,0", "475,6600,0"});
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 2700*300", "push diaConcretePanel ok", "action CreateConcretePanel",
        "keyin !0,-150,0", "keyin !16150,-150,0", "keyin !16150,7500,0", "keyin !16150,7500,0", "action Interrupt"});
    Type("x", "0 9000 8000");
    for (const auto& [part, low, high] : {std::tuple(0, 1375, 7625), {1, 1375, 7625}, {2, 1375, 1625}, {3, 7375, 7625}, {4, 975, 8025}}) {
        EXPECT_NEAR(Box(size_t(part)).min.x, low, 1) << part;
        EXPECT_NEAR(Box(size_t(part)).max.x, high, 1) << part;
    }
    EXPECT_EQ(Ends(&Vector_c::x).back(), 17150) << "the wall reaches round all";
}

TEST_F(OtherBays, WhatStandsCloseToAWallGoesWithItsLine) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Wall("2800*300", "6000,0,0", "6000,5000,0");
    Slab("300", "Behind", {"5500,-500,0", "12500,-500,0", "12500,5500,0", "5500,5500,0"});  // its raft
    Beam("UPN200", "5750,500,0", "5750,3500,1800");                                         // a stair beside it
    Beam("UPN200", "4750,500,0", "4750,3500,1800");
    for (int i = 1; i < 10; ++i) {
        const std::string at = "," + std::to_string(500 + 300 * i) + "," + std::to_string(180 * i);
        Beam("PL30*250", "4750" + at, "5750" + at);
    }
    Type("x", "0 6500 5500");
    EXPECT_NEAR(Box(1).min.x, 6000, 1);
    const std::vector<int> x = Ends(&Vector_c::x);
    // Wall and raft have four values; then come both stringers and the first step.
    EXPECT_EQ(std::vector(x.begin() + 4, x.begin() + 10), (std::vector{6250, 6250, 5250, 5250, 5250, 6250}));
}

TEST_F(OtherBays, BoltsOfASeatGoWithTheEndOfTheirGirder) {
    MakeMagnetic();
    Type("x", "0 15000");
    Beam("IPE550", "-200,0,3020", "15200,0,3020");
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL20", "push contour_plate_dialog ok",
        "action CreateContourPlate", "keyin !14850,-150,2460", "keyin !15150,-150,2460", "keyin !15150,150,2460", "keyin !14850,150,2460",
        "keyin !14850,-150,2460", "action Interrupt"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    db_bolt_s bolts;
    bolts.parts = parts;
    bolts.size = 20;
    bolts.hole = 22;
    bolts.positions = {{0, 60, 0}, {0, -60, 0}};
    model::store::Store_c& db = model::store::Db();
    // A bolt group refers to its two points by their ids, so the points are stored first, and then
    // the group with what Insert returned.
    for (int db_bolt_s::*end : {&db_bolt_s::start, &db_bolt_s::end}) {
        db_point_s point;
        point.p = {end == &db_bolt_s::start ? 15000.0 : 15100.0, 0, 2470};
        bolts.*end = db.Insert(point);
    }
    const int group = db.Insert(bolts);
    Type("x", "0 15600");
    EXPECT_NEAR(db.Get<db_point_s>(db.Get<db_bolt_s>(group)->start)->p.x, 15600, 0.1);
}

// The columns are spliced at 4500, 1000 above the floor at 3500. Where floor beams end at them,
// the splice goes up with that floor to 5000. The row at y = 5000 has no floors, so its splice
// stays. The braces there meet at half the height and still do, at 5500 of 11000.
TEST_F(OtherBays, ColumnsInPiecesAndBracesStayJoinedWhereNoFloorIsBesideThem) {
    MakeMagnetic();
    Type("z", "0 3*3500");
    Posts("HEB240", 0, 4500, {"0,0", "0,5000"});
    Posts("HEB240", 4500, 10500, {"0,0", "0,5000"});
    for (const std::string z : {"3500", "7000", "10500"}) Beam("IPE300", "0,0," + z, "6000,0," + z);
    Beam("IPE200", "0,5000,0", "6000,5000,5250");
    Beam("IPE200", "6000,5000,5250", "0,5000,10500");
    Beam("IPE200", "0,5000,5250", "6000,5000,5250");
    Type("z", "0 4000 2*3500");
    const std::vector<int> z = Ends(&Vector_c::z);
    EXPECT_EQ(std::vector(z.begin(), z.begin() + 8), (std::vector{0, 5000, 0, 4500, 5000, 11000, 4500, 11000}));
    // Four columns and three beams give fourteen values before the braces.
    EXPECT_EQ(std::vector(z.begin() + 14, z.end()), (std::vector{0, 5500, 5500, 11000, 5500, 5500}));
}

// Nine cases: a floor, a girder or a wall that ends at a core, and the core round two lines,
// beside one or on one. What ends there reaches from the first line and to the last. The core has
// to keep its size, so the differences go into these two parts.
TEST_F(OtherBays, ACoreStaysAsLargeWhateverEndsAtIt) {
    for (const std::string what : {"floor", "girder", "wall"})
        for (const auto& [from, to] :
             {std::pair("5500", "12500"), {"2700", "5500"}, {"8000", "12000"}}) {  // round two lines, beside one, on one
            SCOPED_TRACE(what + " at a core from " + from);
            system.NewModel(what + from);
            MakeMagnetic();
            Type("x", "0 3*6000");
            for (const std::string y : {"1000", "4000"}) Wall("3600*250", from + ("," + y) + ",0", to + ("," + y) + ",0");
            for (const std::string x : {from, to}) Wall("3600*250", x + ",1000,0", x + ",4000,0");
            for (const auto& [a, b] : {std::pair("0", from), {to, "18000"}}) {
                const auto at = [](const std::string& x, const std::string& rest) { return x + rest; };
                if (what == "floor") Slab("200", "Behind", {at(a, ",0,3600"), at(b, ",0,3600"), at(b, ",5000,3600"), at(a, ",5000,3600")});
                if (what == "girder") Beam("IPE300", at(a, ",2000,3600"), at(b, ",2000,3600"));
                if (what == "wall") Wall("3600*250", at(a, ",1000,0"), at(b, ",1000,0"));
            }
            const auto places = [] {
                std::vector<int> all;
                for (size_t part = 0; part < 6; ++part)
                    for (const double x : {Box(part).min.x, Box(part).max.x}) all.push_back(int(std::lround(x)));
                return all;
            };
            const std::vector<int> before = places();
            // Expected places from those before. Eight values are the faces of the four walls. The
            // ninth is at 0 and stays, the tenth and eleventh lie at the core, and the last one at
            // the end of the grid.
            const auto moved = [&before](int core, int end) {
                std::vector<int> expected = before;
                for (size_t i = 0; i < 8; ++i) expected[i] += core;
                expected[9] += core;
                expected[10] += core;
                expected[11] += end;
                return expected;
            };
            Type("x", "0 6600 2*6000");
            EXPECT_EQ(places(), moved(600, 600));
            // The text gives the lines as if they had been changed from the drawn ones, so the
            // core has to go back to its first place while the end stays 600 out.
            Type("x", "0 2*6000 6600");
            EXPECT_EQ(places(), moved(0, 600));
            Type("x", "0 3*6000");
            EXPECT_EQ(places(), before);
        }
}

TEST_F(OtherBays, AWallThatEndsOnALineBesideADoorStaysThere) {
    MakeMagnetic();
    Type("x", "0 3*5000");
    Wall("3300*150", "3000,0,0", "5000,0,0");
    Wall("3300*150", "7000,0,0", "10000,0,0");
    Wall("3300*150", "11200,0,0", "14100,0,0");  // nearer to the next line
    Type("x", "0 2*5000 5300");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{3000, 5000, 7000, 10000, 11200, 14100}));
}

TEST_F(OtherBays, PlanksStayAsWideAsTheFactoryMakesThem) {
    MakeMagnetic();
    std::vector<int> expected;
    for (int i = 0; i < 5; ++i) {
        const std::string from = std::to_string(1200 * i), to = std::to_string(1200 * (i + 1));
        Slab("200", "Front", {from + ",0,3600", to + ",0,3600", to + ",5000,3600", from + ",5000,3600"});
        expected.push_back(1200 * i + (i < 3 ? 0 : 600));
    }
    Type("x", "0 6600 4*6000");
    for (size_t i = 0; i < 5; ++i) {
        EXPECT_NEAR(Box(i).min.x, expected[i], 0.1) << i;
        EXPECT_NEAR(Box(i).max.x, expected[i] + 1200, 0.1) << i;
    }
}

// Six modules of 1722 with gaps of 20 pass the line in the middle. The bays grow from 5400 to
// 6000. Each module has to keep its length, and a gap may grow but not close, so each begins at
// least 19 after the one before it has ended.
TEST_F(OtherBays, SolarModulesStayAsLongAsTheyAreBought) {
    MakeMagnetic();
    Type("x", "0 2*5400");
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL35", "set contour_plate_dialog material Misc_Undefined",
        "push contour_plate_dialog ok"});
    for (int i = 0; i < 6; ++i) {
        const std::string from = std::to_string(184 + 1742 * i), to = std::to_string(184 + 1742 * i + 1722);
        Do({"action CreateContourPlate"});
        for (const std::string& corner : {from + ",0,2900", to + ",0,2900", to + ",1100,3040", from + ",1100,3040", from + ",0,2900"})
            Do({"keyin !" + corner});
        Do({"action Interrupt"});
    }
    Type("x", "0 2*6000");
    double last = 0;
    for (size_t i = 0; i < 6; ++i) {
        EXPECT_NEAR(Box(i).max.x - Box(i).min.x, 1722, 0.1) << i;
        EXPECT_GT(Box(i).min.x, last + 19) << i;
        last = Box(i).max.x;
    }
}

// The inner lines carry the posts of a gate and nothing of the roof. They go from 4000 and 8000 to
// 3500 and 7500, while the last one stays at 12000. The posts go along, but rafters and purlins
// that pass over these lines stay, under a flat roof and under one with a ridge.
TEST_F(OtherBays, LinesForThePostsOfAGateLeaveTheRoofAsItIs) {
    for (const int rise : {0, 600}) {
        SCOPED_TRACE(rise);
        system.NewModel("rise " + std::to_string(rise));
        MakeMagnetic();
        Type("x", "0 6000");
        Type("y", "0 3*4000");
        const std::string ridge = std::to_string(3600 + rise);
        for (const std::string x : {"0", "6000"}) {
            Posts("HEA200", 0, 3600, {x + ",0", x + ",12000"});
            if (!rise) Beam("IPE300", x + ",0,3600", x + ",12000,3600");
            for (const std::string y : {"0", "12000"})
                if (rise) Beam("IPE300", x + "," + y + ",3600", x + ",6000," + ridge);
        }
        for (const int y : {1500, 3000, 4500, 6000, 7500, 9000, 10500}) {
            // Height of the roof at y: it rises to the ridge at 6000 and falls behind it. With a
            // rise of 600 and y = 1500 that is 3600 + 600 * 1500 / 6000 = 3750.
            const std::string at = "," + std::to_string(y) + "," + std::to_string(3600 + rise * (6000 - std::abs(y - 6000)) / 6000);
            Beam("IPE160", "0" + at, "6000" + at);
        }
        // Taken before the posts are drawn, so these are added with their new places by hand.
        std::vector<int> expected = Ends(&Vector_c::y);
        Posts("HEA140", 0, 3000, {"0,4000", "0,8000"});
        expected.insert(expected.end(), {3500, 3500, 7500, 7500});
        Type("y", "0 3500 4000 4500");
        EXPECT_EQ(Ends(&Vector_c::y), expected);
    }
}

TEST_F(OtherBays, WallsAndPostsStayBesideTheirLineWhateverRestsOnThem) {
    for (const std::string from : {"-400", "450"})
        for (const bool isWall : {false, true}) {
            SCOPED_TRACE((isWall ? "wall at " : "posts at ") + from);
            system.NewModel((isWall ? "wall" : "posts") + from);
            MakeMagnetic();
            Do({"action FitWorkArea"});
            if (isWall)
                Wall("3300*200", from + ",0,0", from + ",5000,0");
            else
                Posts("SHS100*5", 0, 3300, {from + ",0", from + ",2500"});
            Posts("HEA200", 0, 3600, {"6000,2500"});
            Beam("IPE300", from + ",2500,3600", "6000,2500,3600");
            std::vector<int> expected = Ends(&Vector_c::x);
            for (int& x : expected) x += x == 6000 ? 900 : 0;
            Type("x", "0 6900 4*6000");
            EXPECT_EQ(Ends(&Vector_c::x), expected);
        }
}

TEST_F(OtherBays, APlatformBetweenItsPostsAndTheHallKeepsItsSize) {
    MakeMagnetic();
    Posts("HEA200", 0, 3600, {"6000,0", "6000,5000"});
    Posts("SHS100*5", 0, 2700, {"2500,0", "2500,5000"});
    for (const std::string y : {"0", "5000"}) Beam("IPE300", "2500," + y + ",3000", "6000," + y + ",3000");
    for (const std::string x : {"2500", "3700", "4900"}) Beam("IPE160", x + ",0,3000", x + ",5000,3000");
    std::vector<int> expected = Ends(&Vector_c::x);
    for (int& x : expected) x += 900;
    Type("x", "0 6900 4*6000");
    EXPECT_EQ(Ends(&Vector_c::x), expected);
}

TEST_F(OtherBays, AJoistStaysInTheMiddleOfItsBayThoughItsGirderPassesTheNextLine) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Beam("IPE300", "0,0,3600", "12000,0,3600");
    Beam("IPE160", "3000,0,3600", "3000,5000,3600");
    Type("x", "0 5000 7000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 12000, 2500, 2500}));
}

// A rectangle with a beam across, once in steel and twice in footings of other widths, and no
// column anywhere. The beam on the line at 4500 stays there when the last line goes by 600. It
// must not be kept in the middle of the two long sides, which would give 4800.
TEST_F(OtherBays, WhatLiesOnALineStaysThereThoughNothingCarriesItsGirdersThere) {
    for (const int half : {0, 300, 600}) {  // of the width of footings; 0: steel
        SCOPED_TRACE(half);
        system.NewModel("half " + std::to_string(half));
        MakeMagnetic();
        Type("x", "0 10000");
        Type("y", "0 2*4500");
        // The kind is put into the name of the command. Footings need their last point twice,
        // steel beams don't.
        const std::string kind = half ? "StripFooting" : "Beam";
        if (half)
            Do({"action StripFootingProperties", "set diaConcreteStripFooting profile 300*" + std::to_string(2 * half),
                "push diaConcreteStripFooting ok"});
        const auto draw = [&](int x, int y, int toX, int toY) {
            const std::string end = "keyin !" + std::to_string(toX) + ',' + std::to_string(toY) + ",0";
            Do({"action Create" + kind, "keyin !" + std::to_string(x) + ',' + std::to_string(y) + ",0", end});
            if (half) Do({end});
            Do({"action Interrupt"});
        };
        for (const int y : {0, 9000}) draw(-half, y, 10000 + half, y);
        for (const int x : {0, 10000}) draw(x, half, x, 9000 - half);
        draw(half, 4500, 10000 - half, 4500);
        Type("y", "0 4500 5100");
        EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0, 0, 9600, 9600, half, 9600 - half, half, 9600 - half, 4500, 4500}));
        Type("y", "0 2*4500");
        // Now one more in each half. The second bay grows from 4500 to 5100, so its middle is 4500
        // + 2550 = 7050.
        for (const int y : {2250, 6750}) draw(half, y, 10000 - half, y);
        Type("y", "0 4500 5100");
        const std::vector<int> ends = Ends(&Vector_c::y);
        EXPECT_EQ(std::vector(ends.end() - 6, ends.end()), (std::vector{4500, 4500, 2250, 2250, 7050, 7050})) << "others divide its bays";
    }
}

// The cross wall at 9000 stands in the middle between two lines and also between the outer
// footings. Wall and footing have the slab between them, so neither touches the other. Wherever
// the new bays put the wall, the footing has to be at the same y.
TEST_F(OtherBays, AFootingStaysUnderItsCrossWallThoughItLiesMidwayBetweenOthers) {
    MakeMagnetic();
    Type("x", "0 6000");
    Type("y", "0 3*6000");
    Do({"action StripFootingProperties", "set diaConcreteStripFooting profile 500*600", "push diaConcreteStripFooting ok"});
    for (const char* const way : {"0,0 6000,0", "0,18000 6000,18000", "300,9000 5700,9000", "0,300 0,17700", "6000,300 6000,17700"}) {
        const std::string ends = way, from = ends.substr(0, ends.find(' ')), to = ends.substr(ends.find(' ') + 1);
        Do({"action CreateStripFooting", "keyin !" + from + ",-250", "keyin !" + to + ",-250", "keyin !" + to + ",-250",
            "action Interrupt"});
    }
    Slab("250", "Behind", {"0,-100,0", "6000,-100,0", "6000,18100,0", "0,18100,0"});
    Wall("3000*200", "0,9000,0", "6000,9000,0");
    const auto middle = [](size_t part) { return std::lround((Box(part).min.y + Box(part).max.y) / 2); };
    for (const char* const bays : {"0 2*6000 7000", "0 6000 7000 6000"}) {
        Type("y", bays);
        // Five footings and the slab come first, so the wall is part 6; part 2 is the footing
        // across.
        EXPECT_EQ(middle(2), middle(6)) << bays;
        // Back to the drawn bays, so that the second case doesn't start from the first one.
        Type("y", "0 3*6000");
    }
}

// A rafter with half a height of 120 lies at 3160, so its underside is at 3040, and the walls end
// at 3000. The 40 between them are the plates. It still has to be taken as resting on both walls:
// its end goes by 1000 and keeps the 600 of eaves.
TEST_F(OtherBays, ARafterWithEavesGetsLongerWithItsBayThoughItLiesOnBearingPlates) {
    MakeMagnetic();
    Type("x", "0 6000");
    Type("y", "0 6000");
    for (const char* const y : {"0", "6000"}) Wall("3000*200", "0," + std::string(y) + ",0", "6000," + std::string(y) + ",0");
    Beam("IPE240", "3000,0,3160", "3000,6600,3160");  // 40 mm above them
    Type("y", "0 7000");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0, 0, 7000, 7000, 0, 7600}));
}

// The bay from 12000 to 18000 shrinks to 4500. A load that ends at nothing keeps its size, even if
// it passes the new line, as the snow to 17000 does. One that ends at the middle or at both lines
// follows these: 15000 goes to 14250, and 18000 to 16500.
TEST_F(OtherBays, LoadsKeepTheirSizeUnlessTheyEndAtSomething) {
    MakeMagnetic();
    Type("x", "0 12000 6000");
    Slab("200", "Front", {"13000,2000,0", "15000,2000,0", "15000,4000,0", "13000,4000,0"});  // under a boiler
    // For each load its extent in x, the height, and the extent afterwards. The heights differ, so
    // the loads don't lie on each other.
    const struct {
        const char* what;
        int from, to, z, newFrom, newTo;
    } loads[] = {{"the boiler, on its slab", 13000, 15000, 0, 13000, 15000},
                 {"drifted snow", 12000, 17000, 6000, 12000, 17000},
                 {"snow from the eaves to the ridge", 12000, 15000, 7000, 12000, 14250},
                 {"a floor from line to line", 12000, 18000, 3000, 12000, 16500}};
    for (const auto& load : loads) {
        const std::string z = "," + std::to_string(load.z), from = std::to_string(load.from), to = std::to_string(load.to);
        Do({"action CreateAreaLoad", "keyin !" + from + ",2000" + z, "keyin !" + to + ",2000" + z, "keyin !" + to + ",4000" + z,
            "action Interrupt"});
    }
    Type("x", "0 12000 4500");
    model::store::Store_c& db = model::store::Db();
    const Ids_t ids = productmodel::Structural().ObjectIds(DB_AREA_LOAD);
    ASSERT_EQ(ids.size(), std::size(loads));
    for (size_t i = 0; i < ids.size(); ++i) {
        const std::vector<Vector_c> points = db.Get<db_load_s>(ids[i])->points;
        const auto [low, high] = std::ranges::minmax(points | std::views::transform(&Vector_c::x));
        EXPECT_EQ(std::pair(std::lround(low), std::lround(high)), std::pair(long(loads[i].newFrom), long(loads[i].newTo))) << loads[i].what;
    }
}

TEST_F(OtherBays, BeamsOfAllStoreysStayAtColumnsThatStandBesideTheirLine) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Type("z", "0 3*3600");
    Do({"action FitWorkArea"});
    Posts("HEA200", 0, 10800, {"0,0", "6090,0", "12000,0", "0,5000", "6090,5000", "12000,5000"});
    for (const std::string z : {",3600", ",7200", ",10800"}) {
        for (const std::string y : {",0", ",5000"}) {
            Beam("HEB300", "0" + y + z, "6090" + y + z);
            Beam("HEB300", "6090" + y + z, "12000" + y + z);
        }
        Beam("IPE300", "6090,0" + z, "6090,5000" + z);
    }
    Type("x", "0 7000 5000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::ranges::count(ends, 7090), 4 + 3 * (4 + 2)) << "of the columns, the girders and the beams between them";
}

TEST_F(OtherBays, JoistsOfARoofKeepToTheLineOfAColumnThatStandsInOnlyOneOfItsFrames) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Posts("HEA200", 0, 3850, {"6000,0"});
    Beam("HEB300", "0,0,3600", "6000,0,3850");
    Beam("HEB300", "6000,0,3850", "12000,0,4100");
    for (const std::string y : {"5000", "10000"}) Beam("HEB300", "0," + y + ",3600", "12000," + y + ",4100");
    for (const std::string place : {"2000,3683.333", "4000,3766.667", "6000,3850", "8000,3933.333", "10000,4016.667"})
        for (const std::string y : {"0", "5000"}) {
            const std::string x = place.substr(0, place.find(',')), z = place.substr(place.find(','));
            Beam("IPE200", x + ',' + y + z, x + ',' + std::to_string(std::stoi(y) + 5000) + z);
        }
    Type("x", "0 7500 6000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    std::vector<int> expected;
    // Two joists in line with each other, with two ends each, give four equal values for every
    // place.
    for (const int x : {2500, 5000, 7500, 9500, 11500}) expected.insert(expected.end(), 4, x);
    EXPECT_EQ(std::vector(ends.end() - 20, ends.end()), expected);
}

// The monorail hangs 155 below the lower chord, at the node where a diagonal and a post meet. The
// truss grows from 20000 to 21000, so the node goes to 7500 * 1.05 = 7875. The monorail has to go
// there and may not change its height, tried with two kinds of profiles.
TEST_F(OtherBays, AMonorailStaysUnderTheNodeOfATrussAtItsHeight) {
    for (const auto& [chord, web] : {std::pair("SHS120*5", "SHS80*4"), {"HEA120", "L80*80*8"}}) {
        system.NewModel(chord);
        MakeMagnetic();
        Type("x", "0 20000");
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (const std::string z : {"6000", "7000"}) Beam(chord, "0,0," + z, "20000,0," + z);
        Beam(web, "5000,0,7000", "7500,0,6000");
        Beam(web, "7500,0,6000", "7500,0,7000");
        Beam("HEA200", "7500,-1000,5845", "7500,1000,5845");
        const std::vector<int> heights = Ends(&Vector_c::z);
        Type("x", "0 21000");
        EXPECT_EQ(Ends(&Vector_c::z), heights) << chord;
        const std::vector<int> ends = Ends(&Vector_c::x);
        // The last two parts are the post at the node and the monorail.
        EXPECT_EQ(std::vector(ends.end() - 4, ends.end()), std::vector(4, 7875)) << chord;
    }
}

TEST_F(OtherBays, FloorBeamsStayAtTheirColumnsThoughTheGirderOfAnotherRowPassesThese) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Posts("HEA200", 0, 3600, {"0,0", "6000,0", "12000,0"});
    for (const std::string x : {"0", "6000"}) Beam("HEB300", x + ",0,3600", std::to_string(std::stoi(x) + 6000) + ",0,3600");
    Beam("HEB400", "0,5000,3600", "12000,5000,3600");
    for (const std::string x : {"3000", "6000", "9000"}) Beam("IPE200", x + ",0,3600", x + ",5000,3600");
    Type("x", "0 7000 5000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(ends.end() - 6, ends.end()), (std::vector{3500, 3500, 7000, 7000, 9500, 9500}));
}

TEST_F(OtherBays, JoistsOfASlopingRoofStayInLineWithThoseThatEndAtColumns) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Posts("HEA200", 0, 3720, {"6000,0"});
    Beam("HEB300", "0,0,3600", "6000,0,3720");
    Beam("HEB300", "6000,0,3720", "12000,0,3840");
    for (const std::string y : {"5000", "10000"}) Beam("HEB300", "0," + y + ",3600", "12000," + y + ",3840");
    for (const auto& [y, next] : {std::pair<std::string, std::string>("0", "5000"), {"5000", "10000"}})
        for (const int x : {2000, 4000, 6000, 8000, 10000}) {
            // The roof rises by 1 in 50, so each joist gets the height of the rafters at its x.
            const std::string at = std::to_string(x) + ',', height = ',' + std::to_string(3600 + x / 50);
            Beam("IPE200", at + y + height, at + next + height);
        }
    Type("x", "0 7200 6000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    const std::vector row{2400, 2400, 4800, 4800, 7200, 7200, 9200, 9200, 11200, 11200};
    EXPECT_EQ(std::vector(ends.end() - 20, ends.end() - 10), row);
    EXPECT_EQ(std::vector(ends.end() - 10, ends.end()), row);
}

// The platform's girders end 300 inside of the lines at 5000 and 10000, close enough to seem to
// belong to both. The second line goes by 600. The platform stands on its own posts, so it goes by
// half of that without getting longer.
TEST_F(OtherBays, APlatformOnItsOwnPostsStaysWholeThoughItsGirdersEndCloseToTheNextLines) {
    MakeMagnetic();
    Type("y", "0 2*5000");
    Posts("HEA160", 0, 2730, {"1000,5500", "5000,5500", "1000,9500", "5000,9500"});
    for (const std::string x : {"1000", "5000"}) Beam("IPE270", x + ",5300,3000", x + ",9700,3000");
    for (const std::string y : {"5500", "7500", "9500"}) Beam("IPE160", "1000," + y + ",3000", "5000," + y + ",3000");
    const std::vector<int> before = Ends(&Vector_c::y);
    Type("y", "0 5000 5600");
    std::vector<int> after = Ends(&Vector_c::y);
    for (int& y : after) y -= 300;
    EXPECT_EQ(after, before);
}

TEST_F(OtherBays, AFootingBelowTheGroundSlabStaysUnderItsPost) {
    MakeMagnetic();
    Type("x", "0 8000");
    Posts("HEA160", 0, 3350, {"0,0", "4500,0"});
    Beam("IPE300", "0,0,3350", "4500,0,3350");
    Slab("200", "Behind", {"-300,-300,-30", "8300,-300,-30", "8300,10300,-30", "-300,10300,-30"});
    Do({"action PadFootingProperties", "set diaConcretePadFooting top -230", "set diaConcretePadFooting bottom -830",
        "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 4500,0", "action Interrupt"});
    Type("x", "0 9000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(ends.end() - 2, ends.end()), (std::vector{4500, 4500}));
}

TEST_F(OtherBays, PrecastPanelsMeetAgainThoughTheyStandOnOneFooting) {
    MakeMagnetic();
    Type("y", "0 2*6000");
    Do({"action CreateStripFooting", "keyin 0,-450,0", "keyin 0,12450,0", "keyin 0,12450,0", "action Interrupt"});
    for (const auto& [from, to] : {std::pair("0,-250,0", "0,3990,0"), {"0,4010,0", "0,7990,0"}, {"0,8010,0", "0,12250,0"}})
        Wall("3400*200", from, to);
    Type("y", "0 6600 5400");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{-450, 12450, -250, 4590, 4610, 8590, 8610, 12250}));
}

// The rafter falls by 264 over 3300, which is the purlin's rotation of 4.574 degrees, and it
// reaches 400 past both posts. In a wider bay it gets flatter. What has to stay is the distance of
// the purlin at a right angle to the rafter, and not its height above it.
TEST_F(OtherBays, PurlinsGoOnLyingOnARafterThatOverhangsItsPosts) {
    MakeMagnetic();
    Type("x", "0 2500");
    Posts("SHS100*5", 0, 2500, {"0,0"});
    Posts("SHS100*5", 0, 2300, {"2500,0"});
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE120", "-400,0,2532", "2900,0,2268");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "set part_attrib value_rotation 4.574", "push part_attrib ok"});
    Beam("UPE80", "732.759,-250,2601.890", "732.759,3250,2601.890");
    Do({"action PartProperties", "set part_attrib value_rotation 0", "push part_attrib ok"});
    // The length of the cross product with a direction of length 1 is the distance to the rafter's
    // line. The y of the purlin is left out, as its end lies beside the rafter.
    const auto height = [] {  // of the purlin over its rafter
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        const std::vector<Vector_c> rafter = models().GetAxisPoints(parts.at(2));
        const Vector_c purlin = models().GetAxisPoints(parts.at(3)).front(), way = geometry::Normalised(rafter[1] - rafter[0]);
        return geometry::Length(geometry::Cross(Vector_c{purlin.x, 0, purlin.z} - rafter[0], way));
    };
    const double before = height();
    Type("x", "0 3500");
    EXPECT_NEAR(height(), before, 0.01);
    EXPECT_EQ(std::string(daf_getstatusbartext("main_frame", "status_text_1")).find("another distance"), std::string::npos);
}

// The inner lines go from 7500 and 12500 to 7100 and 12900, and the outer ones stay. Nothing
// stands on the inner ones: the posts of this gable are at every 4000. So no part may change,
// though the posts at 8000 and 12000 are just 500 from a line that moves.
TEST_F(OtherBays, AWiderGateInOneGableLeavesTheRoofAndThePostsOfTheOther) {
    MakeMagnetic();
    Type("x", "0 7500 5000 7500");
    Type("y", "0 5500 5500");
    Posts("HEA300", 0, 6050, {"0,0", "20000,0", "0,5500", "20000,5500"});
    Posts("HEA160", 0, 6055, {"4000,0", "16000,0"});
    Posts("HEA160", 0, 6615, {"8000,0", "12000,0"});
    for (const std::string y : {"0", "5500"})
        for (const std::string x : {"0", "20000"}) Beam("IPE500", x + "," + y + ",6000", "10000," + y + ",7400");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("CHS76.1*4", "150,0,5871", "5000,5500,6550");
    Beam("CHS76.1*4", "5000,5500,6550", "9850,0,7229");
    Do({"action PadFootingProperties", "set diaConcretePadFooting top -30", "set diaConcretePadFooting bottom -830",
        "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 4000,0", "keyin 8000,0", "keyin 12000,0", "keyin 16000,0",
        "action Interrupt"});
    const std::vector<int> before = Ends(&Vector_c::x);
    Type("x", "0 7100 5800 7100");
    EXPECT_EQ(Ends(&Vector_c::x), before);
}

// The beam reaches from line to line and grows by 600 at its far end. The posts stand 500 inside
// of its ends. Each keeps that distance to its own end, so the first stays and the second goes to
// 10100; they don't share the difference.
TEST_F(OtherBays, PostsOfAPlatformStandAsFarBeforeItsEndsAsBefore) {
    MakeMagnetic();
    Type("y", "0 2*5000");
    Posts("HEA160", 0, 2730, {"1000,5500", "1000,9500"});
    Beam("IPE270", "1000,5000,3000", "1000,10000,3000");
    Type("y", "0 5000 5600");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{5500, 5500, 10100, 10100, 5000, 10600}));
}

// First a row of ten stands at every 800 across the line between two bays. Both bays grow alike,
// so the row is spread to about 1000 each and nothing is reported. Then one bay alone grows, and
// screens that can't stay even with their neighbours have to be named.
TEST_F(OtherBays, ARowOverSeveralBaysStaysEvenOrItsGapsAreNamed) {
    MakeMagnetic();
    Type("y", "0 2*4000");
    Do({"action PartProperties", "set part_attrib profile CHS48.3*3.2", "set part_attrib position_depth Middle", "push part_attrib ok"});
    // Bent bars in the form of a gate; the last point is given twice to end the row of points.
    for (int y = 400; y < 8000; y += 800) {  // bicycle stands
        const std::string at = "," + std::to_string(y) + ",";
        Do({"action CreatePolybeam", "keyin 700" + at + "0", "keyin 700" + at + "800", "keyin 1400" + at + "800", "keyin 1400" + at + "0",
            "keyin 1400" + at + "0", "action Interrupt"});
    }
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    Type("y", "0 2*5000");
    const std::vector<int> places = Ends(&Vector_c::y);
    // Every stand lies at one y, so each second value is taken. The tolerance of 100 allows for
    // the stands beside the line.
    for (size_t i = 2; i < places.size(); i += 2) EXPECT_NEAR(places[i] - places[i - 2], 1000, 100);
    EXPECT_EQ(told().find("beside each other"), std::string::npos) << told();

    Do({"action ContourPlateProperties", "set contour_plate_dialog name SCREEN", "push contour_plate_dialog ok"});
    for (const std::string y : {"800", "1600", "2400", "3200"})
        Do({"action CreateContourPlate", "keyin 3000," + y + ",0", "keyin 4500," + y + ",0", "keyin 4500," + y + ",1800",
            "keyin 3000," + y + ",1800", "keyin 3000," + y + ",0", "action Interrupt"});
    Type("y", "0 6000 5000");
    EXPECT_NE(told().find("have another distance now: SCREEN "), std::string::npos) << told();
}

// The platform lies on the level 4000, which goes to 4300, far from the gable at x = 0 to 20000
// and y = 0. The rails at 3700 are 300 below that level and the door's beam at 4500 above it. They
// stay, as the platform doesn't touch them.
TEST_F(OtherBays, AHigherPlatformLeavesTheRailsOfAGableFarFromItAlone) {
    MakeMagnetic();
    Type("x", "0 20000");
    Type("y", "0 3*5500");
    Type("z", "0 4000 2000");
    for (const std::string y : {"0", "5500", "11000", "16500"}) Posts("HEA300", 0, 6000, {"0," + y, "20000," + y});
    Beam("IPE120", "0,0,3700", "7500,0,3700");
    Beam("HEA160", "7500,0,4500", "12500,0,4500");
    Beam("IPE120", "12500,0,3700", "20000,0,3700");
    Beam("IPE120", "-177,0,3700", "-177,5500,3700");
    for (const std::string y : {"11000", "16500"}) Beam("IPE270", "14000," + y + ",4000", "20000," + y + ",4000");
    Beam("IPE270", "14000,11000,4000", "14000,16500,4000");
    std::vector<int> expected = Ends(&Vector_c::z);
    for (int& z : expected) z += z == 4000 ? 300 : 0;
    Type("z", "0 4300 1700");
    EXPECT_EQ(Ends(&Vector_c::z), expected);
}

TEST_F(OtherBays, JoistsGoOnDividingTheirBayThoughSomeEndAtAShaftThatStays) {
    MakeMagnetic();
    Type("y", "0 7600 6200");
    for (const int y : {0, 7600, 13800}) Beam("IPE400", "0," + std::to_string(y) + ",3200", "6000," + std::to_string(y) + ",3200");
    Beam("IPE300", "2000,0,3200", "2000,7600,3200");
    Beam("IPE300", "4000,0,3200", "4000,7600,3200");
    Beam("IPE300", "2000,7600,3200", "2000,8800,3200");
    Beam("IPE300", "4000,7600,3200", "4000,13800,3200");
    Wall("4000*200", "1200,8900,0", "3700,8900,0");
    Wall("4000*200", "1200,11300,0", "3700,11300,0");
    Wall("4000*200", "1300,9000,0", "1300,11200,0");
    Wall("4000*200", "3600,9000,0", "3600,11200,0");
    Type("x", "0 6600 4*6000");
    // Three girders, two joists, the short piece, the joist beside the shaft and the four walls of
    // the shaft.
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0,    6600, 0,    6600, 0,    6600, 2200, 2200, 4400, 4400, 2200,
                                               2200, 4400, 4400, 1200, 3700, 1200, 3700, 1300, 1300, 3600, 3600}));
}

// The stair reaches from 5410 to the line at 10000, which goes by 500, while its foot is close to
// the line at 5000, which stays. The gallery at its head consists of two plates and the foot
// stands on a large slab. None of these may keep the stair from going as a whole.
TEST_F(OtherBays, AStairGoesWithItsGalleryInOnePieceThoughThatHasSeveralPlatesAndTheFootStandsOnASlab) {
    MakeMagnetic();
    Type("x", "0 3*5000 6000");
    Type("z", "0 3000");
    for (const std::string y : {"2400", "3400"}) Beam("UPE180", "5410," + y + ",0", "10000," + y + ",3000");
    for (int step = 1; step < 17; ++step) {
        const std::string place = std::to_string(5410 + 270 * step), height = std::to_string(step * 3000 / 17.0);
        Beam("PL240*8", place + ",2400," + height, place + ",3400," + height);
    }
    // Worked out before plates and slab are drawn; the values afterwards are cut to the same
    // number, so just the stair is compared.
    std::vector<int> expected = Ends(&Vector_c::x);
    for (int& x : expected) x += 500;
    for (const std::string x : {"9880 12495", "12505 14990"}) {
        const std::string from = x.substr(0, x.find(' ')), to = x.substr(x.find(' ') + 1);
        Slab("6", "Front", {from + ",1450,3000", to + ",1450,3000", to + ",3870,3000", from + ",3870,3000"});
    }
    Slab("600", "Behind", {"-600,-600,-50", "21600,-600,-50", "21600,7000,-50", "-600,7000,-50"});
    Type("x", "0 5000 5500 5000 6000");
    std::vector<int> now = Ends(&Vector_c::x);
    now.resize(expected.size());
    EXPECT_EQ(now, expected);
}

// Posts at every 2000 divide the truss into sixths, and 12000 becomes 13500, so each place is
// multiplied by 1.125. Two of them are mirrored copies, and all end 15.5 and 148.5 beside the axes
// of the chords. The tolerances have to bear both, or the row would fall apart.
TEST_F(OtherBays, PostsOfATrussGoOnDividingItThoughSomeAreMirroredAndEndAtHalfMillimetres) {
    MakeMagnetic();
    Type("x", "0 12000");
    Type("z", "0 4500 1500");
    for (const std::string z : {"4500", "6000"}) Beam("HEA140", "0,0," + z, "12000,0," + z);
    std::string first = "objects";
    for (const std::string x : {"2000", "4000", "6000"}) {
        Beam("L70*70*7", x + ",0,4515.5", x + ",0,5851.5");
        if (x != "6000") first += ' ' + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back());
    }
    // Mirroring works within the work plane, so that is turned upright for it and laid flat
    // afterwards. The copies of 2000 and 4000 come to lie at 10000 and 8000, in this order.
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,0,1000", first, "action CopyMirror",
        "set Copy/mirror x0 6000", "set Copy/mirror y0 0", "set Copy/mirror angle 90", "push Copy/mirror dia_copy_mirror_apply",
        "push Copy/mirror dia_copy_mirror_ok", "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    // The objects were selected by their numbers before, so the grid has to be selected again.
    Do({"action SelectAll", "action CreateGrid"});
    Type("x", "0 13500");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 13500, 0, 13500, 2250, 2250, 4500, 4500, 6750, 6750, 11250, 11250, 9000, 9000}));
}

// The purlins begin 250 from the lower end of a girder of 5000 and end 250 from the upper one.
// First the inner line alone is moved from 4600 to 2500, which changes nothing for them. Then the
// girder grows to 6500, and they get 2000 from each other: (6250 - 250) / 3.
TEST_F(OtherBays, PurlinsKeepEqualDistancesOnTheirGirderWhateverLineMovesUnderIt) {
    for (const int rise : {0, 500}) {
        system.NewModel("Roof" + std::to_string(rise));
        MakeMagnetic();
        Type("x", "0 5000");
        Type("y", "0 4600 400");
        Posts("HEA180", 0, 2760 + rise * 46 / 50, {"0,4600", "5000,4600"});
        for (const std::string x : {"0", "5000"}) Beam("IPE240", x + ",0,3000", x + ",5000," + std::to_string(3000 + rise));
        for (const int y : {250, 1750, 3250, 4750}) {
            // The height of the girder at the purlin's place, so that it lies on the slope as well
            // as on the level roof.
            const std::string place = ',' + std::to_string(y) + ',' + std::to_string(3000 + rise * y / 5000);
            Beam("IPE120", "0" + place, "5000" + place);
        }
        const auto purlins = [] {
            const std::vector<int> ends = Ends(&Vector_c::y);
            return std::vector{ends.at(8), ends.at(10), ends.at(12), ends.at(14)};
        };
        Type("y", "0 2500 2500");
        EXPECT_EQ(purlins(), (std::vector{250, 1750, 3250, 4750})) << rise;
        Type("y", "0 2500 4000");
        EXPECT_EQ(purlins(), (std::vector{250, 2250, 4250, 6250})) << rise;
    }
}

// The rails lie 150 before the posts, so their ends don't touch the axes of these. The posts at
// 4000 to 16000 go by 1000 with the middle line, the last column by 2000. Each rail has to end
// where its post is now, so the first and the last ones get longer.
TEST_F(OtherBays, RailsOutsideTheirPostsGoOnEndingAtThem) {
    MakeMagnetic();
    Type("x", "0 10000 10000");
    Posts("HEB300", 0, 4600, {"0,0", "20000,0"});
    Beam("IPE400", "0,0,5000", "20000,0,5000");
    Posts("HEB300", 0, 4600, {"4000,0", "8000,0", "12000,0", "16000,0"});
    Do({"action PartProperties", "set part_attrib position_plane Right", "set part_attrib rotation Front",
        "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (int x = 0; x < 20000; x += 4000) Beam("IPE120", std::to_string(x) + ",-150,2000", std::to_string(x + 4000) + ",-150,2000");
    Do({"action PartProperties", "set part_attrib position_plane Middle", "set part_attrib rotation Top", "push part_attrib ok"});
    Type("x", "0 11000 11000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(ends.end() - 10, ends.end()), (std::vector{0, 5000, 5000, 9000, 9000, 13000, 13000, 17000, 17000, 22000}));
}

// The ramp keeps its rise of 1500, now over 13500, so its slope is 1 in 9 and no longer 1 in 8.
// The stringers lie 100 below the walking plane, the gratings on it and the rail 1100 above it.
// After the change every point has to lie at one of these heights.
TEST_F(OtherBays, ARampThatGetsFlatterKeepsItsGratingsAndItsRailingAsHigh) {
    MakeMagnetic();
    Type("x", "0 12000");
    const auto at = [](int x, int y, int above) {
        return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(x / 8 + above);
    };
    for (const int y : {0, 1500}) Beam("UPN200", at(0, y, -100), at(12000, y, -100));
    for (int x = 800; x < 12000; x += 1600) Beam("SHS40*4", at(x, -60, -100), at(x, -60, 1100));
    Beam("SHS40*4", at(800, -60, 1100), at(10400, -60, 1100));
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL30", "set contour_plate_dialog position_depth Front",
        "push contour_plate_dialog ok", "action CreateContourPlate"});
    for (const int x : {2400, 4800, 7200})
        for (const std::string& corner : {at(x, 0, 0), at(x + 2392, 0, 0), at(x + 2392, 1500, 0), at(x, 1500, 0), at(x, 0, 0)})
            Do({"keyin !" + corner});
    Do({"action Interrupt"});
    Type("x", "0 13500");
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        std::vector<Vector_c> points;
        for (const db_corner_s& corner : model::store::Db().Get<db_part_s>(id)->contour) points.push_back(corner.p);
        // Plates have a contour and are judged by its corners; beams and posts have none and are
        // judged by their axes.
        if (points.empty()) points = models().GetAxisPoints(id);
        for (const Vector_c& p : points) {
            const double above = p.z - p.x / 9;
            EXPECT_LT(std::min({std::abs(above + 100), std::abs(above), std::abs(above - 1100)}), 1) << id << ": " << p.x << ' ' << p.z;
        }
    }
}

// Two gratings fill the bay with gaps of 2 at the beams and of 4 at the joint in the middle. They
// don't have a size that must be kept, so each grows or shrinks to half the bay, and the gaps
// remain: for 2100 the edges are 2, 1048, 1052 and 2098.
TEST_F(OtherBays, GratingsThatMeetBetweenTwoLinesStillDoSo) {  // with no beam below
    MakeMagnetic();
    Type("x", "0 2500");
    for (const char* x : {"0", "2500"}) Beam("IPE200", x + std::string(",0,0"), x + std::string(",3000,0"));
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL30", "set contour_plate_dialog position_depth Front",
        "push contour_plate_dialog ok", "action CreateContourPlate"});
    for (const auto& [from, to] : {std::pair<std::string, std::string>("2", "1248"), {"1252", "2498"}})
        for (const std::string& corner : {from + ",0,0", to + ",0,0", to + ",3000,0", from + ",3000,0", from + ",0,0"})
            Do({"keyin !" + corner});
    Do({"action Interrupt"});
    for (const int width : {2100, 3000}) {
        Type("x", "0 " + std::to_string(width));
        // A set, because several corners share each x.
        std::set<int> edges;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            for (const db_corner_s& corner : model::store::Db().Get<db_part_s>(id)->contour) edges.insert(int(std::lround(corner.p.x)));
        EXPECT_EQ(edges, (std::set{2, width / 2 - 2, width / 2 + 2, width - 2}));
    }
}

// The same truss is drawn level and rising by 2400 over 24000, and both are made 25200 long.
// Measured along their chords, the posts have to stand at the same shares of the length. They also
// have to stay at a right angle to the chords and end at both of these.
TEST_F(OtherBays, TheTrussesOfAGalleryGetLongerAlikeWhetherItIsLevelOrRises) {
    // Gives the place of each post as a share of the chord's length. On the way it expects every
    // end at one of the two chords, 2400 apart, measured at a right angle to them.
    const auto nodesOf = [](double run, double rise) {  // along the lower chord
        const Vector_c along = geometry::Normalised({run, 0, rise}), up{-along.z, 0, along.x};
        std::vector<double> nodes;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            const std::vector<Vector_c> ends = models().GetAxisPoints(id);
            for (const Vector_c& end : ends) {
                const double above = geometry::Dot(end, up);
                EXPECT_LT(std::min(std::abs(above), std::abs(above - 2400)), 0.5) << id << ": " << end.x << ' ' << end.z;
            }
            // Longer parts are the halves of the chords; the posts are 2400.
            if (geometry::Distance(ends[0], ends[1]) > 2500) continue;
            EXPECT_LT(geometry::Distance(ends[0] + up * 2400, ends[1]), 1) << "out of square: " << id;
            nodes.push_back(geometry::Dot(ends[0], along) / std::hypot(run, rise));
        }
        return nodes;
    };
    std::vector<std::vector<double>> nodes;
    for (const int rise : {0, 2400}) {
        SCOPED_TRACE(rise);
        system.NewModel("gallery" + std::to_string(rise));
        MakeMagnetic();
        Type("x", "0 24000");
        Type("z", "0 2400 3600");
        const Vector_c along = geometry::Normalised({24000, 0, double(rise)}), up{-along.z, 0, along.x};
        const auto at = [&](double share, double above) {
            const Vector_c p = Vector_c{24000, 0, double(rise)} * share + up * above;
            return std::to_string(p.x) + ",0," + std::to_string(p.z);
        };
        for (const double above : {0, 2400})
            for (const double half : {0.0, 0.5}) Beam("SHS120*6.3", at(half, above), at(half + 0.5, above));
        for (const double share : {0.0, 0.125, 0.25, 0.375, 0.495, 0.505, 0.625, 0.75, 0.875, 1.0})
            Beam("SHS80*5", at(share, 0), at(share, 2400));
        Type("x", "0 25200");
        nodes.push_back(nodesOf(25200, rise));
    }
    ASSERT_EQ(nodes[1].size(), 10u);
    for (size_t i = 0; i < 10; ++i) EXPECT_NEAR(nodes[0][i], nodes[1][i], 0.001) << i;
    Type("z", "0 2900 3600");
    // Now the rise alone changes. The result isn't needed, as the expectations within the function
    // do the work.
    nodesOf(25200, 2900);
}

// Joists at quarters of 9000 go to quarters of 9600 if left alone. The chimney's frame stands on
// the first two and is 2250 wide, so these stay that far apart: 2400 and 4650. The third one takes
// the middle of the rest, 7125. The joists in the next bay follow those that they continue.
TEST_F(OtherBays, JoistsUnderTheFrameOfAChimneyKeepTheirDistanceAndThoseBehindTheGirderGoAlong) {
    MakeMagnetic();
    Type("x", "0 2*6000");
    Type("y", "0 9000");
    for (const std::string x : {"0,", "6000,", "12000,"}) Beam("IPE360", x + "0,3000", x + "9000,3000");
    for (int bay = 0; bay < 12000; bay += 6000)
        for (const std::string y : {",2250,3000", ",4500,3000", ",6750,3000"})
            Beam("IPE200", std::to_string(bay) + y, std::to_string(bay + 6000) + y);
    Posts("HEA140", 3000, 4500, {"2400,2250", "3900,2250", "2400,4500", "3900,4500"});
    for (const std::string x : {"2400,", "3900,"}) Beam("IPE140", x + "2250,4500", x + "4500,4500");
    for (const std::string y : {"2250,4500", "4500,4500"}) Beam("IPE140", "2400," + y, "3900," + y);
    Type("y", "0 9600");
    const std::vector<int> ends = Ends(&Vector_c::y);
    // Three girders give six values; then the joists of both bays and the posts of the frame.
    EXPECT_EQ(std::vector(ends.begin() + 6, ends.begin() + 26), (std::vector{2400, 2400, 4650, 4650, 7125, 7125, 2400, 2400, 4650, 4650,
                                                                             7125, 7125, 2400, 2400, 2400, 2400, 4650, 4650, 4650, 4650}));
}

// Rows of equal posts in a bay that grows by 600. A row that doesn't divide the bay goes as one:
// with the nearer line, or by 300 if it is in the middle. Posts that each stand 600 from a line of
// their own go with that. A row that goes on into the next bay shares its bays.
TEST_F(OtherBays, EqualThingsThatDontDivideTheirBayKeepTheirDistance) {
    const struct {
        const char* what;
        std::vector<int> places, expected;
    } rows[] = {{"two for a pump", {1400, 3400}, {1400, 3400}},
                {"in the middle", {1500, 4500}, {1800, 4800}},
                {"a row beside a line", {2500, 3000, 3500, 4000, 4500}, {3100, 3600, 4100, 4600, 5100}},
                {"each at its own line", {600, 5400}, {600, 6000}},
                {"purlins of a row that goes on", {1500, 4500, 7500, 10500}, {1650, 4950, 8100, 11100}}};
    for (const auto& [what, places, expected] : rows) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        MakeMagnetic();
        Type("x", "0 2*6000");
        // The list of places is made by a function that is called at once, since Posts wants texts
        // of x and y.
        Posts("HEA120", 0, 1200, [&places] {
            std::vector<std::string> all;
            for (const int x : places) all.push_back(std::to_string(x) + ",1000");
            return all;
        }());
        Type("x", "0 6600 6000");
        const std::vector<int> ends = Ends(&Vector_c::x);
        // Posts are upright, so every second value is enough.
        for (size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(ends.at(2 * i), expected[i]);
    }
}

// Purlins at every 2000, beginning at 1000. The last bay grows from 4000 to 5000, and its two go
// to 13250 and 15750, a quarter and three quarters of it. The edge beam is joined at 8000, in the
// middle bay, and that place must not count as a border for sharing.
TEST_F(OtherBays, PurlinsShareTheirBayThoughTheEdgeUnderThemIsSplicedElsewhere) {
    MakeMagnetic();
    Type("x", "0 4000 8000 4000");
    for (const std::string y : {"0", "6000"}) {
        Beam("UPN160", "0," + y + ",4500", "8000," + y + ",4500");
        Beam("UPN160", "8000," + y + ",4500", "16000," + y + ",4500");
    }
    for (const std::string x : {"0", "4000", "12000", "16000"}) Beam("IPE360", x + ",0,4340", x + ",6000,4340");
    for (int x = 1000; x < 16000; x += 2000) Beam("IPE140", std::to_string(x) + ",0,4500", std::to_string(x) + ",6000,4500");
    Type("x", "0 4000 8000 5000");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(ends.end() - 8, ends.end()), (std::vector{9000, 9000, 11000, 11000, 13250, 13250, 15750, 15750}));
}

// The railing begins and ends 275 or 650 beside the columns, with one post in the middle. The bay
// is changed three times, and each time from the state before. The distances to the columns have
// to be the same each time, so nothing may add up.
TEST_F(OtherBays, ARailingBetweenColumnsStaysAsCloseToThemHoweverOftenTheirBayChanges) {
    for (const int beside : {275, 650}) {
        system.NewModel("Railing " + std::to_string(beside));
        MakeMagnetic();
        Type("x", "0 2*5000");
        Slab("120", "Behind", {"0,0,3000", "10000,0,3000", "10000,8000,3000", "0,8000,3000"});
        Posts("HEB300", 0, 6000, {"0,0", "5000,0", "10000,0"});
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        const std::string first = std::to_string(beside) + ",150", last = std::to_string(5000 - beside) + ",150";
        Posts("SHS50*4", 3000, 4100, {first, "2500,150", last});
        for (const std::string z : {",3100", ",4075"}) Beam("SHS50*4", first + z, last + z);
        for (const int bay : {5600, 8000, 4600}) {
            Type("x", "0 " + std::to_string(bay) + " 5000");
            const std::vector<int> ends = Ends(&Vector_c::x);
            const int to = bay - beside;
            EXPECT_EQ(std::vector(ends.end() - 10, ends.end()),
                      (std::vector{beside, beside, bay / 2, bay / 2, to, to, beside, to, beside, to}));
        }
    }
}

// The last bay grows by 600. Posts in it keep their share: 12750 goes to 12000 + 750 * 1.1 =
// 12825. The rail has a joint in the second bay and one in the third, and its middle piece reaches
// over both. It may not carry the change into the bays that stay.
TEST_F(OtherBays, ARailInPiecesLeavesThePostsOfOtherBays) {
    MakeMagnetic();
    Type("x", "0 3*6000");
    Beam("IPE360", "0,0,4000", "18000,0,4000");
    for (const std::string x : {"0", "6000", "12000", "18000"}) Posts("HEA200", 0, 3600, {x + ",0"});
    for (int x = 750; x < 18000; x += 3000) Posts("SHS80*4", 4000, 4900, {std::to_string(x) + ",0"});
    for (const auto& [from, to] : {std::pair("0", "7000"), {"7000", "13000"}, {"13000", "18000"}})
        Beam("L100*100*10", std::string(from) + ",0,4900", std::string(to) + ",0,4900");
    Type("x", "0 2*6000 6600");
    const std::vector<int> ends = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(ends.end() - 18, ends.end()),
              (std::vector{750, 750, 3750, 3750, 6750, 6750, 9750, 9750, 12825, 12825, 16125, 16125, 0, 7000, 7000, 13100, 13100, 18600}));
}

// The two stand 250 apart, on both sides of the middle at 3000, so they are nearer to different
// lines. They don't touch, so nothing holds them together when the bay grows. Both names have to
// be in the warning about other distances.
TEST_F(OtherBays, WhatNoLongerStandsBesideSomethingElseIsNamed) {
    MakeMagnetic();
    Type("x", "0 6000");
    Do({"action ColumnProperties", "set column_attrib name PIPE", "push column_attrib ok"});
    Posts("SHS100*5", 0, 2000, {"2850,1000"});
    Do({"action ColumnProperties", "set column_attrib name VALVE", "push column_attrib ok"});
    Posts("HEA140", 0, 1000, {"3100,1000"});
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    Type("x", "0 6600");
    EXPECT_NE(told().find("stood beside each other, and have another distance now: PIPE "), std::string::npos) << told();
    EXPECT_NE(told().find("VALVE "), std::string::npos) << told();
}

// One part for each of three groups in the list: the joist shares the bay and goes by 250, the
// girder gets 500 longer, and the tie goes with its line by 500. A click on a row selects the
// parts that it is about.
TEST_F(OtherBays, AListTellsWhatHasGoneWhereAndSelectsIt) {
    MakeMagnetic();
    Type("x", "0 6000 6000");
    const auto draw = [](const std::string& name, const std::string& x, const std::string& toX) {
        Do({"action PartProperties", "set part_attrib name " + name, "push part_attrib ok"});
        Beam("IPE200", x + ",0,3000", toX + (x == toX ? ",4000,3000" : ",0,3000"));
        return productmodel::Structural().ObjectIds(DB_PART).back();
    };
    const int girder = draw("GIRDER", "0", "6000"), joist = draw("JOIST", "3000", "3000"), tie = draw("TIE", "12000", "12000");
    Do({"action SelectAll"});
    Type("x", "0 6500 6000");
    const std::string list = fenestra::drive::Dump("grid_changes");
    const size_t share = list.find("share what"), size = list.find("another size"), lines = list.find("with their lines");
    EXPECT_TRUE(share < size && size < lines && lines != list.npos) << list;
    for (const auto& [line, part] :
         {std::pair("1 JOIST: 250 along x", joist), {"1 GIRDER: 500 longer", girder}, {"500 along x: 1 TIE", tie}}) {
        Do({"select grid_changes list_list \"    " + std::string(line) + '"'});
        EXPECT_EQ(selt_get_selected_ids(), Ids_t{part}) << list;
    }
    // The dialogs are closed first and the grid is picked alone, so the move is one of the grid
    // and not of the parts. They go along by 200, and the same list has to tell it in one row.
    Do({"push grid_changes list_close", "push dia_grid_dialog grid_close", "action UnselectAll", "pick \"View_01 window_1\" 6500 -1500 0",
        "action MoveTranslate", "set Move dx 200", "push Move dia_move_apply", "push Move dia_move_cancel"});  // the whole grid
    EXPECT_NE(fenestra::drive::Dump("grid_changes").find("200 along x: 1 GIRDER, 1 JOIST, 1 TIE"), std::string::npos);
}

// The load reaches from the middle of the first bay to the middle of the second, 4000 in all. With
// bays of 3200 its ends are at 1600 and 4800, so it is 3200 long. A shorter load of the same
// strength weighs less, which has to be told both in the list and in the status bar.
TEST_F(OtherBays, ALoadThatWeighsLessInShorterBaysIsNamed) {
    MakeMagnetic();
    Type("x", "0 2*4000");
    for (const char* y : {"0", "6000"}) Beam("IPE300", std::string("0,") + y + ",3000", std::string("8000,") + y + ",3000");
    for (const char* x : {"0", "2000", "4000", "6000", "8000"}) Beam("IPE200", std::string(x) + ",0,3000", std::string(x) + ",6000,3000");
    Do({"action LineLoadProperties", "set diaLoadMLineLoad loadm_pz1_input -6", "push diaLoadMLineLoad ok", "action CreateLineLoad",
        "keyin 2000,3000,3000", "keyin 6000,3000,3000", "action Interrupt", "action SelectAll"});
    Type("x", "0 2*3200");
    const std::string list = fenestra::drive::Dump("grid_changes"), told = daf_getstatusbartext("main_frame", "status_text_1");
    for (const std::string& text : {list, told}) EXPECT_NE(text.find("1 line load (Permanent): 800 shorter"), std::string::npos) << text;
}

TEST_F(OtherBays, ALoadStaysOnItsBeamThoughATieThatEndsThereGetsLonger) {
    MakeMagnetic();
    Type("x", "-4000 8000 10200");
    Type("y", "-4000 8000");
    Type("z", "0 5*4800");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    // Draws a beam and its mirror image across y = 0. The mark % stands for the sign and is
    // replaced by nothing or by a minus. It has to be in both texts, since replace throws if it
    // isn't found.
    const auto onBothSides = [](const std::string& profile, const char* from, const char* to) {  // "x,%y,z"
        for (const char* const sign : {"", "-"}) {
            const auto at = [sign](std::string place) { return place.replace(place.find('%'), 1, sign); };
            Beam(profile, at(from), at(to));
        }
    };
    // The answer is given once here and again in the list of commands by the tests that need it
    // more often.
    Do({"answer \"Objects outside\" 1"});
    onBothSides("CHS219.1*10", "3150,%3150,10200", "2350,%2350,19800");
    onBothSides("CHS219.1*10", "4000,%4000,0", "3150,%3150,10200");
    Beam("CHS219.1*10", "2800,-2800,14400", "2800,2800,14400");
    onBothSides("IPE240", "3140,%800,9710", "14200,%800,9710");
    onBothSides("D36", "2800,%2800,14400", "8700,%800,9830");
    Do({"action CreateLineLoad", "keyin !2800,-2800,14400", "keyin !2800,2800,14400", "action Interrupt"});
    const int load = productmodel::Structural().ObjectIds(DB_LINE_LOAD).at(0);
    const std::vector<Vector_c> before = model::store::Db().Get<db_load_s>(load)->points;
    Type("x", "-4000 8000 12200");
    EXPECT_EQ(model::store::Db().Get<db_load_s>(load)->points, before);
}

// A new line X is put in before C, at 13200, where C stood until now, and C goes to 19200. The
// last column and the girder that ends there come apart. The list has to begin with that warning
// and its row, before the rows of what has moved along y.
TEST_F(OtherBays, TheListBeginsWithWhatTheWarningsName) {
    MakeMagnetic();
    Type("y", "0 7200 6000");
    Posts("HEA240", 0, 3600, {"0,0", "0,7200", "0,13200"});
    Do({"action PartProperties", "set part_attrib name GIRDER", "push part_attrib ok"});
    for (const auto& [from, to] : {std::pair("0", "7200"), {"7200", "13200"}})
        Beam("IPE300", std::string("0,") + from + ",3600", std::string("0,") + to + ",3600");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    Do({"action SelectAll", "set dia_grid_dialog dia_grid_ytext \"A B X C\"", "set dia_grid_dialog dia_grid_ycoord \"0 7200 2*6000\"",
        "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    const std::string list = fenestra::drive::Dump("grid_changes");
    const size_t warning = list.find("stand apart, or in each other:"), row = list.find("    1 COLUMN, GIRDER: "),
                 moved = list.find("along y");
    ASSERT_TRUE(warning < row && row < moved && moved != list.npos) << list;
    // The row is selected by its own text, cut out up to the end of the line, and has to select
    // both parts that it names.
    Do({"select grid_changes list_list \"" + list.substr(row, list.find('\n', row) - row) + '"'});
    EXPECT_EQ(selt_get_selected_ids(), (Ids_t{parts[2], parts[4]}));
}

// The mark for magnetic is taken away, so no part goes along. One column stood on the line at
// 6000, which goes to 7000, and it is listed as having stayed. The column at 0 is on a line that
// doesn't move, and the one at 9000 on none, so the number is 1.
TEST_F(OtherBays, WhatStandsOnLinesThatAreNotMagneticIsListedWhenTheyMove) {
    Posts("HEA240", 0, 3600, {"0,0", "6000,0", "9000,0"});
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 0"});
    Type("x", "0 7000 6000");
    const std::string list = fenestra::drive::Dump("grid_changes");
    EXPECT_NE(list.find("    1 COLUMN: stayed"), list.npos) << list;
}

TEST_F(OtherBays, AWiderGalleryLeavesTheRoofHighAboveItAsItIs) {
    MakeMagnetic();
    Type("x", "0 3000 21000");
    Type("z", "0 9200");
    Do({"action FitWorkArea"});
    Posts("HEA300", 0, 9075, {"0,0", "24000,0"});
    Posts("HEA200", 0, 6925, {"12000,0", "18000,0"});  // of the gable
    for (const std::string z : {"7000", "9000"}) Beam("SHS150*8", "0,0," + z, "24000,0," + z);
    for (int x = 3000; x < 24000; x += 3000) Beam("SHS80*5", std::to_string(x) + ",0,7000", std::to_string(x) + ",0,9000");
    for (int x = 0; x < 24000; x += 3000) Beam("SHS80*5", std::to_string(x) + ",0,9000", std::to_string(x + 3000) + ",0,7000");
    for (int x = 3000; x < 24000; x += 3000) Beam("IPE180", std::to_string(x) + ",0,9165", std::to_string(x) + ",5000,9165");
    // Taken before the gallery is drawn; its six values are added below.
    std::vector<int> expected = Ends(&Vector_c::x);
    Posts("HEA140", 0, 3340, {"3000,0"});
    Beam("IPE240", "0,0,3340", "3000,0,3340");
    Beam("IPE240", "3000,0,200", "12000,0,200");
    Type("x", "0 4000 20000");
    for (const int end : {4000, 4000, 0, 4000, 4000, 12000}) expected.push_back(end);
    EXPECT_EQ(Ends(&Vector_c::x), expected);
}

// The frame stands on the middle line in y, which goes by 600. The two plates are near the ridge
// at x = 11610 and 12390, almost 12000 from the next line in x and far above the level. They have
// to find the frame that they belong to and go by the same 600.
TEST_F(OtherBays, WhatStandsNearTheRidgeOfAWideHallGoesWithItsFrame) {
    MakeMagnetic();
    Type("x", "0 24000");
    Type("y", "0 2*6000");
    Type("z", "0 4000");
    Do({"action PickWorkArea", "keyin !-1000,-1000,-1000", "keyin !25000,13000,9000"});
    Posts("HEA300", 0, 4000, {"0,6000", "24000,6000"});
    for (const std::string x : {"0", "24000"}) Beam("IPE300", x + ",6000,4000", "12000,6000,6400");
    for (const std::string x : {"11610", "12390"}) Beam("PL8*160", x + ",5915,6322", x + ",6085,6322");
    Type("y", "0 6600 5400");
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{6600, 6600, 6600, 6600, 6600, 6600, 6600, 6600, 6515, 6685, 6515, 6685}));
}

TEST_F(OtherBays, BeamsAcrossAnOuterWallKeepTheirDistanceFromTheNearestLine) {
    MakeMagnetic();
    Type("x", "0 3*6000");
    Wall("2900*240", "0,0,0", "18000,0,0");
    Wall("2900*240", "2000,0,0", "2000,6000,0");
    Beam("IPE300", "0,0,3200", "18000,0,3200");
    for (const std::string x : {"2000", "8500", "13500"}) Beam("IPE300", x + ",0,3200", x + ",6000,3200");
    Type("x", "0 4000 2*6000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 16000, 2000, 2000, 0, 16000, 2000, 2000, 6500, 6500, 11500, 11500}));
}

// The beams lie at 1960, 60 below a level, next to diagonals whose ends change their slope. With a
// deeper rack their height must not change at all. When the level goes from 2020 to 2070, they go
// by exactly 50.
TEST_F(OtherBays, BeamsOfARackStayExactlyOnTheirLevelBesideTheDiagonals) {
    MakeMagnetic();
    Type("x", "0 2820");
    Type("y", "0 1100");
    Type("z", "0 420 1600 3980");
    Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Posts("SHS120*5", 0, 6000, {"0,30", "2820,30", "0,1070", "2820,1070"});
    for (const std::string x : {"0", "2820"}) Beam("SHS40*3.2", x + ",1095,1170", x + ",5,1980");
    for (const std::string y : {"30", "1070"}) Beam("UPE120", "60," + y + ",1960", "2760," + y + ",1960");
    const auto heights = [] {
        const std::vector<int> all = Ends(&Vector_c::z);
        return std::vector(all.end() - 4, all.end());
    };
    Type("y", "0 1300");
    EXPECT_EQ(heights(), std::vector(4, 1960));
    Type("z", "0 420 1650 3930");
    EXPECT_EQ(heights(), std::vector(4, 2010));
}

// A chord or rail in two lengths must reach as far as one in a single length would. The chord's
// joint lies 1000 behind the support: with that at 10500 and a bay of 13500 it goes to 10500 +
// 1000 * 13500 / 12000 = 11625. The rail's joint goes from 6250 to 5469, its share of 10500.
TEST_F(OtherBays, LengthsThatAreSplicedInABayReachAsFarAsOneWould) {
    const struct {
        const char* what;
        const char* bays;
        std::vector<int> chord, rail;
    } changes[] = {{"the support stands farther in", "0 10500 13500", {0, 11625, 11625, 24200}, {2100, 5469, 5469, 8400}},
                   {"the far end stands farther out", "0 12000 13000", {0, 13083, 13083, 25200}, {2400, 6250, 6250, 9600}}};
    for (const auto& [what, bays, chord, rail] : changes) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        MakeMagnetic();
        Type("x", "0 12000 12000");
        Type("y", "0 5000");
        Type("z", "0 10000");
        Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        // Height of the falling chord at x, with 16 in 100 of slope, and an amount above or below
        // it.
        const auto place = [](int x, int y, double above = 0) { return tools::FormatText("%d,%d,%.1f", x, y, 9400 + above - 0.16 * x); };
        for (const int x : {0, 12000, 24000}) Beam("HEB200", place(x, 900, -180), place(x, 4100, -180));
        Beam("HEA160", place(0, 2500), place(13000, 2500));
        Beam("HEA160", place(13000, 2500), place(24200, 2500));
        for (const std::string z : {"0", "1600"}) Beam("SHS120*6.3", "0,0," + z, "12000,0," + z);
        Posts("SHS70*5", 0, 1600, {"2400,0", "4800,0", "7200,0", "9600,0"});
        Beam("CHS48.3*3.2", "2400,59,1100", "6250,59,1100");
        Beam("CHS48.3*3.2", "6250,59,1100", "9600,59,1100");
        Type("x", bays);
        const std::vector<int> x = Ends(&Vector_c::x);
        EXPECT_EQ(std::vector(x.begin() + 6, x.begin() + 10), chord);
        EXPECT_EQ(std::vector(x.end() - 4, x.end()), rail);
    }
}

TEST_F(OtherBays, PostsOfARailingStayAtTheEndsOfTheJoistsThoughTheyStandBeforeThese) {
    MakeMagnetic();
    Type("x", "0 9000");
    Type("y", "0 6000");
    for (const std::string y : {"2000", "4000"}) Beam("IPE400", "0," + y + ",3000", "9200," + y + ",3000");
    std::vector<std::string> posts{"300,1950"};
    for (int x = 1500; x <= 9000; x += 1500) {
        Beam("IPE160", std::to_string(x) + ",2000,3000", std::to_string(x) + ",4000,3000");
        posts.push_back(std::to_string(x < 9000 ? x : 9100) + ",1950");
    }
    Posts("CHS48.3*3.2", 3000, 4100, posts);
    Beam("CHS48.3*3.2", "300,1950,4100", "9100,1950,4100");
    Type("x", "0 12000");
    const std::vector<int> x = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(x.end() - 16, x.end()),
              (std::vector{300, 300, 2000, 2000, 4000, 4000, 6000, 6000, 8000, 8000, 10000, 10000, 12100, 12100, 300, 12100}));
}

TEST_F(OtherBays, AFlueThatLeadsOutOverItsBridgeGetsLongerWithThat) {
    for (const auto& [from, to] : {std::pair(3400, -10500), {0, -10500}, {3400, -9500}}) {
        SCOPED_TRACE(to);
        system.NewModel(std::to_string(from - to));
        MakeMagnetic();
        Type("x", "-9000 9000 6000");
        Type("y", "0 6000");
        Do({"action FitWorkArea"});
        for (const std::string y : {"2000", "4000"}) Beam("IPE400", "0," + y + ",3000", "-9200," + y + ",3000");
        Beam("CHS219.1*6.3", std::to_string(from) + ",3000,3500", std::to_string(to) + ",3000,3500");
        Type("x", "-12000 12000 6000");
        EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, -12200, 0, -12200, from, to - 3000}));
    }
}

// The flue begins at 3400, the face of a boiler 2000 wide about 4400, and ends far out over the
// bridge. The far end follows the bridge and the near end the boiler: if the hall gets wider by
// 3000, the boiler goes by that and the flue begins at 6400. In two lengths both have to meet
// still.
TEST_F(OtherBays, AFlueGoesOnEndingAtItsBoilerHoweverFarItLeadsOut) {
    const struct {
        const char* what;
        std::vector<const char*> lengths;
        const char* boiler;  // its profile; none: the flue ends free in the hall
        const char* bays;
        std::vector<int> flue;
    } cases[] = {{"longer bridge", {"3400", "-10500"}, "2000*2000", "-12000 12000 6000", {3400, -13500}},
                 {"shorter bridge", {"3400", "-10500"}, "D2000", "-6000 6000 6000", {3400, -7500}},
                 {"wider hall", {"3400", "-10500"}, "2000*2000", "-9000 9000 9000", {6400, -10500}},
                 {"two lengths", {"3400", "-3550", "-10500"}, "2000*2000", "-12000 12000 6000", {3400, -5460, -5460, -13500}},
                 {"free, to a stack", {"3400", "-10500"}, nullptr, "-12000 12000 6000", {3400, -13500}}};
    for (const auto& [what, lengths, boiler, bays, flue] : cases) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        MakeMagnetic();
        Type("x", "-9000 9000 6000");
        Type("y", "0 6000");
        Do({"action FitWorkArea"});
        for (const std::string y : {"2000", "4000"}) Beam("IPE400", "0," + y + ",3000", "-9200," + y + ",3000");
        // Without a boiler a stack stands at the far end instead, so there is one post in each
        // case, and the flue begins with the seventh value.
        Posts(boiler ? boiler : "CHS508*10", 0, 4000, {boiler ? "4400,3000" : "-10500,3000"});
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (size_t i = 1; i < lengths.size(); ++i)
            Beam("CHS219.1*6.3", std::string(lengths[i - 1]) + ",3000,3500", std::string(lengths[i]) + ",3000,3500");
        Type("x", bays);
        const std::vector<int> x = Ends(&Vector_c::x);
        EXPECT_EQ(std::vector(x.begin() + 6, x.end()), flue);
    }
}

// The rail passes the first and the last post by 100. These go from 1800 and 16200 to 1920 and
// 17280, so the rail has to reach from 1820 to 17380. Stretched with the bay it would begin at
// 1813. In two lengths the joint goes to the middle, 9600.
TEST_F(OtherBays, ARailReachesAsFarPastTheOutermostPostsOfATrussAsBefore) {
    for (const bool isInTwo : {false, true}) {
        system.NewModel(isInTwo ? "two lengths" : "one length");
        MakeMagnetic();
        Type("x", "0 18000");
        for (const std::string z : {"0", "1600"}) Beam("SHS120*6.3", "0,0," + z, "18000,0," + z);
        std::vector<std::string> posts;
        for (int x = 1800; x < 18000; x += 1800) posts.push_back(std::to_string(x) + ",0");
        Posts("SHS70*5", 0, 1600, posts);
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        if (isInTwo) Beam("CHS48.3*3.2", "1700,59,1100", "9000,59,1100");
        Beam("CHS48.3*3.2", isInTwo ? "9000,59,1100" : "1700,59,1100", "16300,59,1100");
        Type("x", "0 19200");
        const std::vector<int> x = Ends(&Vector_c::x);
        // Two chords and nine posts give 22 values before the rail.
        EXPECT_EQ(std::vector(x.begin() + 22, x.end()), isInTwo ? (std::vector{1820, 9600, 9600, 17380}) : (std::vector{1820, 17380}));
    }
}

// Both bays have posts at their thirds, and both grow by 1200. With a header between them the
// first two are a door, which goes by 600 and stays 3000 wide. In the second bay they are wind
// posts and go to the new thirds, 13600 and 17000. The rails end at whichever they have.
TEST_F(OtherBays, ADoorKeepsItsWidthThoughItsJambsStandAtThirdsOfTheBay) {
    MakeMagnetic();
    Type("x", "0 9000 9000");
    Type("y", "0 6000");
    Posts("HEB300", 0, 6000, {"0,0", "9000,0", "18000,0"});
    Posts("UPE200", 0, 4200, {"3000,0", "6000,0", "12000,0", "15000,0"});  // of a door, and wind posts
    Beam("UPE200", "3000,0,3000", "6000,0,3000");
    for (const auto& [from, to] : {std::pair("0", "3000"), {"6000", "9000"}, {"9000", "12000"}, {"12000", "15000"}, {"15000", "18000"}})
        Beam("UPE200", std::string(from) + ",0,2100", std::string(to) + ",0,2100");
    for (const auto& [from, to] : {std::pair("0", "9000"), {"9000", "18000"}})
        Beam("UPE200", std::string(from) + ",0,4200", std::string(to) + ",0,4200");
    Type("x", "0 10200 10200");
    const std::vector<int> x = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(x.begin() + 6, x.begin() + 26), (std::vector{3600, 3600, 6600, 6600,  13600, 13600, 17000, 17000, 3600,  6600,
                                                                       0,    3600, 6600, 10200, 10200, 13600, 13600, 17000, 17000, 20400}));
}

// The strip leaves 600 of the flange at one end and 300 at the other. The girder grows by 1200, so
// the strip has to end at 6900 and not keep its length. The notch of 400 near the first end is a
// detail of its own and stays.
TEST_F(OtherBays, AStripOutOfAFlangeLeavesAsMuchAtBothEndsAsBefore) {
    MakeMagnetic();
    Type("x", "0 6000");
    Beam("HEA300", "0,0,3000", "6000,0,3000");
    const std::string girder = std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0));
    for (const std::string strip : {"600:-160:2993;5700:-160:2993;5700:-100:2993;600:-100:2993",  // all along
                                    "1000:100:2993;1400:100:2993;1400:160:2993;1000:160:2993"})   // a notch
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + girder + " posc#" + strip});
    Type("x", "0 7200");
    std::vector<int> reach;
    for (const int id : productmodel::Structural().ObjectIds(DB_ANTIMATERIAL)) {
        geometry::Extrema_c box;
        constexpr int globalBox = 3;
        EXPECT_TRUE(models().GetExtrema(id, globalBox, box));
        reach.insert(reach.end(), {int(std::lround(box.min.x)), int(std::lround(box.max.x))});
    }
    EXPECT_EQ(reach, (std::vector{600, 6900, 1000, 1400}));
}

// The stair from 624 to 4304 crosses below purlins at the quarters of the bay. These go to 1925,
// 3850 and 5775 as it grows by half. The stair doesn't hang on them, so it has to stay where it
// is, with both ends.
TEST_F(OtherBays, AStairStaysThoughItPassesCloseUnderAPurlinThatMoves) {
    MakeMagnetic();
    Type("x", "0 5200");
    Type("y", "0 4600");
    for (const std::string y : {"0", "4600"}) Beam("IPE330", "0," + y + ",2800", "5200," + y + ",2800");
    for (const std::string x : {"1300", "2600", "3900"}) Beam("IPE160", x + ",0,2800", x + ",4600,2800");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("UPE220", "624,1830,0", "4304,1830,2800");
    Type("x", "0 7700");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{0, 7700, 0, 7700, 1925, 1925, 3850, 3850, 5775, 5775, 624, 4304}));
}

TEST_F(OtherBays, ARailingOnAGirderThatGetsLongerReachesAsCloseToBothColumnsAsBefore) {
    MakeMagnetic();
    Type("x", "0 9000");
    for (const std::string y : {"2000", "4000"}) Beam("IPE400", "0," + y + ",3000", "9200," + y + ",3000");
    std::vector<std::string> posts{"500,2000"};
    for (int x = 1500; x <= 9000; x += 1500) {
        Beam("IPE160", std::to_string(x) + ",2000,3000", std::to_string(x) + ",4000,3000");
        posts.push_back(std::to_string(x < 9000 ? x : 8500) + ",2000");
    }
    Posts("CHS48.3*3.2", 3000, 4100, posts);
    Beam("CHS48.3*3.2", "500,2000,4100", "8500,2000,4100");
    Type("x", "0 12000");
    const std::vector<int> x = Ends(&Vector_c::x);
    EXPECT_EQ(std::vector(x.begin() + 4, x.end()),
              (std::vector{2000, 2000, 4000, 4000, 6000, 6000, 8000, 8000, 10000, 10000, 12000, 12000,  // joists
                           500,  500,  2000, 2000, 4000, 4000, 6000, 6000, 8000,  8000,  10000, 10000, 11500, 11500, 500, 11500}));
}

// Hangers below and posts above stand at each joist and carry a header and a rail. An end close to
// a line goes with that line. One that isn't goes with the joist next to it: 900 lies 300 before
// the joist at 1200 and goes to 1200, and 5500 lies 700 past the last one and goes to 6700.
TEST_F(OtherBays, JoistsStayEvenThoughWhatHangsFromThemOrStandsOnThemEndsBeforeTheLines) {
    const struct {
        std::vector<int> header, newHeader, rail, newRail;
    } cases[] = {{{230, 5770}, {230, 7270}, {150, 5850}, {150, 7350}},
                 {{900, 5800}, {1200, 7300}, {500, 5500}, {800, 6700}}};  // beside one line only, and beside none
    for (const auto& [header, newHeader, rail, newRail] : cases) {
        system.NewModel("Joists " + std::to_string(header[0]));
        MakeMagnetic();
        Type("x", "0 6000");
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (const std::string y : {"0", "9000"}) Beam("IPE400", "0," + y + ",2800", "6000," + y + ",2800");
        std::vector<std::string> posts;
        for (const std::string x : {"1200", "2400", "3600", "4800"}) {
            Beam("IPE240", x + ",-600,3120", x + ",9000,3120");
            posts.push_back(x + ",-450");
        }
        const auto along = [](const std::string& profile, const std::vector<int>& ends, const std::string& place) {
            Beam(profile, std::to_string(ends[0]) + place, std::to_string(ends[1]) + place);
        };
        Posts("SHS80*5", 1200, 3000, posts);  // hangers of a header
        along("SHS100*5", header, ",-450,1150");
        Posts("SHS80*5", 3240, 4240, posts);  // of a parapet
        along("SHS80*5", rail, ",-450,4280");
        Type("x", "0 7500");
        std::vector<int> expected{0, 7500, 0, 7500};
        // Joists, hangers and posts are at the same four places, so the same eight values are
        // wanted three times.
        const auto addRow = [&expected] {
            for (const int x : {1500, 3000, 4500, 6000}) expected.insert(expected.end(), 2, x);
        };
        addRow();
        addRow();
        expected.insert(expected.end(), newHeader.begin(), newHeader.end());
        addRow();
        expected.insert(expected.end(), newRail.begin(), newRail.end());
        EXPECT_EQ(Ends(&Vector_c::x), expected);
    }
}

// The end posts keep 500 to the lines, so the distance between them grows from 8000 to 12000.
// Those between are placed by their share of it: 1500 goes to 500 + 1000 * 1.5 = 2000, and the
// equal distances become 2250. No joist below helps to find that.
TEST_F(OtherBays, ARailingStaysEvenThoughNoJoistsCarryItsPostsAndItBeginsFartherFromTheColumns) {
    MakeMagnetic();
    Type("x", "0 9000");
    Beam("IPE400", "0,2000,3000", "9000,2000,3000");
    Posts("CHS48.3*3.2", 3000, 4100, {"500,2000", "1500,2000", "3000,2000", "4500,2000", "6000,2000", "7500,2000", "8500,2000"});
    Beam("CHS48.3*3.2", "500,2000,4100", "8500,2000,4100");
    Type("x", "0 13000");
    EXPECT_EQ(Ends(&Vector_c::x),
              (std::vector{0, 13000, 500, 500, 2000, 2000, 4250, 4250, 6500, 6500, 8750, 8750, 11000, 11000, 12500, 12500, 500, 12500}));
}

// The rail begins 300 before the first post and ends 100 behind the last, and its joint at 6000 is
// between two posts. With 19200 the first post is at 1920, so the rail begins at 1620, and the
// joint goes to 6400, its share of the whole. The second change starts from these values.
TEST_F(OtherBays, ARailReachesAsFarPastTheEndPostsOfATrussAlsoWhenItIsJoinedBetweenTwoOthers) {
    MakeMagnetic();
    Type("x", "0 18000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const std::string z : {"0", "1600"}) Beam("SHS120*6.3", "0,0," + z, "18000,0," + z);
    std::vector<std::string> posts;
    for (int x = 1800; x < 18000; x += 1800) posts.push_back(std::to_string(x) + ",0");
    Posts("SHS70*5", 0, 1600, posts);
    Beam("CHS48.3*3.2", "1500,59,1100", "6000,59,1100");
    Beam("CHS48.3*3.2", "6000,59,1100", "16300,59,1100");
    const auto rails = [] {
        const std::vector<int> x = Ends(&Vector_c::x);
        return std::vector(x.end() - 4, x.end());
    };
    Type("x", "0 19200");
    EXPECT_EQ(rails(), (std::vector{1620, 6400, 6400, 17380}));
    Type("x", "0 15000");
    EXPECT_EQ(rails(), (std::vector{1200, 5000, 5000, 13600}));
}

TEST_F(OtherBays, BarsOfARackStayEvenAndItsSpacersFitBetweenThem) {
    for (const int first : {50, 40}) {
        SCOPED_TRACE(first);
        system.NewModel("rack " + std::to_string(first));
        MakeMagnetic();
        Type("x", "0 2500");
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (int x = first; x < 2500; x += 100) Beam("PL8*60", std::to_string(x) + ",0,0", std::to_string(x) + ",0,2400");
        for (const std::string z : {",0,200", ",0,2200"})
            for (int x = first; x < 2400; x += 100) Beam("CHS33.7*3.2", std::to_string(x + 4) + z, std::to_string(x + 96) + z);
        Beam("D20", "20,0,1200", "2480,0,1200");
        for (const int gap : {105, 90}) {
            // Chosen so that 24 gaps and the 100 left beside them fill the bay: 2620 and 2260.
            const int bay = 100 + 24 * gap;
            Type("x", "0 " + std::to_string(bay));
            std::vector<int> expected;
            for (int bar = 0; bar < 25; ++bar) expected.insert(expected.end(), 2, first + gap * bar);
            for (int spacer = 0; spacer < 48; ++spacer) {
                const int from = first + gap * (spacer % 24);
                // A tube has to end 4 beside both of its bars; the lower and the upper row have
                // the same 24 places.
                expected.insert(expected.end(), {from + 4, from + gap - 4});
            }
            expected.insert(expected.end(), {20, bay - 20});
            EXPECT_EQ(Ends(&Vector_c::x), expected);
        }
        Do({"action CreateContourPlate", "keyin !10,35,600", "keyin !180,35,600", "keyin !180,35,700", "keyin !10,35,700",
            "keyin !10,35,600", "action Interrupt"});
        Type("x", "0 2500");
        // 25 bars, 48 tubes and the rod come before the bracket, so it is part 74.
        EXPECT_NEAR(Box(74).max.x - Box(74).min.x, 170, 0.1) << "a bracket keeps its shape";
    }
}

TEST_F(OtherBays, AnAbutmentGoesAlongWithTheGangwayThatLiesOnItWithPlatesAndGrout) {
    MakeMagnetic();
    Type("x", "0 6000");
    Do({"action PickWorkArea", "keyin !-1000,-1000,-1000", "keyin !20000,9000,5000", "action PartProperties",
        "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("IPE500", "6100,2000,2790", "17500,2000,2790");
    Wall("2500*500", "17400,1000,0", "17400,3000,0");
    Wall("500*1500", "17400,1000,-500", "17400,3000,-500");
    Type("x", "0 7000");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{7100, 18500, 18400, 18400, 18400, 18400}));
}

// The legs lean inwards, from 1200 at the foot to 1800 at the head and the same from the other
// side. The whole frame lies about the middle and goes by half of the 1200. The pads have to be at
// the feet afterwards, 1800 and 5400, and not stay or share the bay.
TEST_F(OtherBays, PadsGoWithTheRakingLegsOfAGangwayToTheMiddleOfItsBay) {
    MakeMagnetic();
    Type("x", "0 6000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("HEB240", "1400,2000,3500", "4600,2000,3500");
    for (const auto& [foot, head] : {std::pair("1200", "1800"), {"4800", "4200"}})
        Beam("HEB160", std::string(foot) + ",2000,0", std::string(head) + ",2000,3380");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 800*800", "set diaConcretePadFooting top -50",
        "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 1200,2000", "keyin 4800,2000", "action Interrupt"});
    Type("x", "0 7200");
    EXPECT_EQ(Ends(&Vector_c::x), (std::vector{2000, 5200, 1800, 2400, 5400, 4800, 1800, 1800, 5400, 5400}));
}

// The stringer is one bent beam with four points, and its last one is in the middle of the bay. A
// beam across and another one begin there. It has to keep its length in x, and the beam at its end
// its distance to it, however far they go.
TEST_F(OtherBays, ABentStringerKeepsItsShapeWithTheBeamAtItsEnd) {
    MakeMagnetic();
    Type("x", "0 6000");
    Do({"action CreatePolybeam", "keyin !1000,1000,0", "keyin !2000,1000,600", "keyin !2400,1000,600", "keyin !3000,1000,960",
        "keyin !3000,1000,960", "action Interrupt"});
    Beam("UPE100", "3000,1000,960", "3000,2000,960");
    Beam("UPE100", "3000,1000,960", "3500,1000,1260");
    const geometry::Extrema_c stringer = Box(0), beam = Box(1);
    Type("x", "0 6600");
    EXPECT_NEAR(Box(0).max.x - Box(0).min.x, stringer.max.x - stringer.min.x, 1);
    EXPECT_NEAR(Box(1).min.x - Box(0).min.x, beam.min.x - stringer.min.x, 1);
}

// The abutment goes by 1000 with the gangway and then reaches into the quay's wall, whose face is
// at 18200. The lines in y change at the same time. Touching just at the end may not count as
// being joined, so the quay's wall keeps its ends at -8000 and 8000.
TEST_F(OtherBays, AWallStaysThatAnAbutmentReachesOnlyWithTheOtherBays) {
    MakeMagnetic();
    Do({"set dia_grid_dialog dia_grid_ycoord \"0 6000\""});
    Type("x", "0 6000");
    Do({"action PickWorkArea", "keyin !-1000,-9000,-1000", "keyin !20000,9000,5000", "action PartProperties",
        "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("IPE500", "6100,2000,2790", "17500,2000,2790");
    Wall("2500*500", "17400,1000,0", "17400,3000,0");
    Wall("3000*800", "18600,-8000,0", "18600,8000,0");  // of a quay
    // Fills the field without applying it. The push in Type then changes both axes in one step.
    Do({"set dia_grid_dialog dia_grid_ycoord \"0 7000\""});
    Type("x", "0 7000");
    const std::vector<int> ends = Ends(&Vector_c::y);
    EXPECT_EQ(std::vector(ends.end() - 2, ends.end()), (std::vector{-8000, 8000}));
}

// The ramp rises by 1 in 5 from 6000 and is level from 21000 on. Its beams are joined at 14000 and
// 21000, with cross beams, posts and plates by the same heights. The last bay grows by 1200, and
// nothing may be told to stand apart.
TEST_F(OtherBays, ARampInTwoLengthsKeepsItsDeckOnItsBeamsAndThoseOnTheirPosts) {
    MakeMagnetic();
    Type("x", "0 4*6000");
    Do({"action FitWorkArea"});
    // Whole numbers: 14000 gives 1600, and everything from 21000 on is held at 3000.
    const auto height = [](int x) { return std::to_string(std::min(3000, (x - 6000) / 5)); };
    const auto at = [&height](int x, const std::string& y) { return std::to_string(x) + ',' + y + ',' + height(x); };
    for (const std::string y : {"1000", "4000"})
        for (const auto& [from, to] : {std::pair(6700, 14000), {14000, 21000}, {21000, 23800}}) Beam("IPE300", at(from, y), at(to, y));
    constexpr int beams[] = {8000, 10000, 12000, 14000, 16000, 18000, 21000, 23800};
    for (const int x : beams) Beam("IPE160", at(x, "1000"), at(x, "4000"));
    // The heads of the posts lie 330 below the plane of the ramp.
    for (const int x : {12000, 16000, 21000})
        Posts("SHS100*5", 0, std::stoi(height(x)) - 330, {std::to_string(x) + ",1000", std::to_string(x) + ",4000"});
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL10", "set contour_plate_dialog position_depth Front",
        "push contour_plate_dialog ok"});
    for (size_t i = 1; i < std::size(beams); ++i) {
        Do({"action CreateContourPlate"});
        for (const auto& [x, y] :
             {std::pair(beams[i - 1], "1000"), {beams[i], "1000"}, {beams[i], "4000"}, {beams[i - 1], "4000"}, {beams[i - 1], "1000"}})
            Do({"keyin !" + at(x, y)});
        Do({"action Interrupt"});
    }
    Type("x", "0 3*6000 7200");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_EQ(told.find("stand apart"), told.npos) << told;
    EXPECT_NEAR(Box(5).max.x, 25000, 100);  // the landing has gone with its line
}

TEST_F(OtherBays, ColumnsOnTheWallOfABasementGoWithItsLineAndTheFloorOverItStillEndsThere) {
    MakeMagnetic();
    Type("x", "0 6000 6000 6000");
    Type("y", "0 6000");
    Wall("3350*300", "12000,-150,0", "12000,6150,0");
    Slab("250", "Behind", {"-150,-150,3600", "12150,-150,3600", "12150,6150,3600", "-150,6150,3600"});
    Posts("HEA300", 3600, 7000, {"0,0", "12000,0", "18000,0"});
    Type("x", "0 6000 6400 5600");
    EXPECT_NEAR(Box(0).max.x, 12550, 1);
    EXPECT_NEAR(Box(1).max.x, 12550, 1);
    EXPECT_NEAR((Box(3).min.x + Box(3).max.x) / 2, 12400, 1);
    EXPECT_NEAR((Box(4).min.x + Box(4).max.x) / 2, 18000, 1);
}

// The chords fall by 5143.87 over 24200 and are joined at 13000. The trestle goes from 12000 to
// 13500, while both ends of the gallery stay. So the chords stay on their line, and the trestle
// gets lower to fit: its head lies 210 below that line at the new place.
TEST_F(OtherBays, AGalleryStaysStraightAtItsSplicesAndOnItsTrestleWhenThatStandsFartherOut) {
    MakeMagnetic();
    Type("x", "0 12000 12000");
    Type("y", "0 5000");
    Type("z", "0 4800 4800");
    Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    constexpr double run = 24200, fall = 5143.87;
    const auto chordAt = [](double x) { return 9400 - fall * x / run; };
    const auto place = [&](double x, const char* y, double below = 0) {
        return std::to_string(x) + "," + y + "," + std::to_string(chordAt(x) - below);
    };
    for (const char* y : {"1200", "3800"}) {
        Beam("HEA160", place(0, y), place(13000, y));
        Beam("HEA160", place(13000, y), place(run, y));
        Beam("HEA120", place(24000, y, 210), std::string("24000,") + y + ",0");
    }
    Beam("HEB400", "0,0,9400", "0,5000,9400");
    Beam("HEB200", place(12000, "900", 210), place(12000, "4100", 210));
    for (const auto& [foot, head] : {std::pair("-400", "1200"), {"5400", "3800"}})
        Beam("HEA200", std::string("12000,") + foot + ",0", place(12000, head, 310));
    Beam("HEA120", "12000,400,3269", "12000,4600,3269");  // from one leg to the other
    Do({"action PadFootingProperties", "set diaConcretePadFooting top -80", "set diaConcretePadFooting bottom -780",
        "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin 12000,-400", "keyin 12000,5400", "action Interrupt"});
    Type("x", "0 13500 10500");
    std::vector<std::vector<Vector_c>> parts;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) parts.push_back(models().GetAxisPoints(id));
    // The two lengths of both chords; part 2 and part 5 are the posts at the far end.
    for (const size_t half : {0, 1, 3, 4})
        for (const Vector_c& end : parts.at(half)) EXPECT_NEAR(end.z, chordAt(end.x), 0.1) << half << ": " << end.x;
    const std::vector<Vector_c>&head = parts.at(7), &leg = parts.at(8), &tie = parts.at(10);
    EXPECT_NEAR(head[0].x, 13500, 0.1);
    EXPECT_NEAR(head[0].z, chordAt(13500) - 210, 1);
    EXPECT_NEAR(leg[1].z, head[0].z - 100, 1);
    // The tie between the legs has to end on one that leans otherwise now.
    EXPECT_LT(geometry::DistanceToSegment(tie[0], leg[0], leg[1]), 1);
}

// The upper chord falls by 3 in 4 from 28000 and is joined in three lengths, and the lower one
// runs 2500 below it. Whichever axis is changed, both chords have to stay straight and parallel,
// with posts, diagonals and legs ending on them.
TEST_F(OtherBays, AClimbingTrussStaysStraightAtItsSplicesAndOnItsLegs) {  // with a slope of 3 : 4, the lower chord 2500 below
    const struct {
        const char *name, *levels, *axis, *typed;
    } cases[] = {{"higher", "0 1500 2500 24000", "z", "0 1500 2500 27000"},
                 {"one chord on each level", "0 1500 26500", "z", "0 1500 29500"},
                 {"wider", "0 1500 2500 24000", "x", "0 2000 18000 12000"}};
    for (const auto& [name, levels, axis, typed] : cases) {
        system.NewModel(name, false);
        MakeMagnetic();
        Type("x", "0 2000 16000 14000");
        Type("y", "0 3000");
        Type("z", levels);
        Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        const auto at = [](int x, const char* y, int below) {
            return std::to_string(x) + ',' + y + ',' + std::to_string(28000 - below - 3 * x / 4);
        };
        for (const char* const y : {"0", "3000"}) {
            for (const int below : {0, 2500})
                for (const auto& [from, to] : {std::pair(0, 12000), {12000, 24000}, {24000, 32000}})
                    Beam("HEA160", at(from, y, below), at(to, y, below));
            for (int x = 0; x <= 32000; x += 4000) Beam("SHS80*5", at(x, y, 2500), at(x, y, 0));
            for (int x = 0; x < 32000; x += 4000) Beam("SHS80*5", at(x, y, 2500), at(x + 4000, y, 0));
            for (const int x : {2000, 18000}) Beam("HEB220", std::to_string(x) + ',' + y + ",0", at(x, y, 2500));
        }
        for (int x = 0; x < 32000; x += 4000) Beam("SHS60*4", at(x, "0", 0), at(x + 4000, "3000", 0));
        const std::vector<int> before[] = {Ends(&Vector_c::x), Ends(&Vector_c::z)};
        Type(axis, typed);
        std::vector<std::vector<Vector_c>> parts;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) parts.push_back(models().GetAxisPoints(id));
        const Vector_c top = parts[0][0], foot = parts[2][1];  // of the upper chord
        for (size_t i = 0; i < parts.size(); ++i)
            for (const Vector_c& end : parts[i]) {
                // How far an end lies below the line from the head of the upper chord to its foot.
                // It may be 0 or 2500, and the feet of the legs on the ground are let through.
                const double below = std::lerp(top.z, foot.z, end.x / foot.x) - end.z;
                EXPECT_TRUE(end.z == 0 || std::min(std::abs(below), std::abs(below - 2500)) < 2) << name << ' ' << i << ": " << end.x;
            }
        const bool isHigher = axis == std::string("z");  // the old measures bring all back, also when the others have changed since
        Type(isHigher ? "x" : "z", isHigher ? "0 2000 17000 13000" : "0 1500 2500 25000");
        // Types the old measures again, first those of the axis that was examined and then those
        // of the other one, which was changed in between.
        for (const bool isLevel : {isHigher, !isHigher}) Type(isLevel ? "z" : "x", isLevel ? levels : "0 2000 16000 14000");
        EXPECT_EQ(Ends(&Vector_c::x), before[0]) << name;
        EXPECT_EQ(Ends(&Vector_c::z), before[1]) << name;
    }
}

// The legs lean towards each other, from 12000 apart at the ground to 3000 at 21000. The beam on
// their heads keeps its size, so the heads stay at 1500 and 4500 when the feet go apart. The slope
// changes, and struts at 7000 and 14000 have to end at the legs still.
TEST_F(OtherBays, StrutsStayAtRakingLegsThatStandFartherApartOrGetHigher) {
    const struct { const char *name, *axis, *typed; } cases[] = {{"wider", "x", "0 13000"}, {"higher", "z", "0 7000 7000 7600"}};
    for (const auto& [name, axis, typed] : cases) {
        system.NewModel(name, false);
        MakeMagnetic();
        Type("x", "0 12000");
        Type("y", "0 6000");
        Type("z", "0 3*7000");
        Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        for (const std::string y : {"0", "6000"}) {
            Beam("HEB360", "0," + y + ",0", "1500," + y + ",21000");
            Beam("HEB360", "12000," + y + ",0", "4500," + y + ",21000");
        }
        for (const std::string y : {"0", "6000"}) Beam("HEB200", "500," + y + ",7000", "9500," + y + ",7000");
        for (const auto& [x, z] : {std::pair("500", "7000"), {"1000", "14000"}, {"9500", "7000"}, {"7000", "14000"}})
            Beam("HEB200", x + std::string(",0,") + z, x + std::string(",6000,") + z);
        for (const std::string y : {"0", "6000"}) Beam("HEB500", "900," + y + ",21250", "5100," + y + ",21250");  // it keeps its size
        Type(axis, typed);
        std::vector<std::vector<Vector_c>> parts;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) parts.push_back(models().GetAxisPoints(id));
        for (const size_t leg : {0, 1}) EXPECT_NEAR(parts[leg][1].x, leg ? 4500 : 1500, 0.1) << name;
        for (size_t i = 4; i < 10; ++i)
            for (const Vector_c& end : parts[i]) {
                // Any of the four legs will do, since the struts go in both directions.
                const auto beside = [&](size_t leg) { return geometry::DistanceToSegment(end, parts[leg][0], parts[leg][1]); };
                EXPECT_LT(std::min({beside(0), beside(1), beside(2), beside(3)}), 1) << name << ' ' << i << ": " << end.x;
            }
    }
}

// The chords are joined at 12000 and 20000, in the middle of bays, and diagonals meet them at
// every 4000. The last bay grows by 1000. Both lengths still have to meet at each joint, and the
// bracing has to end where the diagonals do, wherever these are now.
TEST_F(OtherBays, ChordsInLengthsStayJoinedAndRoofBracingEndsAtTheirNodes) {
    MakeMagnetic();
    Type("x", "0 4*8000");
    Type("y", "0 6000");
    Type("z", "0 9000");
    Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Posts("HEB300", 0, 9150, {"0,0", "32000,0", "0,6000", "32000,6000"});
    for (const std::string y : {",0,", ",6000,"}) {
        for (const std::string z : {"7000", "9000"})
            for (const auto& [from, to] : {std::pair("0", "12000"), {"12000", "20000"}, {"20000", "32000"}})
                Beam("SHS160*8", from + y + z, to + y + z);
        for (int x = 0; x < 32000; x += 4000) {
            const bool isFalling = x % 8000 == 0;
            Beam("SHS80*5", std::to_string(x) + y + (isFalling ? "9000" : "7000"),
                 std::to_string(x + 4000) + y + (isFalling ? "7000" : "9000"));
        }
    }
    Beam("D20", "16000,0,9000", "24000,6000,9000");
    Beam("D20", "24000,0,9000", "32000,6000,9000");
    Type("x", "0 3*8000 9000");
    const std::vector<int> x = Ends(&Vector_c::x);
    // The first lengths of the four chords: four columns come first, and each side has six lengths
    // and eight diagonals.
    for (const size_t chord : {4, 7, 18, 21}) {
        EXPECT_EQ(x[2 * chord + 1], x[2 * chord + 2]) << chord;
        EXPECT_EQ(x[2 * chord + 3], x[2 * chord + 4]) << chord;
    }
    const int ridge = x[2 * 13 + 1], node = x[2 * 15 + 1];  // where diagonals end
    // The line at 24000 doesn't move, but the node there does, as the panels share the new length.
    EXPECT_GT(node, 24000);
    EXPECT_EQ(std::vector(x.end() - 4, x.end()), (std::vector{ridge, node, node, 33000}));
}

// Purlins, roof bracing and a post meet the truss at its nodes. Three sets of bays are typed one
// after the other, so a small error in one of them would be carried on to the next. What meets at
// a node has to have exactly its x each time.
TEST_F(OtherBays, WhatMeetsAtANodeOfATrussStaysThereWithEachChange) {
    MakeMagnetic();
    Type("x", "0 4*8000");
    Type("y", "0 6000");
    Type("z", "0 9000");
    Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Posts("HEB300", 0, 9000, {"0,0", "16000,0", "32000,0", "0,6000", "16000,6000", "32000,6000"});
    for (const std::string y : {",0,", ",6000,"}) {
        for (const std::string z : {"7000", "9000"})
            for (const auto& [from, to] : {std::pair("0", "12000"), {"12000", "20000"}, {"20000", "32000"}})
                Beam("SHS160*8", from + y + z, to + y + z);
        for (int x = 0; x < 32000; x += 4000) {
            const bool isRising = x % 8000 == 0;
            Beam("SHS80*5", std::to_string(x) + y + (isRising ? "7000" : "9000"),
                 std::to_string(x + 4000) + y + (isRising ? "9000" : "7000"));
        }
    }
    for (const std::string x : {"4000", "12000", "20000", "28000"}) Beam("IPE160", x + ",0,9160", x + ",6000,9160");
    for (const auto& [from, to] : {std::pair("4000", "12000"), {"28000", "20000"}})
        Beam("D20", from + std::string(",0,9000"), to + std::string(",6000,9000"));
    Beam("SHS60*4", "24000,0,7000", "24000,0,9000");
    constexpr size_t firstDiagonal = 12, firstPurlin = 34, firstRod = 38, post = 40;
    for (const char* const bays : {"0 3*8000 9000", "0 2*8000 7000 9000", "0 9000 8000 2*8600"}) {
        Type("x", bays);
        const std::vector<int> x = Ends(&Vector_c::x);
        std::vector<int> nodes, purlins;
        // Every second diagonal rises and ends at the upper chord, at the nodes drawn at 4000,
        // 12000, 20000 and 28000.
        for (const size_t diagonal : {0, 2, 4, 6}) nodes.push_back(x.at(2 * (firstDiagonal + diagonal) + 1));
        for (const size_t purlin : {0, 1, 2, 3}) purlins.push_back(x.at(2 * (firstPurlin + purlin)));
        EXPECT_EQ(purlins, nodes) << bays;
        // The second rod was drawn from the far end, so its nodes come in the opposite order.
        EXPECT_EQ(std::vector(x.begin() + 2 * firstRod, x.begin() + 2 * post), (std::vector{nodes[0], nodes[1], nodes[3], nodes[2]}))
            << bays;
        // The post stands where the last rising diagonal begins, at the node drawn at 24000.
        EXPECT_EQ(x.at(2 * post), x.at(2 * (firstDiagonal + 6))) << bays;
    }
}

// Towers with leaning legs, in one length or two, and braces to the next leg or to the middle of a
// ring. Places aren't worked out here: the test notes which ends lie on which bars as drawn and
// expects the same pairs after the bays in x, those in y and the storeys have changed.
TEST_F(OtherBays, RingsAndBracesOfATowerEndAtItsLegsHoweverTheseLean) {
    const auto at = [](int x, int y, int z) { return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(z); };
    // An end counts as lying on a bar if it is less than 2 away, as the coordinates are rounded.
    // Each end lies on its own bar as well, so the list isn't empty, and a pair lost or gained
    // shows in the comparison.
    const auto meeting = [] {  // ends, and the bars at which they lie
        const std::vector<int> x = Ends(&Vector_c::x), y = Ends(&Vector_c::y), z = Ends(&Vector_c::z);
        const auto end = [&](size_t i) { return Vector_c{double(x[i]), double(y[i]), double(z[i])}; };
        std::vector<std::pair<size_t, size_t>> found;
        for (size_t i = 0; i < x.size(); ++i)
            for (size_t bar = 0; bar < x.size(); bar += 2)
                if (geometry::DistanceToSegment(end(i), end(bar), end(bar + 1)) < 2) found.emplace_back(i, bar);
        return found;
    };
    struct Tower_s {
        int height, lengthOfLegs;
        bool hasBracesToTheNextLeg;
    };
    for (const auto& [height, length, toNextLeg] : {Tower_s{8000, 8000, false}, {4000, 4000, true}, {8000, 4000, true}}) {
        system.NewModel("tower " + std::to_string(height) + ' ' + std::to_string(length), false);
        MakeMagnetic();
        Type("x", "0 6000");
        Type("y", "0 6000");
        Type("z", height > 4000 ? "0 4000 4000" : "0 4000");
        Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        const std::vector<std::pair<int, int>> corners{{0, 0}, {6000, 0}, {6000, 6000}, {0, 6000}};
        const int slope = toNextLeg ? 16 : 8;
        // Legs lean inwards by z / slope. At the corner 6000 with a slope of 8 and z = 8000 that
        // is 5000, and at the corner 0 it is 1000.
        const auto place = [slope](int corner, int z) { return corner ? corner - z / slope : z / slope; };
        for (const auto& [x, y] : corners)
            for (int z = 0; z < height; z += length)
                Beam("CHS139.7*6.3", at(place(x, z), place(y, z), z), at(place(x, z + length), place(y, z + length), z + length));
        for (int z = 4000; z <= height; z += 4000)
            for (size_t i = 0; i < 4; ++i) {
                const int x = corners[i].first, y = corners[i].second, toX = corners[(i + 1) % 4].first, toY = corners[(i + 1) % 4].second;
                const std::string foot = at(place(x, z - 4000), place(y, z - 4000), z - 4000), next = at(place(toX, z), place(toY, z), z);
                Beam("HEA140", at(place(x, z), place(y, z), z), next);
                // The middle of the ring is the mean of its two corners at that height.
                Beam("SHS80*5", foot, toNextLeg ? next : at((place(x, z) + place(toX, z)) / 2, (place(y, z) + place(toY, z)) / 2, z));
            }
        const auto asDrawn = meeting();
        for (const auto& [axis, lines] : {std::pair("x", "0 7000"), {"y", "-500 7000"}, {"z", height > 4000 ? "0 4500 4700" : "0 4500"}}) {
            Type(axis, lines);
            EXPECT_EQ(meeting(), asDrawn) << height << ' ' << length << ": " << axis << ' ' << lines;
        }
    }
}

// The post is 200 wide, so its face is 100 beside its axis, and there the strut begins. Post and
// strut stand on a beam between leaning legs, which moves when the storey or the bay changes. The
// strut has to keep the 100 and may not be drawn to the axis.
TEST_F(OtherBays, StrutsEndAtTheFaceOfAPostBetweenLegsThatLean) {
    MakeMagnetic();
    Type("x", "0 8000");
    Type("z", "0 4800");
    Do({"action FitWorkArea", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("CHS219.1*10", "0,0,0", "400,0,4800");
    Beam("CHS219.1*10", "8000,0,0", "7600,0,4800");
    Beam("CHS168.3*8", "300,0,3600", "7700,0,3600");
    Beam("SHS200*8", "4000,0,3600", "4000,0,4800");
    Beam("SHS80*5", "4100,0,4200", "5000,0,4200");
    for (const auto& [axis, lines] : {std::pair("z", "0 5200"), {"x", "0 9000"}}) {
        Type(axis, lines);
        const std::vector<int> x = Ends(&Vector_c::x);
        // Two legs and the beam come first, so 6 is the post and 8 the beginning of the strut.
        EXPECT_EQ(x.at(8) - x.at(6), 100) << lines;
    }
}
