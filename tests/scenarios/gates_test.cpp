// Gates and doors between posts, and the rails that end on these: in other bays, and when a post is moved.

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "support/ends.h"
#include "support/steps.h"
#include "support/told.h"

namespace {

// Steps for building bays with posts and rails. Profile, rotation and height are typed into the
// property dialogs first, because the parts created next take them from there.
class Gates : public Steps {
protected:
    // Leaves the grid dialog open, so that a test can call Type again once the posts and rails
    // stand.
    static void MakeMagnetic(const std::string& x, const std::string& y) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
        Type("x", x);
        Type("y", y);
    }
    // The answer is given ahead of the push that raises the question. Type("y", "0 7000") sets the
    // field dia_grid_ycoord.
    static void Type(const std::string& axis, const std::string& coordinates) {
        Do({"set dia_grid_dialog dia_grid_" + axis + "coord \"" + coordinates + "\"", "answer \"New coordinates\" 1",
            "push dia_grid_dialog grid_modify"});
    }
    // One column for each place, given as "x,y"; the bottom level is left as the dialog has it.
    static void Posts(const std::string& profile, const std::string& rotation, int top, const std::vector<std::string>& places) {
        Do({"action ColumnProperties", "set column_attrib profile " + profile, "set column_attrib rotation " + rotation,
            "set column_attrib top " + std::to_string(top), "push column_attrib ok", "action CreateColumn"});
        for (const std::string& place : places) Do({"keyin " + place});
        Do({"action Interrupt"});
    }
    // Two successive entries make one beam, so the list needs an even number of them.
    static void Beams(const std::string& profile, const std::string& rotation, const std::vector<std::string>& ends) {
        Do({"action PartProperties", "set part_attrib profile " + profile, "set part_attrib rotation " + rotation, "push part_attrib ok",
            "action CreateBeam"});
        for (const std::string& end : ends) Do({"keyin !" + end});
        Do({"action Interrupt"});
    }
};

}  // namespace

TEST_F(Gates, ShortRailsReachFromTheColumnsToThePostsInAWiderBay) {
    MakeMagnetic("0 18000", "0 6000");
    Posts("HEA300", "Front", 5500, {"0,0", "0,6000"});
    Beams("HEA160", "Top", {"0,0,5024", "0,6000,5024"});
    Posts("IPE300", "Front", 4948, {"5,925", "5,5075"});
    Beams("UPE120", "Front", {"-205,0,1000", "-205,925,1000", "-205,5075,1000", "-205,6000,1000"});
    const std::vector<int> before = Ends(&Vector_c::y);
    Type("y", "0 7000");
    // The bay grows by 1000 and both posts shift by half of it: 925 becomes 1425 and 5075 becomes
    // 5575, so the opening of 4150 between them is kept. The rails stretch instead, from 0 to 1425
    // and from 5575 to 7000.
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{0, 0, 7000, 7000, 0, 7000, 1425, 1425, 5575, 5575, 0, 1425, 5575, 7000}));
    Type("y", "0 6000");
    // Going back to 6000 must restore the first places exactly, without an error that adds up.
    EXPECT_EQ(Ends(&Vector_c::y), before);
}

TEST_F(Gates, ADoorBesideAPostThatDividesTheGableGoesWithItAndItsRailsGoOnEndingThere) {
    MakeMagnetic("0 18000", "0 6000");
    for (const std::string y : {"0", "6000"}) Beams("IPE400", "Top", {"0," + y + ",5500", "18000," + y + ",5500"});
    Posts("IPE300", "Top", 5100, {"6000,0", "8000,0", "12000,0", "6000,6000", "12000,6000"});
    Beams("UPE120", "Front",
          {"0,-90,2200", "6000,-90,2200", "6000,-90,2200", "8000,-90,2200", "8000,-90,2200", "12000,-90,2200", "12000,-90,2200",
           "18000,-90,2200", "8000,-90,1000", "12000,-90,1000"});
    Beams("IPE120", "Top", {"6000,0,2700", "6000,-1500,2700", "8000,0,2700", "8000,-1500,2700", "5900,-1500,2700", "8100,-1500,2700"});
    Type("x", "0 19000");
    // The posts at 6000 and 12000 divide the gable and keep their share: 6000 * 19 / 18 is 6333,
    // and 12000 becomes 12667. The one at 8000 would come to 8444 by that rule, but it keeps the
    // door's 2000 and stands at 8333. The lintel that sticks out by 100 on both sides still does
    // so, from 6233 to 8433.
    EXPECT_EQ(Ends(&Vector_c::x),
              (std::vector{0,    19000, 0,    19000, 6333,  6333,  8333,  8333, 12667, 12667, 6333, 6333, 12667, 12667, 0,
                           6333, 6333,  8333, 8333,  12667, 12667, 19000, 8333, 12667, 6333,  6333, 8333, 8333,  6233,  8433}));
}

TEST_F(Gates, ARailIsNamedWhenThePostOnWhichItEndsIsMovedAlongIt) {
    Posts("IPE300", "Front", 4000, {"0,0", "0,1500"});
    Beams("UPE120", "Front", {"-210,0,1000", "-210,1500,1000"});
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    // Ends in the middle of a line on purpose: the distance and the push are appended to it. at(1)
    // is the second post, at 1500.
    const std::string post = "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(1)) +
                             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy ";
    // The first move takes the post to 1000 while the rail ends at 1500, so the rail is named. The
    // second brings it back under that end, and nothing may be reported.
    const std::string told = Told(post + "-500\npush Move dia_move_apply"), back = Told(post + "500\npush Move dia_move_apply");
    EXPECT_NE(told.find("Nothing holds these any more where they end: 1. BEAM"), told.npos) << told;
    EXPECT_EQ(back.find("Nothing holds"), back.npos) << back;
}

TEST_F(Gates, OfAShortRailTheClickedEndIsMovedThoughBothAreNearIt) {
    Beams("UPE120", "Front", {"18000,5000,1000", "18000,5700,1000"});
    const std::string rail = "objects " + std::to_string(productmodel::Structural().ObjectIds(DB_PART).at(0));
    // The clicks are 700 apart on one rail. Each end must move by 50 just once; if both went along
    // each time, the result would be 5100 and 5800.
    for (const std::string end : {"5700", "5000"})
        Do({rail, "pick \"View_01 window_1\" 18000 " + end + " 1000", "action MoveTranslate", "push Move dia_move_clear", "set Move dy 50",
            "push Move dia_move_apply"});
    EXPECT_EQ(Ends(&Vector_c::y), (std::vector{5050, 5750}));
}
