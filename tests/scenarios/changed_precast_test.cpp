// Precast concrete, whose parts stand a joint, a pad or some mortar apart, when the building changes.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "support/steps.h"
#include "support/told.h"

namespace {

// Each test draws precast parts that touch, overlap or stand a little apart, changes the grid, a
// profile or a copy's place, and checks heights, volumes, places or messages. Set fills a property
// dialog for what is drawn after it, and such a value stays until it is set again. MakeMagnetic
// has to come before Type, which works in the grid dialog that it leaves open. Top, Figure and All
// read the model back; the tests pick parts out of All by the order in which they were drawn.
class ChangedPrecast : public Steps {
protected:
    static void MakeMagnetic() {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
    }
    // The answer is given at each call, before the push that may raise the question. Coordinates
    // are a first place and then distances: "0 2*3750" puts lines at 0, 3750 and 7500.
    static std::string Type(const std::string& axis, const std::string& coordinates) {  // answers what the program tells
        Do({"set dia_grid_dialog dia_grid_" + axis + "coord \"" + coordinates + "\"", "answer \"New coordinates\" 1"});
        return Told("push dia_grid_dialog grid_modify");
    }
    // Of what is drawn next: the dialog "diaConcreteSlab" belongs to the button "ConcreteSlabProperties".
    static void Set(const std::string& kind, const std::string& field, const std::string& value) {
        Do({"action " + kind + "Properties", "set dia" + kind + " " + field + " " + value, "push dia" + kind + " ok"});
    }
    static void Beam(const std::string& from, const std::string& to) {
        Do({"action CreateConcreteBeam", "keyin !" + from, "keyin !" + to, "action Interrupt"});
    }
    // It returns a value, so the check has to be an EXPECT: an ASSERT of this library works only
    // in functions that return nothing.
    static double Top(int id) {
        constexpr int globalBox = 3;
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(id, globalBox, box));
        return box.max.z;
    }
    // A value of another type than double comes back as 0 without a failure here, so it shows only
    // in the comparison of the caller.
    static double Figure(int id, const std::string& field) {
        model::Value_t value;
        EXPECT_TRUE(models().GetReportValue(id, field, value));
        const double* const figure = std::get_if<double>(&value);
        return figure ? *figure : 0;
    }
    static Ids_t All(int type) { return productmodel::Structural().ObjectIds(type); }
};

}  // namespace

// The corbels end 10 and 20 under the beam, whose underside is at 3000. With the storey 150 higher
// they have to go up by just that, from 2990 to 3140 and from 2980 to 3130; stretched in
// proportion they would close or widen the gap.
TEST_F(ChangedPrecast, InAHigherStoreyCorbelsGoWithTheirBeams) {
    Set("ConcreteColumn", "top", "7200");
    Do({"action CreateConcreteColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt"});
    Beam("220,0,3600", "5780,0,3600");
    Beam("200,0,2990", "500,0,2990");    // on it a pad
    Beam("5800,0,2980", "5500,0,2980");  // and mortar
    Beam("0,220,3600", "0,4800,3600");
    Beam("0,0,3000", "0,500,3000");
    Do({"action AttachToPart", "pick \"View_01 window_1\" 0 -200 1800", "pick \"View_01 window_1\" 0 500 2800",
        "pick \"View_01 window_1\" 0 0 0 2", "action Interrupt"});
    MakeMagnetic();
    Type("z", "0 2*3750");
    std::vector<int> tops;
    // Seven objects are drawn and seven tops expected. The one that was attached to a column is
    // asked for under its own type, which puts it last, at 3150.
    for (const int type : {DB_PART, DB_ADDMATERIAL})
        for (const int id : All(type)) tops.push_back(int(std::lround(Top(id))));
    EXPECT_EQ(tops, (std::vector{7500, 7500, 3750, 3140, 3130, 3750, 3150}));
}

// The axes lie 1210 apart and the planks are 1200 wide, which leaves a joint of 10.
TEST_F(ChangedPrecast, PlanksThatNoLongerStandAJointApartAreNamed) {
    Set("ConcreteBeam", "profile", "200*1200");
    Beam("0,1850,3600", "6000,1850,3600");
    Beam("0,3060,3600", "6000,3060,3600");
    MakeMagnetic();
    // Both planks go from 3600 to 3700, the joint stays as it was and there is nothing to tell.
    // This shows that the message below comes from the change along y.
    EXPECT_EQ(Type("z", "0 3700 3600"), "") << "both go along";
    const std::string told = Type("y", "0 4000 2*5000");
    EXPECT_NE(told.find("stand apart, or in each other: 1. BEAM, BEAM"), told.npos) << told;
}

// The wall stands from 3600 to 7200, and so does the bar. Afterwards the storey reaches from 3750
// to 7500: the top goes up by 300 but the foot by 150, so the bar grows by 150 only.
TEST_F(ChangedPrecast, BarsAndMeshesOfAnUpperWallGrowWithItsStorey) {
    Set("ConcretePanel", "profile", "3600*200");
    Play(
        "action CreateConcretePanel\n"
        "keyin 0,0,3600\n"
        "keyin 6000,0,3600\n"
        "keyin 6000,0,3600\n"
        "action Interrupt\n"
        "action CreateSingleRebar\n"
        "pick \"View_01 window_1\" 3000 -100 5000\n"
        "keyin 3000,-100,3600\n"
        "keyin 3000,-100,7200\n"
        "keyin 3000,-100,7200\n"
        "action Interrupt");
    const int bar = All(DB_REBAR).at(0);
    // The length is read before the grid changes, as the check below needs only what is added to
    // it.
    const double length = Figure(bar, "LENGTH");
    MakeMagnetic();
    Type("z", "0 2*3750");
    EXPECT_NEAR(Top(All(DB_PART).at(0)), 7500, 0.1);
    EXPECT_NEAR(Figure(bar, "LENGTH"), length + 150, 0.1);
    EXPECT_NEAR(Top(bar), 7500, 0.1);
}

TEST_F(ChangedPrecast, FlightsThatLieOnNibsGetEvenStepsInAHigherStorey) {
    Set("ConcreteSlab", "profile", "1300");
    // Eighteen risers make a storey of 3000, nine in each flight. In the storey of 3150 each has
    // to become 175.
    constexpr double rise = 3000.0 / 18, going = 280, nib = 200;
    // The height is the second argument here but is written last, since the flights are drawn in
    // the plane of x and z.
    const auto key = [](double x, double z, double y) {
        return "keyin !" + std::to_string(x) + "," + std::to_string(y) + "," + std::to_string(z);
    };
    // The way is 1 or -1 and mirrors the flight along x. The first begins at 1000 and ends at 1000
    // + 8 * 280 = 3240, where the second begins and runs back to 1000.
    const auto draw = [&](double x, double floor, double y, double way) {  // of nine risers
        std::vector<std::string> lines{"action CreateConcreteSlab", key(x - way * nib, floor, y)};
        // Each round gives the foot and the head of one riser, so the height of a tread appears at
        // two corners in a row.
        for (int step = 0; step < 9; ++step) {
            lines.push_back(key(x + way * going * step, floor + rise * step, y));
            lines.push_back(key(x + way * going * step, floor + rise * (step + 1), y));
        }
        const double end = x + way * going * 8, landing = floor + rise * 9;
        lines.insert(lines.end(), {key(end + way * nib, landing, y), key(end + way * nib, landing - 200, y), key(end, landing - 200, y),
                                   key(x + way * 60, floor - 200, y), key(x - way * nib, floor - 200, y), key(x - way * nib, floor, y),
                                   "action Interrupt"});
        Do(lines);
    };
    MakeMagnetic();
    Type("z", "0 3*3000");
    draw(1000, 0, 650, 1);
    draw(3240, 1500, 2150, -1);
    Type("z", "0 3*3150");
    for (const int id : All(DB_PART)) {
        std::vector<double> treads;
        for (const db_corner_s& corner : models().GetContour(id, false)) treads.push_back(corner.p.z);
        // The upper flight begins at the landing, nine risers of 175 up.
        const double floor = id == All(DB_PART).front() ? 0 : 1575;
        // Twenty-five points are keyed in and the last closes the outline, which leaves 24
        // corners. The loop below relies on this count.
        ASSERT_EQ(treads.size(), 24U);
        // Halving the index in whole numbers gives the riser: corners 2 and 3 both lie at 175,
        // corners 18 and 19 at the landing, 1575 higher than the floor. The last four corners
        // belong to the underside and are left out.
        for (size_t i = 0; i < 20; ++i) EXPECT_NEAR(treads[i], floor + 175 * double(i / 2), 0.1) << i;
    }
}

// The corbel is 400 long and begins 100 inside the column, whose face is at 200. Only the 300 that
// stick out may be added to the volume, or the concrete in between would count twice.
TEST_F(ChangedPrecast, WhereACorbelLiesInItsColumnThereIsConcreteOnce) {
    Do({"action CreateConcreteColumn", "keyin 0,0", "action Interrupt"});
    Beam("0,100,3000", "0,500,3000");
    Do({"action SelectAll", "action CreateCastUnit"});
    const int unit = All(DB_ASSEMBLY).at(0);
    const double both = Figure(unit, "VOLUME"), weight = Figure(unit, "WEIGHT");
    EXPECT_NEAR(both, 0.4 * 0.4 * 3.6e9 + 0.6 * 0.3 * 0.3e9, 1e3);
    Do({"objects " + std::to_string(All(DB_PART).at(0)), "action ConcreteColumnProperties", "set diaConcreteColumn profile 400*600",
        "push diaConcreteColumn modify", "push diaConcreteColumn cancel"});
    // The column grows to 400*600 while the corbel still adds 600 * 300 * 300.
    const double now = 0.4 * 0.6 * 3.6e9 + 0.6 * 0.3 * 0.3e9;
    EXPECT_NEAR(Figure(unit, "VOLUME"), now, 1e3) << "it sticks out as far";
    // The density stays, so the weight has to grow as the volume does, by 918 to 630.
    EXPECT_NEAR(Figure(unit, "WEIGHT"), weight * now / both, 0.1);
}

TEST_F(ChangedPrecast, StraightBarsShareTheirMarkWhateverRadiusTheDialogKept) {
    Beam("0,0,3000", "6000,0,3000");
    for (const char* radius : {"24", "60"}) {
        // The comparison needs the string: two char pointers would compare addresses and not text.
        // The groups lie at different heights, so that they differ in place and radius but not in
        // the shape of their bars.
        const std::string z = radius == std::string("24") ? "2400" : "3000";
        Do({"action RebarGroupProperties", std::string("set rebar_group txtFldBendingRadius ") + radius, "push rebar_group ok",
            "action CreateRebarGroup", "pick \"View_01 window_1\" 3000 0 3000", "keyin 0,-150," + z, "keyin 6000,-150," + z,
            "keyin 6000,-150," + z, "keyin 0,-150," + z, "keyin 0,150," + z, "action Interrupt"});
    }
    // The marks are given here, so they can't be read earlier.
    Do({"action NumberModified"});
    const Ids_t bars = All(DB_REBAR);
    ASSERT_EQ(bars.size(), 2U);
    model::Value_t first, second;
    // Both readings are checked as well, since two values that were never filled would also be
    // equal.
    EXPECT_TRUE(models().GetReportValue(bars[0], "REBAR_POS", first) && models().GetReportValue(bars[1], "REBAR_POS", second));
    EXPECT_EQ(first, second);
}

TEST_F(ChangedPrecast, WhatACutTakesOffStaysTheSameWhereverThePartGoes) {
    Beam("6000,0,3600", "12000,0,3600");
    Play(
        "action PadFootingProperties\n"
        "set diaConcretePadFooting bottom -1300\n"
        "set diaConcretePadFooting top -400\n"
        "push diaConcretePadFooting ok\n"
        "action CreatePadFooting\n"
        "answer \"Objects outside\" 1\n"
        "keyin 0,0\n"
        "action Interrupt");
    // Here the bottom goes down first, and further below the top goes up first. So the bottom
    // stays under the top at each step: -1100 to 4000, then 3000 to 4000, where the other order
    // would pass through 3000 to -300.
    Set("ConcreteColumn", "bottom", "-1100");
    Set("ConcreteColumn", "top", "-300");
    Do({"action CreateConcreteColumn", "keyin 0,0", "action Interrupt"});
    Set("ConcreteColumn", "top", "4000");
    Set("ConcreteColumn", "bottom", "3000");
    Do({"action CreateConcreteColumn", "keyin 12000,0", "action Interrupt"});
    const Ids_t parts = All(DB_PART);
    const int beam = parts.at(0), footing = parts.at(1);
    // The beam is cut by the column at its far end, the footing by the one that stands in it. The
    // indexes follow the order of drawing: beam, footing, lower column, upper column.
    for (const auto& [part, cutter] : {std::pair(beam, parts.at(3)), std::pair(footing, parts.at(2))})
        system.Run("acmd_create_cut_with_part", "", {"obj#" + std::to_string(part), "obj#" + std::to_string(cutter)});
    const double ofBeam = Figure(beam, "VOLUME"), ofFooting = Figure(footing, "VOLUME");
    // The column takes half its width of 400 off the beam, which leaves 5800 of 6000.
    EXPECT_NEAR(ofBeam, 5800.0 * 600 * 300, 1e3);

    MakeMagnetic();
    Type("x", "0 6100 4*6000");
    EXPECT_NEAR(Figure(beam, "VOLUME"), ofBeam, 1e3);
    // This puts a line at -3200 under the footing; the next call lowers it by 200 while the line
    // at 0 stays. The volume is compared only after both.
    Type("z", "-3200 3200 3600");
    Type("z", "-3400 3400 3600");
    EXPECT_NEAR(Figure(footing, "VOLUME"), ofFooting, 1e3);
    // Now the beam moves on its own, without a change of the grid, and the cut has to go with it
    // just the same.
    Do({"objects " + std::to_string(beam), "action MoveTranslate", "push Move dia_move_clear", "set Move dx 100",
        "push Move dia_move_apply", "push Move dia_move_ok"});
    EXPECT_NEAR(Figure(beam, "VOLUME"), ofBeam, 1e3);
}

// The opening is round and its middle at 27000 lies halfway between 24000 and 30000. When the last
// line goes to 30600, the middle has to go to 27300, and the stair with it.
TEST_F(ChangedPrecast, ARoundStairStaysInTheMiddleOfItsOpeningAndGetsEvenSteps) {
    Set("ConcreteSlab", "position_depth", "Behind");
    Do({"action CreateConcreteSlab", "keyin !0,0,3600", "keyin !30000,0,3600", "keyin !30000,15000,3600", "keyin !0,15000,3600",
        "keyin !0,0,3600", "action Interrupt"});
    Set("ConcreteColumn", "profile", "D2600");
    Set("ConcreteColumn", "top", "3800");
    Do({"action CreateConcreteColumn", "keyin !27000,7500", "action Interrupt"});
    const int cutter = All(DB_PART).at(1);
    system.Run("acmd_create_cut_with_part", "", {"obj#" + std::to_string(All(DB_PART).at(0)), "obj#" + std::to_string(cutter)});
    Do({"objects " + std::to_string(cutter), "key 46"});
    Set("ConcreteSlab", "profile", "100");
    Do({"action CreateConcreteSlab", "keyin !27150,7500,200", "keyin !28200,7500,200", "keyin !28128,7910,200", "keyin !27141,7551,200",
        "keyin !27150,7500,200", "action Interrupt"});
    // One step is copied 17 times, each 20 degrees further and 200 higher: 18 steps make a full
    // turn, and the last has its top at 3600.
    Do({"objects " + std::to_string(All(DB_PART).back()), "action CopyRotate", "set \"Copy/rotate\" x0 27000",
        "set \"Copy/rotate\" y0 7500", "set \"Copy/rotate\" rot_angle 20", "set \"Copy/rotate\" dz 200",
        "set \"Copy/rotate\" no_of_copies 17", "push \"Copy/rotate\" dia_copy_rotate_apply", "push \"Copy/rotate\" dia_copy_rotate_ok"});
    Ids_t steps = All(DB_PART);
    // The slab was drawn first and is no step. The count below also shows that the column that cut
    // the opening is no longer among the parts.
    steps.erase(steps.begin());
    ASSERT_EQ(steps.size(), 18u);

    MakeMagnetic();
    Type("x", "0 4*6000 6600");
    geometry::Extrema_c opening, stair;
    constexpr int globalBox = 3;
    EXPECT_TRUE(models().GetExtrema(All(DB_ANTIMATERIAL).at(0), globalBox, opening));
    // The boxes of the steps are joined into one, as only the whole stair has its middle where the
    // opening has.
    for (const int step : steps)
        if (geometry::Extrema_c box; models().GetExtrema(step, globalBox, box)) {
            stair.Add(box.min);
            stair.Add(box.max);
        }
    // The two sides add up to twice the middle, which spares the halving.
    EXPECT_NEAR(opening.min.x + opening.max.x, 2 * 27300, 1);
    EXPECT_NEAR(stair.min.x + stair.max.x, 2 * 27300, 20) << "their corners lie no more evenly";
    Type("z", "0 3800 3600");
    // The storey of 3800 is shared by 18 steps, so the first top comes to about 211 and the last
    // to 3800.
    for (size_t i = 0; i < steps.size(); ++i) EXPECT_NEAR(Top(steps[i]), 3800.0 * double(i + 1) / 18, 0.1) << i;
}

// The beams stand at thirds of 5000 and the wall at 7000, 2000 from the line at 5000 and further
// from the next.
TEST_F(ChangedPrecast, AWallBetweenTwoLinesStaysAtTheNearerOneAndEvenBeamsStayEven) {
    const auto wall = [](const std::string& y) {
        Do({"action CreateConcretePanel", "keyin !0," + y + ",0", "keyin !4000," + y + ",0", "keyin !4000," + y + ",0",
            "action Interrupt"});
    };
    wall("7000");
    for (const char* y : {"1666.667", "3333.333"}) Beam(std::string("0,") + y + ",3600", std::string("6000,") + y + ",3600");
    MakeMagnetic();
    Type("y", "0 5100 5100 5000");
    const auto placeOf = [](size_t part) { return models().GetAxisPoints(All(DB_PART).at(part)).front().y; };
    EXPECT_EQ(placeOf(0), 7100);
    // Only the bay the wall stands in changes, from 5100 to 5277. Stretched with it the wall would
    // come to about 7169, but it has to keep its 2000 from the line at 5100. The beams still share
    // the first bay in thirds of 1700.
    Type("y", "0 5100 5277 5000");
    EXPECT_EQ(placeOf(0), 7100);
    EXPECT_NEAR(placeOf(2) - placeOf(1), 1700, 0.01);
}

// The wall at 7500 stands 2500 from the lines on either side, so no line is nearer. What decides
// is the core it belongs to, which joins the wall at 10000.
TEST_F(ChangedPrecast, ACoreKeepsItsSizeThoughItsWallStandsInTheMiddleOfTheBay) {
    const auto wall = [](const std::string& from, const std::string& to) {
        Do({"action CreateConcretePanel", "keyin !" + from, "keyin !" + to, "keyin !" + to, "action Interrupt"});
    };
    Set("ConcretePanel", "profile", "2600*200");
    wall("0,10000,0", "6000,10000,0");
    for (const char* x : {"1000", "4000"}) wall(std::string(x) + ",7400,0", std::string(x) + ",9900,0");
    wall("1100,7500,0", "3900,7500,0");
    MakeMagnetic();
    Type("y", "0 5000 5400 5000");
    const auto reach = [](size_t part) {
        const std::vector<Vector_c> ends = models().GetAxisPoints(All(DB_PART).at(part));
        return std::pair(ends.front().y, ends.back().y);
    };
    // With that line at 10400 both ends of the side wall go 400 further, so it stays 2500 long.
    // The wall that closes the core goes the same way, from 7500 to 7900.
    EXPECT_EQ(reach(1), std::pair(7800.0, 10300.0));
    EXPECT_EQ(reach(3), std::pair(7900.0, 7900.0));
}

// The wall runs 250 beyond the lines at 3000 and 15500, the footing 750. These overhangs have to
// stay, as has the kerb's end on the line at 9000.
TEST_F(ChangedPrecast, WhatRunsBesideAWallGoesOnEndingWhereThatDoes) {
    MakeMagnetic();
    Type("y", "0 10000");
    Type("x", "0 3000 6000 6500 3000");
    Set("ConcretePanel", "profile", "2000*250");
    Do({"action CreateConcretePanel", "keyin !2750,2500,0", "keyin !15750,2500,0", "keyin !15750,2500,0", "action Interrupt"});
    Beam("2750,2025,2000", "15750,2025,2000");  // a channel
    Beam("2250,2375,0", "16250,2375,0");        // and a footing
    Beam("2750,3500,0", "9000,3500,0");         // a kerb begins with the wall
    const auto ends = [] {
        std::vector<double> x;
        for (const int id : All(DB_PART))
            for (const Vector_c& p : models().GetAxisPoints(id)) x.push_back(std::round(p.x));
        return x;
    };
    // Only the line at 15500 moves, to 16500. The far ends of wall, channel and footing go 1000
    // further, while the kerb ends before this bay and stays.
    Type("x", "0 3000 6000 7500 3000");
    EXPECT_EQ(ends(), (std::vector<double>{2750, 16750, 2750, 16750, 2250, 17250, 2750, 9000}));
    // The first bay grows by 500 and pushes the lines after it along, so each end goes 500
    // further. The wider last bay changes nothing, though the footing reaches into it.
    Type("x", "0 3500 6000 7500 5000");
    EXPECT_EQ(ends(), (std::vector<double>{3250, 17250, 3250, 17250, 2750, 17750, 3250, 9500}));
}

// The deck lies at the line at 0, and the stepped slab, its beams and the column's head rise above
// it, at no line of their own. They have to go up by the same 100 as the deck and may not be
// stretched towards the line above.
TEST_F(ChangedPrecast, AStandGoesUpInOnePieceWithTheDeckBesideIt) {
    MakeMagnetic();
    Type("x", "0 6000");
    Type("y", "-13000 13000 4000");
    Type("z", "-3200 3200 4500");
    Set("ConcreteSlab", "profile", "200");
    // The three points stand the work plane upright at x = 500, so that the next slab can be drawn
    // as a stepped outline in y and z.
    Do({"action CreateConcreteSlab", "keyin !-200,-13200,0", "keyin !6200,-13200,0", "keyin !6200,200,0", "keyin !-200,200,0",
        "keyin !-200,-13200,0", "action Interrupt", "action WorkPlaneByThreePoints", "keyin !500,0,0", "keyin !500,1000,0",
        "keyin !500,0,1000", "action CreateConcreteSlab"});
    for (const char* corner : {"250,0", "250,250", "1050,250", "1050,650", "1850,650", "1850,1050", "2650,1050", "2650,1450", "3450,1450",
                               "3450,850", "3050,850", "800,0", "250,0"})
        Do({std::string("keyin !500,") + corner});
    // The plane is laid level again before the beams and the column are drawn.
    Do({"action Interrupt", "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    Set("ConcreteBeam", "profile", "400*800");
    for (const char* step : {"650,450", "1450,850", "2250,1250", "3050,1650"})
        Beam(std::string("350,") + step, std::string("5650,") + step);
    Set("ConcreteColumn", "bottom", "-3200");
    Set("ConcreteColumn", "top", "850");
    Do({"action CreateConcreteColumn", "answer \"Objects outside\" 1", "keyin 500,3250", "action Interrupt"});
    const auto tops = [] {
        std::vector<double> z;
        for (const int id : All(DB_PART)) z.push_back(std::round(Top(id)));
        return z;
    };
    const std::vector<double> before = tops();
    // The lines come to -3200, 100 and 4600. The column keeps its foot at the lowest one, so it
    // grows by 100, and its top goes from 850 to 950 with the rest.
    Type("z", "-3200 3300 4500");
    std::vector<double> expected;
    for (const double top : before) expected.push_back(top + 100);
    EXPECT_EQ(tops(), expected);
}

// The near side of the box has to lie at 0 for a plain profile as for those with a ledge.
TEST_F(ChangedPrecast, ABeamLiesWithItsLedgeBesideItsLineAndStaysThereWithALargerOne) {
    Set("ConcreteBeam", "position_plane", "Left");
    const auto sides = [](int id) {
        geometry::Extrema_c box;
        constexpr int globalBox = 3;
        EXPECT_TRUE(models().GetExtrema(id, globalBox, box));
        return std::pair(std::round(box.min.y), std::round(box.max.y));
    };
    for (const char* profile : {"600*300", "RCL400*150-150*650", "RCDL400*150-150*650"}) {
        Set("ConcreteBeam", "profile", profile);
        Beam("0,0,0", "5000,0,0");
        EXPECT_EQ(sides(All(DB_PART).back()).first, 0) << profile;
    }
    const int ledge = All(DB_PART).at(1);
    // The dialog first gets the values of this beam, since the loop has left it with those of
    // another profile. Then only the profile differs when the beam is modified.
    Do({"objects " + std::to_string(ledge), "action ConcreteBeamProperties", "push diaConcreteBeam get",
        "set diaConcreteBeam profile RCL400*150-150*450", "push diaConcreteBeam modify"});
    // The near side stays at 0 and the far side comes to 600, so a change of size goes to the side
    // away from the line.
    EXPECT_EQ(sides(ledge), std::pair(0.0, 600.0));
    const std::string shown = Told("push diaConcreteBeam get\nvalue diaConcreteBeam value_position_plane");
    EXPECT_EQ(std::stod(shown), 0) << "it lies beside the line: " << shown;
}

// The corbel lies at 4500. The column with its head at 5200 can hold a copy, the one that ends at
// 3000 can't.
TEST_F(ChangedPrecast, ACorbelThatIsCopiedAboveTheHeadOfALowerColumnIsNamed) {
    for (const auto& [top, x] : {std::pair("5600", "0"), {"3000", "6000"}, {"5200", "12000"}}) {
        Set("ConcreteColumn", "top", top);
        Do({"action CreateConcreteColumn", std::string("keyin ") + x + ",0", "action Interrupt"});
    }
    Beam("0,200,4500", "0,500,4500");
    const Ids_t parts = All(DB_PART);
    // The first column and the corbel become one cast unit, so that the corbel is content which
    // can be copied to another column.
    Do({"objects " + std::to_string(parts.front()) + ' ' + std::to_string(parts.back()), "action CreateCastUnit", "action UnselectAll"});
    const auto copyTo = [](const std::string& x) {
        return Told("action CopyContent\npick \"View_01 window_1\" 0 -200 1000\npick \"View_01 window_1\" " + x +
                    " -200 1000\naction Interrupt");
    };
    // The copy that is held comes first, to show that the message isn't told for just any copy.
    EXPECT_EQ(copyTo("12000").find("Nothing holds"), std::string::npos);
    EXPECT_NE(copyTo("6000").find("Nothing holds these any more where they end: BEAM"), std::string::npos);
    // Three columns, the corbel and two copies: the copy that nothing holds is named but still
    // made.
    EXPECT_EQ(All(DB_PART).size(), 6U);
}
