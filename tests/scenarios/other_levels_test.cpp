// Other levels typed into a magnetic grid.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "support/ends.h"
#include "support/steps.h"

namespace {

// Draws small buildings through the modeller's own dialogs and commands, types other coordinates
// into their magnetic grid, and checks which objects went along and which stayed. Coordinates are
// typed as a first position followed by distances, so "0 3200 3500" puts levels at 0, 3200 and
// 6700, and "2*6000" stands for two equal distances. A test draws with Type, Beam, Wall, Slab and
// Outline, which hand command strings to Do, then calls Type again and compares Heights,
// SolidHeights, profiles or axis points. Results are picked by index in the order of drawing, so a
// part added in the middle of a test shifts the indices after it.
class OtherLevels : public Steps {
protected:
    // Replaces the lines of one axis, z unless told otherwise, and leaves the fields of the other
    // two axes as grid_get filled them. The same helper makes the first grid and the later change,
    // so each call after the drawing is the step under test.
    static void Type(const std::string& lines, const std::string& axis = "z") {
        // The answer has to stand before grid_modify, because it is that push which raises the
        // question. FitWorkArea comes last so that it works with the lines just typed.
        Do({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get",
            "set dia_grid_dialog dia_grid_" + axis + "coord \"" + lines + '"', "set dia_grid_dialog chkbutMagnetic_1 1",
            "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close", "action FitWorkArea"});
    }
    // Sets nothing but the profile. A test that needs another depth, plane or rotation sets it in
    // the same part_attrib dialog beforehand, and all beams after it are drawn with that.
    static void Beam(const std::string& profile, const std::string& from, const std::string& to) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "push part_attrib ok", "action CreateBeam", "keyin !" + from,
            "keyin !" + to, "action Interrupt"});
    }
    // The profile is height*thickness and the points run along the foot: "3700*240" at -50 reaches
    // up to 3650. Coordinates are parted by colons here, unlike in Beam and Slab, since the
    // semicolon parts the two points within the macro's argument.
    static void Wall(const std::string& profile, const std::string& from, const std::string& to) {
        Do({"action ConcretePanelProperties", "set diaConcretePanel profile " + profile, "set diaConcretePanel position_depth Front",
            "push diaConcretePanel ok", "run acmd_create_polygon_profile concrete_panel poso#" + from + ';' + to});
    }
    // With the depth Behind the thickness lies below the corners: 250 thick with corners at 0
    // fills -250 to 0. The corners therefore give the top of the slab, and the heights expected in
    // the tests are those of its top.
    static void Slab(const std::string& thickness, const std::vector<std::string>& corners) {
        Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile " + thickness, "set diaConcreteSlab position_depth Behind",
            "push diaConcreteSlab ok"});
        Outline("CreateConcreteSlab", corners);
    }
    // Draws a closed polygon with any command that takes corners, for slabs as well as contour
    // plates. The properties must have been set before. At least one corner is needed, as the
    // first one is read again at the end.
    static void Outline(const std::string& command, const std::vector<std::string>& corners) {
        Do({"action " + command});
        for (const std::string& corner : corners) Do({"keyin !" + corner});
        // Giving the first corner once more closes the outline; the interrupt then leaves the
        // command, so that the next one starts afresh.
        Do({"keyin !" + corners[0], "action Interrupt"});
    }
    // The height of a wall is part of its profile, so this shows a wall that grew or shrank where
    // Heights can't. The index counts parts in the order of drawing, and at() throws if there are
    // fewer.
    static std::string Profile(size_t part) {
        return model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART).at(part))->profile;
    }
    // How high each part lies, from the lowest of its points to the highest.
    static std::vector<std::pair<int, int>> Heights() {
        // These are heights of reference points and not of solids: a level beam or a flat slab
        // gives the same number twice, and a wall gives its foot twice however high it is.
        // Rounding to whole millimetres lets the tests compare exactly.
        std::vector<std::pair<int, int>> heights;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            geometry::Extrema_c box;
            for (const db_corner_s& corner : model::store::Db().Get<db_part_s>(id)->contour) box.Add(corner.p);
            // Parts drawn as an outline have contour corners. Those without any, such as beams
            // between two points, are measured by the ends of their axis instead.
            if (box.IsEmpty())
                for (const Vector_c& end : models().GetAxisPoints(id)) box.Add(end);
            heights.emplace_back(std::lround(box.min.z), std::lround(box.max.z));
        }
        return heights;
    }
    // Measures the bodies themselves, so thickness and wall height count here, in contrast to
    // Heights. It also serves for cuts, which have no part record to read.
    static std::vector<std::pair<int, int>> SolidHeights(int type) {  // of all objects of this type
        std::vector<std::pair<int, int>> heights;
        for (const int id : productmodel::Structural().ObjectIds(type)) {
            geometry::Extrema_c box;
            constexpr int global = 3;
            EXPECT_TRUE(models().GetExtrema(id, global, box));
            heights.emplace_back(std::lround(box.min.z), std::lround(box.max.z));
        }
        return heights;
    }
};

using Heights_t = std::vector<std::pair<int, int>>;

}  // namespace

// The levels go from 0, 3200, 6700 to 0, 3560, 7060, while the floors lie at 3150 and 6300.
// Eighteen risers of 175 make 3150; with the floor at 3510 they become 195, so the first flight
// ends at 8 * 195 = 1560 and the landing lies at 1755. The storey above keeps its risers of 175
// and is only lifted by 360: 3150 + 360 = 3510, and 3510 + 1400 = 4910.
TEST_F(OtherLevels, AHigherStoreyLeavesTheStairAboveItThoughTheFloorLiesUnderItsLevel) {
    Type("0 3200 3500");
    // The outline lies in a vertical plane at x, and the slab thickness of 1600 becomes the width
    // of the flight. With way -1 the flight runs back along y, so the second one starts where the
    // first ended, at 1500 + 290 * 8 = 3820. The last two corners form the sloping underside.
    const auto flight = [](int x, int foot, int y, int way) {  // of nine steps; the tenth is the edge of the landing
        std::vector<std::string> corners{std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(foot)};
        const auto add = [&](int along, int up) {
            corners.push_back(std::to_string(x) + ',' + std::to_string(y + way * along) + ',' + std::to_string(foot + up));
        };
        for (int step = 0; step < 8; ++step) {
            add(290 * step, 175 * (step + 1));
            add(290 * (step + 1), 175 * (step + 1));
        }
        add(290 * 8, 175 * 8 - 220);
        add(261, 0);
        Outline("CreateConcreteSlab", corners);
    };
    const auto landing = [](int from, int to, int height) {
        const auto at = [height](int x, int y) { return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(height); };
        Outline("CreateConcreteSlab", {at(0, from), at(3600, from), at(3600, to), at(0, to)});
    };
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 1600", "set diaConcreteSlab position_depth Middle",
        "push diaConcreteSlab ok"});
    for (const int floor : {0, 3150}) {
        flight(800, floor, 1500, 1);
        flight(2700, floor + 1575, 1500 + 290 * 8, -1);
    }
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 200", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok"});
    for (const int height : {1575, 4725}) landing(3820, 6800, height);  // deeper than the flights are wide
    for (const int height : {3150, 6300}) landing(0, 1500, height);
    Type("0 3560 3500");
    EXPECT_EQ(Heights(),
              (Heights_t{{0, 1560}, {1755, 3315}, {3510, 4910}, {5085, 6485}, {1755, 1755}, {5085, 5085}, {3510, 3510}, {6660, 6660}}));
}

// Nine risers of 180 lead from 0 to the landing at 1620, and nine more to 3240. With the level at
// 3420 each must be 190. The upper flight begins lower than its landing's top, at the underside,
// which must not be mistaken for its lowest step.
TEST_F(OtherLevels, AFlightGetsEvenStepsThoughItsFootStandsBesideTheLanding) {
    const auto at = [](int x, int y, int z) { return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(z); };
    // The parameter deeper sinks the two foot corners below the first riser: 1620 - 200 = 1420 for
    // the upper flight on the thicker landing. The treads are still counted from foot, at 1620 +
    // 180 and so on.
    const auto flight = [&at](int y, int x, int foot, int way, int deeper, int firstCorner) {  // the ninth step is the landing or floor
        std::vector<std::string> corners{at(x, y, foot - deeper)};
        for (int step = 0; step < 8; ++step)
            for (const int end : {step, step + 1}) corners.push_back(at(x + way * 270 * end, y, foot + 180 * (step + 1)));
        corners.push_back(at(x + way * 270 * 8, y, foot + 180 * 8 - 220));
        corners.push_back(at(x + way * 40, y, foot - deeper));
        // The same shape is drawn beginning at another corner, because the result may not depend
        // on which corner of the contour comes first.
        std::ranges::rotate(corners, corners.begin() + firstCorner);
        Outline("CreateConcreteSlab", corners);
    };
    const struct { int landing, firstCorner; } cases[] = {{200, 0}, {150, 0}, {200, 1}, {150, 1}};
    for (const auto& [thickness, firstCorner] : cases) {
        SCOPED_TRACE(std::to_string(thickness) + " from corner " + std::to_string(firstCorner));
        system.NewModel("landing " + std::to_string(thickness) + ' ' + std::to_string(firstCorner));
        Type("0 3240");
        Slab(std::to_string(thickness), {at(100, 100, 1620), at(1300, 100, 1620), at(1300, 2300, 1620), at(100, 2300, 1620)});
        Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 1000", "push diaConcreteSlab ok"});
        flight(1100, 3460, 0, -1, 0, firstCorner);
        flight(2300, 1300, 1620, 1, thickness, firstCorner);
        Type("0 3420");
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        for (const int upper : {0, 1}) {
            std::multiset<long> heights;
            for (const db_corner_s& corner : models().GetContour(parts.at(1 + size_t(upper)), false))
                heights.insert(std::lround(corner.p.z));
            // Each tread has two corners at its height, its front and its back, hence the count of
            // 2. For the upper flight the steps start from the landing's new height, 9 * 190 =
            // 1710, so its first tread lies at 1900.
            for (int step = 1; step < 9; ++step) EXPECT_EQ(heights.count(1710 * upper + 190 * step), 2U) << upper << ", step " << step;
        }
    }
}

// The wall stands from -800 to 2600 and carries a ring beam from 2600 to 3000, which lies 200
// under its level of 3200. At 3350 the beam rises by 150 to 2750 and 3150, and the wall must grow
// to 2750 while its foot stays at -800. Moving the cellar from -3000 to -3300 afterwards must
// change neither.
TEST_F(OtherLevels, AWallThatBeginsInTheGroundBesideACellarGoesOnEndingUnderItsRingBeam) {
    Type("-3000 3000 3200");
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 3400*200", "push diaConcretePanel ok", "action CreateConcretePanel",
        "keyin !0,0,-800", "keyin !6000,0,-800", "keyin !6000,0,-800", "action Interrupt"});
    Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile 400*200", "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok", "action CreateConcreteBeam", "keyin !0,0,3000", "keyin !6000,0,3000", "action Interrupt"});
    // Needs the solid, since the wall's growth is in its profile and its axis would only show the
    // foot.
    const auto reach = [](size_t part) {
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(part), 3, box));
        return std::pair(std::lround(box.min.z), std::lround(box.max.z));
    };
    Type("-3000 3000 3350");
    EXPECT_EQ(reach(0), std::pair(-800L, 2750L));
    EXPECT_EQ(reach(1), std::pair(2750L, 3150L));
    Type("-3300 3300 3350");
    EXPECT_EQ(reach(0), std::pair(-800L, 2750L)) << "a deeper cellar beside it";
}

// The slabs are drawn with the depth Front, so they stand on their level: corners at 2800 and the
// top at 3000. Twenty risers of 150 lead there. With the level at 3000 the top is at 3200 and the
// riser 160, so the flight's last drawn step is at 19 * 160 = 3040. The storey above still
// measures 3000 from top to top and keeps 150.
TEST_F(OtherLevels, StairsGetEvenStepsUpToTheTopOfAFloorThatStandsOnItsLevel) {
    Type("0 2800 3000");
    const auto at = [](int x, int y, int z) { return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(z); };
    const auto draw = [&at](const std::string& profile, const std::vector<std::string>& corners) {
        Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile " + profile, "set diaConcreteSlab position_depth Front",
            "push diaConcreteSlab ok"});
        Outline("CreateConcreteSlab", corners);
    };
    for (const int level : {2800, 5800})
        draw("200", {at(0, 5130, level), at(6000, 5130, level), at(6000, 7000, level), at(0, 7000, level)});
    constexpr int steps = 19, rise = 150, going = 270;  // the last riser is the edge of the floor
    for (const int foot : {0, 3000}) {
        std::vector<std::string> corners{at(foot / 2, 0, foot)};
        for (int step = 0; step < steps; ++step)
            for (const int end : {step, step + 1}) corners.push_back(at(foot / 2, going * end, foot + rise * (step + 1)));
        // The underside joins the flight 350 below the last step, and the next corner brings it
        // back to the floor 300 beyond the foot.
        corners.push_back(at(foot / 2, going * steps, foot + rise * steps - 350));
        corners.push_back(at(foot / 2, 300, foot));
        draw("1200", corners);
    }
    // Nineteen loose treads beside the first flight, at the same heights. They must be spread in
    // the same way as the steps that are corners of one slab.
    for (int step = 0; step < steps; ++step)
        Beam("PL10*280", at(4000, going * step + 135, rise * (step + 1)), at(5000, going * step + 135, rise * (step + 1)));
    Beam("CHS42.4*2.6", at(4000, 5200, 3000), at(4000, 5200, 4000));  // of the railing on the floor
    Type("0 3000 3000");
    // The order is two floors, two flights, nineteen treads from index 4, and the railing post.
    // The post stood on the floor's top at 3000 and must stand on it at 3200.
    const Heights_t heights = Heights();
    EXPECT_EQ(heights[2], std::pair(0, 3040));
    EXPECT_EQ(heights[3], std::pair(3200, 6050)) << "its storey is as high as before";
    for (size_t step = 0; step < steps; ++step) EXPECT_EQ(heights[4 + step].first, 160 * int(step + 1));
    EXPECT_EQ(heights.back(), std::pair(3200, 4200));
}

// The hopper hangs between 6700 and 7950 under the platform at 8000. With levels 4250 and 8000
// only the lower platform has moved, so the hopper must stay. With 4250 and 8250 it rises as a
// whole by 250, to 6950 and 8200, and is not stretched although it reaches down towards the middle
// of its storey.
TEST_F(OtherLevels, AHopperKeepsItsSizeUnderItsPlatformWhateverHappensBelow) {
    Type("0 4000 4000");
    for (const std::string z : {"4000", "8000"})
        for (const std::string y : {"0", "1500", "3500"}) Beam("IPE240", "0," + y + ',' + z, "5000," + y + ',' + z);
    for (const auto& side : std::vector<std::vector<std::string>>{{"1600,1600,7950", "3400,1600,7950", "2750,2250,6700", "2250,2250,6700"},
                                                                  {"3400,1600,7950", "3400,3400,7950", "2750,2750,6700", "2750,2250,6700"}})
        Outline("CreateContourPlate", side);
    Beam("L70*70*7", "600,600,7950", "600,600,6700");  // a hanger
    const Heights_t before = Heights();
    Type("0 4250 3750");
    Heights_t now = Heights();
    // The first three parts are the beams of the lower platform, which do move. The comparison
    // begins behind them.
    EXPECT_TRUE(std::equal(now.begin() + 3, now.end(), before.begin() + 3));
    Type("0 4250 4000");
    EXPECT_EQ(Heights().back(), std::pair(6950, 8200));
    EXPECT_EQ(Heights().at(7), std::pair(6950, 8200));
}

// The beams' line is at 3450, 200 under the level of 3650. The hangers begin at 3050, 400 below
// that line, and the plates reach down to 1850. Everything must rise by the same 350, including
// what lies about halfway between the levels: 1850 becomes 2200.
TEST_F(OtherLevels, AHopperGoesWithTheDeepBeamsFromWhichItHangs) {  // they lie under a floor, and end far below its level
    Type("0 3650");
    for (const std::string x : {"1000", "2500"}) Beam("IPE400", x + ",0,3450", x + ",5000,3450");
    for (const std::string place : {"1000,1000", "2500,1000", "1000,2500", "2500,2500"})
        Do({"action ColumnProperties", "set column_attrib profile SHS100*5", "set column_attrib bottom 2150", "set column_attrib top 3050",
            "push column_attrib ok", "action CreateColumn", "keyin " + place, "action Interrupt"});
    for (const std::string y : {"1000", "2500"})
        Outline("CreateContourPlate", {"1000," + y + ",1850", "2500," + y + ",1850", "2500," + y + ",2650", "1000," + y + ",2650"});
    Type("0 4000");
    EXPECT_EQ(Heights(),
              (Heights_t{{3800, 3800}, {3800, 3800}, {2500, 3400}, {2500, 3400}, {2500, 3400}, {2500, 3400}, {2200, 3000}, {2200, 3000}}));
}

// The levels change from 0, 3250, 6050, 10150 to 0, 3250, 6650, 10750. The splice at 4450 stands
// 1200 above a level that stays, so it stays as well, and only the upper column's head rises by
// 600. Only the first two parts are compared, as the connections may add plates after them.
TEST_F(OtherLevels, AColumnStaysOnTheOneBelowThoughSplicePlatesKeepThemApart) {
    Type("0 3250 2800 4100");
    Beam("HEA240", "0,0,0", "0,0,4450");
    Beam("HEA240", "0,0,4450", "0,0,10150");
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    Type("0 3250 3400 4100");
    const Heights_t heights = Heights();
    EXPECT_EQ(Heights_t(heights.begin(), heights.begin() + 2), (Heights_t{{0, 4450}, {4450, 10750}}));
}

// The level 4500 is dropped without another in its place, so there is nothing the beam could
// follow.
TEST_F(OtherLevels, WhatLiesOnALevelThatIsGoneStaysThere) {
    Type("0 4500");
    Beam("IPE300", "0,0,4500", "6000,0,4500");
    Type("0");
    EXPECT_EQ(Heights(), (Heights_t{{4500, 4500}}));
}

// The level 5000 becomes 5400 and carries no floor, just a short bracket and a beam 280 above it.
// Both must rise by 400, though the column beside them passes that level and the main beam lies on
// the one above.
TEST_F(OtherLevels, BracketsGoWithTheLevelThatOnlyTheyHave) {
    Type("0 5000 2500");
    Beam("HEB300", "0,0,0", "0,0,7500");
    Beam("IPE300", "0,0,7500", "6000,0,7500");
    Beam("HEB260", "150,0,5000", "750,0,5000");
    Beam("HEB280", "550,0,5280", "550,6000,5280");
    Type("0 5400 2600");
    EXPECT_EQ(Heights(), (Heights_t{{0, 8000}, {8000, 8000}, {5400, 5400}, {5680, 5680}}));
}

// When the floor comes down from 3600 to 3300 the lower beam, at 3000, is close enough below it to
// be taken for something that hangs there. Typing 3600 again must bring each part back to where it
// was drawn, which has to work from what was saved with the model, since that is closed and opened
// in between.
TEST_F(OtherLevels, TheOldOnesBringTheOldBuildingBackAlsoAfterItWasSavedAndOpenedAgain) {
    for (const bool isMovedMeanwhile : {false, true}) {
        system.NewModel(isMovedMeanwhile ? "moved" : "left");
        Type("0 3600 3000");
        Beam("IPE300", "0,0,3600", "6000,0,3600");
        Beam("IPE160", "0,0,3000", "6000,0,3000");  // under the lower floor it will hang as closely as a door head does
        Type("0 3300 3000");
        // The last part drawn is moved down by 50 between the two changes, so the place remembered
        // for it no longer fits.
        if (isMovedMeanwhile)
            Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).back()), "action MoveTranslate",
                "push Move dia_move_clear", "set Move dz -50", "push Move dia_move_apply", "push Move dia_move_ok"});
        ASSERT_TRUE(system.SaveModel());
        system.CloseModel();
        ASSERT_TRUE(system.OpenModel(isMovedMeanwhile ? "moved" : "left"));
        Type("0 3600 3000");
        // The part left alone returns to 3000. The one moved by hand goes with its floor instead:
        // 2950 + 300 = 3250, so the user's 50 is kept.
        EXPECT_EQ(Heights(), (isMovedMeanwhile ? Heights_t{{3600, 3600}, {3250, 3250}} : Heights_t{{3600, 3600}, {3000, 3000}}));
    }
}

// The columns stand at 5400, 600 short of the line at 6000, and go to 6000 when that line moves to
// 6600. Typing 6000 again puts the line exactly where they now stand. They must still go back to
// 5400 and not count as built on the new line, even after saving and opening.
TEST_F(OtherLevels, TheOldBaysAreNotTakenForOnesThatWereBuiltAlreadyAfterTheModelWasOpenedAgain) {
    Type("0 2*6000", "x");
    for (const std::string y : {"0", "3000"}) Beam("IPE160", "5400," + y + ",0", "5400," + y + ",3000");
    // For changes along x Heights shows nothing, so the x of each part's first axis point is read.
    const auto places = [] {
        std::vector<long> found;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART))
            found.push_back(std::lround(models().GetAxisPoints(id).front().x));
        return found;
    };
    Type("0 6600 5400", "x");
    ASSERT_EQ(places(), (std::vector<long>{6000, 6000}));
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel("hall"));
    Type("0 2*6000", "x");
    EXPECT_EQ(places(), (std::vector<long>{5400, 5400}));
}

// The lower beams lie at 3800 while the level is 4000. Typing 3800 says where they are already, so
// they must not go down another 200 to 3600. The column and the upper beams keep their level at
// 8000 in any case.
TEST_F(OtherLevels, AFloorThatWasBuiltAtItsNewLevelStaysThereWhenThatIsTyped) {
    Type("0 2*4000");
    Type("0 6000", "x");
    Type("0 5000", "y");
    Beam("HEA200", "0,0,0", "0,0,8000");
    for (const std::string z : {",3800", ",8000"})
        for (const std::string x : {"0,", "3000,", "6000,"}) Beam("IPE300", x + '0' + z, x + "5000" + z);
    const Heights_t built = Heights();
    Type("0 3800 4200");
    EXPECT_EQ(Heights(), built);
}

// Adding a level at 9500 leaves an empty storey above the roof. The next change lifts 4500 to
// 4650, which is just where the purlins lie, 150 above the old level. They must go up with the
// roof to 4800, neither staying as if built at 4650 nor following the empty level.
TEST_F(OtherLevels, AnEmptyOneAboveTheRoofDoesntPullThatUpWhenTheStoreyGetsAsHighAsItsPurlins) {
    Type("0 4500");
    for (const std::string x : {"0", "6000"}) Beam("HEA200", x + ",0,0", x + ",0,4500");
    for (const std::string x : {"1500", "4500"}) Beam("IPE140", x + ",0,4650", x + ",6000,4650");
    Type("0 4500 5000");
    Type("0 4650 5000");
    EXPECT_EQ(Heights(), (Heights_t{{0, 4650}, {0, 4650}, {4800, 4800}, {4800, 4800}}));
}

// The roof starts at the eave level of 4000 and rises to 5500, near the level of 6000 that stays.
// With the eave at 4300 all of the roof must rise by 300 without changing its slope: rafters,
// purlins, brace and slab. The beam at 6000 belongs to the hall beside it and keeps its height.
TEST_F(OtherLevels, ASingleSlopeRoofGoesWithItsEaveWhateverLiesOnItHoweverHighItRises) {
    Type("0 4000 2000");
    Type("0 2*6000", "x");
    Type("0 2*9000", "y");
    Beam("HEA200", "12000,0,6000", "12000,9000,6000");  // of the higher hall beside it
    for (const std::string x : {"0,", "6000,"}) {
        Beam("IPE400", x + "0,4000", x + "9000,4750");
        Beam("IPE400", x + "9000,4750", x + "18000,5500");
        Beam("HEA200", x + "9000,0", x + "9000,4750");
        Beam("HEA200", x + "18000,0", x + "18000,5500");
    }
    for (const std::string place : {",3000,4450", ",12000,5200", ",16500,5575"}) Beam("UPE200", "0" + place, "6000" + place);  // purlins
    Beam("L80*80*8", "0,9000,4500", "6000,18000,5250");
    Slab("100", {"0,9000,4850", "6000,9000,4850", "6000,18000,5600", "0,18000,5600"});
    Heights_t expected = Heights();
    // Starts at 1 to leave out that neighbour's beam. The test for a height other than 0 keeps the
    // column feet on the ground while their heads rise.
    for (size_t i = 1; i < expected.size(); ++i) {
        expected[i].first += expected[i].first ? 300 : 0;
        expected[i].second += 300;
    }
    Type("0 4300 1700");
    EXPECT_EQ(Heights(), expected);
}

// The middle beam lies level at 4370, on no level of its own. It must rise by the same 500 as the
// slopes on both sides, to 4870, or the roof would come apart at x = 6000 and 12000.
TEST_F(OtherLevels, TheLevelPieceBetweenTwoSlopesOfARoofGoesWithThem) {
    Type("0 4000");
    Type("0 3*6000", "x");
    Beam("IPE400", "0,0,4000", "6000,0,4370");
    Beam("IPE400", "6000,0,4370", "12000,0,4370");
    Beam("IPE400", "12000,0,4370", "18000,0,4000");
    Type("0 4500");
    EXPECT_EQ(Heights(), (Heights_t{{4500, 4870}, {4870, 4870}, {4500, 4870}}));
}

// The middle level rises from 4000 to 4300 and the one at 8000 stays. The office beams go up, and
// the stair is stretched from 0 to 4300. The hall's braces meet at 4000 as well but belong to a
// wall that has no floor there, so they must stay.
TEST_F(OtherLevels, AnotherStoreyOfAnOfficeLeavesTheHallBesideItThoughAStairLeadsUpFromThere) {
    Type("0 2*4000");
    Type("0 3*6000", "x");
    for (const std::string x : {"0", "6000", "12000", "18000"}) Beam("HEA200", x + ",0,0", x + ",0,8000");
    Beam("L80*80*8", "0,0,0", "6000,0,4000");
    Beam("L80*80*8", "6000,0,4000", "0,0,8000");
    Beam("HEA100", "7000,1500,0", "7000,1500,6000");  // a rack beside the stair
    Beam("HEA100", "7000,1500,6000", "8000,1500,6000");
    // Taken before the office is drawn, so that it holds exactly the parts of the hall and the
    // rack, which may not change. The office's new heights are appended below.
    Heights_t expected = Heights();
    Beam("HEA200", "12000,0,4000", "18000,0,4000");
    Beam("HEA200", "12000,0,4000", "12000,6000,4000");
    Beam("UPE200", "6200,2000,0", "12000,2000,4000");
    expected.insert(expected.end(), {{4300, 4300}, {4300, 4300}, {0, 4300}});
    Type("0 4300 3700");
    EXPECT_EQ(Heights(), expected);
}

// The storey falls from 3700 to 3350, and the walls, which begin at -50, must become 350 lower.
// The strip footing runs from -700 to 12700 and so reaches past the walls at both ends. The result
// is read from the profile, since the axis of a wall lies at its foot and wouldn't show it.
TEST_F(OtherLevels, OuterWallsGetLowerWithTheirStoreyThoughTheirFootingReachesFarBeyondThem) {
    Type("0 3700 3850");
    Type("0 12000", "x");
    Type("0 9000", "y");
    Wall("3700*240", "-420:-300:-50", "12420:-300:-50");
    Wall("3700*240", "-300:-180:-50", "-300:9180:-50");
    Do({"action StripFootingProperties", "set diaConcreteStripFooting profile 500*800", "push diaConcreteStripFooting ok",
        "action CreateStripFooting", "keyin !-700,-300,-50", "keyin !12700,-300,-50", "keyin !12700,-300,-50", "action Interrupt"});
    Type("0 3350 3850");
    for (const int wall : {0, 1})
        EXPECT_EQ(model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART).at(size_t(wall)))->profile, "3350*240");
}

// The levels are 6000, 7000 and 8000, with rails at 3000, 6000 and 7300. First 6000 alone moves,
// to 6300, and only the rail on it follows. Then 7000 becomes 7300 and the rail 300 above it goes
// to 7600. No floor lies on these levels, so the rails have to be matched by themselves.
TEST_F(OtherLevels, RailsOfAWallGoWithTheLevelUnderThemThoughNothingElseLiesOnIt) {
    Type("0 6000", "x");
    Type("0 5000", "y");
    Type("0 6000 1000 1000");
    for (const std::string column : {"0,0", "6000,0", "0,5000", "6000,5000"}) Beam("HEA300", column + ",0", column + ",8000");
    for (const std::string z : {"3000", "6000", "7300"})
        for (const std::string x : {"-145", "6145"}) Beam("UPE140", x + ",0," + z, x + ",5000," + z);
    // Four columns come first, then the rails in pairs for each height, so 4, 6 and 8 are the
    // first of each pair.
    const auto rails = [] {
        const Heights_t all = Heights();
        return std::array{all[4].first, all[6].first, all[8].first};
    };
    Type("0 6300 700 1000");
    EXPECT_EQ(rails(), (std::array{3000, 6300, 7300}));
    Type("0 6300 1000 1000");
    EXPECT_EQ(rails(), (std::array{3000, 6300, 7600}));
}

// Only the level above the rails changes, from 4800 to 5200. The rails are evenly spaced at 1200,
// 2400 and 3600, and must not be spread over the higher column. The second run adds a floor in one
// bay at the topmost rail's height, which must make no difference.
TEST_F(OtherLevels, RailsOfAWallStayWhereOnlyTheLevelAboveThemChanges) {
    for (const bool hasFloor : {false, true}) {  // in one bay, at the height of the topmost rails
        SCOPED_TRACE(hasFloor);
        system.NewModel(hasFloor ? "With a floor" : "Without");
        Type("0 2*6000", "x");
        Type("0 5000", "y");
        Type("0 3600 1200");
        for (const std::string z : {"1200", "2400", "3600"}) {
            Beam("IPE100", "-100,5145," + z, "12100,5145," + z);
            Beam("IPE100", "0,0," + z, "0,5000," + z);
        }
        for (const std::string x : {"1000", "2000", "3000"})
            if (hasFloor) Beam("IPE160", x + ",0,3600", x + ",5000,3600");
        Heights_t expected = Heights();
        for (const std::string x : {"0", "6000", "12000"}) Beam("HEA200", x + ",5000,0", x + ",5000,4800");
        // The three columns were drawn after the snapshot, and their heads alone rise by 400.
        expected.insert(expected.end(), 3, {0, 5200});
        Type("0 3600 1600");
        EXPECT_EQ(Heights(), expected);
    }
}

// The braces meet at 2400, half of 4800, and must meet at half of 5200, which is 2600. The strut
// across their meeting point goes along. The beam over the door and the rail in the other wall lie
// at 2400 as well, but hold no brace and stay.
TEST_F(OtherLevels, BracesThatEndHalfwayUpTakeTheirStrutAlongAndNothingElseThatLiesAsHigh) {
    Type("0 6000", "x");
    Type("0 5000", "y");
    Type("0 4800");
    Beam("L80*80*8", "0,0,0", "3000,0,2400");
    Beam("L80*80*8", "6000,0,0", "3000,0,2400");
    Beam("HEA120", "0,0,2400", "6000,0,2400");
    Beam("IPE160", "1000,5000,2400", "4000,5000,2400");  // over a door
    for (const std::string z : {"900", "2400"}) Beam("IPE100", "0,0," + z, "0,5000," + z);
    Type("0 5200");
    EXPECT_EQ(Heights(), (Heights_t{{0, 2600}, {0, 2600}, {2600, 2600}, {2400, 2400}, {900, 900}, {2400, 2400}}));
}

// The gallery goes from 3000 to 3300, a height at which a ladder stands with rungs at 2800, 3100
// and 3400. If a rung went along with the gallery, their spacing of 300 would be broken.
TEST_F(OtherLevels, AreNoMatterOfALadderThatStandsBesideTheGallery) {
    Type("0 6000 6000", "x");
    Type("0 6000", "y");
    Type("0 3000 3000");
    for (const std::string y : {"0", "6000"}) Beam("IPE240", "0," + y + ",3000", "6000," + y + ",3000");
    for (const std::string x : {"0", "6000"}) Beam("IPE240", x + ",0,3000", x + ",6000,3000");
    for (const std::string x : {"9000", "9400"}) Beam("SHS40*4", x + ",3000,0", x + ",3000,4000");
    for (const std::string z : {"2800", "3100", "3400"}) Beam("CHS26.9*2.6", "9000,3000," + z, "9400,3000," + z);
    Type("0 3300 2700");
    EXPECT_EQ(Heights().back().first, 3400);
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    // Four parts are the gallery's beams alone. The second check makes sure that nothing is said
    // about spacing either, as the ladder is unchanged.
    EXPECT_NE(told.find("Moved: 4."), told.npos) << told;
    EXPECT_EQ(told.find("another distance"), told.npos) << told;
}

// Twenty risers of 180 make 3600, and at 3800 each must be 190. The floor beam runs at y = 8000,
// beyond the end of the upper flight, so the lower flight has nothing at its own end that moves by
// a level, yet must share in the new riser.
TEST_F(OtherLevels, BothFlightsOfAStairGetEvenStepsThoughTheFloorLiesOnlyBeyondTheUpperOne) {
    Type("0 6000", "x");
    Type("0 2*8000", "y");
    Type("0 3600 2400");
    Beam("HEA300", "6000,8000,0", "6000,8000,6000");
    Beam("IPE400", "0,8000,3600", "6000,8000,3600");
    Beam("IPE400", "6000,8000,3600", "6000,16000,3600");
    for (int step = 1; step < 20; ++step) {  // the tenth is the landing
        // The treads above the landing are shifted by its length, 800. Step 10 would lie on the
        // landing at 1800, so it is skipped, which leaves eighteen treads.
        const std::string place = std::to_string(1500 + 280 * step + (step > 10 ? 800 : 0)) + ',' + std::to_string(180 * step);
        if (step != 10) Beam("PL10*280", "4000," + place, "5000," + place);
    }
    for (const std::string x : {"4000", "5000"}) {
        Beam("UPN240", x + ",1500,0", x + ",4300,1800");
        Beam("UPN240", x + ",4300,1800", x + ",5100,1800");
        Beam("UPN240", x + ",5100,1800", x + ",7900,3600");
    }
    Type("0 3800 2200");
    const Heights_t heights = Heights();
    // The treads have the indices 3 to 20: the first at 190, the last at 19 * 190 = 3610. Index 22
    // is a stringer's level piece along the landing, at 10 * 190 = 1900.
    EXPECT_EQ(heights[3].first, 190);
    EXPECT_EQ(heights[20].first, 3610);
    EXPECT_EQ(heights[22], std::pair(1900, 1900));
}

// The girder lies 200 under its level, and the canopy's arms 320 below the girder's line, reaching
// out beyond it. All must come down by 300, also the edge beam, which touches only the arms' outer
// ends.
TEST_F(OtherLevels, TheEdgeOfACanopyGoesWithTheArmsUnderTheGirder) {
    Type("0 4000");
    Beam("IPE300", "0,0,3800", "6000,0,3800");
    for (const std::string x : {"0", "6000"}) Beam("IPE160", x + ",0,3480", x + ",-1500,3480");
    Beam("UPE160", "0,-1500,3480", "6000,-1500,3480");
    Type("0 3700");
    EXPECT_EQ(Heights(), (Heights_t{{3500, 3500}, {3180, 3180}, {3180, 3180}, {3180, 3180}}));
}

// The ties reach from y = 7000 to 9300, beyond the last line at 6000, and don't touch the beams
// there. They lie on the level of 7000 and must go with it to 7400 like the two beams, which makes
// five equal heights.
TEST_F(OtherLevels, TiesOfTheLastRowGoWithTheirLevelThoughAPlatformStandsBesideThem) {
    Type("0 12000", "x");
    Type("0 6000", "y");
    Type("0 7000 5000");
    for (const char* x : {"0", "6000"}) Beam("IPE300", std::string(x) + ",6000,7000", std::to_string(atoi(x) + 6000) + ",6000,7000");
    Do({"answer \"Objects outside\" 1"});
    for (const std::string x : {"0", "6000", "12000"})
        Do({"run acmd_create_part_by_two_points beam pos#" + x + ":7000:7000;" + x + ":9300:7000"});
    Type("0 7400 4600");
    EXPECT_EQ(Heights(), Heights_t(5, {7400, 7400}));
}

// The stair begins at -600 on its own footing and climbs 4200 to the floor at 3600 in 24 risers of
// 175. A deeper cellar, -3500 for -3000, must not touch it. When the storey becomes 3960 the climb
// is 4560, so each riser becomes 190, while the foot and the footing stay.
TEST_F(OtherLevels, AnOutsideStairGoesWithItsStoreyAndStandsOnTheGroundBesideADeeperCellar) {
    Type("0 2*6000", "x");
    Type("0 2*6000", "y");
    Type("-3000 3000 3600 3600");
    Do({"answer \"Objects outside\" 1"});
    for (const std::string z : {"0", "3600", "7200"})
        for (const auto& [from, to] : {std::pair("0,0,", "12000,0,"), {"0,12000,", "12000,12000,"}, {"12000,0,", "12000,12000,"}})
            Beam("IPE300", from + z, to + z);
    for (const std::string place : {"12000,0,", "12000,6000,", "12000,12000,"}) Beam("HEA200", place + "-3000", place + "7200");
    // The number of parts before the stair is drawn. The lambda stair cuts them off, so its own
    // indices begin at 0 with the first tread.
    const size_t building = Heights().size();
    for (int step = 1; step < 24; ++step) {
        const std::string place = std::to_string(300 + 270 * step) + ',' + std::to_string(175 * step - 600);
        Beam("PL40*250", "12600," + place, "13600," + place);
    }
    Beam("UPN200", "12600,300,-600", "12600,6780,3600");
    Beam("UPN200", "12600,6780,3500", "12600,8280,3500");  // of its landing, and what carries that
    Beam("SHS80*5", "12600,8280,-600", "12600,8280,3300");
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1500*600", "set diaConcretePadFooting top -600",
        "set diaConcretePadFooting bottom -1800", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin !13100,300,0",
        "action Interrupt"});
    const auto stair = [building] {
        const Heights_t all = Heights();
        return Heights_t(all.begin() + long(building), all.end());
    };
    Heights_t expected = stair();
    Type("-3500 3500 3600 3600");
    EXPECT_EQ(stair(), expected);
    // Behind the 23 treads come the stringer, which now ends at 3960, the landing's beam, 3500 +
    // 360 = 3860, and the post under that, whose head rises by 360 and whose foot stays.
    for (int step = 1; step < 24; ++step) expected[size_t(step) - 1] = {190 * step - 600, 190 * step - 600};
    expected[23].second = 3960;
    expected[24] = {3860, 3860};
    expected[25].second = 3660;
    Type("-3500 3500 3960 3600");
    EXPECT_EQ(stair(), expected);
}

// Only the cellar level moves, from -3000 to -3300. The stair leads from the ground down to a
// footing at -1850 or -1400, whose underside reaches to -2900 in the deepest case, 100 above the
// cellar's floor. Nearness in height must not tie it to the cellar. A terrace and treads are added
// because they connect the stair to more parts that could pull at it.
TEST_F(OtherLevels, AnOutsideStairStaysOnItsFootingHoweverDeepThatStandsBesideADeeperCellar) {
    const struct {
        const char *top, *bottom;
        bool hasTerrace, hasTreads;
    } cases[] = {{"-1850", "-2350", false, false},
                 {"-1400", "-2900", false, false},
                 {"-1850", "-2350", true, false},
                 {"-1850", "-2350", true, true}};
    for (const auto& [top, bottom, hasTerrace, hasTreads] : cases) {
        const std::string what = std::string(top) + (hasTerrace ? " terrace" : "") + (hasTreads ? " treads" : "");
        SCOPED_TRACE(what);
        system.NewModel(what);
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
        Type("0 6000", "x");
        Type("0 6000", "y");
        Type("-3000 3000");
        const std::string outside = "answer \"Objects outside\" 1";
        Do({outside});
        Wall("2750*300", "-300:-150:-3000", "6300:-150:-3000");
        Do({outside, "action PadFootingProperties", "set diaConcretePadFooting profile 1700*600",
            std::string("set diaConcretePadFooting top ") + top, std::string("set diaConcretePadFooting bottom ") + bottom,
            "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin !3000,-3090,0", "action Interrupt"});
        for (const std::string x : {"2400", "3600"}) Beam("PL10*250", x + ",-400,-50", x + ",-3200," + top);
        if (hasTerrace) Slab("200", {"0,-400,0", "6000,-400,0", "6000,0,0", "0,0,0"});
        // Ten risers of 185 make the 1850 down to the footing, so nine treads are enough. The flag
        // stands in the loop's condition, so without treads nothing is drawn.
        for (int step = 1; hasTreads && step < 10; ++step) {
            const std::string at = ',' + std::to_string(-400 - 280 * step) + ',' + std::to_string(-185 * step);
            Beam("PL250*40", "2400" + at, "3600" + at);
        }
        const Heights_t before = Heights();
        Type("-3300 3300");
        const Heights_t now = Heights();
        // The cellar wall, drawn first, has to follow its level; this shows that the change took
        // effect. All the other parts must be as before.
        EXPECT_EQ(now[0].first, -3300);
        EXPECT_EQ(Heights_t(now.begin() + 1, now.end()), Heights_t(before.begin() + 1, before.end()));
    }
}

// Rails lie at every 1400 up the 8400 high columns and are spread with them: the one at 4200,
// halfway, goes to half of 9000, which is 4500. A rack stands in the hall with a beam at 4200 too.
// Its posts end at 6500 on no level, so it must keep its heights.
TEST_F(OtherLevels, ARackKeepsItsHeightsThoughRailsOfAWallLieAsHigh) {
    Type("0 9000 9000", "x");
    Type("0 9000", "y");
    Type("0 8400");
    // These columns take their foot and head from the dialog and need just a place in plan, so
    // several with the same heights are set within one command.
    const auto posts = [](const std::string& profile, const std::string& top, const std::vector<std::string>& places) {
        Do({"action ColumnProperties", "set column_attrib profile " + profile, "set column_attrib bottom 0", "set column_attrib top " + top,
            "push column_attrib ok", "action CreateColumn"});
        for (const std::string& place : places) Do({"keyin " + place});
        Do({"action Interrupt"});
    };
    posts("HEB300", "8400", {"0,0", "9000,0"});
    for (const std::string z : {"1400", "2800", "4200", "5600", "7000"}) Beam("UPE200", "0,0," + z, "9000,0," + z);
    posts("SHS100*5", "6500", {"12000,5000", "14700,5000"});
    for (const std::string z : {"1500", "4200", "6000"}) Beam("SHS100*5", "12000,5000," + z, "14700,5000," + z);
    Type("0 9000");
    const Heights_t now = Heights();
    // Index 4 is the third of the five rails, index 10 the middle beam of the rack. Both began at
    // 4200.
    EXPECT_EQ(now[4], std::pair(4500, 4500));
    EXPECT_EQ(now[10], std::pair(4200, 4200));
}

// From three levels above the ground there become four: 3000, 5600, 8600 and 11600. The new one is
// 5600, so the old 6000 and 9000 have to be matched with 8600 and 11600. The splice at 4200 stands
// 1200 above the floor at 3000 and stays with it, and the upper column alone becomes longer.
TEST_F(OtherLevels, AColumnStaysSplicedOverItsFloorWhenAStoreyIsPutInAboveThat) {
    Type("0 3000 3000 3000");
    for (const auto& [bottom, top] : {std::pair("0", "4200"), {"4200", "9000"}})
        Do({"action ColumnProperties", std::string("set column_attrib bottom ") + bottom, std::string("set column_attrib top ") + top,
            "push column_attrib ok", "action CreateColumn", "keyin 0,0", "action Interrupt"});
    for (const std::string z : {"3000", "6000", "9000"}) Beam("IPE240", "0,0," + z, "6000,0," + z);
    Type("0 3000 2600 3000 3000");
    EXPECT_EQ(Heights(), (Heights_t{{0, 4200}, {4200, 11600}, {3000, 3000}, {8600, 8600}, {11600, 11600}}));
}

// The lowest level goes from -4000 to -4500 and the topmost from 3000 to 3300. The base slab and
// the footing go down by 500, keeping the footing 500 thick. The channel falls from -1500 to -1550
// and stays with the level at -1500, which is unchanged. The concrete beam rises by 300 to 3100
// and must not be made deeper like a wall.
TEST_F(OtherLevels, ConcreteBeamsKeepTheirDepthFootingsTheirFloorAndChannelsWithAFallTheirLevel) {
    Type("-4000 2500 1500 3000");
    Do({"answer \"Objects outside\" 1"});
    Slab("300", {"0,0,-3000", "5000,0,-3000", "5000,5000,-3000", "0,5000,-3000"});
    Do({"action PadFootingProperties", "set diaConcretePadFooting profile 800*800", "set diaConcretePadFooting top -2500",
        "set diaConcretePadFooting bottom -3000", "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin !2000,2000,0",
        "action Interrupt"});
    Slab("200", {"6000,0,-1500", "12000,0,-1550", "12000,1000,-1550", "6000,1000,-1500"});
    Wall("900*200", "6000:100:-1700", "12000:100:-1700");
    Slab("200", {"0,0,3000", "5000,0,3000", "5000,5000,3000", "0,5000,3000"});
    for (const std::string x : {"0", "5000"}) Wall("2800*240", x + ":0:0", x + ":5000:0");
    Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile 400*240", "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok", "action CreateConcreteBeam", "keyin !0,2000,2800", "keyin !5000,2000,2800", "action Interrupt"});
    Type("-4500 3000 1500 3300");
    const Heights_t now = Heights();
    EXPECT_EQ(Heights_t(now.begin(), now.begin() + 4), (Heights_t{{-3500, -3500}, {-3500, -3000}, {-1550, -1500}, {-1700, -1700}}));
    EXPECT_EQ(now.back(), std::pair(3100, 3100));
    EXPECT_EQ(model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART).back())->profile, "400*240");
}

// The floors lie 100 under their levels and the landing at 1430, nine risers of 170 above -100.
// With the storey at 3240 the riser is 180, so the landing goes to -100 + 9 * 180 = 1520 and the
// next floor to 3140. The landing begins beyond the flights' last treads, with a gap between.
TEST_F(OtherLevels, StairsStayEvenThoughTheirFloorsLieUnderTheLevelsAndAJointBesideTheLanding) {
    Type("0 3060 3060");
    const auto floor = [](int from, int to, int height) {
        const auto at = [height](int x, int y) { return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(height); };
        Slab("200", {at(0, from), at(5000, from), at(5000, to), at(0, to)});
    };
    for (const int height : {-100, 2960}) floor(0, 1500, height);
    floor(3710, 5000, 1430);
    // Draws the two flights alternately, tread by tread: one runs up towards the landing, the
    // other back above it. The expected heights below are appended in that same order.
    for (int step = 1; step < 9; ++step)
        for (const auto& [x, y, foot] : {std::tuple(1000, 1230 + 270 * step, -100), std::tuple(2500, 3660 - 270 * step, 1430)}) {
            const std::string place = ',' + std::to_string(y) + ',' + std::to_string(foot + 170 * step);
            Beam("PL40*250", std::to_string(x) + place, std::to_string(x + 1000) + place);
        }
    Type("0 3240 3060");
    Heights_t expected{{-100, -100}, {3140, 3140}, {1520, 1520}};
    for (int step = 1; step < 9; ++step)
        for (const int foot : {-100, 1520}) expected.emplace_back(foot + 180 * step, foot + 180 * step);
    EXPECT_EQ(Heights(), expected);
}

// The plinths end at 500 and the columns begin at 530, the 30 between them being grout. Raising
// the level 1500 to 1700 moves the beam but no foot, and with it 5200 remains the topmost level.
// In the second change that becomes 5500, and the heads rise by 300, also the one that stands 900
// above it.
TEST_F(OtherLevels, ColumnsStayOnTheGroutOfTheirPlinths) {  // also where their heads stand above the topmost level
    Type("0 1500 3700");
    Do({"action ConcreteColumnProperties", "set diaConcreteColumn profile 600*600", "set diaConcreteColumn bottom -600",
        "set diaConcreteColumn top 500", "push diaConcreteColumn ok", "action CreateConcreteColumn", "keyin 0,0", "keyin 6000,0",
        "action Interrupt"});
    for (const auto& [place, top] : {std::pair("0,0", "5200"), {"6000,0", "6100"}})
        Do({"action ColumnProperties", "set column_attrib profile HEA240", "set column_attrib bottom 530",
            "set column_attrib top " + std::string(top), "push column_attrib ok", "action CreateColumn", "keyin " + std::string(place),
            "action Interrupt"});
    Beam("HEA240", "0,0,1500", "6000,0,1500");
    Type("0 1700 3500");
    EXPECT_EQ(Heights(), (Heights_t{{-600, 500}, {-600, 500}, {530, 5200}, {530, 6100}, {1700, 1700}}));
    Type("0 1700 3800");
    EXPECT_EQ(Heights(), (Heights_t{{-600, 500}, {-600, 500}, {530, 5500}, {530, 6400}, {1700, 1700}}));
}

// Only the topmost level moves, from 4500 to 5100. In the four frames the braces end at different
// heights below the beam or the column's head, at 4100, 3830 or 3450, and each head must rise by
// the full 600 so that it keeps its distance to what it holds.
TEST_F(OtherLevels, BracesGoWithTheBeamAboveTheirHeadOrTheEndOfTheirColumn) {
    Type("0 3000 1500");
    Do({"answer \"Objects outside\" 1"});
    struct Frame_s {
        std::string y, columns, beam, beamAt, brace, head;
    };
    for (const auto& [y, columns, beam, beamAt, brace, head] : {Frame_s{"0", "4500", "IPE160", "4430", "L70*70*7", "4100"},
                                                                {"5000", "3900", "HEA600", "4500", "L70*70*7", "3830"},
                                                                {"10000", "4500", "HEA600", "4500", "HEA160", "3830"},
                                                                {"15000", "4500", "IPE160", "4430", "L70*70*7", "3450"}}) {
        for (const std::string x : {"0,", "8000,"}) Beam("HEA220", x + y + ",0", x + y + ',' + columns);
        Beam(beam, "0," + y + ',' + beamAt, "8000," + y + ',' + beamAt);
        Beam(brace, "0," + y + ",0", "8000," + y + ',' + head);
    }
    Beam("HEA100", "0,0,3000", "0,-7000,3000");     // a rail of another wall
    Beam("HEA140", "0,5000,3900", "0,10000,3900");  // between the heads of columns
    Beam("HEA140", "0,15000,3450", "8000,15000,3450");
    Heights_t expected = Heights();
    // Everything above the level of 3000 is expected to rise by 600, and what lies at or below it
    // to stay. That covers the feet at 0 and also the rail at exactly 3000.
    for (auto& [low, high] : expected) {
        low += low > 3000 ? 600 : 0;
        high += high > 3000 ? 600 : 0;
    }
    Type("0 3000 2100");
    EXPECT_EQ(Heights(), expected);
}

// The stand lies at 3500, which is half of 7000, and its sloping rakers end there like braces that
// meet halfway up. When the roof goes to 7500 it must not be moved to 3750. Only the columns'
// heads and the two girders at the roof rise.
TEST_F(OtherLevels, AStandHalfwayUpToTheRoofStaysWhenThatGetsHigher) {  // its rakers are no braces either
    Type("0 8000", "x");
    Type("0 6000", "y");
    Type("0 3200 3200 600");
    for (const std::string place : {"0,0,", "8000,0,", "0,6000,", "8000,6000,"}) Beam("HEB300", place + "0", place + "7000");
    for (const std::string y : {"0,", "6000,"}) Beam("HEA200", "0," + y + "7000", "8000," + y + "7000");
    Beam("IPE360", "0,0,3500", "0,6000,3500");
    for (const std::string y : {"0,", "2000,"}) Beam("IPE300", "6500," + y + "575", "0," + y + "3500");  // one ends at a column
    Heights_t expected = Heights();
    for (size_t column = 0; column < 4; ++column) expected[column].second = 7500;
    for (const size_t girder : {4, 5}) expected[girder] = {7500, 7500};
    Type("0 3200 3200 1100");
    EXPECT_EQ(Heights(), expected);
}

// The upper chord lies at 2200, half of 4400, with a diagonal that ends there. Scaled with the
// storey it would come to 1725 and the truss would lose depth. Nothing of it reaches a level, so
// it stays whole when the level falls to 3450.
TEST_F(OtherLevels, ATrussKeepsItsHeightThoughItsChordLiesHalfwayUp) {  // unlike braces that meet there
    Type("0 4400");
    Beam("SHS100*5", "600,0,1500", "5600,0,1500");
    Beam("SHS100*5", "600,0,2200", "5600,0,2200");
    Beam("SHS40*4", "600,0,1500", "1900,0,2200");
    const Heights_t expected = Heights();
    Type("0 3450");
    EXPECT_EQ(Heights(), expected);
}

// The rafters rise by 1340 over 5000, then by 1840, and then again by 1340. The brace that lies in
// the roof's plane must be turned about its axis along with that plane, or its legs would stand
// askew to the rafters. The one in the wall must keep its own rotation.
TEST_F(OtherLevels, TheBracingOfASteeperRoofTurnsWithItsRafters) {
    Type("0 3600 1340");
    for (const std::string y : {"0", "5000"}) Beam("IPE270", "0," + y + ",3600", "5000," + y + ",4940");
    // The work plane is laid into the roof first so that the brace is drawn with its legs square
    // to the rafters. It is set back to the global axes before the wall brace is drawn.
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,3600", "keyin !5000,0,4940", "keyin !0,5000,3600"});
    Beam("L70*70*7", "1250,0,3935", "3750,5000,4605");
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    Beam("L70*70*7", "0,0,500", "0,5000,3000");  // in a wall
    // Compares one leg of the angle with the normal of a roof that runs along the given vector. 0
    // means that the leg lies in the roof and 1 that it stands upright on it. The vector (5000, 0,
    // 1340) has the normal (-1340, 0, 5000) before scaling.
    const auto flatness = [](int which, const Vector_c& roof) {
        Vector_c p[3];
        models().GetCoordinateSystem(productmodel::Structural().ObjectIds(DB_PART).at(size_t(which)), p);
        const Vector_c leg = geometry::Normalised(p[2] - p[0]);
        return std::abs(geometry::Dot(leg, geometry::Normalised(Vector_c{-roof.z, 0, roof.x})));
    };
    const double before = flatness(2, {5000, 0, 1340}), ofWall = flatness(3, {5000, 0, 0});
    // The distance from 0.5 is itself 0.5 only for 0 or 1, so either leg may be the one that lies
    // in the roof. It checks the drawing before the levels are changed.
    EXPECT_NEAR(std::abs(before - 0.5), 0.5, 1e-6) << "it lies or stands in the roof";
    for (const auto& [levels, rise] : {std::pair("0 3600 1840", 1840), std::pair("0 3600 1340", 1340)}) {
        Type(levels);
        EXPECT_NEAR(flatness(2, {5000, 0, double(rise)}), before, 1e-6) << levels;
        EXPECT_NEAR(flatness(3, {5000, 0, 0}), ofWall, 1e-6) << levels;
    }
}

// The haunch consists of a triangular web, the flange below it and the end plate at the column. As
// the rafter's rise goes from 1058 to 1558 and back, the web must keep its upright edge at x = 130
// and its height of 270 there, while its upper edge follows the rafter's new slope.
TEST_F(OtherLevels, TheHaunchOfASteeperRafterStaysAtItsEndPlate) {
    Type("0 4000 1058");
    Beam("IPE300", "0,0,4000", "6000,0,5058");
    Beam("PL15*160", "122.5,0,3430", "122.5,0,4040");
    Beam("PL12*150", "130,0,3448.3", "1330,0,3929.9");
    Outline("CreateContourPlate", {"130,0,3718.3", "1330,0,3929.9", "130,0,3448.3"});
    const std::vector<int> parts = productmodel::Structural().ObjectIds(DB_PART);
    // The web is welded to the rafter, the end plate and the flange, which ties all four parts
    // together in the model.
    for (const size_t other : {0, 1, 2})
        Do({"run acmd_create_welding \"\" obj#" + std::to_string(parts[other]) + " obj#" + std::to_string(parts[3])});
    const auto corners = [&parts] { return model::store::Db().Get<db_part_s>(parts[3])->contour; };
    // The distance from the rafter's line, square to it. For the web's first corner the line is at
    // 4000 + 130 * 1058 / 6000 = 4022.9, which is 304.6 above the corner, and divided by 1.0154
    // that gives 300.
    const auto underRafter = [](const Vector_c& p, double rise) { return (4000 + p.x * rise / 6000 - p.z) / std::hypot(1, rise / 6000); };
    const double before = underRafter(corners()[0].p, 1058);
    for (const auto& [levels, rise] : {std::pair("0 4000 1558", 1558), std::pair("0 4000 1058", 1058)}) {
        Type(levels);
        const auto web = corners();
        EXPECT_NEAR(web[0].p.x, 130, 0.1) << levels;
        EXPECT_NEAR(web[2].p.x, 130, 0.1) << levels;
        EXPECT_NEAR(web[0].p.z - web[2].p.z, 270, 0.1) << levels;
        for (const size_t corner : {0, 1}) EXPECT_NEAR(underRafter(web[corner].p, rise), before, 0.5) << levels;
        const std::vector<Vector_c> flange = models().GetAxisPoints(parts[2]);
        // The flange must still meet the web at both ends: its start at the lower corner of the
        // upright edge, its end at the tip under the rafter.
        for (const auto& [end, corner] : {std::pair(0, 2), std::pair(1, 1)})
            EXPECT_LT(geometry::Distance(flange[size_t(end)], web[size_t(corner)].p), 0.1) << levels;
    }
}

// The gate's lintel and the beam at the eaves both lie at 4660, 340 under the level. The level
// rises by 600, and the beam between the main columns goes to 5260. The lintel stays, although the
// gate's posts, which pass the eaves and end at 5700, become longer and end at 6300.
TEST_F(OtherLevels, AGateKeepsItsHeightCloseUnderTheEaves) {
    Type("0 12000", "x");
    Type("0 6000", "y");
    Type("0 5000");
    for (const std::string x : {"3500,", "8500,"}) Beam("HEA160", x + "0,0", x + "0,5700");
    Beam("IPE160", "3500,0,4660", "8500,0,4660");
    for (const std::string x : {"0,", "12000,"}) Beam("HEA240", x + "6000,0", x + "6000,5000");
    Beam("IPE160", "0,6000,4660", "12000,6000,4660");  // at the eaves
    Type("0 5600");
    EXPECT_EQ(Heights(), (Heights_t{{0, 6300}, {0, 6300}, {4660, 4660}, {0, 5600}, {0, 5600}, {5260, 5260}}));
}

// First the cellar's floor goes from -2800 to -3000, then the ground level from 0 to 200 as well.
// The window near the ground keeps its sill at -1020 in both cases. The one deeper down, at -1900,
// goes with the cellar's floor by 200 to -2100.
TEST_F(OtherLevels, WindowsOfACellarStayAtTheGroundWhenItGetsDeeperOrHigher) {
    Type("-2800 2800 3000");
    Do({"answer \"Objects outside\" 1"});
    Wall("2580*250", "0:0:-2800", "6000:0:-2800");
    // The x is given without its last two digits, which are put behind it here: "10" becomes 1000
    // and 1090. The four points run round the opening from sill to head, and the cut is made in
    // the first part, the wall.
    const auto cut = [](const std::string& x, const std::string& sill, const std::string& head) {
        const std::string from = x + "00:0:", to = x + "90:0:";
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)) + " posc#" +
            from + sill + ';' + to + sill + ';' + to + head + ';' + from + head});
    };
    cut("10", "-1020", "-420");
    cut("30", "-1900", "-700");  // on a slope, where the cellar looks out over the ground
    for (const std::string levels : {"-3000 3000 3000", "-3000 3200 3000"}) {
        Type(levels);
        std::vector<int> sills;
        for (const int id : productmodel::Structural().ObjectIds(DB_ANTIMATERIAL)) {
            geometry::Extrema_c box;
            constexpr int global = 3;
            EXPECT_TRUE(models().GetExtrema(id, global, box));
            sills.push_back(int(std::lround(box.min.z)));
        }
        EXPECT_EQ(sills, (std::vector{-1020, -2100})) << levels;
    }
}

// Only the cellar's wall follows its floor from -2800 to -3000. The shaft's base at -1450 lies
// about halfway down and its walls stand on that, touching the cellar's wall, yet they belong to
// the ground, whose level 0 is unchanged.
TEST_F(OtherLevels, ALightShaftStaysAtTheGroundWhenItsCellarGetsDeeper) {
    Type("-2800 2800");
    Do({"answer \"Objects outside\" 1"});
    Wall("2580*250", "0:0:-2800", "0:6000:-2800");
    Slab("150", {"-125,1850,-1450", "-1075,1850,-1450", "-1075,3350,-1450", "-125,3350,-1450"});
    Wall("1350*150", "-1000:1850:-1450", "-1000:3350:-1450");
    Wall("1350*150", "-125:1925:-1450", "-925:1925:-1450");
    const Heights_t before = Heights();
    Type("-3000 3000");
    Heights_t expected = before;
    expected[0] = {-3000, -3000};
    EXPECT_EQ(Heights(), expected);
}

// The cellar goes down by 1000 and its wall with it. The duct beside it starts at -900 and reaches
// the wall at x = -125. Its walls must neither go down nor become higher, which is why a profile
// is compared besides the heights.
TEST_F(OtherLevels, ADuctJustUnderTheGroundStaysThereWhenTheCellarBesideItGetsDeeper) {
    Type("0 5000", "y");
    Type("-3500 3500");
    Do({"answer \"Objects outside\" 1"});
    Wall("3500*250", "0:0:-3500", "0:5000:-3500");
    Slab("200", {"-2000,1950,-900", "-125,1950,-900", "-125,3050,-900", "-2000,3050,-900"});
    Wall("900*150", "-2000:2025:-900", "-125:2025:-900");
    Wall("900*150", "-2000:2975:-900", "-125:2975:-900");
    const Heights_t before = Heights();
    const std::string duct = Profile(2);
    Type("-4500 4500");
    Heights_t expected = before;
    expected[0] = {-4500, -4500};
    EXPECT_EQ(Heights(), expected);
    EXPECT_EQ(Profile(2), duct);
}

// The pit between x = 12000 and 17000 goes from -4500 to -5500, with its walls and the deck
// between them. Footing, walls, pile and basin stand outside it at their own depths and must stay,
// even the wall that runs on in one line with that of the pit.
TEST_F(OtherLevels, WhatStandsInTheGroundStaysThereWhenThePitBesideItGetsDeeper) {
    Type("0 12000 5000", "x");
    Type("-4500 4500");
    const std::string outside = "answer \"Objects outside\" 1";  // the work area
    Do({outside});
    Wall("4500*400", "12000:0:-4500", "17000:0:-4500");
    Do({outside});
    Wall("4500*400", "12000:5000:-4500", "17000:5000:-4500");
    Slab("200", {"12000,400,-1200", "17000,400,-1200", "17000,5000,-1200", "12000,5000,-1200"});  // a deck between both walls
    Heights_t expected = Heights();
    // At this point only the pit's three parts exist, each flat in its reference points, so low
    // and high are the same. The deck, for example, goes from -1200 to -2200.
    for (auto& [low, high] : expected) low = high = low - 1000;
    Do({"action StripFootingProperties", "set diaConcreteStripFooting profile 400*1200", "push diaConcreteStripFooting ok",
        "action CreateStripFooting", "keyin !0,2500,-800", "keyin !4000,2500,-800", "keyin !4000,2500,-800", "action Interrupt"});
    Wall("2300*300", "0:2500:-800", "4000:2500:-800");
    Do({"action ConcreteColumnProperties", "set diaConcreteColumn profile D300", "set diaConcreteColumn bottom -8000",
        "set diaConcreteColumn top -1200", "push diaConcreteColumn ok", outside, "action CreateConcreteColumn", "keyin 1000,2500",
        "action Interrupt"});                                                               // a pile below it
    Wall("2300*300", "6000:0:-800", "12000:0:-800");                                        // in one line with that of the pit
    Slab("300", {"6000,1000,-900", "9600,1000,-900", "9600,3400,-900", "6000,3400,-900"});  // a basin
    Wall("1500*250", "6000:1125:-900", "9600:1125:-900");
    const Heights_t all = Heights();
    // The parts from the fourth on stand outside the pit and are expected just as they were drawn.
    expected.insert(expected.end(), all.begin() + 3, all.end());
    Type("-5500 5500");
    EXPECT_EQ(Heights(), expected);
}

// Each footing ends 30 below its terrace. When the level 0 is lowered to -300 the two that belong
// to it go down by 300 with their whole thickness, the deep one from -1130, -30 to -1430, -330.
// When -1000 becomes -1300 only the first moves, though the deep one's underside lies below that
// level too.
TEST_F(OtherLevels, FootingsOnTerracesKeepTheirThicknessWhicheverLevelChanges) {
    const auto block = [](const std::string& x, int bottom, int top) {
        Do({"action PadFootingProperties", "set diaConcretePadFooting profile 1200*1200",
            "set diaConcretePadFooting top " + std::to_string(top), "set diaConcretePadFooting bottom " + std::to_string(bottom),
            "push diaConcretePadFooting ok", "action CreatePadFooting", "keyin " + x + ",0", "action Interrupt"});
    };
    Type("-1000 1000 1000 4000");
    Do({"answer \"Objects outside\" 1"});
    block("0", -1830, -1030);
    block("5000", -830, -30);
    block("9000", -1130, -30);  // deeper than the terrace below it
    block("12000", 170, 970);
    Type("-1000 700 1300 4000");  // the level 0 lies lower
    EXPECT_EQ(Heights(), (Heights_t{{-1830, -1030}, {-1130, -330}, {-1430, -330}, {170, 970}}));
    // Tops 30 under a level must count as belonging to it, so the message may not say that they
    // lie on no line.
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_EQ(told.find("lie on no line"), told.npos) << told;
    Type("-1000 1000 1000 4000");
    Type("-1300 1300 1000 4000");  // that of the first one
    EXPECT_EQ(Heights(), (Heights_t{{-2130, -1330}, {-830, -30}, {-1130, -30}, {170, 970}}));
}

// A cut has to follow the part it is made in, or the end of it where it sits. Changing the
// basement below leaves all five alone. When 4000 becomes 4300 and 8000 becomes 8300, the girder's
// seat goes up with the girder, the notch at the head with the head, and the one at 900 stays near
// the foot.
TEST_F(OtherLevels, PocketsAndNotchesGoWithTheirPart) {
    const auto column = [](const std::string& x, const std::string& profile, int bottom, int top) {
        Do({"action ConcreteColumnProperties", "set diaConcreteColumn profile " + profile,
            "set diaConcreteColumn bottom " + std::to_string(bottom), "set diaConcreteColumn top " + std::to_string(top),
            "push diaConcreteColumn ok", "action CreateConcreteColumn", "keyin " + x + ",0", "action Interrupt"});
        return productmodel::Structural().ObjectIds(DB_PART).back();
    };
    // A column serves as the cutting body and is deleted once the cut is made, so that no extra
    // part stays behind in the model. The cuts are then found as objects of their own type.
    const auto cut = [&column](int part, const std::string& x, int bottom, int top) {
        const int cutter = column(x, "300*300", bottom, top);
        Do({"run acmd_create_cut_with_part \"\" obj#" + std::to_string(part) + " obj#" + std::to_string(cutter)});
        models().DeleteObject(cutter);
    };
    Type("0 9000 5000", "x");
    Type("-3500 3500 4000 4000");
    const int footing = column("0", "2000*2000", -1000, 0), mast = column("9000", "600*600", 0, 8000);
    Beam("HEA300", "9000,0,4000", "14000,0,4000");
    cut(footing, "0", -700, 50);
    cut(footing, "700", -1000, 0);  // all through
    cut(mast, "9200", 900, 1200);
    cut(mast, "9200", 3600, 4000);  // the seat of a girder
    cut(mast, "9200", 7700, 8000);
    const Heights_t before = SolidHeights(DB_ANTIMATERIAL);
    EXPECT_EQ(before, (Heights_t{{-700, 50}, {-1000, 0}, {900, 1200}, {3600, 4000}, {7700, 8000}}));
    // The basement goes down twice and then back to where it was, with the cuts compared each
    // time, so that small shifts can't add up unseen.
    for (const std::string levels : {"-4100 4100 4000 4000", "-4500 4500 4000 4000", "-3500 3500 4000 4000"}) {
        Type(levels);
        EXPECT_EQ(SolidHeights(DB_ANTIMATERIAL), before) << levels;
    }
    Type("-3500 3500 4300 4000");
    EXPECT_EQ(SolidHeights(DB_ANTIMATERIAL), (Heights_t{{-700, 50}, {-1000, 0}, {900, 1200}, {3900, 4300}, {8000, 8300}}));
}

// The base goes down from -5000 to -5400. The wall becomes 400 higher and still ends at -250 under
// the cover. The pipes' openings go with the base, from -2500 to -2900 and from -3300 to -3700.
// The chamber's slab goes down by 400 too, and its wall must grow to reach the cover.
TEST_F(OtherLevels, PipesThroughADeeperShaftGoWithItsBaseAndTheChamberBesideItReachesItsCover) {
    Type("-5000 5000");
    Do({"answer \"Objects outside\" 1"});
    Wall("4750*300", "6000:0:-5000", "6000:4000:-5000");
    // The first point's x is already in the macro text, so the argument begins with its y, while
    // the other three points bring their own x of 6000.
    const auto cut = [](const std::string& pipe) {
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)) +
            " posc#6000:" + pipe});
    };
    cut("600:-2500;6000:900:-2500;6000:900:-2200;6000:600:-2200");
    cut("2000:-3300;6000:2300:-3300;6000:2300:-3000;6000:2000:-3000");
    Slab("300", {"6300,-300,-4000", "8600,-300,-4000", "8600,4300,-4000", "6300,4300,-4000"});
    Slab("250", {"-300,-300,0", "8600,-300,0", "8600,4300,0", "-300,4300,0"});
    Wall("3750*300", "8300:0:-4000", "8300:4000:-4000");
    Type("-5400 5400");
    EXPECT_EQ(SolidHeights(DB_ANTIMATERIAL), (Heights_t{{-2900, -2600}, {-3700, -3400}}));
    EXPECT_EQ(SolidHeights(DB_PART), (Heights_t{{-5400, -250}, {-4700, -4400}, {-250, 0}, {-4400, -250}}));

    // This opening is drawn after the base has gone down, at its own depth. When the base returns
    // to -5000 the first two openings rise by 400 and this one stays, so the message must tell
    // that some went and some did not.
    cut("1200:-1500;6000:1500:-1500;6000:1500:-1200;6000:1200:-1200");  // comes from the street
    Type("-5000 5000");
    EXPECT_EQ(SolidHeights(DB_ANTIMATERIAL), (Heights_t{{-2500, -2200}, {-3300, -3000}, {-1500, -1200}}));
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("have gone with their floor, and others have stayed: "), std::string::npos) << told;
}

// Fifteen steps of 200 lead to 3000, and at 3150 each must be 210. The balusters have to stand on
// their treads again and the rail keep its 921 above each of them, though the rail is a single
// part with a corner over every step.
TEST_F(OtherLevels, BalustersAndTheRailOfASpiralStairStandOnItsTreadsAsBefore) {
    Type("0 3000");
    constexpr int steps = 15, thickness = 8;
    // Turns by 25 degrees for each step round the centre at (3000, 3000). The parameter aside is a
    // further angle in degrees, so -12 and 12 give the two edges of a tread.
    const auto at = [](int step, double radius, double aside, double z) {
        const double turn = (step * 25 + aside) * M_PI / 180;
        return tools::FormatText("%.3f,%.3f,%.1f", 3000 + radius * std::cos(turn), 3000 + radius * std::sin(turn), z);
    };
    for (int i = 1; i <= steps; ++i) {
        const double under = 200 * i - thickness;
        Outline("CreateContourPlate", {at(i, 90, -12, under), at(i, 1000, -12, under), at(i, 1000, 12, under), at(i, 90, 12, under)});
        Beam("CHS26.9*2.6", at(i, 960, 0, 200 * i), at(i, 960, 0, 200 * i + 900));
    }
    Do({"action PartProperties", "set part_attrib profile CHS42.4*2.6", "push part_attrib ok", "action CreatePolybeam"});
    for (int i = 1; i <= steps; ++i) Do({"keyin !" + at(i, 960, 0, 200 * i + 921)});
    Do({"keyin !" + at(steps, 960, 0, 200 * steps + 921), "action Interrupt"});
    Type("0 3150");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // A tread and a baluster for each step and the rail at the end make 31 parts. Step i therefore
    // has its baluster at index 2 * i - 1, counted from 0.
    ASSERT_EQ(parts.size(), size_t(2 * steps + 1));
    for (int i = 1; i <= steps; ++i) {
        EXPECT_NEAR(models().GetReferenceLine(parts[size_t(2 * i - 1)]).front().z, 210 * i, 0.01) << i;
        EXPECT_NEAR(model::store::Db().Get<db_part_s>(parts.back())->contour.at(size_t(i - 1)).p.z, 210 * i + 921, 0.01) << i;
    }
}

// The floor rises from 3048 to 3111.5, and both openings move by the same 63.5, which binary
// fractions give with a tiny difference between the two. That must not count as some having gone
// and others not, so no opening is singled out in the message.
TEST_F(OtherLevels, WindowsThatAllGoWithTheirFloorAreNotNamed) {
    Type("0 3048 3048");
    Wall("3000*300", "0:0:3048", "6000:0:3048");
    for (const auto& [x, sill] : {std::pair("1", "3911.6;"), {"3", "4089.4;"}}) {  // both move by 63.5 mm, but for the last digit
        const std::string from = std::string(x) + "000:0:", to = std::string(x) + "800:0:";
        Do({"run acmd_create_cut_with_polygon \"\" obj#" + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0)) + " posc#" +
            from + sill + to + sill + to + "5000;" + from + "5000"});
    }
    Type("0 3111.5 3048");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("Parts went along"), told.npos) << told;
    EXPECT_EQ(told.find("have gone with their floor"), told.npos) << told;
}

// First the cellar goes from -3000 to -4000, and only its slab may move. Then the level 3900
// becomes 4200. The rack has beams on it and goes up by 300, but the hall's columns, the bracket
// at 5500 and the crane's beam stay.
TEST_F(OtherLevels, ADeeperCellarLeavesTheHallBesideItAsItIs) {
    Type("0 18000 7000 3600", "y");
    Type("-3000 3000 3900 4100");
    Do({"answer \"Objects outside\" 1"});
    const auto frame = [](const std::string& x) {
        for (const std::string y : {",0,", ",18000,"}) Beam("HEA300", x + y + "0", x + y + "8000");
        Beam("HEA300", x + ",18000,5500", x + ",17100,5500");
        for (const std::string y : {",25000,", ",28600,"}) Beam("HEA200", x + y + "0", x + y + "5500");  // a rack in the same lines
        for (const std::string z : {"3900", "5500"}) Beam("HEA160", x + ",25000," + z, x + ",28600," + z);
    };
    frame("0");
    frame("6000");
    Beam("HEB300", "0,17250,5800", "6000,17250,5800");  // of a crane
    Heights_t expected = Heights();
    for (const std::string level : {"0", "-3000"})
        Slab("250", {"0,0," + level, "6000,0," + level, "6000,9000," + level, "0,9000," + level});
    expected.insert(expected.end(), {{0, 0}, {-4000, -4000}});
    Type("-4000 4000 3900 4100");
    EXPECT_EQ(Heights(), expected);
    // Each frame has seven parts: two columns, the bracket, two posts and two beams of the rack. A
    // remainder above 2 thus picks the rack and leaves out the bracket, which also lies at 5500.
    // Feet at 0 stay there.
    for (size_t i = 0; i < expected.size(); ++i)
        if (expected[i].second == 3900 || (expected[i].second == 5500 && i % 7 > 2)) {
            expected[i].first += expected[i].first > 0 ? 300 : 0;
            expected[i].second += 300;
        }
    Type("-4000 4000 4200 3800");
    EXPECT_EQ(Heights(), expected) << "only the rack has a floor there";
}

// Eighteen risers of 3300 / 18 = 183.3 become 190 at 3420, with a going of 270. The stringer and
// the three rails beside the steps must take on the slope 190 / 270, though they begin and end at
// other places than the steps do.
TEST_F(OtherLevels, WhatRunsAlongAStairStaysParallelToItsSteps) {
    Type("0 3300 3300");
    // The height on the stair's slope for a given y, as 550 / 810 is the same as 183.3 / 270. The
    // last parameter lifts a point above that slope, which keeps the rails parallel to it.
    const auto place = [](const std::string& x, double y, double above) {
        return x + ',' + std::to_string(y) + ',' + std::to_string(3300 - (y - 1565) * 550 / 810 + above);
    };
    for (int step = 1; step < 18; ++step) Beam("PL30*270", place("500", 1565 + 270 * step, 0), place("1220", 1565 + 270 * step, 0));
    Beam("UPN220", "500,1700,3165", "500,6361.0909,0");
    for (const double above : {440., 740., 1070.}) Beam("SHS40*4", place("500", 1800, above), place("500", 6100, above));
    Type("0 3420 3180");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    for (size_t i = 17; i < parts.size(); ++i) {
        const std::vector<Vector_c> ends = models().GetAxisPoints(parts[i]);
        EXPECT_NEAR((ends[0].z - ends[1].z) / (ends[1].y - ends[0].y), 190. / 270, 1e-5) << i;
    }
    EXPECT_NEAR(models().GetAxisPoints(parts[17])[1].z, 0, 0.1) << "it stands on its floor";
}

// The truss climbs 3000 over its 24000, from the level 4000 to 7000, and then 3800 when that
// becomes 7800. Both chords must take the new slope and remain 2400 apart. The cases differ in
// which chord ends on the levels and in where the chords are spliced.
TEST_F(OtherLevels, ATrussThatSlopesFromLevelToLevelTurnsAndStaysAsDeep) {
    const auto at = [](int x, int above) { return std::to_string(x) + ",0," + std::to_string(4000 + x / 8 + above); };
    struct Truss_s {
        std::vector<int> chords;  // from the lower one, which ends on the levels, or the upper one
        std::vector<int> pieces;
    };
    for (const auto& [chords, pieces] : {Truss_s{{0, 2400}, {0, 24000}}, {{0, 2400}, {0, 12000, 24000}}, {{-2400, 0}, {0, 16000, 24000}}}) {
        SCOPED_TRACE(std::to_string(chords[0]) + ' ' + std::to_string(pieces[1]));
        system.NewModel("truss" + std::to_string(chords[1]) + std::to_string(pieces[1]));
        Type("0 24000", "x");
        Type("0 2500", "y");
        Type("0 4000 3000 5000");
        for (const int chord : chords)
            for (size_t i = 1; i < pieces.size(); ++i) Beam("SHS120*6.3", at(pieces[i - 1], chord), at(pieces[i], chord));
        for (int x = 0; x <= 24000; x += 3000) Beam("SHS80*5", at(x, chords[0]), at(x, chords[1]));
        Type("0 4000 3800 4200");
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            const std::vector<Vector_c> ends = models().GetAxisPoints(id);
            const bool isPost = std::abs(ends[0].x - ends[1].x) < 1;
            for (const Vector_c& end : {ends[0], ends[1]}) {
                // The height above the new line from 4000 to 7800; at x = 12000 that line is at
                // 5900. Each end must lie on one of the two chords, so the distance to the nearer
                // one has to be 0.
                const double out = end.z - 4000 - end.x * 3800 / 24000;
                EXPECT_NEAR(std::min(std::abs(out - chords[0]), std::abs(out - chords[1])), 0, 0.5) << end.x << ' ' << end.z;
            }
            // Only the upright posts are held to the length of 2400. Pieces of the chords pass
            // this check whatever their length.
            EXPECT_TRUE(!isPost || std::abs(std::abs(ends[0].z - ends[1].z) - 2400) < 0.5);
        }
    }
}

// The ramp rises 1500 over 12000 and then 1740. A point of it must therefore go up by 240 * x /
// 12000, which is x / 50, so the gratings and the railing are lifted more the farther up they lie.
// The railing is drawn in the second run alone.
TEST_F(OtherLevels, ARampTakesItsGratingsAndRailingAlong) {
    const auto at = [](int x, int y, int above) {
        return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(x / 8 + above);
    };
    for (const bool hasRailing : {false, true}) {
        SCOPED_TRACE(hasRailing);
        system.NewModel(hasRailing ? "with railing" : "ramp");
        Type("0 12000", "x");
        Type("0 1500", "y");
        Type("0 1500 3000");
        for (const int y : {0, 1500}) Beam("UPN200", at(0, y, -100), at(12000, y, -100));
        for (int x = 0; x < 12000; x += 2400)
            Outline("CreateContourPlate", {at(x, 0, 0), at(x + 2392, 0, 0), at(x + 2392, 1500, 0), at(x, 1500, 0)});
        for (int x = 800; hasRailing && x < 12000; x += 1600) Beam("SHS40*4", at(x, -60, -100), at(x, -60, 1100));
        if (hasRailing) Beam("SHS40*4", at(800, -60, 1100), at(10400, -60, 1100));
        const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
        std::vector<geometry::Extrema_c> before;
        for (const int id : parts) models().GetExtrema(id, 0, before.emplace_back());
        Type("0 1740 2760");
        for (size_t i = 0; i < parts.size(); ++i) {
            geometry::Extrema_c now;
            models().GetExtrema(parts[i], 0, now);
            // On a rising part the lowest point is also the one with the smallest x, and the
            // highest has the largest. At x = 6000, for example, 120 is expected. The tolerance
            // allows for the small turn of the profiles.
            EXPECT_NEAR(now.min.z - before[i].min.z, before[i].min.x / 50, 2) << i;
            EXPECT_NEAR(now.max.z - before[i].max.z, before[i].max.x / 50, 2) << i;
        }
    }
}

// The girders hang 150 or 250 under a level before any floor lies on them. That they are equal
// must be enough to tie them to it: 2850 goes to 3150 with 3000 going to 3300. In the last two
// cases the mezzanine at 2600 is as near or nearer from below, and must not be the one they
// follow.
TEST_F(OtherLevels, EqualGirdersThatHangUnderALevelGoWithItThoughNothingLiesAcrossThemYet) {
    struct Case_s {
        std::string levels, typed;
        std::vector<int> girders, expected;  // on each line
    };
    for (const auto& [levels, typed, girders, expected] :
         {Case_s{"0 3000 3000", "0 3300 2700", {2850, 2850, 2850}, {3150, 3150, 3150}},
          {"0 3000 3000", "0 3300 2700", {2750, 2750}, {3050, 3050}},
          {"0 2600 400 1500", "0 2400 600 1500", {2600, 2850, 2850}, {2400, 2850, 2850}},  // the first one is a mezzanine
          {"0 2600 400 1500", "0 2600 600 1300", {2600, 2750, 2750}, {2600, 2950, 2950}}}) {
        SCOPED_TRACE(levels + " at " + std::to_string(girders.back()));
        // The levels typed are part of the name since the same girder height occurs twice: two
        // digits of them tell "0 3300" from "0 2400".
        system.NewModel("hall" + std::to_string(girders.back()) + typed.substr(2, 2));
        Type(std::string("0") + (girders.size() > 2 ? " 2*6000" : " 6000"), "x");
        Type("0 5000", "y");
        Type(levels);
        for (size_t i = 0; i < girders.size(); ++i) {
            const std::string x = std::to_string(6000 * i), z = std::to_string(girders[i]);
            Beam("IPE200", x + ",0," + z, x + ",5000," + z);
        }
        for (size_t i = 0; i < girders.size(); ++i)
            for (const std::string y : {",0,", ",5000,"})
                Beam("HEA200", std::to_string(6000 * i) + y + '0', std::to_string(6000 * i) + y + "4500");
        Type(typed);
        const Heights_t heights = Heights();
        for (size_t i = 0; i < girders.size(); ++i) EXPECT_EQ(heights[i].first, expected[i]) << i;
    }
}

// The head level goes from 9000 to 10000, and the legs keep their ends in plan, leaning 450 over
// the greater height. At the level of 5000 they are then 225 from their feet and not 250, so the
// braces that end there must go to 225 on the left and 3775 on the right.
TEST_F(OtherLevels, BracesOnBothSidesOfALevelStayOnTheLegsThatLeanMore) {
    Type("0 5000 4000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("SHS150*8", "0,0,0", "450,0,9000");
    Beam("SHS150*8", "4000,0,0", "3550,0,9000");
    Beam("L70*70*7", "0,0,0", "3750,0,5000");
    Beam("L70*70*7", "250,0,5000", "3550,0,9000");
    Type("0 5000 5000");
    const std::vector<int> x = Ends(&Vector_c::x);
    EXPECT_EQ(x, (std::vector{0, 450, 4000, 3550, 0, 3775, 225, 3550}));
}

// The steel was moved up by 200 by hand before the level 3000 was typed as 3200. It is already
// where the new levels put it, at 3200 and 4400, so only the slab still has to rise. Moving
// everything by 200 would lift the steel twice.
TEST_F(OtherLevels, ADeckThatWasBroughtUpBeforeStaysWhereOnlyItsSlabHasToFollow) {
    Type("0 3000 1200");
    Slab("300", {"-400,-400,3000", "6400,-400,3000", "6400,400,3000", "-400,400,3000"});
    for (const std::string x : {"0,0,", "6000,0,"}) Beam("HEA180", x + "3000", x + "4200");
    Beam("HEB240", "0,0,4200", "6000,0,4200");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 4u);
    std::string steel;
    for (size_t i = 1; i < parts.size(); ++i) steel += ' ' + std::to_string(parts[i]);
    Do({"objects" + steel, "action MoveTranslate", "set Move dz 200", "push Move dia_move_apply", "push Move dia_move_ok"});
    Type("0 3200 1200");
    EXPECT_EQ(Heights(), (Heights_t{{3200, 3200}, {3200, 4400}, {3200, 4400}, {4400, 4400}}));
}

// The pieces end 200 above the floors, at 3200 and 6200. The new level 3200 is just where the
// joint lay, but the joint must go up to 3400 and not count as built on the new level.
TEST_F(OtherLevels, ColumnsInPiecesGoOnAsHighAboveTheFloorsAsTheseRise) {
    Type("0 3000 3000");
    Beam("HEA180", "0,0,0", "0,0,3200");
    Beam("HEA180", "0,0,3200", "0,0,6200");
    for (const std::string z : {"3000", "6000"}) Beam("HEB240", "0,0," + z, "6000,0," + z);
    Type("0 3200 3000");
    EXPECT_EQ(Heights(), (Heights_t{{0, 3400}, {3400, 6400}, {3200, 3200}, {6200, 6200}}));
}

// The walls stand on the ground outside the grid and end at 1000 under a 200 thick slab. With the
// slab at 1350 they must be 1150 high. Heights shows only that their feet stay at 0, so the height
// is read from the profile.
TEST_F(OtherLevels, WallsOfADockBesideTheHallGetAsHighAsItsSlabAndStayOnTheGround) {
    Type("0 6000", "x");
    Type("0 6000", "y");
    Type("0 1200 3600");
    for (const std::string x : {"6430", "8570"}) Wall("1000*250", x + ":1000:0", x + ":5000:0");
    Slab("200", {"6300,800,1200", "8700,800,1200", "8700,5200,1200", "6300,5200,1200"});
    Type("0 1350 3450");
    EXPECT_EQ(Heights(), (Heights_t{{0, 0}, {0, 0}, {1350, 1350}}));
    EXPECT_EQ(model::store::Db().Get<db_part_s>(productmodel::Structural().ObjectIds(DB_PART)[0])->profile, "1150*250");
}

// The ramp leads from 3200 to 6400 beside the girder and is at 5760 where it passes the girder's
// end. The girder and its columns must still go with their own level, to 6600, and not take part
// in the ramp's slope.
TEST_F(OtherLevels, AGirderBesideTheTopOfARampGoesWithItsFloor) {
    Type("0 5*5000", "x");
    Type("0 16000", "y");
    Type("0 3200 3200");
    for (const std::string y : {"0", "16000"}) Beam("HEB300", "20000," + y + ",0", "20000," + y + ",6400");
    Beam("HEB700", "20000,0,6400", "20000,16000,6400");
    const auto onRamp = [](int i) { return std::to_string(5000 * i) + ",16000," + std::to_string(3200 + 640 * i); };
    for (int i = 0; i < 5; ++i) Beam("IPE330", onRamp(i), onRamp(i + 1));
    Type("0 3200 3400");
    const Heights_t heights = Heights();
    EXPECT_EQ(Heights_t(heights.begin(), heights.begin() + 3), (Heights_t{{0, 6600}, {0, 6600}, {6600, 6600}}));
}

// The platform goes down from 3400 to 3200. The canopy lies at 3600, only 200 above the old level,
// but behind another wall and without touching the platform, so its arms, its edge beam and the
// tie stay.
TEST_F(OtherLevels, AnotherPlatformLeavesTheCanopyBehindItsWall) {
    Type("0 6000", "x");
    Type("0 3*6000", "y");
    Type("0 3400 1500");
    for (const std::string x : {"1200", "4800"}) Beam("IPE400", x + ",1000,3400", x + ",5000,3400");
    for (const std::string y : {"0", "6000", "12000", "18000"}) Beam("HEA200", "6000," + y + ",0", "6000," + y + ",4900");
    for (const std::string y : {"6000", "12000", "18000"}) Beam("IPE200", "6000," + y + ",3600", "8400," + y + ",3600");
    Beam("UPE200", "8350,12000,3600", "8350,18000,3600");
    Beam("D25", "6000,12000,4500", "8100,12000,3600");
    Type("0 3200 1700");
    // Built up by resizing in the order of drawing: two platform beams, four columns up to index
    // 5, then the three arms and the edge beam up to index 9, and the tie last.
    Heights_t expected{{3200, 3200}, {3200, 3200}};
    expected.resize(6, {0, 4900});
    expected.resize(10, {3600, 3600});
    expected.emplace_back(3600, 4500);
    EXPECT_EQ(Heights(), expected);
}

// The level named PLATFORM at 3400 is dropped, while MEZZ goes from 3000 to 3200. The posts end at
// 3004 and rise to 3204, so the beam that lies on them must rise by the same 200 to 3600 rather
// than stay where its own level was.
TEST_F(OtherLevels, APlatformStaysOnItsPostsThoughItsLevelIsTakenOut) {
    // Types the names of the levels together with their heights, which Type can't do. The names
    // show which level is gone.
    const auto type = [](const std::string& heights, const std::string& names) {
        Do({"action SelectAll", "action CreateGrid", "push dia_grid_dialog grid_get", "set dia_grid_dialog chkbutMagnetic_1 1",
            "set dia_grid_dialog dia_grid_zcoord \"" + heights + '"', "set dia_grid_dialog dia_grid_ztext \"" + names + '"',
            "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify"});
    };
    type("0 3000 400 1400", "+0 MEZZ PLATFORM EAVE");
    Do({"action FitWorkArea"});
    for (const std::string x : {"0", "6000"}) Beam("HEA200", x + ",0,0", x + ",0,4800");
    for (const std::string x : {"1200", "4800"}) Beam("SHS150*8", x + ",1200,0", x + ",1200,3004");
    Beam("IPE400", "1000,1200,3400", "5000,1200,3400");
    type("0 3200 1600", "+0 MEZZ EAVE");
    EXPECT_EQ(Heights(), (Heights_t{{0, 4800}, {0, 4800}, {0, 3204}, {0, 3204}, {3600, 3600}}));
}

// The lower level goes from 0 to 200, and the beam and the pile heads at -300 with it. Piles alone
// keep their tips at -9000 and grow longer. With a slab at that depth it is a cellar, which goes
// up whole and keeps its depth, so the tips come to -8800.
TEST_F(OtherLevels, PilesKeepTheirTipsAndACellarItsDepth) {
    for (const bool isCellar : {false, true}) {
        Type("0 6000");
        Do({"answer \"Objects outside\" 1"});
        for (const std::string x : {"0", "6000"}) Beam("HEB300", x + ",0,-9000", x + ",0,-300");
        Beam("HEB300", "0,0,-300", "6000,0,-300");
        if (isCellar) Do({"answer \"Objects outside\" 1"});
        if (isCellar) Slab("300", {"0,0,-9000", "6000,0,-9000", "6000,6000,-9000", "0,6000,-9000"});
        Type("200 5800");
        const int tip = isCellar ? -8800 : -9000;
        Heights_t expected{{tip, -100}, {tip, -100}, {-100, -100}};
        if (isCellar) expected.emplace_back(tip, tip);
        EXPECT_EQ(Heights(), expected);
        // Both runs share one model, so the parts are cleared away to let the indices begin at 0
        // again.
        EXPECT_TRUE(models().DeleteObjects(productmodel::Structural().ObjectIds(DB_PART)));
    }
}

// The bridge slopes from the level of 11400 down to 9410, close above the beam at 9000. The beam
// must move by what is typed for its level, 200 down or up, and not be drawn into the bridge's
// slope, whose upper end stays.
TEST_F(OtherLevels, ABeamUnderASlopingBridgeLiesAsHighAsItsLevelIsTyped) {
    Type("0 2*10000", "x");
    Type("0 6000", "y");
    for (const int way : {-200, 200}) {
        Type("0 9000 2400");
        for (const std::string y : {"0", "6000"}) Beam("HEA240", "20000," + y + ",0", "20000," + y + ",9000");
        Beam("IPE330", "20000,0,9000", "20000,6000,9000");
        Beam("IPE400", "0,3000,11400", "20300,3000,9410");
        Type("0 " + std::to_string(9000 + way) + ' ' + std::to_string(2400 - way));
        const Heights_t heights = Heights();
        EXPECT_EQ(Heights_t(heights.begin(), heights.begin() + 3), (Heights_t{{0, 9000 + way}, {0, 9000 + way}, {9000 + way, 9000 + way}}));
        EXPECT_TRUE(models().DeleteObjects(productmodel::Structural().ObjectIds(DB_PART)));
    }
}

// The girder lies at 2800, and the gate's posts reach up to 2500, so their heads rise by 1000 like
// the girder. The lintel between them at 2300 marks the height of the gate and must stay, though
// it is just 200 below those heads.
TEST_F(OtherLevels, TheLintelOfAGateStaysThoughItsPostsReachUpToTheGirder) {
    Type("0 9200", "x");
    Type("0 3000");
    for (const std::string x : {"0", "9200"}) Beam("SHS200*5", x + ",0,0", x + ",0,2800");
    Beam("IPE400", "0,0,2800", "9200,0,2800");
    for (const std::string x : {"6100", "9000"}) Beam("SHS140*5", x + ",0,0", x + ",0,2500");
    Beam("IPE200", "6100,0,2300", "9000,0,2300");
    Type("0 4000");
    EXPECT_EQ(Heights(), (Heights_t{{0, 3800}, {0, 3800}, {3800, 3800}, {0, 3500}, {0, 3500}, {2300, 2300}}));
}

// Three columns stand on walls at 3000 and go up as a whole by 600. The door's posts stand on the
// ground and only grow, from 8500 to 9100. The header at 5400 hangs on these posts, so it stays
// with them instead of rising like the other columns.
TEST_F(OtherLevels, TheHeaderOfADoorStaysWithItsPostsWhenTheWallsUnderOtherColumnsGetHigher) {
    Type("0 6000", "x");
    Type("0 15000", "y");
    Type("0 3000 3600");
    Do({"answer \"Objects outside\" 1"});
    for (const std::string at : {"0,0,", "6000,0,", "0,15000,"}) Beam("HEA240", at + "3000", at + "6900");
    for (const std::string at : {"0,4500,", "0,7200,"}) Beam("SHS200*8", at + '0', at + "8500");
    Beam("IPE300", "0,4500,5400", "0,7200,5400");
    Type("0 3600 3600");
    EXPECT_EQ(Heights(), (Heights_t{{3600, 7500}, {3600, 7500}, {3600, 7500}, {0, 9100}, {0, 9100}, {5400, 5400}}));
}

// The steel lies 250 under the levels 3600 and 7200. The upper one is then typed as 6950, exactly
// the steel's own height. It must not count as built there already but go down by 250 to 6700,
// keeping its distance. Typing the second storey as 3600 again has to bring everything back.
TEST_F(OtherLevels, SteelUnderItsLevelsGoesDownWithTheRoofThoughTheNewLevelIsWhereItLay) {
    Type("0 6000", "x");
    Type("0 6000", "y");
    for (const std::string place : {"0,0,", "6000,0,", "0,6000,", "6000,6000,"}) Beam("HEA200", place + "0", place + "6950");
    for (const std::string z : {"3350", "6950"})
        for (const std::string y : {"0,", "6000,"}) Beam("IPE300", "0," + y + z, "6000," + y + z);
    const Heights_t before = Heights();
    Type("0 3600 3350");
    Heights_t lower = before;
    for (size_t column = 0; column < 4; ++column) lower[column].second = 6700;
    for (const size_t beam : {6, 7}) lower[beam] = {6700, 6700};
    EXPECT_EQ(Heights(), lower);
    Type("0 3600 3600");
    EXPECT_EQ(Heights(), before);
}

// The level under the columns goes from 3000 to 3600, while 6600 stays. The knee brace runs from a
// column at 5100 to the rafter at 7200 and may not be shortened. The three rails in a row must
// remain in one line, even though bracing ends at their height in the first bay alone.
TEST_F(OtherLevels, KneeBracesAndRowsOfRailsStayWholeWhenTheWallUnderTheirColumnsGetsHigher) {
    for (const std::string depth : {"Middle", "Behind"}) {  // beside its line, as drawn with the properties of a new model
        SCOPED_TRACE(depth);
        system.NewModel(depth);
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
        Type("0 3000 3600");
        Do({"answer \"Objects outside\" 1", "action PartProperties", "set part_attrib position_plane Middle",
            "set part_attrib position_depth " + depth, "set part_attrib rotation Top", "push part_attrib ok"});
        for (const std::string x : {"0", "6000", "12000", "18000"}) Beam("HEA240", x + ",0,3000", x + ",0,6900");
        Beam("IPE400", "0,0,6600", "0,7500,9100");
        Beam("HEA160", "0,0,5100", "0,1800,7200");  // from the column to the rafter
        for (const auto& [from, to] : {std::pair("0", "6000"), {"6000", "12000"}, {"12000", "18000"}})
            Beam("UPN200", from + std::string(",-100,6000"), to + std::string(",-100,6000"));
        Beam("L100*100*10", "0,0,3000", "6000,0,6000");  // in one bay only
        Beam("L100*100*10", "6000,0,3000", "0,0,6000");
        Type("0 3600 3000");
        const Heights_t now = Heights();
        EXPECT_EQ(now[5], (std::pair{5100, 7200}));
        // Only compares the rails with each other, whatever height they have come to: what counts
        // is that none of the row is left behind.
        EXPECT_EQ(now[6], now[7]);
        EXPECT_EQ(now[7], now[8]);
    }
}

// The walkway lies outside the last grid line, its beams at 3170, 30 under the level, and its
// plate on the level itself. All of it comes down by 300: the two arms, both channels and the
// plate, to 2870 and 2900.
TEST_F(OtherLevels, AWalkwayOutsideGetsLowerWithItsInnerBeam) {
    Type("0 9000", "x");
    Type("0 5000", "y");
    Type("0 3200 3800");
    for (const std::string x : {"0", "9000"}) Beam("HEA300", x + ",5000,0", x + ",5000,7000");
    for (const std::string x : {"0", "9000"}) Beam("IPE160", x + ",5000,3170", x + ",6350,3170");
    for (const std::string y : {"5300", "6300"}) Beam("UPN160", "0," + y + ",3170", "9000," + y + ",3170");
    Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL30", "set contour_plate_dialog position_depth Behind",
        "push contour_plate_dialog ok"});
    Outline("CreateContourPlate", {"5,5270,3200", "8995,5270,3200", "8995,6330,3200", "5,6330,3200"});
    Type("0 2900 4100");
    Heights_t expected{{0, 7000}, {0, 7000}};
    expected.resize(6, {2870, 2870});
    expected.emplace_back(2900, 2900);
    EXPECT_EQ(Heights(), expected);
}

// Three heights are typed for four names. The question must tell which names found a height and
// which one is left over, and it is announced before the push that raises it.
TEST_F(OtherLevels, AreAskedForWhereTheyAreFewerThanTheirNames) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog dia_grid_zcoord \"0 3000 3000\"",
        "set dia_grid_dialog dia_grid_ztext \"GF DECK ROOF EAVES\"", "expect \"DECK 3000, ROOF 6000. None is left for EAVES\"",
        "push dia_grid_dialog grid_modify"});
}

// The ladder has rungs at every 300 and hoops at every 800. A storey raised from 3600 to 4500
// pulls those at the level apart from those that stay, which the message has to say. Going back,
// or going lower, leaves them as drawn or closer, and then nothing is to be said.
TEST_F(OtherLevels, RungsAndHoopsOfALadderAreNamedWhereAHigherStoreyPartsThem) {
    Type("0 3600 1400");
    for (const int x : {0, 400}) Beam("PL60*10", std::to_string(x) + ",0,0", std::to_string(x) + ",0,4700");
    for (int z = 300; z <= 3600; z += 300) Beam("D20", "0,0," + std::to_string(z), "400,0," + std::to_string(z));
    Do({"action PartProperties", "set part_attrib profile PL50*6", "push part_attrib ok"});
    for (const std::string z : {"2250", "3050", "3850", "4650"})
        Do({"action CreatePolybeam", "keyin !0,0," + z, "keyin !-150,-400," + z, "keyin !0,-750," + z, "keyin !400,-750," + z,
            "keyin !550,-400," + z, "keyin !400,0," + z, "keyin !400,0," + z, "action Interrupt"});
    const auto told = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    Type("0 4500 1400");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "These rungs and hoops of ladders are farther apart now", told());
    // The last entry repeats the first after a lower storey: the ladder is then as far apart as it
    // was drawn. Measured against the closer rungs just before, that would wrongly look like
    // growing apart.
    for (const char* levels : {"0 3600 1400", "0 3000 1400", "0 3600 1400"}) {  // as drawn in the end, after closer ones
        Type(levels);
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "rungs and hoops", told()) << levels;
    }
}

// The gallery falls from 9400 to about 4256 and so passes the height of the level 4800 somewhere
// along its length. When that level becomes 5100, nothing of it may move, since no floor lies
// there beside it. What it hangs on is the girder at its upper end.
TEST_F(OtherLevels, BeamsAndDiagonalsBetweenTheChordsOfASlopingGalleryStayWhateverFloorIsAsHighFarAway) {
    for (const bool isLattice : {false, true}) {
        SCOPED_TRACE(isLattice);
        system.NewModel(isLattice ? "lattice" : "beams");
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
        Type("0 12000 12000 12000", "x");
        Type("0 5000", "y");
        Type("0 4800 4800 4400");
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        const auto place = [](double x, int y, int above = 0) {
            return tools::FormatText("%g,%d,%.3f", x, y, 9400 + above - 0.2125565 * (x - 12000));
        };
        Beam("HEB400", "12000,0,9400", "12000,5000,9400");
        for (const int y : {1200, 3800}) {
            Beam("HEA160", place(12000, y), place(25000, y));
            Beam("HEA160", place(25000, y), place(36200, y));
        }
        if (isLattice) {
            Beam("HEA160", place(12340, 1200, 2500), place(25000, 1200, 2500));
            Beam("HEA160", place(25000, 1200, 2500), place(36200, 1200, 2500));
        }
        for (int x = 14000; isLattice && x < 36000; x += 4000) {  // one of them across the splices
            Beam("SHS80*5", place(x, 1200), place(x + 2000, 1200, 2500));
            Beam("SHS80*5", place(x - 2000, 1200, 2500), place(x, 1200));
        }
        for (int x = 15200; x < 36000; x += 2000) Beam("HEA120", place(x, 1200), place(x, 3800));
        const std::vector<int> before = Ends(&Vector_c::z);
        Type("0 5100 4500 4400");
        EXPECT_EQ(Ends(&Vector_c::z), before);
        if (isLattice) continue;
        // Now the level of the girder itself comes down, from 9600 to 9200, so the whole gallery
        // must go down by 400 and keep its slope. Only the run without the lattice gets here.
        Type("0 5100 4100 4800");
        std::vector<int> lower = before;
        for (int& z : lower) z -= 400;
        EXPECT_EQ(Ends(&Vector_c::z), lower) << "it hangs on the girder, and goes as a whole";
    }
}

// The storey of 4200 has three flights of 1400 with landings between. At 4320 each must climb 1440
// and at 4800 each 1600, so the landings have to move by a third and two thirds of the change
// instead of staying or going with the nearest level.
TEST_F(OtherLevels, EqualFlightsWithLandingsBetweenThemStayEqual) {
    Type("0 4200");
    for (const int x : {2500, 3500, 5500, 6500, 8500}) {
        // Whole-number division tells to which landing a beam belongs: 2500 and 3500 both give 1
        // and so 1400, while 8500 gives 3, the floor at 4200.
        const std::string z = std::to_string(1400 * ((x + 500) / 3000)), at = std::to_string(x);
        Beam("UPN240", at + ",700," + z, at + ",2100," + z);
    }
    for (const int flight : {0, 1, 2}) {
        const auto place = [flight](int x, int y, int z) {
            return tools::FormatText("%d,%d,%d", 500 + 3000 * flight + x, y, 1400 * flight + z);
        };
        for (const int y : {1000, 1800}) Beam("UPN160", place(0, y, 0), place(2000, y, 1400));
        for (int step = 1; step < 8; ++step)
            Beam("PL6*250", place(250 * step + 125, 1036, 175 * step), place(250 * step + 125, 1764, 175 * step));
    }
    for (const int storey : {4320, 4800}) {
        Type("0 " + std::to_string(storey));
        const Heights_t heights = Heights();
        // Five landing beams come first, and each flight adds two stringers and seven treads, nine
        // parts in all. Hence the stringers of the second flight are at 14 and 15.
        for (const size_t flight : {0, 1, 2})
            for (const size_t stringer : {0, 1})
                EXPECT_EQ(heights[5 + 9 * flight + stringer], std::pair(storey / 3 * int(flight), storey / 3 * int(flight + 1)));
    }
}

// The levels 10500 and 14000 rise by 300, while 18500 stays. The rails at 13000 and 16500 belong
// to the same wall and must both rise by 300 with the ties at its corners, though the upper ones
// lie between a level that moves and one that doesn't. The splice at 12200 must not part the rails
// above it from those levels.
TEST_F(OtherLevels, AllRailsOfAWallRiseWithTheTiesBesideItThoughTheirPostIsSpliced) {
    Type("0 14000", "x");
    Type("0 4000", "y");
    Type("0 7000 3500 3500 4500 3500");
    Do({"answer \"Objects outside view depth\" 1"});
    for (const std::string place : {"0,0,", "0,4000,", "14000,0,", "14000,4000,"}) Beam("HEB300", place + "0", place + "22000");
    for (const std::string x : {"0", "14000"})
        for (const std::string z : {"10500", "14000"}) Beam("IPE200", x + ",0," + z, x + ",4000," + z);
    Beam("HEA220", "7000,4000,0", "7000,4000,12200");
    Beam("HEA220", "7000,4000,12200", "7000,4000,21500");
    for (const std::string z : {"13000", "16500"}) {
        Beam("UPN180", "0,4000," + z, "7000,4000," + z);
        Beam("UPN180", "7000,4000," + z, "14000,4000," + z);
    }
    Type("0 7000 3800 3500 4200 3500");
    // The rails were drawn last, two for each of the two heights, so the last four parts are all
    // of them.
    const Heights_t heights = Heights(), rails(heights.end() - 4, heights.end());
    EXPECT_EQ(rails, (Heights_t{{13300, 13300}, {13300, 13300}, {16800, 16800}, {16800, 16800}}));
}

// The girders fall from 4000 to 3560 and must be lifted by 300 without turning, although their
// lower end is also near the level. The cross beam they rest on goes from 3330 to 3630, and the
// trestle's posts grow by 300 while their feet stay at 0.
TEST_F(OtherLevels, TheFirstTrestleOfAGangwayGetsAsHighAsItsGirdersNeedThoughTheseEndCloseToTheirLevel) {
    for (const char* const axis : {"x", "y"}) Type("0 6000", axis);
    Type("0 4000");
    Do({"action PickWorkArea", "keyin !-1000,-1000,-1000", "keyin !18000,7000,5000", "action PartProperties",
        "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const std::string y : {"1800", "4200"}) {
        Beam("IPE500", "6500," + y + ",4000", "17500," + y + ",3560");
        Beam("HEB200", "14000," + y + ",0", "14000," + y + ",3210");
    }
    Beam("HEB240", "14000,1400,3330", "14000,4600,3330");
    Type("0 4300");
    EXPECT_EQ(Heights(), (Heights_t{{3860, 4300}, {0, 3510}, {3860, 4300}, {0, 3510}, {3630, 3630}}));
}

// The gangway's girders lie 150 above the hall's level and must rise with it, their upper end to
// 4450. The trestle under them stands on a single concrete beam at 0. That beam stays, and the
// legs, which lean inwards, have to become longer to reach the cross beam.
TEST_F(OtherLevels, AGangwayRisesWithItsHallThoughItsTrestleStandsOnOneStripOfConcrete) {
    for (const char* const axis : {"x", "y"}) Type("0 6000", axis);
    Type("0 4000 4000");
    Do({"action PickWorkArea", "keyin !-1000,-1000,-2000", "keyin !18000,7000,9000", "action PartProperties",
        "set part_attrib position_depth Behind", "push part_attrib ok"});
    for (const std::string y : {"0", "6000"}) Beam("IPE400", "0," + y + ",4000", "6000," + y + ",4000");
    for (const std::string x : {"0", "6000"}) Beam("IPE400", x + ",0,4000", x + ",6000,4000");
    for (const std::string y : {"1800", "4200"}) Beam("IPE500", "6500," + y + ",4150", "17500," + y + ",3650");
    Beam("HEB240", "14000,1400,3309", "14000,4600,3309");
    for (const auto& [foot, head] : {std::pair("600", "1800"), {"5400", "4200"}})
        Beam("HEB200", std::string("14000,") + foot + ",0", std::string("14000,") + head + ",3069");
    Do({"action ConcreteBeamProperties", "set diaConcreteBeam profile 600*1200", "set diaConcreteBeam position_depth Behind",
        "push diaConcreteBeam ok", "action CreateConcreteBeam", "keyin !14000,100,0", "keyin !14000,5900,0", "action Interrupt"});
    Type("0 4300 4000");
    const Heights_t heights = Heights();
    for (const size_t girder : {4, 5}) EXPECT_EQ(heights.at(girder).second, 4450);
    for (const size_t leg : {7, 8}) {
        EXPECT_EQ(heights.at(leg).first, 0);
        // The legs end 240 under the cross beam's line, as drawn: 3309 - 240 = 3069. The check
        // follows the beam's new height instead of a fixed number, since it lies under the sloping
        // girders.
        EXPECT_NEAR(heights.at(leg).second, heights.at(6).first - 240, 1);
    }
    EXPECT_EQ(heights.at(9), std::pair(0, 0));
}

// The gangway rises by 300 with its hall, and its far end rests above a wall. A wall from y = 1000
// to 3000 is its abutment and grows to 3300. One that runs on to 9000 is a quay and stays at 3000,
// so the gangway now stands off from it, which the message must say.
TEST_F(OtherLevels, AnAbutmentGetsAsHighAsItsGangwayNeedsButNoQuay) {
    for (const auto& [wall, high] : {std::pair("3000", 3300), {"9000", 3000}}) {  // where it ends, and how high it is then
        system.NewModel(std::string("Abutment ") + wall);
        Type("0 4500");
        Type("0 6000", "x");
        Do({"action PickWorkArea", "keyin !-1000,-1000,-1000", "keyin !20000,9000,9000"});
        Beam("IPE400", "0,2000,4500", "6000,2000,4500");
        for (const auto& [from, to] : {std::pair("6000,2000,4500", "12000,2000,3960"), {"12000,2000,3960", "18000,2000,3420"}})
            Beam("IPE400", from, to);
        Wall("3000*500", "17900:1000:0", std::string("17900:") + wall + ":0");
        Wall("500*1500", "17900:1000:-500", std::string("17900:") + wall + ":-500");
        Type("0 4800");
        const std::vector<std::pair<int, int>> heights = SolidHeights(DB_PART);
        EXPECT_EQ(std::vector(heights.end() - 2, heights.end()), (std::vector<std::pair<int, int>>{{0, high}, {-500, 0}}));
        const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
        EXPECT_EQ(told.find("stand apart") != told.npos, high == 3000) << told;
    }
}

// The blades must be spread with the storey, from 4000 to 4800, so each height is multiplied by
// 1.2: 400 becomes 480. The spacers between them begin and end 30 from the blades' lines, and that
// distance must stay 30 and not be stretched to 36.
TEST_F(OtherLevels, BladesOfALouvreStayEvenInAHigherStoreyWithTheSpacersBetweenThem) {
    for (const int first : {400, 350}) {  // as far from both levels as from each other, or closer
        system.NewModel("Louvre " + std::to_string(first));
        Type("0 6000", "x");
        Type("0 4000");
        Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
        // Starting at 400 gives (4000 - 800) / 400 + 1 = 9 blades, and starting at 350 with a step
        // of 300 gives 3300 / 300 + 1 = 12. In the second case the blades are closer to each other
        // than to the levels.
        const int step = first == 400 ? 400 : 300, count = (4000 - 2 * first) / step + 1;
        const auto at = [](int x, int z) { return std::to_string(x) + ",0," + std::to_string(z); };
        for (int i = 0; i < count; ++i) Beam("SHS40*4", at(120, first + i * step), at(5880, first + i * step));
        for (int i = 1; i < count; ++i) Beam("SHS40*4", at(2000, first + (i - 1) * step + 30), at(2000, first + i * step - 30));
        Type("0 4800");
        const std::vector<std::pair<int, int>> heights = Heights();
        for (int i = 0; i < count; ++i) EXPECT_NEAR(heights.at(i).first, (first + i * step) * 1.2, 1);
        for (int i = 1; i < count; ++i) {
            // The spacers follow the blades in the order of drawing, so the one below blade i has
            // the index count + i - 1.
            const auto& [foot, head] = heights.at(count + i - 1);
            EXPECT_NEAR(foot, heights.at(i - 1).first + 30, 1);
            EXPECT_NEAR(head, heights.at(i).first - 30, 1);
        }
    }
}

// The floor is built up in layers from the ring at 4800: beams at 4910, others at 5150, and loads
// at 5250 and 5350. All must rise by 400, even the parts that touch the ring only through the
// layer below them, and the loads, which touch no part by their points.
TEST_F(OtherLevels, TheLoadsOfAFloorAllGoUpWithItAlsoWhereItHangsOnARing) {
    Type("-4000 8000", "x");
    Type("-4000 8000", "y");
    Type("0 4800 4800");
    const auto at = [](int x, int y, int z) { return std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(z); };
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const int side : {-2800, 2800}) {
        Beam("CHS219.1*10", at(-2800, side, 4800), at(2800, side, 4800));
        Beam("CHS219.1*10", at(side, -2800, 4800), at(side, 2800, 4800));
    }
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    for (const int y : {-1800, -500, 500, 1800}) Beam("IPE240", at(-3800, y, 4910), at(3800, y, 4910));
    for (const int x : {-2500, 0, 2500})
        for (const int side : {-1, 1}) Beam("IPE200", at(x, side * 450, 5150), at(x, side * 3800, 5150));
    for (const int side : {-1, 1})
        Do({"action CreateAreaLoad", "keyin !" + at(-3800, side * 450, 5350), "keyin !" + at(3800, side * 450, 5350),
            "keyin !" + at(3800, side * 3800, 5350), "action Interrupt"});
    Do({"action CreateLineLoad", "keyin !" + at(-2500, -3800, 5250), "keyin !" + at(-2500, 3800, 5250), "action Interrupt"});
    Type("0 5200 4800");
    EXPECT_EQ(Heights().back().first, 5550);
    // Loads aren't parts, so Heights doesn't see them; their points are read from the store. Each
    // point is checked, because a load that went up with just some of its corners would be tilted.
    for (const auto& [type, height] : {std::pair(DB_AREA_LOAD, 5750), {DB_LINE_LOAD, 5650}})
        for (const int id : productmodel::Structural().ObjectIds(type))
            for (const Vector_c& corner : model::store::Db().Get<db_load_s>(id)->points) EXPECT_NEAR(corner.z, height, 1) << id;
}

// The braces stand on the platform's level and reach up to 9600. Their feet rise by 400 and their
// heads stay, so they are stretched. The platform's beams and its railing posts lie above the same
// level, but must be lifted whole, the posts from 5100, 6200 to 5500, 6600.
TEST_F(OtherLevels, APlatformRoundATowerGoesUpInOnePieceAndNotWithTheBracesAboveIt) {
    Type("0 8000", "x");
    Type("0 8000", "y");
    Type("0 4800 4800");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    const Heights_t legs(4, {0, 9600});
    for (const std::string x : {"0", "8000"})
        for (const std::string y : {"0", "8000"}) Beam("HEB240", x + ',' + y + ",0", x + ',' + y + ",9600");
    for (const std::string y : {"0", "8000"}) {
        Beam("HEA200", "0," + y + ",4800", "8000," + y + ",4800");
        Beam("HEA160", "-1000," + y + ",4950", "9000," + y + ",4950");
        Beam("L80*80*8", "0," + y + ",4800", "8000," + y + ",9600");
    }
    for (const std::string x : {"-850", "350", "8850"}) {
        Beam("IPE120", x + ",-1000,5100", x + ",9000,5100");
        Beam("SHS50*4", x + ",-1000,5100", x + ",-1000,6200");
    }
    // Lists the heights in the order of drawing for a platform lifted by the given amount: the
    // legs, then girder, beam and brace for each side, then beam and post for each place. Zero
    // gives the building as drawn, for the way back.
    const auto expected = [&legs](int by) {
        Heights_t all = legs;
        for (int i = 0; i < 2; ++i) all.insert(all.end(), {{4800 + by, 4800 + by}, {4950 + by, 4950 + by}, {4800 + by, 9600}});
        for (int i = 0; i < 3; ++i) all.insert(all.end(), {{5100 + by, 5100 + by}, {5100 + by, 6200 + by}});
        return all;
    };
    Type("0 5200 4400");
    EXPECT_EQ(Heights(), expected(400));
    Type("0 4800 4800");
    EXPECT_EQ(Heights(), expected(0));
}

// The floors lie 200 above their levels, as much as one riser of the stair. The lower one stays at
// 5000 and the upper goes from 9800 to 10200. The stair must still begin on the floor at 5000 and
// not be taken as standing on the level 4800 one step below.
TEST_F(OtherLevels, AStairStaysOnTheFloorThatLiesOneStepAboveItsLevel) {
    Type("0 6000", "x");
    Type("0 6000", "y");
    Type("0 4800 4800");
    Slab("200", {"0,0,5000", "6000,0,5000", "6000,6000,5000", "0,6000,5000"});
    Slab("200", {"5300,0,9800", "6000,0,9800", "6000,6000,9800", "5300,6000,9800"});
    for (const std::string y : {"2600", "3400"}) Beam("UPE200", "500," + y + ",5000", "5300," + y + ",9800");
    for (int i = 1; i < 24; ++i) {
        const std::string x = std::to_string(400 + 200 * i), z = std::to_string(5000 + 200 * i);
        Beam("PL240*40", x + ",2600," + z, x + ",3400," + z);
    }
    Type("0 4800 5200");
    const Heights_t now = Heights();
    EXPECT_EQ(Heights_t(now.begin(), now.begin() + 4), (Heights_t{{5000, 5000}, {10200, 10200}, {5000, 10200}, {5000, 10200}}));
}

// The legs lean inwards and the braces meet at the top, while a short beam and its railing post
// stand beside them. These two must rise by 400 with their platform as a whole, and not be
// stretched or turned like the braces next to them.
TEST_F(OtherLevels, WhatStandsBesideTheBracesOfARakingTowerStaysOnItsPlatform) {
    Type("0 8000", "x");
    Type("0 4800 4800");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("CHS219.1*10", "0,0,0", "400,0,9600");
    Beam("CHS219.1*10", "8000,0,0", "7600,0,9600");
    for (const std::string x : {"200", "7800"}) Beam("SHS80*5", x + ",0,4800", "4000,0,9600");
    Beam("IPE120", "480,-1000,5100", "480,0,5100");
    Beam("SHS50*4", "480,0,5100", "480,0,6200");
    // The changes build on one another: up by 400, back again, and then a wider grid along x. The
    // expected amount is always counted from the heights as drawn, so moving the line at 8000 to
    // 9000 may not change any height.
    for (const auto& [axis, lines, by] : {std::tuple("z", "0 5200 4400", 400), {"z", "0 4800 4800", 0}, {"x", "0 9000", 0}}) {
        Type(lines, axis);
        const Heights_t heights = Heights();
        EXPECT_EQ(Heights_t(heights.end() - 2, heights.end()), (Heights_t{{5100 + by, 5100 + by}, {5100 + by, 6200 + by}})) << lines;
    }
}
