// What a customer wants otherwise when everything is connected: the connections are as in a model that was built that way.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "shell/startup/appl_script.h"
#include "support/steps.h"
#include "support/told.h"

namespace {

// Builds a frame through the dialogs, mostly connects it automatically, then changes a grid, a
// profile or a position and checks that connections and geometry have followed. Beam and Connect
// set up the model, MakeMagnetic and TypeGrid change the grid, ExpectSound judges the joints.
// Tests find their parts by order of creation in the list of ids, so a part that is created
// earlier shifts the indices behind it. TypeGrid works on the dialog that MakeMagnetic leaves
// open, so it has to come after it.
class LateChanges : public Steps {
protected:
    // Sets the profile and nothing else. Position and rotation stay as the last use of the dialog
    // left them, which is why tests set position_depth between calls and why the order of those
    // calls matters.
    static void Beam(const std::string& profile, const std::string& from, const std::string& to) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "push part_attrib ok", "action CreateBeam", "keyin " + from,
            "keyin " + to, "action Interrupt"});
    }
    static double EndOfFirst() {  // as it is built, with what is cut off
        constexpr int solid = 0;
        geometry::Extrema_c part;
        EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_PART).at(0), solid, part));
        return part.max.x;
    }
    // Works on the whole selection, so a second call meets joints that exist already. Tests use
    // this to see that nothing is built twice.
    static void Connect() {
        Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    }
    // The argument is the rest of a field's name and its value, which is put behind dia_grid_.
    // When it is empty the grid keeps its coordinates and merely becomes magnetic.
    static void MakeMagnetic(const std::string& coordinates = {}) {  // "xcoord \"0 6000\""
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
        if (!coordinates.empty()) Do({"set dia_grid_dialog dia_grid_" + coordinates, "answer \"New coordinates\" 1"});
        Do({"push dia_grid_dialog grid_modify"});
    }
    // Doesn't open the grid dialog but closes it at the end. A second change in one test therefore
    // has to open it again.
    static void TypeGrid(const std::string& coordinates) {
        Do({"action SelectAll", "set dia_grid_dialog dia_grid_" + coordinates, "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    }
    // Checks the number as well as the state, since a joint that has vanished would leave no bad
    // status behind.
    static void ExpectSound(size_t connections) {
        const Ids_t joints = productmodel::Structural().ObjectIds(DB_JOINT);
        EXPECT_EQ(joints.size(), connections);
        for (const int id : joints) EXPECT_EQ(models().GetJointStatus(id), 0) << id;
    }
};

}  // namespace

// The column grows by 150 at its head, while the brace meets it at 3226, about 10 m lower. Nothing
// at the brace has a reason to change, so both joints must survive the rebuilding of the column.
TEST_F(LateChanges, AHigherColumnKeepsTheGussetOfAFlatBrace) {
    Do({"action ColumnProperties", "set column_attrib profile HEA240", "set column_attrib bottom 0", "set column_attrib top 13400",
        "push column_attrib ok", "action CreateColumn", "answer \"Objects outside\" 1", "keyin 0,8534", "action Interrupt",
        "action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    // Taken at once, while the column is the one part in the model.
    const int column = productmodel::Structural().ObjectIds(DB_PART).at(0);
    Beam("IPE360", "0,0,3226", "0,8534,3226");
    Beam("IPE360", "0,8534,3226", "0,14400,3226");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L120*120*12", "0,0,0", "0,8534,3226");
    Connect();
    ExpectSound(2);
    Do({"objects " + std::to_string(column), "action ColumnProperties", "push column_attrib get", "set column_attrib top 13550",
        "push column_attrib modify", "push column_attrib cancel"});
    ExpectSound(2);
}

// The bay grows from 9144 to 9600, and the flat braces get flatter still. Levels are typed as
// distances, so 0 3251 3251 puts the top level at 6502, where the columns end. Six joints are as
// many as the joist and the two braces have ends.
TEST_F(LateChanges, AWiderBayKeepsTheGussetThatReachesFarAlongAFlatBrace) {  // past the joist above it
    MakeMagnetic("xcoord \"0 9144\"");
    Do({"set dia_grid_dialog dia_grid_zcoord \"0 3251 3251\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib top 6502", "push column_attrib ok",
        "action CreateColumn", "keyin 0,0", "keyin 9144,0", "action Interrupt"});
    Beam("IPE360", "0,0,3251", "9144,0,3251");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L100*100*10", "0,0,0", "9144,0,3251");
    Beam("L100*100*10", "9144,0,3251", "0,0,6502");
    Connect();
    ExpectSound(6);
    TypeGrid("xcoord \"0 9600\"");
    ExpectSound(6);
}

// Both diagonals run between the same two columns and cross halfway up. One is then shifted to the
// left and the other to the right. The joints are judged after both moves, and the four ends must
// still be connected.
TEST_F(LateChanges, BracesThatNoLongerCrossWarnAtNeitherOfThem) {
    Do({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0", "set column_attrib top 6000",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 0,6000", "action Interrupt", "action PartProperties",
        "set part_attrib rotation Top", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L80*80*8", "0,0,300", "0,6000,5700");
    Beam("L80*80*8", "0,0,5700", "0,6000,300");
    const std::vector<int> braces = productmodel::Structural().ObjectIds(DB_PART);
    Connect();
    const auto moveTo = [](int brace, const std::string& side) {
        Do({"objects " + std::to_string(brace), "action PartProperties", "push part_attrib get", "push part_attrib all_values",
            "set part_attrib position_plane " + side, "set part_attrib value_position_plane 5", "set part_attrib position_plane_enable 1",
            "push part_attrib modify", "push part_attrib cancel"});
    };
    // Indices 2 and 3 are the braces, as the two columns were created before them.
    moveTo(braces.at(2), "Left");
    moveTo(braces.at(3), "Right");
    ExpectSound(4);
}

// IPE360 is 60 deeper than IPE300. The lower flange comes down towards the gusset of the brace,
// which has to make way without a warning.
TEST_F(LateChanges, ADeeperJoistAboveAGussetAlarmsNobody) {
    Do({"action ColumnProperties", "set column_attrib profile HEB400", "set column_attrib bottom 0", "set column_attrib top 8000",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 0,8000", "action Interrupt"});
    Beam("IPE300", "0,0,4000", "0,8000,4000");
    const int joist = productmodel::Structural().ObjectIds(DB_PART).at(2);
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L100*100*10", "0,0,0", "0,8000,4000");
    Connect();
    // Empties the log, so that what was written while connecting isn't taken for an answer to the
    // change of profile.
    system.TakeLog();
    Do({"objects " + std::to_string(joist), "action PartProperties", "push part_attrib all_values", "set part_attrib profile_enable 1",
        "set part_attrib profile IPE360", "push part_attrib modify", "push part_attrib cancel"});
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "no room", system.TakeLog()) << "the gusset went down with the flange";
    ExpectSound(4);
}

// A rafter between two columns carries a purlin at 14500, near its right end, and a brace that
// runs askew meets the columns below it. Whatever changes the cut ends of the rafter also decides
// whether the purlin still has steel beneath it.
TEST_F(LateChanges, WhatLiesOnARafterHeedsHowFarItsColumnsCutIt) {
    Do({"action ColumnProperties", "set column_attrib profile HEA400", "set column_attrib bottom 0", "set column_attrib top 5000",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 15000,0", "action Interrupt", "action PartProperties",
        "set part_attrib position_depth Behind", "push part_attrib ok"});
    const std::vector<int> columns = productmodel::Structural().ObjectIds(DB_PART);
    Beam("IPE500", "0,0,5000", "15000,0,5000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L100*100*10", "0,0,4700", "15000,10000,4700");
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE140", "14500,-1000,5000", "14500,1000,5000");
    Connect();
    ExpectSound(4);
    const std::string left = "objects " + std::to_string(columns.at(0)), right = "objects " + std::to_string(columns.at(1));
    Do({"action ColumnProperties", "push column_attrib all_values", "set column_attrib profile_enable 1",
        "set column_attrib profile HEB450", left, "push column_attrib modify"});
    ExpectSound(4);  // also the gusset of the brace, behind the end plate that has moved

    // The right column goes from 15000 to 14400. With half its depth of 390 taken off, the rafter
    // ends near 14205, short of the purlin at 14500. The warning is expected before the change is
    // applied, because that is the step which brings it.
    Do({right, "action MoveTranslate", "push Move dia_move_clear", "set Move dx -600", "expect \"Some bolts would miss\"",
        "push Move dia_move_apply", "push Move dia_move_ok"});
    // Status 2 is counted, not merely a status other than 0, so exactly one joint must have failed
    // in this very way.
    constexpr int failed = 2;
    EXPECT_EQ(
        std::ranges::count(productmodel::Structural().ObjectIds(DB_JOINT), failed, [](int id) { return models().GetJointStatus(id); }), 1)
        << "the purlin lies beside the rafter";
    // The undo has to bring back the joints too, not just the place of the column.
    Do({"action Undo"});
    ExpectSound(4);
}

// Purlins keep their share of the bay. The first goes from 3383 to 3383.333 * 4950 / 4350 = 3850,
// within 17 mm of where the second one lay, and the second goes on to 4400. Joints must be told
// apart by their parts, not by the place where they are found.
TEST_F(LateChanges, PurlinsThatComeWhereTheirNeighboursWereAreConnectedAsThose) {
    MakeMagnetic("xcoord \"0 4350\"");
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    Beam("HEA260", "0,7320,6875", "4350,7320,7310");
    Beam("IPE160", "3383.333,0,7213.333", "3383.333,7320,7213.333");
    Beam("IPE160", "3866.667,0,7261.667", "3866.667,7320,7261.667");
    Connect();
    ExpectSound(2);
    TypeGrid("xcoord \"0 4950\"");
    ExpectSound(2);
}

// Two braces meet one column at the same node, one from below and one from above. The storey grows
// from 4500 to 5500, and their gussets must move up instead of being stretched between the old
// level and the new.
TEST_F(LateChanges, GussetsOfTwoBracesAtOneNodeGoUpWithTheirStorey) {
    // Adds up the vertical extent of the gussets. The name of a part is what tells them from beams
    // and other plates.
    const auto heightOfGussets = [] {
        double height = 0;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            geometry::Extrema_c part;
            if (model::store::Db().Get<db_part_s>(id)->name != "GUSSET") continue;
            EXPECT_TRUE(models().GetExtrema(id, 0, part));
            height += part.max.z - part.min.z;
        }
        return height;
    };
    MakeMagnetic("zcoord \"0 4500 2000\"");
    Do({"action ColumnProperties", "set column_attrib profile HEB240", "set column_attrib bottom 0", "set column_attrib top 6500",
        "push column_attrib ok", "action CreateColumn", "keyin 6000,0", "action Interrupt"});
    Beam("IPE270", "0,0,4500", "6000,0,4500");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L90*90*9", "0,0,150", "6000,0,4380");
    Beam("L90*90*9", "6000,0,4380", "0,0,6380");
    Connect();
    ExpectSound(3);
    const double before = heightOfGussets();
    TypeGrid("zcoord \"0 5500 2000\"");
    ExpectSound(3);
    // A gusset that still reached down to the old node would add about 1000 to the sum, far more
    // than the 100 allowed here.
    EXPECT_NEAR(heightOfGussets(), before, 100);
}

// Two braces leave the same foot at right angles, one along x and one along y, so their gussets
// compete for the space around a thin tube. The storey then gets 120 lower, which changes the
// slope of both braces.
TEST_F(LateChanges, GussetsOfTwoBracesThatMeetAtTheFootOfARoundPostStaySmall) {
    MakeMagnetic("ycoord \"0 4500\"");
    Do({"set dia_grid_dialog dia_grid_xcoord \"0 5000\"", "set dia_grid_dialog dia_grid_zcoord \"0 3000\"", "answer \"New coordinates\" 1",
        "push dia_grid_dialog grid_modify", "action ColumnProperties", "set column_attrib profile CHS114.3*5", "set column_attrib bottom 0",
        "set column_attrib top 2754", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 5000,0", "keyin 0,4500",
        "action Interrupt", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("L60*60*6", "0,0,150", "5000,0,2604");
    Beam("L60*60*6", "0,0,150", "0,4500,2604");
    Connect();
    ExpectSound(4);
    TypeGrid("zcoord \"0 2880\"");
    ExpectSound(4);
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        geometry::Extrema_c part;
        if (model::store::Db().Get<db_part_s>(id)->name != "GUSSET") continue;
        EXPECT_TRUE(models().GetExtrema(id, 0, part));
        // One gusset runs along x and the other along y, so the larger of both extents is its
        // length in plan.
        EXPECT_LT(std::max(part.max.x - part.min.x, part.max.y - part.min.y), 200) << id;
    }
}

// The HEA340 is 330 deep and the rail 120: 165 + 60 = 225, so a rail at -225 just touches the
// flange. At a HEB360 the sum is 180 + 60 = 240. With one heavier column the rails can't move, as
// they would leave the others, and they reach 15 into it; once the outer columns follow, the rails
// go to -240.
TEST_F(LateChanges, RailsGoOnLyingOnTheFlangesOfTheirColumnsOnceAllOfTheseAreHeavier) {
    Do({"action ColumnProperties", "set column_attrib profile HEA340", "set column_attrib bottom 0", "set column_attrib top 5000",
        "set column_attrib rotation Top", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0",
        "action Interrupt", "action PartProperties", "set part_attrib rotation Front", "set part_attrib position_depth Middle",
        "push part_attrib ok"});
    Beam("IPE120", "!-150,-225,1500", "!6000,-225,1500");
    Beam("IPE120", "!6000,-225,1500", "!12150,-225,1500");
    Connect();
    ExpectSound(4);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 5u);
    Do({"objects " + std::to_string(parts[1]), "action ColumnProperties", "set column_attrib profile HEB360",
        "expect \"reaches 15 mm into it\"", "push column_attrib modify", "push column_attrib cancel"});
    Connect();
    // The ids are compared, not their number, so a part that was replaced by a new one would be
    // noticed as well.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), parts);  // no splice in the column
    Do({"objects " + std::to_string(parts[0]) + ' ' + std::to_string(parts[2]), "action ColumnProperties",
        "set column_attrib profile HEB360", "push column_attrib modify", "push column_attrib cancel"});
    ExpectSound(4);
    for (const int rail : {parts[3], parts[4]}) EXPECT_NEAR(models().GetReferenceLine(rail).front().y, -240, 0.1);
}

// Three rafters carry two lines of purlins, and a small beam spans between these. The eight joints
// are the six crossings and the two ends of the small beam.
TEST_F(LateChanges, PurlinsGoUpWithTheirRaftersAndAreNotFramedIntoOneThatIsRaisedAlone) {
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    for (const char* y : {"0", "5000", "10000"}) Beam("IPE360", "!0," + std::string(y) + ",3600", "!6000," + std::string(y) + ",3600");
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    for (const char* x : {"1500", "3000"}) {
        Beam("IPE160", "!" + std::string(x) + ",0,3600", "!" + std::string(x) + ",5000,3600");
        Beam("IPE160", "!" + std::string(x) + ",5000,3600", "!" + std::string(x) + ",10000,3600");
    }
    Beam("IPE100", "!1500,2500,3600", "!3000,2500,3600");  // as at an opening
    Connect();
    ExpectSound(8);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // Moves the rafters with these indices up together. The warning is expected just for a single
    // rafter, as then the purlins stay on the other two and the raised one comes 150 into them.
    const auto raise = [&](const std::vector<size_t>& rafters, const std::string& by) {
        std::string selected = "objects";
        for (const size_t i : rafters) selected += ' ' + std::to_string(parts.at(i));
        Do({selected, "action MoveTranslate", "push Move dia_move_clear", "set Move dz " + by});
        if (rafters.size() == 1) Do({"expect \"reaches 150 mm into it\""});
        Do({"push Move dia_move_apply", "push Move dia_move_ok"});
    };
    // The middle rafter goes first and alone. Purlins that now run into its side mustn't be taken
    // for beams that frame into it, so no part may be added.
    raise({1}, "150");
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), parts) << "no end plates";
    raise({0, 2}, "150");
    ExpectSound(8);
    // Indices 0 to 7 cover rafters, purlins and the small beam. After the second step they must
    // all have gone from 3600 to 3750, also the purlins that stayed behind at first.
    for (size_t i = 0; i < 8; ++i) EXPECT_NEAR(models().GetReferenceLine(parts[i]).front().z, 3750, 0.1) << i;
}

// An offset of 300 at the far end of a rafter 6000 long lifts each point by its share: 75 at x =
// 1500 and 150 at x = 3000. The rafters aren't moved as a whole here, so the purlins can't just
// copy one shift.
TEST_F(LateChanges, PurlinsGoAlongWhenAnOffsetOfTheirEndsMakesAllRaftersSteeper) {
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    for (const char* y : {"0", "5000"}) Beam("IPE300", "!0," + std::string(y) + ",3600", "!6000," + std::string(y) + ",3600");
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE120", "!1500,0,3600", "!1500,5000,3600");
    Beam("IPE120", "!3000,0,3600", "!3000,5000,3600");
    Connect();
    ExpectSound(4);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    Do({"objects " + std::to_string(parts.at(0)) + ' ' + std::to_string(parts.at(1)), "action PartProperties",
        "push part_attrib all_values", "set part_attrib dz2_enable 1", "set part_attrib dz2 300", "push part_attrib modify"});
    ExpectSound(4);
    EXPECT_NEAR(models().GetReferenceLine(parts.at(2)).front().z, 3600 + 75, 2);
    EXPECT_NEAR(models().GetReferenceLine(parts.at(3)).front().z, 3600 + 150, 2);
}

// The tube is 150 deep about its axis at 3600, so its top is at 3675, level with the head of the
// column. Its bolts sit close below the place where the second Connect puts a plate for the beam
// that lies across the heads.
TEST_F(LateChanges, BoltsAtAColumnsHeadGiveWayToThePlateThatComesThereLater) {
    Do({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib rotation Front", "set column_attrib bottom 0",
        "set column_attrib top 3675", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 0,6000", "action Interrupt",
        "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("SHS150*8", "!0,0,3600", "!6000,0,3600");
    Beam("SHS150*8", "!0,6000,3600", "!6000,6000,3600");
    Connect();
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE180", "!0,0,3675", "!0,6000,3675");
    // This second call finds the first two joints in place. They have to be adapted, and two new
    // ones added, which makes four.
    Connect();
    ExpectSound(4);
}

// Two girders lie on the heads of three columns and share the middle one. They may go up when the
// third column has been raised too, and not before.
TEST_F(LateChanges, GirdersGoUpWithTheHeadsOfAllTheirColumns) {
    Do({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0", "set column_attrib top 3600",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0", "action Interrupt",
        "action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE300", "!0,0,3600", "!6000,0,3600");
    Beam("IPE300", "!6000,0,3600", "!12000,0,3600");
    Connect();
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // Remembered instead of written as a number: the test asks that no joint is lost or added,
    // however many the rules have made.
    const size_t connections = productmodel::Structural().ObjectIds(DB_JOINT).size();
    // Sets the top of these columns to 3700. When told is empty no message is expected.
    const auto raise = [&](const std::vector<size_t>& columns, const std::string& told) {
        std::string selected = "objects";
        for (const size_t i : columns) selected += ' ' + std::to_string(parts.at(i));
        Do({selected, "action ColumnProperties", "push column_attrib all_values", "set column_attrib top_enable 1",
            "set column_attrib top 3700"});
        if (!told.empty()) Do({"expect \"" + told + '"'});
        Do({"push column_attrib modify", "push column_attrib all_values", "push column_attrib cancel"});
    };
    // Two of three columns are raised, so both girders stay at 3600 and the user is told of the
    // 100 that is too much.
    raise({0, 1}, "ends 100 mm too high");
    for (const size_t girder : {3, 4}) EXPECT_NEAR(models().GetReferenceLine(parts.at(girder)).front().z, 3600, 0.1);
    raise({2}, "");
    ExpectSound(connections);
    for (const size_t girder : {3, 4}) EXPECT_NEAR(models().GetReferenceLine(parts.at(girder)).front().z, 3700, 0.1);
    // The reference line of a column begins at its foot. It must stay at 0, so that the columns
    // have grown and weren't lifted.
    for (const size_t column : {0, 1, 2}) EXPECT_NEAR(models().GetReferenceLine(parts.at(column)).front().z, 0, 0.1);
}

// The girder is lowered by hand from 3600 to 3450 and so no longer lies at the head of its
// columns. Later changes to these columns mustn't pull it back to the level where it started.
TEST_F(LateChanges, AGirderThatWasLoweredStaysThereWhenItsColumnsGetAnotherProfileOrHeight) {
    Do({"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib bottom 0", "set column_attrib top 3600",
        "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt", "action PartProperties",
        "set part_attrib position_depth Behind", "push part_attrib ok"});
    for (const char* y : {"0", "5000"}) Beam("IPE400", "!0," + std::string(y) + ",3600", "!6000," + std::string(y) + ",3600");
    Do({"action PartProperties", "set part_attrib position_depth Front", "push part_attrib ok"});
    Beam("IPE240", "!2000,0,3600", "!2000,5000,3600");
    Connect();
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    const int girder = parts.at(2);
    Do({"objects " + std::to_string(girder), "action MoveTranslate", "push Move dia_move_clear", "set Move dz -150",
        "expect \"150 mm away\"", "push Move dia_move_apply", "push Move dia_move_ok"});
    // Both changes are made one after the other to the same model, so the second meets columns
    // that already have the new profile.
    for (const char* change : {"profile HEA260", "top 3500"}) {
        Do({"objects " + std::to_string(parts.at(0)) + ' ' + std::to_string(parts.at(1)), "action ColumnProperties",
            "set column_attrib " + std::string(change), "push column_attrib modify", "push column_attrib cancel"});
        EXPECT_NEAR(models().GetReferenceLine(girder).front().z, 3450, 0.1) << change;
    }
}

// The chords hang down from 4000. An HEA140 is 133 deep, so its underside at 3867 just meets the
// top of the head beam; an HEA160 is 152 deep and ends at 3848, 19 lower. The chords then stand in
// the beam, which mustn't be read as a splice between their ends.
TEST_F(LateChanges, ChordsThatGetDeeperThanTheirHeadBeamAllowsAreNotSplicedWithinIt) {
    Beam("HEA200", "!6000,-200,3867", "!6000,200,3867");
    Beam("HEA140", "!0,0,4000", "!5990,0,4000");
    Beam("HEA140", "!6010,0,4000", "!12000,0,4000");
    Connect();
    ExpectSound(1);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    Do({"objects " + std::to_string(parts.at(1)) + " " + std::to_string(parts.at(2)), "action PartProperties",
        "set part_attrib profile HEA160", "expect \"19 mm into it\"", "push part_attrib modify", "push part_attrib cancel"});
    Connect();
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART), parts);
    // Lowering the head beam by the same 19 restores the contact, and the one joint has to be good
    // again.
    Do({"objects " + std::to_string(parts[0]), "action MoveTranslate", "set Move dz -19", "push Move dia_move_apply",
        "push Move dia_move_ok"});
    ExpectSound(1);
}

// Two braces rise from the feet of the second and third columns to one point below the girder
// between them. Moved by -6000 they stand in the first bay, with their feet at 0 and 6000 and
// their heads at 3000.
TEST_F(LateChanges, ChevronBracingTakesAllItsGussetsAlongToTheNextBay) {
    Do({"action ColumnProperties", "set column_attrib profile HEB240", "set column_attrib bottom 0", "set column_attrib top 5000",
        "set column_attrib rotation Top", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "keyin 12000,0",
        "action Interrupt", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("IPE270", "0,0,4860", "6000,0,4860");
    Beam("IPE270", "6000,0,4860", "12000,0,4860");
    Beam("L80*80*8", "6000,0,350", "9000,0,4740");
    Beam("L80*80*8", "12000,0,350", "9000,0,4740");
    Connect();
    ExpectSound(7);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    Do({"objects " + std::to_string(parts.at(5)) + " " + std::to_string(parts.at(6)), "action MoveTranslate", "set Move dx -6000",
        "expect \"moved apart\"", "push Move dia_move_apply", "push Move dia_move_ok"});
    Connect();
    ExpectSound(7);
    // Equal numbers of parts mean that no gusset was left in the old bay and none was made twice
    // in the new one.
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), parts.size());
}

// The first strut and the brace meet the middle column from opposite sides and are connected
// first. The second strut then arrives at the same height as the first, just above the brace.
// Three members have six ends, but five joints are expected, as the struts share one at the middle
// column.
TEST_F(LateChanges, AGussetGivesWayToAStrutThatSharesTheBoltsOfTheNextBay) {
    Do({"action ColumnProperties", "set column_attrib profile HEB260", "set column_attrib bottom 0", "set column_attrib top 6500",
        "set column_attrib rotation Top", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 5000,0", "keyin 10000,0",
        "action Interrupt", "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("HEA160", "0,0,6400", "5000,0,6400");
    Beam("L90*90*9", "10000,0,3880", "5000,0,6280");
    Connect();
    Beam("HEA160", "5000,0,6400", "10000,0,6400");
    Connect();
    ExpectSound(5);
}

// A short diagonal runs between two tubes, over 720 in length and 900 in height. When the bay
// grows from 3600 to 8700 its slope changes a great deal, and a gusset at either end could be
// lost.
TEST_F(LateChanges, ADiagonalKeepsBothGussetsInAWiderBay) {
    MakeMagnetic("xcoord \"0 3600\"");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("SHS160*8", "!360,1000,2000", "!3240,1000,2000");
    Beam("SHS160*8", "!360,1000,2900", "!3240,1000,2900");
    Beam("L80*80*8", "!1080,1000,2900", "!1800,1000,2000");
    Connect();
    const auto gussets = [] {
        size_t count = 0;
        // A comparison yields 0 or 1, so adding it up counts the parts that bear this name.
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) count += model::store::Db().Get<db_part_s>(id)->name == "GUSSET";
        return count;
    };
    EXPECT_EQ(gussets(), 2u);
    TypeGrid("xcoord \"0 8700\"");
    EXPECT_EQ(gussets(), 2u);
    ExpectSound(2);
}

TEST_F(LateChanges, WindowsKeepTheirSizeInAnotherBayAndTheirSillInAHigherStorey) {
    Do({"action ConcretePanelProperties", "set diaConcretePanel profile 3000*200", "push diaConcretePanel ok", "action CreateConcretePanel",
        "keyin 0,0", "keyin 0,10000", "pick \"View_01 window_1\" 0 0 0 2"});
    // The first axis of this work plane runs along the wall and the second one upwards. The
    // corners are therefore typed as distance and height: an opening from 7000 to 8200, and from
    // 900 to 1900 above the floor.
    Do({"action WorkPlaneByThreePoints", "keyin !100,0,0", "keyin !100,1000,0", "keyin !100,0,1000", "action CutWithPolygon",
        "pick \"View_01 window_1\" 0 300 3000", "keyin 7000,900", "keyin 8200,900", "keyin 8200,1900", "keyin 7000,1900", "keyin 7000,900",
        "action Interrupt"});
    MakeMagnetic();
    Do({"set dia_grid_dialog dia_grid_ycoord \"0 5000 6000 5000\"", "set dia_grid_dialog dia_grid_zcoord \"0 4000\"",
        "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});

    model::store::Value_t volume = 0.0;
    EXPECT_TRUE(models().GetReportValue(productmodel::Structural().ObjectIds(DB_PART).at(0), "VOLUME", volume));
    // The report gives cubic millimetres, hence the division. The wall has grown from 10 to 11 m
    // but is still 3 m high: 6.6 less 0.24 for the opening makes 6.36. An opening stretched along
    // with its wall would take away more.
    EXPECT_NEAR(std::get<double>(volume) / 1e9, 11 * 3 * 0.2 - 1.2 * 1 * 0.2, 1e-6);
    geometry::Extrema_c window;
    constexpr int globalBox = 3;
    // The work plane is still the one in which the opening was cut, so the box is asked for in
    // global axes; otherwise z wouldn't be the height.
    EXPECT_TRUE(models().GetExtrema(productmodel::Structural().ObjectIds(DB_ANTIMATERIAL).at(0), globalBox, window));
    EXPECT_NEAR(window.min.z, 900, 0.1);
}

// One storey goes from 3600 to 4000. Twenty steps of 180 become twenty of 200, while doors,
// lintels and the height of railings above the steps have to stay. Much of this stands at heights
// that a mere share of the storey would move wrongly.
TEST_F(LateChanges, StairsGetEvenStepsInAHigherStoreyAndRailingsKeepTheirHeight) {
    MakeMagnetic("zcoord \"0 3600\"");
    std::vector<std::pair<double, double>> expected;  // heights of both ends
    // Creates a part and notes the heights its two ends should have afterwards. Both lists grow
    // together, so the part with index i is checked against entry i; a part made without this
    // lambda has to come last.
    const auto add = [&](const Vector_c& a, const Vector_c& b, double low, double high) {
        const auto text = [](const Vector_c& p) { return std::to_string(p.x) + ':' + std::to_string(p.y) + ':' + std::to_string(p.z); };
        system.Run("acmd_create_part_by_two_points", "beam", {"pos#" + text(a) + ';' + text(b)});
        expected.emplace_back(low, high);
    };
    constexpr double rise = 180, newRise = 200;
    for (int i = 1; i < 20; ++i) {  // the landing lies below the middle
        // The first seven steps go up along y = 1000, the rest come back along y = 2200. Step 8 is
        // the landing at 8 * 180 = 1440, which is made separately and has to come to 8 * 200 =
        // 1600.
        const double x = i < 8 ? 1000 + 250 * i : 5000 - 250 * i, y = i < 8 ? 1000 : 2200;
        if (i != 8) add({x, y, rise * i}, {x, y + 1000, rise * i}, newRise * i, newRise * i);
    }
    add({1000, 1000, 0}, {3000, 1000, 1440}, 0, 1600);       // a stringer
    add({3000, 900, 1440}, {3000, 3300, 1440}, 1600, 1600);  // the landing, what carries it, and its railing
    add({3900, 1000, 0}, {3900, 1000, 1440}, 0, 1600);
    add({3900, 1000, 1440}, {3900, 1000, 2440}, 1600, 2600);
    // This rail runs 1000 above the steps at both ends: step 1 at 180 gives 1180 and later 1200,
    // step 7 at 1260 gives 2260 and later 2400.
    add({1250, 1000, 1180}, {2750, 1000, 2260}, 1200, 2400);  // the handrail of a flight
    // A door is as high as before in a higher storey. Its posts start at the floor and end at
    // 2100, which is no share of the storey.
    add({9000, 5000, 0}, {9000, 5000, 2100}, 0, 2100);        // a door
    add({9000, 5000, 2100}, {10000, 5000, 2100}, 2100, 2100);
    add({13000, 5000, 1800}, {14000, 5000, 1800}, 1800, 1800);  // a lintel halfway up
    add({9000, 0, 3600}, {9000, 0, 4700}, 4000, 5100);          // a railing upstairs
    // A second flight of ten steps leads to 1800, not to the next floor. Its steps keep their rise
    // of 180, though they look just like those of the main stair.
    for (int i = 1; i < 10; ++i) add({15000 + 250.0 * i, 1000, rise * i}, {15000 + 250.0 * i, 2000, rise * i}, rise * i, rise * i);
    add({15000, 1000, 0}, {17500, 1000, 1800}, 0, 1800);  // up to a platform as high as that lintel
    Do({"action PartProperties", "set part_attrib profile HEA800", "set part_attrib position_depth Middle", "set part_attrib rotation Top",
        "push part_attrib ok"});
    // The beam is 790 deep about its axis, so its underside lies at 3195 - 395 = 2800, where the
    // post ends. Both go up by the full 400 with the floor, and the post stays in contact.
    add({5000, 0, 3195}, {5000, 3000, 3195}, 3595, 3595);  // of the floor, above a post beside the landing
    add({5000, 1000, 0}, {5000, 1000, 2800}, 0, 3200);
    add({1000, 800, 1300}, {3000, 800, 1500}, 1300, 1500);  // a roof beside the flight, and its tie
    add({3000, -1000, 1500}, {3000, 800, 1500}, 1500, 1500);
    add({3000, -1000, 1500}, {1000, -1000, 1300}, 1500, 1300);
    std::vector<std::string> flight{"action CreateContourPlate", "keyin !1000,9000,0"};  // of concrete, in one piece
    // Each step adds two corners at the same height, the front and the back of its tread. Step i
    // gives corners 2i - 1 and 2i, so corners 1 to 40 are the steps and 41 to 43 the end of the
    // landing.
    for (int i = 1; i <= 20; ++i)
        for (const int step : {i - 1, i})
            flight.push_back("keyin !" + std::to_string(1000 + 250 * step) + ",9000," + std::to_string(180 * i));
    flight.insert(flight.end(), {"keyin !7200,9000,3600", "keyin !7200,9000,3400", "keyin !6000,9000,3400", "keyin !1000,9000,0"});
    Do(flight);

    TypeGrid("zcoord \"0 4000\"");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The concrete flight is the one part without an entry in expected, hence the one more.
    ASSERT_EQ(parts.size(), expected.size() + 1);
    for (size_t i = 0; i < expected.size(); ++i) {
        const std::vector<Vector_c> axis = models().GetAxisPoints(parts[i]);
        EXPECT_NEAR(axis.front().z, expected[i].first, 0.01) << i;
        EXPECT_NEAR(axis.back().z, expected[i].second, 0.01) << i;
    }
    const std::vector<db_corner_s>& corners = model::store::Db().Get<db_part_s>(parts.back())->contour;
    // The division is one of whole numbers: corners 1 and 2 give 1 and so 200, corners 39 and 40
    // give 20 and so 4000.
    for (size_t i = 1; i <= 40; ++i) EXPECT_NEAR(corners.at(i).p.z, newRise * double((i + 1) / 2), 0.01) << i;
    for (size_t i = 42; i <= 43; ++i) EXPECT_NEAR(corners.at(i).p.z, 3800, 0.01) << "the underside of its landing stays level";
}

// A flight has 19 steps of 270 by 180, and its underside runs from corner 39 to corner 40. When
// the storey grows by 400 the underside has to turn with the steps, or the concrete gets thinner.
TEST_F(LateChanges, AConcreteFlightStaysAsThickInAHigherStorey) {
    MakeMagnetic();
    for (const char* foot : {"270", "300"}) {  // the second one gets thicker towards its foot
        std::vector<std::string> flight{"action CreateContourPlate", "keyin !0,9000,0"};
        for (int i = 0; i < 19; ++i)
            for (const int step : {i, i + 1})
                flight.push_back("keyin !" + std::to_string(270 * step) + ",9000," + std::to_string(180 * (i + 1)));
        flight.insert(flight.end(), {"keyin !5130,9000,3240", std::string("keyin !") + foot + ",9000,0", "keyin !0,9000,0"});
        Do(flight);
    }
    // Gives the distance of a corner from the line of the underside: the cross product of both
    // vectors divided by the length of that line. For the first flight, corner 2 at 270,180 gives
    // 4860 * 180 / 5841, about 150, and corner 38 gives the same.
    const auto thicknessAt = [](size_t part, size_t corner) {
        const int id = productmodel::Structural().ObjectIds(DB_PART).at(part);
        const std::vector<db_corner_s>& corners = model::store::Db().Get<db_part_s>(id)->contour;
        const Vector_c &head = corners.at(39).p, &foot = corners.at(40).p, along = head - foot, out = corners.at(corner).p - foot;
        // These two checks also prove that 39 and 40 are still the ends of the underside, and that
        // the flight got no longer in plan.
        EXPECT_NEAR(head.x, 5130, 0.1);
        EXPECT_NEAR(foot.z, 0, 0.1);
        return std::abs(along.x * out.z - along.z * out.x) / std::hypot(along.x, along.z);
    };
    // Corner 2 is near the foot and corner 38 near the head. The second flight measures about 166
    // and 149, so both ends are needed to see that its taper is kept.
    const std::vector before{thicknessAt(0, 2), thicknessAt(0, 38), thicknessAt(1, 2), thicknessAt(1, 38)};
    TypeGrid("zcoord \"0 4000 3600\"");
    const std::vector after{thicknessAt(0, 2), thicknessAt(0, 38), thicknessAt(1, 2), thicknessAt(1, 38)};
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(after[i], before[i], 0.1) << i;
}

// A wall can grow, keep a gap or merely move, depending on where its ends lie. The storey goes
// from 3600 to 4000, and one wall stands for each case.
TEST_F(LateChanges, WallsGrowWithTheirStorey) {
    MakeMagnetic();
    const auto wall = [&](const char* profile, const char* depth, const char* from, const char* to) {
        Do({"action ConcretePanelProperties", std::string("set diaConcretePanel profile ") + profile,
            std::string("set diaConcretePanel position_depth ") + depth, "push diaConcretePanel ok",
            std::string("run acmd_create_polygon_profile concrete_panel poso#") + from + ';' + to});
    };
    wall("3600*200", "Front", "0:0:0", "6000:0:0");              // from floor to floor
    wall("3350*200", "Front", "0:5000:0", "6000:5000:0");        // up to the slab
    wall("3600*200", "Middle", "0:0:5400", "6000:0:5400");       // in the next storey, drawn by its middle
    wall("1000*200", "Front", "0:5000:3600", "6000:5000:3600");  // a parapet
    TypeGrid("zcoord \"0 4000 3600\"");
    const Ids_t walls = productmodel::Structural().ObjectIds(DB_PART);
    // Lower and upper edge, in the order of creation. The second wall ends 250 below the floor and
    // still does so at 3750. The third is drawn by its middle at 5400 and reaches from 3600 to
    // 7200, so it moves up by 400 as it is. The parapet stays 1000 high.
    constexpr std::pair<double, double> expected[] = {{0, 4000}, {0, 3750}, {4000, 7600}, {4000, 5000}};
    for (size_t i = 0; i < std::size(expected); ++i) {
        geometry::Extrema_c box;
        constexpr int globalBox = 3;
        ASSERT_TRUE(models().GetExtrema(walls.at(i), globalBox, box));
        EXPECT_NEAR(box.min.z, expected[i].first, 0.1) << i;
        EXPECT_NEAR(box.max.z, expected[i].second, 0.1) << i;
    }
}

// The bay grows by 1200. The far jamb stays 1500 from the line next to it, as 6000 - 4500 and 7200
// - 5700 are equal, and the other jamb and the lintel move by the same 1200. The opening is still
// 1000 wide.
TEST_F(LateChanges, ADoorStaysAsWideInAWiderBay) {
    MakeMagnetic();
    for (const char* line : {"pos#3500:0:0;3500:0:2100", "pos#4500:0:0;4500:0:2100", "pos#3500:0:2100;4500:0:2100"})
        system.Run("acmd_create_part_by_two_points", "beam", {line});
    TypeGrid("xcoord \"0 7200 4*6000\"");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The numbers are the part, the end of its axis and the expected x. The lintel is checked at
    // both ends, so that it can't have been stretched.
    for (const auto& [part, end, x] : {std::tuple(0, 0, 4700), {1, 0, 5700}, {2, 0, 4700}, {2, 1, 5700}})
        EXPECT_NEAR(models().GetAxisPoints(parts.at(size_t(part)))[size_t(end)].x, x, 0.01) << part;
}

// Until this change the grid isn't magnetic, so the old coordinates have to be known when both
// settings arrive in one modify. The bay becomes 12000, and the purlin in its middle goes from
// 3000 to 6000.
TEST_F(LateChanges, SteelGoesWithAGridThatTheSameChangeMakesMagnetic) {
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("HEA300", "0,0,4600", "6000,0,4900");
    Beam("IPE140", "3000,0,4895.2", "3000,5000,4895.2");
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
        "set dia_grid_dialog dia_grid_xcoord \"0 12000 4*6000\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "push dia_grid_dialog grid_close"});
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_NEAR(models().GetAxisPoints(parts[0]).back().x, 12000, 0.01);
    EXPECT_NEAR(models().GetAxisPoints(parts[1]).front().x, 6000, 0.01);  // its share of the bay
}

// An arch with a fixed rise needs another radius when its span changes: about 27.7 m for a span of
// 28 m and 31.5 m for 30 m. The user has to be told of this, also on the way back.
TEST_F(LateChanges, AnArchKeepsItsRiseInALongerBay) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
        "set dia_grid_dialog dia_grid_xcoord \"0 28000\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "action PartProperties", "set part_attrib position_depth Middle", "set part_attrib profile CHS219.1*10", "push part_attrib ok",
        "action CreateCurvedBeam", "keyin 0,0,0", "keyin 14000,0,3800", "keyin 28000,0,0", "action Interrupt"});
    const int arch = productmodel::Structural().ObjectIds(DB_PART).at(0);
    for (const char* bay : {"30000", "28000"}) {
        Do({"action SelectAll", "action CreateGrid", std::string("set dia_grid_dialog dia_grid_xcoord \"0 ") + bay + '"',
            "answer \"New coordinates\" 1"});
        // A captureless callback can reach this because it is static. Each call replaces the text,
        // so what is left is the last one printed.
        static std::string printed;
        EXPECT_TRUE(vgRunScriptLine("push dia_grid_dialog grid_modify", [](const char* text) { printed = text; }));
        EXPECT_NE(printed.find("another radius now: 1. BEAM"), printed.npos) << printed;
        Do({"push dia_grid_dialog grid_close"});
        EXPECT_NEAR(models().GetAxisPoints(arch).back().x, std::stod(bay), 0.01);
        // The curve starts and ends at 0, so the highest point of its reference line is the rise
        // itself.
        double highest = 0;
        for (const Vector_c& p : models().GetReferenceLine(arch)) highest = std::max(highest, p.z);
        EXPECT_NEAR(highest, 3800, 0.1) << bay << ": its hangers reach up to it";
    }
}

// The level above the girder goes from 2700 to 3000. The lower end lies at 1500, between two
// levels, where its share of the change would be just 167. It has to go up by the full 300, and so
// must the steps and what lies on these, or the slope would change.
TEST_F(LateChanges, ARakedFloorGoesUpAsOnePiece) {
    const auto type = [](const std::string& levels) {
        Do({"action SelectAll", "set dia_grid_dialog dia_grid_zcoord \"" + levels + "\"", "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify"});
    };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    type("0 2700 3300");
    Do({"action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    Beam("IPE400", "0,0,1500", "6000,0,2700");
    Beam("SHS80*5", "1200,0,2060", "2360,0,2060");  // steps on the girder
    Beam("SHS80*5", "2400,0,2300", "3560,0,2300");
    Beam("SHS120*5", "1800,0,2180", "1800,6000,2180");  // lies on the lowest
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    // The heights are noted before the change, since the test asks for one common shift and not
    // for certain levels.
    std::vector<double> before;
    for (const int part : parts) before.push_back(models().GetAxisPoints(part).front().z);
    type("0 3000 3300");
    for (size_t i = 0; i < parts.size(); ++i) EXPECT_NEAR(models().GetAxisPoints(parts[i]).front().z, before[i] + 300, 0.01) << i;
}

TEST_F(LateChanges, StepsStayOnAGirderThatGetsSteeper) {  // from 55 % to 65 %
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
        "set dia_grid_dialog dia_grid_zcoord \"0 2700 3300\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "action PartProperties", "set part_attrib position_depth Behind", "push part_attrib ok"});
    Beam("IPE400", "6000,0,2700", "12000,0,6000");
    Beam("SHS80*5", "7000,0,3880", "8000,0,3880");  // each touches it at its upper end
    Beam("SHS80*5", "9000,0,4980", "10000,0,4980");
    Do({"action SelectAll", "set dia_grid_dialog dia_grid_zcoord \"0 2700 3900\"", "answer \"New coordinates\" 1",
        "push dia_grid_dialog grid_modify"});
    std::vector<long> heights;
    for (const int part : productmodel::Structural().ObjectIds(DB_PART))
        for (const Vector_c& end : models().GetAxisPoints(part)) heights.push_back(std::lround(end.z));
    EXPECT_EQ(heights, (std::vector<long>{2700, 6600, 4080, 4080, 5380, 5380}));
}

// The level rises by 600. Parts below it have to be judged by what they touch, as the axis of a
// deep beam lies well below its floor and a splice above the lower floor belongs to that one.
TEST_F(LateChanges, InAHigherStoreyPostsAndHangersStillTouchDeepBeams) {
    const auto type = [](const std::string& levels) {
        Do({"action SelectAll", "set dia_grid_dialog dia_grid_zcoord \"" + levels + "\"", "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify"});
    };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    type("0 4000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "set part_attrib rotation Top", "push part_attrib ok"});
    // Here low and high are the heights of the first and second end after the change, not how far
    // they move.
    struct Case_s {
        std::string profile, from, to;
        double low, high;  // afterwards
    };
    // The order of creation is the order of this list, so parts[i] belongs to cases[i]. The post
    // below the HEA800 ends at 3440 - 395 = 3045 and has to rise with that underside to 3645,
    // while the tube hanging from the beam moves by 600 at both ends and keeps its length.
    const std::vector<Case_s> cases = {
        {"HEA300", "0,0,3635", "0,6000,3635", 4235, 4235},  // its underside is at 3490
        {"SHS100*5", "0,2000,0", "0,2000,3490", 0, 4090},
        {"HEA800", "3000,0,3440", "3000,6000,3440", 4040, 4040},  // its middle lies far below the level, its top doesn't
        {"SHS100*5", "3000,2000,0", "3000,2000,3045", 0, 3645},
        {"SHS100*5", "3000,4000,2000", "3000,4000,3045", 2600, 3645},  // hangs from it
        {"HEA200", "6000,0,0", "6000,0,1200", 0, 1200},                // a column that is spliced above the floor
        {"HEA200", "6000,0,1200", "6000,0,4000", 1200, 4600},
        {"IPE300", "6000,0,4000", "6000,6000,4000", 4600, 4600},
    };
    for (const Case_s& one : cases) Beam(one.profile, one.from, one.to);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), cases.size());
    type("0 4600");
    for (size_t i = 0; i < cases.size(); ++i) {
        const std::vector<Vector_c> axis = models().GetAxisPoints(parts[i]);
        EXPECT_NEAR(axis.front().z, cases[i].low, 0.01) << cases[i].profile << ' ' << cases[i].from;
        EXPECT_NEAR(axis.back().z, cases[i].high, 0.01) << cases[i].profile << ' ' << cases[i].from;
    }
}

// The level goes from 8000 to 8800. Roofs, ramps and trusses whose ends lie between the two levels
// must stay as they are, while what hangs from the upper level goes up with it by the whole 800.
TEST_F(LateChanges, RoofsAndTrussesBetweenTwoLevelsKeepTheirSlopeAndDepth) {
    const auto type = [](const std::string& levels) {
        Do({"action SelectAll", "set dia_grid_dialog dia_grid_zcoord \"" + levels + "\"", "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify"});
    };
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
    type("0 8000");
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    struct Case_s {
        std::string profile, from, to;
        double low, high;  // how far its ends go up
    };
    // Each part needs its neighbours in the list to be understood: the lean-to stays because its
    // columns end at 4000, but the rafter that starts at 8000 goes up whole. Braces that meet
    // halfway at 4000 take half of the 800, so both tiers grow alike.
    const std::vector<Case_s> cases = {
        {"IPE300", "0,0,5000", "6000,0,4000", 0, 0},        // a lean-to
        {"IPE160", "3000,0,4732", "3000,5000,4732", 0, 0},  // its purlin
        {"IPE200", "0,0,5000", "0,5000,5000", 0, 0},        // and what carries it
        {"HEA200", "6000,0,0", "6000,0,4000", 0, 0},
        {"HEA200", "0,0,0", "0,0,8000", 0, 800},
        {"IPE300", "12000,0,8000", "18000,0,6500", 800, 800},  // down from the level
        {"HEA200", "18000,0,0", "18000,0,6500", 0, 800},
        {"IPE300", "0,15000,0", "6000,15000,600", 0, 0},           // a ramp
        {"HEA120", "12000,10000,4000", "18000,10000,4000", 0, 0},  // a truss
        {"HEA120", "12000,10000,5500", "18000,10000,5500", 0, 0},
        {"L80*80*8", "12000,10000,5500", "14000,10000,4000", 0, 0},
        {"L80*80*8", "14000,10000,4000", "16000,10000,5500", 0, 0},
        {"L80*80*8", "16000,10000,5500", "18000,10000,4000", 0, 0},
        {"L80*80*8", "24000,0,0", "24000,5000,4000", 0, 400},  // braces in two tiers
        {"L80*80*8", "24000,5000,4000", "24000,0,8000", 400, 800},
        {"SHS150*8", "0,8000,5000", "3000,8000,7000", 0, 0},  // a steep roof of tubes
        {"SHS150*8", "6000,8000,5000", "3000,8000,7000", 0, 0},
        {"IPE160", "1500,8000,6000", "1500,12000,6000", 0, 0},
        {"IPE160", "4500,8000,6000", "4500,12000,6000", 0, 0},
        {"HEA200", "12000,5000,0", "12000,5000,8000", 0, 800},
        {"IPE300", "12000,5000,8000", "18000,5000,8000", 800, 800},
        {"SHS100*5", "12000,5000,6500", "13500,5000,8000", 800, 800},  // a knee brace
        {"HEA200", "24000,15000,0", "24000,15000,8000", 0, 800},
        {"IPE300", "24000,15000,8000", "30000,15000,8000", 800, 800},
        {"SHS120*6.3", "24000,15000,5500", "26500,15000,8000", 800, 800},  // a large one
    };
    for (const Case_s& one : cases) Beam(one.profile, one.from, one.to);
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), cases.size());
    std::vector<std::vector<Vector_c>> before;
    // Read once everything is built and before the level is typed, as the figures in the list are
    // differences.
    for (const int id : parts) before.push_back(models().GetAxisPoints(id));
    type("0 8800");
    for (size_t i = 0; i < cases.size(); ++i) {
        const std::vector<Vector_c> axis = models().GetAxisPoints(parts[i]);
        EXPECT_NEAR(axis.front().z - before[i].front().z, cases[i].low, 0.1) << cases[i].profile << ' ' << cases[i].from;
        EXPECT_NEAR(axis.back().z - before[i].back().z, cases[i].high, 0.1) << cases[i].profile << ' ' << cases[i].from;
    }
}

// Four walls form a shaft around the middle of a bay. The bay grows by 1200 and its middle by 600,
// so each wall moves by 600: 2000 becomes 2600 and 3900 becomes 4500. The shaft keeps its size.
TEST_F(LateChanges, AShaftAndABentRailStayAsLargeInAWiderBay) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify",
        "action ConcretePanelProperties", "set diaConcretePanel profile 3000*200", "push diaConcretePanel ok"});
    for (const char* line : {"2000:1000:0;4000:1000:0", "2000:3000:0;4000:3000:0", "2100:1100:0;2100:2900:0", "3900:1100:0;3900:2900:0"})
        Do({std::string("run acmd_create_polygon_profile concrete_panel poso#") + line});
    Do({"action PartProperties", "set part_attrib profile CHS60.3*5", "push part_attrib ok", "action CreatePolybeam", "keyin !7000,1000,0",
        "keyin !13000,1000,0", "keyin !13000,4000,0", "keyin !13000,4000,0", "action Interrupt"});
    TypeGrid("xcoord \"0 7200 9000 3*6000\"");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    ASSERT_EQ(parts.size(), 5u);
    const auto at = [&](size_t part) { return models().GetAxisPoints(parts[part]).front().x; };
    EXPECT_EQ((std::vector{at(0), at(1), at(2), at(3)}), (std::vector{2600.0, 2600.0, 2700.0, 4500.0}));
    std::vector<int> corners;
    for (const db_corner_s& corner : model::store::Db().Get<db_part_s>(parts[4])->contour) corners.push_back(int(std::lround(corner.p.x)));
    // The line at 12000 goes to 7200 + 9000 = 16200. The bend lies 1000 beyond it and comes to
    // 17200. The start moves by the same 4200, to 11200, though it lies in another bay, so the
    // straight piece is still 6000 long.
    EXPECT_EQ(corners, (std::vector{11200, 17200, 17200}));
}

// The line at 6000 goes to 7000, but both columns on it are locked. The footing below and the beam
// between them have to stay there too, or they would lose what they belong to.
TEST_F(LateChanges, WhatEndsAtLockedColumnsStaysWithThem) {
    MakeMagnetic();
    for (const char* place : {"pos#6000:0:0", "pos#6000:5000:0"}) system.Run("acmd_create_column", "", {place});
    const Ids_t columns = productmodel::Structural().ObjectIds(DB_PART);
    Do({"action CreatePadFooting", "keyin 6000,0", "action Interrupt"});
    Beam("IPE300", "6000,0,3600", "6000,5000,3600");
    Beam("IPE300", "6000,0,3600", "12000,0,3600");
    // The lock is set after everything else is built, so that it bears on the change of the grid
    // and not on the making of the parts.
    for (const int id : columns) models().SetAttribute(id, "OBJECT_LOCKED", 1);
    Do({"action SelectAll", "set dia_grid_dialog dia_grid_xcoord \"0 7000 4*6000\"", "answer \"New coordinates\" 1", "expect \"locked\"",
        "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    std::vector<int> ends;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        ends.push_back(int(std::lround(models().GetAxisPoints(id).back().x)));
    // In the order of creation: two columns, the footing and two beams. The last beam starts at a
    // locked column but ends on the line that goes from 12000 to 13000, so it gets longer.
    EXPECT_EQ(ends, (std::vector{6000, 6000, 6000, 6000, 13000}));
}

// A knee brace keeps its 1200 beside the column it belongs to: one ends at 1200 as before, the
// other goes from 4800 to 5800 along with its column. The long brace from the foot is no knee and
// takes its share, 3000 becoming 3500.
TEST_F(LateChanges, KneeBracesKeepTheirSizeInAWiderBay) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify",
        "action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const auto& [profile, from, to] : {std::tuple("HEA200", "0,0,0", "0,0,4000"),
                                            {"HEA200", "6000,0,0", "6000,0,4000"},
                                            {"IPE300", "0,0,4000", "6000,0,4000"},
                                            {"L80*80*8", "0,0,2800", "1200,0,4000"},
                                            {"L80*80*8", "6000,0,2800", "4800,0,4000"},
                                            {"L80*80*8", "0,0,0", "3000,0,4000"},
                                            {"IPE200", "6000,-2000,2900", "6000,0,2900"}})  // of a canopy, beside the foot of a knee
        Beam(profile, from, to);
    TypeGrid("xcoord \"0 7000 4*6000\"");
    std::vector<int> ends;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        ends.push_back(int(std::lround(models().GetAxisPoints(id).back().x)));
    EXPECT_EQ(ends, (std::vector{0, 7000, 7000, 1200, 5800, 3500, 7000})) << "a brace from the foot still ends in the middle";
}

// The rafter is 250 deep about its axis, so the posts end 125 below it, at 1375 and 1475. It lies
// over their heads instead of ending at their faces.
TEST_F(LateChanges, ARafterThatEndsAboveItsPostKeepsItsConnectionInANarrowerBay) {
    Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
        "set dia_grid_dialog dia_grid_xcoord \"0 1560 4680 1560\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
        "action PartProperties", "set part_attrib position_depth Middle", "set part_attrib rotation Top", "push part_attrib ok"});
    Beam("HEA260", "1560,0,1500", "6240,0,1600");
    for (const auto& [top, at] : {std::pair("1375", "1560,0"), {"1475", "6240,0"}})
        Do({"action ColumnProperties", "set column_attrib profile HEA120", "set column_attrib bottom 0",
            std::string("set column_attrib top ") + top, "push column_attrib ok", "action CreateColumn", std::string("keyin ") + at,
            "action Interrupt"});
    Beam("IPE240", "1560,-2200,1500", "1560,0,1500");
    // Written out in place of Connect, because one message about a joint that can't be built is
    // expected between opening the dialog and pushing its button.
    Do({"action SelectAll", "action AutoConnection", "expect \"could not be built\"", "push diaAutoConnection connect",
        "push diaAutoConnection close", "action SelectAll", "set dia_grid_dialog dia_grid_xcoord \"0 965 2895 965\"",
        "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    // The second post comes to 965 + 2895 = 3860. The built end has to lie 70 beyond that, where
    // the connection over the post puts it.
    EXPECT_NEAR(EndOfFirst(), 3930, 5);
}

// The beam is cut at 5850, 150 before its axis ends. The grid line then moves to 5850, so that the
// axis ends just where the cut was. The cut has to move along and stay 150 short, which gives
// 5700.
TEST_F(LateChanges, ABeamKeepsItsFittingWhenItsAxisComesToLieThere) {
    MakeMagnetic();
    Beam("HEA300", "0,0,0", "6000,0,0");
    Do({"action FitPartEnd", "pick \"View_01 window_1\" 3000 0 0", "keyin 5850,-500", "keyin 5850,500", "action Interrupt",
        "action SelectAll", "set dia_grid_dialog dia_grid_xcoord \"0 5850 4*6000\"", "answer \"New coordinates\" 1",
        "push dia_grid_dialog grid_modify", "push dia_grid_dialog grid_close"});
    EXPECT_NEAR(EndOfFirst(), 5700, 0.1);
}

// Two walls meet at 6000. When both are free they follow the line together; once one of them is
// locked the other leaves it and a gap opens, which the user must read about.
TEST_F(LateChanges, PartsThatNoLongerTouchAreNamed) {
    MakeMagnetic();
    for (const char* panel : {"0 6000", "6000 12000"}) {
        const std::string ends = panel, from = ends.substr(0, ends.find(' ')), to = ends.substr(ends.find(' ') + 1);
        Do({"action CreateConcretePanel", "keyin " + from + ",0,0", "keyin " + to + ",0,0", "keyin " + to + ",0,0", "action Interrupt"});
    }
    const std::string change = "push dia_grid_dialog grid_modify";
    // Types the new bays but doesn't apply them, so that the caller can choose how modify is run
    // and what is done with its output.
    const auto widen = [&](const char* bays) {
        Do({"action SelectAll", std::string("set dia_grid_dialog dia_grid_xcoord ") + bays, "answer \"New coordinates\" 1"});
    };
    widen("\"0 7000 4*6000\"");
    Do({change});  // both go along: nothing to tell
    // The first wall is locked where it ends now, at 7000. The next change takes the line to 7500
    // and leaves a gap of 500.
    models().SetAttribute(productmodel::Structural().ObjectIds(DB_PART).front(), "OBJECT_LOCKED", 1);
    widen("\"0 7500 4*6000\"");
    Do({"expect \"locked\""});
    static std::string printed;
    EXPECT_TRUE(vgRunScriptLine(change.c_str(), [](const char* text) { printed += text; }));
    EXPECT_NE(printed.find("now stand apart, or in each other: 1. PANEL, PANEL"), printed.npos) << printed;
}

// A girder at 12000 is joined from both sides at y = 4500, and there one joint serves both beams.
// A line is put in before the girder and taken away again, and the joint has to part and come
// together with it.
TEST_F(LateChanges, ABayThatIsTakenAwayAgainLeavesItsBeamsJoinedFromBothSides) {
    MakeMagnetic("xcoord \"0 6000 6000 5000\"");
    Beam("HEA300", "12000,0,3600", "12000,9000,3600");
    Beam("HEA300", "6000,2250,3600", "12000,2250,3600");
    Beam("HEA300", "6000,4500,3600", "12000,4500,3600");
    Beam("HEA300", "12000,4500,3600", "17000,4500,3600");
    Connect();
    const Ids_t beams = productmodel::Structural().ObjectIds(DB_PART);
    // Counts the joints a beam takes part in.
    const auto joined = [&](size_t beam) { return models().GetComponents(beams.at(beam)).size(); };
    const auto type = [](const std::string& names, const std::string& coordinates) {
        Do({"action SelectAll", "set dia_grid_dialog dia_grid_xtext \"" + names + "\"",
            "set dia_grid_dialog dia_grid_xcoord \"" + coordinates + "\"", "answer \"New coordinates\" 1"});
    };
    type("1 2 X 3 4", "0 3*6000 5000");
    Do({"expect \"no longer joined here\"", "push dia_grid_dialog grid_modify"});
    EXPECT_EQ(joined(2), 0u) << "it stays in its bay";
    EXPECT_EQ(joined(3), 1u) << "it goes with the girder";
    type("1 2 3 4", "0 2*6000 5000");
    Do({"push dia_grid_dialog grid_modify"});
    EXPECT_EQ(joined(2), 1u);
    // Two joints in all: the one at y = 2250 and the one that is shared at y = 4500.
    ExpectSound(2);
}

// Cast anchors can't move any more, so a change of the column may be fine for the steel and still
// be wrong on the site. A new height leaves the foot as it is and mustn't bring the warning.
TEST_F(LateChanges, WhoTakesAnotherColumnIsToldThatItsCastAnchorsNoLongerFit) {
    Do({"action ConcreteSlabProperties",
        "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok",
        "action CreateConcreteSlab",
        "keyin -1000,-1000,0",
        "keyin 1000,-1000,0",
        "keyin 1000,1000,0",
        "keyin -1000,1000,0",
        "keyin -1000,-1000,0",
        "action Interrupt",
        "action ColumnProperties",
        "set column_attrib profile HEA300",
        "set column_attrib bottom 0",
        "set column_attrib top 3000",
        "push column_attrib ok",
        "action CreateColumn",
        "keyin 0,0",
        "action Interrupt",
        "action \"Detail 1101\"",
        "pick \"View_01 window_1\" 150 0 1500",
        "keyin 0,0,0",
        "action Interrupt"});
    // Index 1, as the slab was made first.
    const std::string column = std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1));
    const auto change = [&column](const std::string& value) {
        return Told("objects " + column + "\naction ColumnProperties\npush column_attrib get\nset column_attrib " + value +
                    "\npush column_attrib modify");
    };
    EXPECT_EQ(change("top 3600").find("Anchors stand"), std::string::npos);
    EXPECT_NE(change("profile HEA200").find("already don't fit: COLUMN " + column), std::string::npos);
    // Puts the first profile back, so that the next message comes from the rotation alone.
    change("profile HEA300");
    EXPECT_NE(change("rotation Top").find("already don't fit: COLUMN " + column), std::string::npos) << "they stand in a rectangle";
}

// The slab hangs down from 3000: with 150 its underside is at 2850 and just meets the girder. With
// 190 it is at 2810, so the girder stands 40 in the concrete.
TEST_F(LateChanges, GirdersThatStandInTheirSlabSinceThatIsThickerAreNamed) {
    Do({"action PartProperties", "set part_attrib name GIRDER", "set part_attrib position_depth Behind", "push part_attrib ok"});
    Beam("IPE300", "0,0,2850", "6000,0,2850");
    Do({"action ConcreteSlabProperties", "set diaConcreteSlab profile 150", "set diaConcreteSlab position_depth Behind",
        "push diaConcreteSlab ok", "action CreateConcreteSlab", "keyin 0,-100,3000", "keyin 6000,-100,3000", "keyin 6000,900,3000",
        "keyin 0,900,3000", "keyin 0,-100,3000", "action Interrupt"});
    static std::string printed;
    // Gives what the user reads when the slab gets this thickness. The modify runs outside Do so
    // that its output can be caught, and the text is emptied first, as it is shared between calls.
    const auto modify = [](const std::string& thickness) {
        Do({"objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1)), "action ConcreteSlabProperties",
            "push diaConcreteSlab get", "set diaConcreteSlab profile " + thickness});
        printed.clear();
        EXPECT_TRUE(vgRunScriptLine("push diaConcreteSlab modify", [](const char* text) { printed += text; }));
        return printed;
    };
    EXPECT_NE(modify("190").find("in each other: 1. SLAB, GIRDER"), std::string::npos) << printed;
    // Back at the first thickness the two touch without overlapping, and then nothing at all may
    // be printed.
    EXPECT_EQ(modify("150"), "");
}

// The flanges of a UPE200 are 80 wide about the axis, so the tread from 40 to 960 just fits
// between the two stringers. A UPE220 is 85 wide and reaches 2.5 into it at either end, which
// makes two places to report.
TEST_F(LateChanges, TreadsThatStandInTheirStringersSinceTheseAreLargerAreNamed) {
    Beam("UPE200", "0,0,0", "6000,0,0");
    Beam("UPE200", "0,1000,0", "6000,1000,0");
    Do({"action PartProperties", "set part_attrib name TREAD", "push part_attrib ok"});
    Beam("PL8*240", "3000,40,0", "3000,960,0");
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    static std::string printed;
    const auto modify = [&](const std::string& profile) {
        Do({"objects " + std::to_string(parts.at(0)) + " " + std::to_string(parts.at(1)), "action PartProperties", "push part_attrib get",
            "set part_attrib profile " + profile});
        printed.clear();
        EXPECT_TRUE(vgRunScriptLine("push part_attrib modify", [](const char* text) { printed += text; }));
        return printed;
    };
    EXPECT_NE(modify("UPE220").find("in each other: 2. BEAM, TREAD"), std::string::npos) << printed;
    EXPECT_EQ(modify("UPE200"), "");
}

namespace {

class PiecesAtAJoint : public LateChanges {  // a rafter between two columns, bolted by the rules
protected:
    // Builds the frame afresh for each test. The ids are read before Connect, while the list holds
    // just the two columns and the rafter, and the members then keep them.
    PiecesAtAJoint() {
        Do({"action ColumnProperties", "set column_attrib profile HEA300", "set column_attrib bottom 0", "set column_attrib top 5000",
            "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 12000,0", "action Interrupt", "action PartProperties",
            "set part_attrib position_depth Middle", "push part_attrib ok"});
        Beam("IPE300", "0,0,4000", "12000,0,4000");
        column = productmodel::Structural().ObjectIds(DB_PART).at(0);
        rafter = productmodel::Structural().ObjectIds(DB_PART).at(2);
        Connect();
    }
    // Draws a plate 10 thick about the plane of its corners, closes the outline by typing the
    // first corner again, and welds it to a part. Corners must not be empty, as the first one is
    // used twice.
    static int Plate(const std::string& name, const std::vector<std::string>& corners, int weldedTo) {
        Do({"action ContourPlateProperties", "set contour_plate_dialog profile PL10", "set contour_plate_dialog name " + name,
            "set contour_plate_dialog position_depth Middle", "push contour_plate_dialog ok", "action CreateContourPlate"});
        for (const std::string& corner : corners) Do({"keyin !" + corner});
        Do({"keyin !" + corners[0], "action Interrupt"});
        const int plate = models().db_last_object_id(DB_PART);
        Weld(weldedTo, plate);
        return plate;
    }
    // The order of the arguments matters: the second part is the one that follows the first. Tests
    // also check that the first doesn't go after the second.
    static void Weld(int to, int part) { Do({"run acmd_create_welding \"\" obj#" + std::to_string(to) + " obj#" + std::to_string(part)}); }
    // Reads the part's own values into the dialog, changes one and returns what modify prints. An
    // empty string means that nothing was told. The text is shared between calls and is therefore
    // emptied before each modify.
    static std::string Modify(int part, const std::string& dialog, const std::string& value) {  // what a user reads then
        static std::string printed;
        Do({"objects " + std::to_string(part), "action " + std::string(dialog == "column_attrib" ? "ColumnProperties" : "PartProperties"),
            "push " + dialog + " get", "set " + dialog + ' ' + value});
        printed.clear();
        EXPECT_TRUE(vgRunScriptLine(("push " + dialog + " modify").c_str(), [](const char* text) { printed += text; })) << printed;
        Do({"push " + dialog + " cancel"});
        return printed;
    }
    static void Move(int part, const std::string& x) {
        Do({"objects " + std::to_string(part), "action MoveTranslate", "push Move dia_move_clear", "set Move dx " + x,
            "push Move dia_move_apply", "push Move dia_move_ok"});
    }
    // Rounds the box of the built solid to whole millimetres and leaves out y. It is read in the
    // current work plane, so a test that has turned this plane must turn it back or set a global
    // system first.
    static std::string Place(int part) {  // "x 155 1155 z 3600 3850"
        constexpr int solid = 0;
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(part, solid, box));
        const auto text = [](double at) { return ' ' + std::to_string(std::lround(at)); };
        return 'x' + text(box.min.x) + text(box.max.x) + " z" + text(box.min.z) + text(box.max.z);
    }
    // Ids of the first column and of the rafter. The second column has no member of its own, and
    // the test that needs it looks it up.
    int column = 0, rafter = 0;
};

}  // namespace

TEST_F(PiecesAtAJoint, GoWithTheFacesAtWhichTheyEnd) {
    // The half depth of the column is 145 and its end plate is 10 thick, so the haunch starts at
    // 155 and the console at 145. The stiffener fits between the flanges: 145 - 14 = 131.
    const int haunch = Plate("HAUNCH", {"155,0,3850", "1155,0,3850", "155,0,3600"}, rafter),
              console = Plate("CONSOLE", {"145,0,3000", "445,0,3000", "145,0,2700"}, column),
              stiffener = Plate("STIFFENER", {"-131,5,3855", "131,5,3855", "131,150,3855", "-131,150,3855"}, column);
    Beam("PL12*140", "155,0,3594", "1155,0,3844");
    const int flange = models().db_last_object_id(DB_PART);
    // The flange is welded to the haunch and not to the rafter, so it has to follow at second
    // hand.
    Weld(haunch, flange);
    const auto expect = [&](const char* when, const char* ofHaunch, const char* ofConsole, const char* ofStiffener) {
        EXPECT_EQ(Place(haunch), ofHaunch) << when;
        EXPECT_EQ(Place(console), ofConsole) << when;
        EXPECT_EQ(Place(stiffener), ofStiffener) << when;
        // Place begins with "x ", so what is behind these two characters starts with the lower x
        // of the haunch. The flange must begin there, whatever has been changed.
        EXPECT_NEAR(models().GetAxisPoints(flange)[0].x, std::stoi(Place(haunch).substr(2)), 1) << when;
    };
    const auto expectAsDrawn = [&](const char* when) {
        expect(when, "x 155 1155 z 3600 3850", "x 145 445 z 2700 3000", "x -131 131 z 3850 3860");
    };
    expectAsDrawn("at first");
    EXPECT_EQ(Modify(column, "column_attrib", "profile HEA400"), "");
    // An HEA400 has a half depth of 195. Haunch and console move out by 50, and the stiffener
    // grows to 195 - 19 = 176 on both sides. Heights stay, as the rafter hasn't changed.
    expect("a larger column", "x 205 1205 z 3600 3850", "x 195 495 z 2700 3000", "x -176 176 z 3850 3860");
    EXPECT_EQ(Modify(column, "column_attrib", "profile HEA300"), "");
    expectAsDrawn("the old column");
    EXPECT_EQ(Modify(rafter, "part_attrib", "profile IPE400"), "");
    // The underside of the rafter comes down from 3850 to 3800. The haunch goes down with it, and
    // so does the stiffener that continues its flange, but the console lower down has nothing to
    // do with the rafter.
    expect("a deeper rafter", "x 155 1155 z 3550 3800", "x 145 445 z 2700 3000", "x -131 131 z 3800 3810");
    Do({"action Undo"});
    expectAsDrawn("taken back");
    Move(column, "-40");
    expect("a column that was moved", "x 115 1115 z 3600 3850", "x 105 405 z 2700 3000", "x -171 91 z 3850 3860");
    Move(column, "40");
    expectAsDrawn("moved back");
    Modify(column, "column_attrib", "profile SHS350*10");
    EXPECT_EQ(Place(console), "x 175 475 z 2700 3000") << "at a column of another kind";
    // The old section is put back before the column is turned, so the message can't come from the
    // tube.
    Modify(column, "column_attrib", "profile HEA300");
    const std::string told = Modify(column, "column_attrib", "rotation Top");
    EXPECT_NE(told.find("STIFFENER"), std::string::npos) << "it can't follow a column that is turned: " << told;
}

// The tube starts at 3007.5, at the face of a web 7.5 thick, but no weld joins the two. Webs of 8,
// 8.5 and 9.5 reach 0.5, 1 and 2 into it. No single step is large, so the overlap has to be judged
// as it stands and not by what the last change added.
TEST_F(PiecesAtAJoint, AreNamedWhenSmallStepsHaveAddedUp) {  // as nothing holds the tube
    Do({"action PartProperties", "set part_attrib rotation Top", "set part_attrib position_plane Left",
        "set part_attrib position_depth Behind", "push part_attrib ok"});
    Beam("UPN160", "0,3000,260", "2400,3000,260");
    const int channel = models().db_last_object_id(DB_PART);
    Do({"action PartProperties", "set part_attrib rotation Front", "set part_attrib position_plane Middle",
        "set part_attrib position_depth Middle", "push part_attrib ok"});
    Beam("SHS80*5", "1200,3007.5,180", "1200,4000,180");
    EXPECT_EQ(Modify(channel, "part_attrib", "profile UPN180"), "");
    EXPECT_EQ(Modify(channel, "part_attrib", "profile UPN200"), "") << "a millimetre";
    EXPECT_NE(Modify(channel, "part_attrib", "profile UPN240").find("in each other: 1. "), std::string::npos) << "two of them";
}

// One tube is welded straight to the webs of two channels, the other is bolted to plates that are
// welded to them. Whichever channel changes, both tubes have to end at the face of the web, the
// second one with its plate between.
TEST_F(PiecesAtAJoint, EndAtTheWebsOfShortChannelsInAnyProfile) {  // as on the base of a machine, each size tried in turn
    const auto channel = [](const char* from, const char* to) {
        Do({"action PartProperties", "set part_attrib rotation Top", "set part_attrib position_plane Left",
            "set part_attrib position_depth Behind", "push part_attrib ok"});
        Beam("UPN160", from, to);
        return models().db_last_object_id(DB_PART);
    };
    const auto tube = [](const char* from, const char* to) {
        Do({"action PartProperties", "set part_attrib rotation Front", "set part_attrib position_plane Middle",
            "set part_attrib position_depth Middle", "push part_attrib ok"});
        Beam("SHS80*5", from, to);
        return models().db_last_object_id(DB_PART);
    };
    // The back channel is drawn from right to left, which turns its web the other way. Both webs
    // thus face each other, and the inner faces lie at 3007.5 and 4192.5.
    const int front = channel("0,3000,260", "2400,3000,260"), back = channel("2400,4200,260", "0,4200,260"),
              welded = tube("800,3007.5,180", "800,4192.5,180"), bolted = tube("1600,3017.5,180", "1600,4182.5,180"),
              atFront = Plate("END PLATE", {"1550,3012.5,130", "1650,3012.5,130", "1650,3012.5,230", "1550,3012.5,230"}, front),
              atBack = Plate("END PLATE", {"1550,4187.5,130", "1650,4187.5,130", "1650,4187.5,230", "1550,4187.5,230"}, back);
    for (const auto& [to, part] : {std::pair(front, welded), {back, welded}, {atFront, bolted}, {atBack, bolted}}) Weld(to, part);
    // Takes the thickness of each web. The welded tube has to start at 3000 plus that, the bolted
    // one another 10 further in for its plate, and the far ends mirror this from 4200.
    const auto expectWebs = [&](double atFront, double atBack, const char* when) {
        constexpr double plate = 10;
        for (const auto& [part, gap] : {std::pair(welded, 0.0), {bolted, plate}}) {
            const std::vector<Vector_c> ends = models().GetAxisPoints(part);
            EXPECT_NEAR(ends[0].y, 3000 + atFront + gap, 0.01) << when << ", " << gap;
            EXPECT_NEAR(ends[1].y, 4200 - atBack - gap, 0.01) << when << ", " << gap;
        }
    };
    expectWebs(7.5, 7.5, "at first");
    EXPECT_EQ(Modify(front, "part_attrib", "profile UPN180"), "");
    // Steps this small must be followed exactly and not passed over as within tolerance, since
    // their sum would show after a few sizes.
    expectWebs(8, 7.5, "half a millimetre at one end");
    EXPECT_EQ(Modify(front, "part_attrib", "profile UPN200"), "");
    expectWebs(8.5, 7.5, "and another half");
    EXPECT_EQ(Modify(back, "part_attrib", "profile UPN300"), "");
    expectWebs(8.5, 10, "the other channel");
    Modify(welded, "part_attrib", "profile SHS100*5");
    EXPECT_NEAR(models().GetAxisPoints(front)[0].y, 3000, 0.01) << "what it ends at doesn't go with the tube";
}

// Two columns carry one rail on cleats. The rail can follow the faces of the columns when both
// cleats move by the same amount; if just one moves, it would have to stand askew.
TEST_F(PiecesAtAJoint, TakeARailAlongWhereAllItsCleatsGoTheSameWay) {
    const int second = productmodel::Structural().ObjectIds(DB_PART).at(1);
    Beam("SHS80*5", "-300,-200,1000", "12300,-200,1000");
    Ids_t parts{models().db_last_object_id(DB_PART)};
    for (const auto& [holder, x] : {std::pair(column, 0), {second, 12000}}) {
        const std::string from = std::to_string(x - 160) + ",-155,", to = std::to_string(x + 160) + ",-155,";
        // The cleat lies about y = -155 and is 10 thick. It fills the space from the flange of the
        // HEA300 at -150 to the face of the rail at -160.
        parts.push_back(Plate("CLEAT", {from + "900", to + "900", to + "1100", from + "1100"}, holder));
        db_bolt_s bolt;
        bolt.standard = "7990";
        bolt.size = 12;
        bolt.hole = 14;
        bolt.place.rotation = 1;
        bolt.positions = {{0, 0, 0}};
        ASSERT_TRUE(models().CreateBolts(bolt, {parts.back(), parts[0]}, {double(x), -160, 1000}, {x + 100., -160, 1000}));
    }
    // Gives the upper y of the rail and of both cleats, in that order, which shows at once whether
    // they have moved together.
    const auto places = [&parts] {
        std::vector<long> y;
        for (const int part : parts) {
            geometry::Extrema_c box;
            EXPECT_TRUE(models().GetExtrema(part, 0, box));
            y.push_back(std::lround(box.max.y));
        }
        return y;
    };
    const std::vector<long> drawn{-160, -150, -150};
    ASSERT_EQ(places(), drawn);
    EXPECT_NE(Modify(column, "column_attrib", "profile HEA240"), "") << "one alone can't take it along, and tells so";
    EXPECT_EQ(places()[0], drawn[0]);
    // The undo comes first, so that both columns start from the same profile and change in one
    // step.
    Do({"action Undo", "objects " + std::to_string(column) + ' ' + std::to_string(second), "action ColumnProperties",
        "push column_attrib all_values", "set column_attrib profile_enable 1", "set column_attrib profile HEA240",
        "push column_attrib modify", "push column_attrib cancel"});
    // The HEA240 is 240 wide, so its face lies at -120 instead of -150. Cleats and rail all move
    // by 30.
    EXPECT_EQ(places(), (std::vector<long>{-130, -120, -120}));
}

// Half of the HEB240 is 120, and a bar 50 high about 145 begins just there. On the HEB300 it has
// to begin at 150, so its axis goes from 145 to 175.
TEST_F(PiecesAtAJoint, ARailAlongItsBeamLiesOnItInAnyProfile) {
    const auto beamAt = [](const std::string& profile, const std::string& height) {
        Beam(profile, "0,9000," + height, "12000,9000," + height);
        return models().db_last_object_id(DB_PART);
    };
    const int beam = beamAt("HEB240", "0"), rail = beamAt("FL50*50", "145");
    Weld(beam, rail);
    ASSERT_EQ(Place(rail), "x 0 12000 z 120 170");
    EXPECT_EQ(Modify(beam, "part_attrib", "profile HEB300"), "");
    EXPECT_EQ(Place(rail), "x 0 12000 z 150 200");
    // The weld has a direction. A higher rail may overlap the beam or not, but it mustn't push
    // down the beam that carries it.
    Modify(rail, "part_attrib", "profile FL60*60");
    EXPECT_EQ(Place(beam), "x 0 12000 z -150 150") << "it doesn't go with its rail";
}

// The haunch is a length of IPE300 that rises into the rafter and is cut off along the underside
// at 4000 - 150 = 3850. With an IPE400 the cut and the axis both have to go down by 50; if just
// one did, the haunch would change its shape.
TEST_F(PiecesAtAJoint, GoWithTheirRafterAlsoAsALongHaunchCutFromASection) {
    Beam("IPE300", "155,0,3550", "2900,0,3850");
    const int haunch = models().db_last_object_id(DB_PART);
    // The cut is drawn in an upright work plane, and the last point, above the line, lies on the
    // side that is taken away. The flat plane is set again afterwards, because Place gives its
    // heights in the current one.
    Do({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,0,1000", "action CutWithLine",
        "pick \"View_01 window_1\" 1000 0 3642", "keyin 0,3850", "keyin 3000,3850", "keyin 1500,3950", "action Interrupt",
        "action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,1000,0"});
    Weld(rafter, haunch);
    // Takes what follows the last blank of the text, with that blank, which is the upper z. That
    // is why the expected strings begin with one.
    const auto top = [haunch] {
        const std::string place = Place(haunch);
        return place.substr(place.rfind(' '));
    };
    EXPECT_EQ(top(), " 3850");
    EXPECT_EQ(Modify(rafter, "part_attrib", "profile IPE400"), "");
    EXPECT_EQ(top(), " 3800");
    EXPECT_NEAR(models().GetAxisPoints(haunch)[0].z, 3500, 0.1);
}

// The gusset ends at the column, but the bolts of the brace hold its other side. When the face of
// the column moves from 145 to 195 the plate can't just shift by 50, so it loses that length and
// still ends at 545.
TEST_F(PiecesAtAJoint, GetShorterWhereABraceIsBoltedToThem) {
    const int gusset = Plate("GUSSET", {"145,0,3850", "545,0,3850", "545,0,3450", "145,0,3450"}, column);
    Weld(rafter, gusset);
    Beam("L80*80*8", "400,0,3600", "2500,0,1500");
    const int brace = models().db_last_object_id(DB_PART);
    Do({"run acmd_change_work_plane_on_part_plane front obj#" + std::to_string(rafter),
        "run acmd_create_screw \"\" obj#" + std::to_string(gusset) + ';' + std::to_string(brace) + " pos#420:0:3580 pos#500:0:3500"});
    // Makes sure the bolts really join the brace; without them the plate would be free to move and
    // the test would show nothing.
    ASSERT_EQ(models().GetBolts(brace).size(), 1u);
    Modify(column, "column_attrib", "profile HEA400");
    // The work plane was laid on the rafter for the bolts. This scope makes the boxes below come
    // out in global axes and lasts to the end of the test.
    const geometry::SystemScope global{geoTransformation_t()};
    EXPECT_EQ(Place(gusset), "x 195 545 z 3450 3850");
    Modify(column, "column_attrib", "profile HEA300");
    EXPECT_EQ(Place(gusset), "x 145 545 z 3450 3850");
}

// The plate lies from y = 150 to 160 and is welded to the beam, so it touches the side of the
// column without belonging to it. The HEB320 is 300 wide as before. Once turned, it shows its
// depth of 320 on that side and reaches 10 into the plate, to 160.
TEST_F(PiecesAtAJoint, AreNamedWhereTheyCannotFollow) {
    Beam("IPE200", "0,160,2000", "0,6000,2000");  // at a plate of the user's own
    const int beam = models().db_last_object_id(DB_PART);
    Plate("HEAD PLATE", {"-60,155,1890", "60,155,1890", "60,155,2110", "-60,155,2110"}, beam);
    const std::string told = Modify(column, "column_attrib", "profile HEB320");
    EXPECT_EQ(told, "") << "it is deeper, but as wide";
    EXPECT_NE(Modify(column, "column_attrib", "rotation Top").find("in each other: 1. COLUMN, HEAD PLATE"), std::string::npos);
}
