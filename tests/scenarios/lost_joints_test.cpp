// Whatever a command does to parts that others are bolted to: what holds nothing any more after it is told.

#include <string>
#include <utility>

#include "base/messages/error_listener.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "dialogs/views/grid_followers.h"
#include "scenarios/connected_steel.h"
#include "support/told.h"

using model::store::Db;

namespace {

// The tests read what is told in two ways. Told plays a script and gives back its messages, while
// ToldOfCommit listens during a commit that a test makes through the model itself. The helpers
// rely on parts being numbered in the order in which they are made, so a test must keep its order
// of creation.
class LostJoints : public ConnectedSteel {
protected:
    // Gives the newest object of a type. Connections, gussets and cutters can add parts too, so a
    // test that needs a member later takes its id before the next objects are made.
    static int Last(int type = DB_PART) { return models().db_last_object_id(type); }
    // Each comparison adds 0 or 1, so a joint counts once however high its status is.
    static int Warnings() {
        int count = 0;
        for (const int id : Db().Ids(DB_JOINT)) count += models().GetJointStatus(id) != 0;
        return count;
    }
    // The joist starts over the middle of the girder, at x 2000 and y 0, and runs towards positive
    // y. The tests take the girder as the first part id and the joist as the second. It returns
    // void because ASSERT_EQ can only stand in such a function.
    static void FrameOfTwo() {
        LieInTheMiddle();
        Beams("GIRDER", "IPE330", "0,0,3000 4000,0,3000");
        Beams("JOIST", "IPE240", "2000,0,3000 2000,4000,3000");
        Connect();
        ASSERT_EQ(Warnings(), 0);
    }
    // The first corner is keyed again at the end to close the outline. Two tests share this slab:
    // one makes it thinner than 600, the other keys its bars at z -600 and moves the edge at x
    // 3000. Other sizes here need other numbers there.
    static constexpr const char* slabOf600 =
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 600\nset diaConcreteSlab position_depth Behind\n"
        "push diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin -1000,-1000,0\nkeyin 3000,-1000,0\nkeyin 3000,2000,0\n"
        "keyin -1000,2000,0\nkeyin -1000,-1000,0\naction Interrupt";
    // The listener holds a reference to the local string, so the former one must be back before
    // the function returns. That is also why the commit is only expected to succeed: a failure is
    // noted and the listener is still put back. Texts are joined without a separator, so look for
    // parts of them.
    static std::string ToldOfCommit() {
        std::string told;
        const msgErrorListener_t before = msgSetWarningListener([&told](const std::string& text) { told += text; });
        EXPECT_TRUE(models().CommitChanges());
        msgSetWarningListener(before);
        return told;
    }
};

}  // namespace

TEST_F(LostJoints, AConnectionWarnsWhileItsBoltsStandInAnOpening) {
    FrameOfTwo();
    const int girder = Db().Ids(DB_PART)[0];
    // The IPE330 lies with its axis at z 3000, so its lower face is at 2835. A round bar of 200
    // about x 2100 and z 2835 reaches from x 2000 to 2200 and up to z 2935, and so takes the web
    // away on one side of the joist.
    Beams("CUTTER", "D200", "2100,-300,2835 2100,60,2835");
    const int cut = models().CutPartWithPart(girder, Last());
    ASSERT_TRUE(cut && models().CommitChanges());
    EXPECT_EQ(Warnings(), 1);
    // Only the cut is deleted, and nobody touches the joint. Its status has to be found anew from
    // the girder, which is whole again.
    ASSERT_TRUE(models().DeleteObject(cut) && models().CommitChanges());
    EXPECT_EQ(Warnings(), 0);
}

TEST_F(LostJoints, AMemberIsNamedThatAConnectionMakesFarLongerThoughNobodyHasTouchedIt) {
    FrameOfTwo();
    // A joist without a fitting makes at(0) throw, so the test fails here and not on a wrong id.
    const int joist = Db().Ids(DB_PART)[1], fitting = Db().Referrers(joist, DB_FITTING).at(0);
    for (const int by : {100, 400}) {
        // The plane is read anew in each round, so the shifts add up: the end lies 100 and then
        // 500 farther out than at first. The second commit must still say 400, which is the growth
        // since the commit before it. Writing to the store directly stands for a change that no
        // command has made to the joist.
        db_cut_s plane = *Db().Get<db_cut_s>(fitting);
        for (Vector_c& p : plane.p) p.y -= by;
        Db().Update(plane);
        const std::string told = ToldOfCommit();
        // The first round only asks that this text is missing; it doesn't ask for silence.
        EXPECT_EQ(told.find("JOIST " + std::to_string(joist) + ", 400 longer") != told.npos, by == 400) << told;
    }
}

TEST_F(LostJoints, ARailThatWentOnPastItsPostIsNamedWhenThatIsMovedAndItEndsThere) {
    LieInTheMiddle();
    // The rail runs from x -100 to 3100 and so passes the last post by 100. Points are taken in
    // pairs, which makes the post at x 3000 the third part.
    Beams("POST", "CHS42.4*3.2", "0,0,0 0,0,1100 1500,0,0 1500,0,1100 3000,0,0 3000,0,1100");
    Beams("KNEE", "CHS33.7*2.6", "-100,0,550 3100,0,550");
    Connect();
    const std::string told = Told("objects " + std::to_string(Db().Ids(DB_PART)[2]) +
                                  "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 1500\npush Move dia_move_apply");
    Play("push Move dia_move_ok");
    // The post now stands at x 4500 with a radius of 21.2, so up to its near face the rail grows
    // by 4500 - 21.2 - 3100 = 1378.8. Comparing no more than the leading 13 leaves the connection
    // some freedom in where it ends the rail. Last() means the rail here only as long as these
    // connections add no parts.
    EXPECT_NE(told.find("KNEE " + std::to_string(Last()) + ", 13"), told.npos) << told;
}

TEST_F(LostJoints, BoltsOfAUserAreNamedWhenTheirHolesAreCutAway) {
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "0,0,3000 4000,0,3000");
    // The rafter's top is at 3000 + 150 and the purlin's underside at 3230 - 80, both 3150, which
    // is the height at which the bolts are keyed.
    Beams("PURLIN", "IPE160", "2000,-1000,3230 2000,1000,3230");
    Play(
        "action BoltProperties\nset screw_attrib sp_distx 44\nset screw_attrib sp_disty 80\npush screw_attrib ok\naction CreateBolts\n"
        "pick \"View_01 window_1\" 1000 0 3000\npick \"View_01 window_1\" 2000 800 3230\npick \"View_01 window_1\" 0 0 0 2\n"
        "keyin 1978,0,3150\nkeyin 2100,0,3150\naction Interrupt");
    // The rafter is picked first, then the cutter at its lower end, z 2500, well below the rafter.
    // With 44 along and 80 across, bolts starting at x 1978 stand at x 1978 and 2022 and at y -40
    // and 40. A cutter of 60 at x 2000 and y 40 covers x 1970 to 2030, and with it both holes on
    // that side.
    const auto cut = [](const std::string& x) {
        Beams("CUTTER", "D60", x + ",40,2500 " + x + ",40,3200");
        return Told("action CutWithPart\npick \"View_01 window_1\" 1000 0 3000\npick \"View_01 window_1\" " + x +
                    " 40 2500\naction Interrupt");
    };
    // The harmless place comes first, while all holes are still whole.
    EXPECT_EQ(cut("3000").find("Bolts miss"), std::string::npos) << "elsewhere";
    EXPECT_NE(cut("2000").find("Bolts miss a part now"), std::string::npos);
}

TEST_F(LostJoints, BoltsThatEndInsideConcreteAreToldAndWhatHangsOnItToo) {
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 120\nset diaConcreteSlab position_depth Behind\n"
        "push diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,0\nkeyin 3000,0,0\nkeyin 3000,1000,0\nkeyin 0,1000,0\n"
        "keyin 0,0,0\naction Interrupt");
    const std::string slab = std::to_string(Last());
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL8\nset contour_plate_dialog position_depth Front\n"
        "push contour_plate_dialog ok\naction CreateContourPlate\nkeyin 1000,100,0\nkeyin 1300,100,0\nkeyin 1300,300,0\n"
        "keyin 1000,300,0\nkeyin 1000,100,0\naction Interrupt");
    const std::string plate = std::to_string(Last());
    const char* const endsInside = "To go through, they take at least: SLAB";
    // The slab is 120 thick and the bolts get 100, so they end within it. The plate is picked near
    // its edge and the slab at x 2500, clear of the plate. The dialog is left with apply and not
    // ok, because the later changes push its modify button without opening it again.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, endsInside,
                        Told("action BoltProperties\nset screw_attrib sp_size 12\nset screw_attrib sp_distx 100\n"
                             "set screw_attrib sp_disty 80\nset screw_attrib sp_perflen 100\npush screw_attrib apply\naction CreateBolts\n"
                             "pick \"View_01 window_1\" 1100 110 0\npick \"View_01 window_1\" 2500 500 0\n"
                             "pick \"View_01 window_1\" 0 0 0 2\nkeyin 1100,200,0\nkeyin 1200,200,0\naction Interrupt"));
    const auto modify = [](const std::string& length) {
        return Told("objects " + std::to_string(Last(DB_SCREW)) + "\nset screw_attrib sp_perflen " + length + "\npush screw_attrib modify");
    };
    // 121 is just more than the slab's 120, and 60 is well below it.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, endsInside, modify("121"));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, endsInside, modify("60"));

    const char* const leftAlone = "Nothing joins these any more, though they were joined before: 1. PLATE";
    // Whoever deletes the plate needn't hear about it. Undo then brings it back with its bolts, so
    // that deleting the slab really leaves a joined plate alone.
    EXPECT_PRED_FORMAT2(testing::IsNotSubstring, leftAlone, Told("objects " + plate + "\naction DeleteSelected"));
    Play("action Undo");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, leftAlone, Told("objects " + slab + "\naction DeleteSelected"));
}

TEST_F(LostJoints, APartThatLosesItsJointAsItMovesIsNamed) {  // as when a rule deletes a connection that it can't make elsewhere
    FrameOfTwo();
    const int joist = Db().Ids(DB_PART)[1], joint = Last(DB_JOINT);
    // Both changes go into one commit: the loss of the joint is told because the joist has moved
    // in the same step.
    ASSERT_TRUE(models().DeleteObject(joint) && models().MoveObjects({joist}, {0, 0, 50}));
    EXPECT_NE(ToldOfCommit().find("Nothing joins"), std::string::npos);
    // After the undo the same joint can be deleted again, this time with no move beside it. The
    // whole text must be empty then, not just free of this message.
    Play("action Undo");
    ASSERT_TRUE(models().DeleteObject(joint));
    EXPECT_EQ(ToldOfCommit(), "") << "who deletes it knows";
}

TEST_F(LostJoints, AnchorsThatComeOutOfAThinnerSlabAreNamed) {
    Play(slabOf600);
    const std::string slab = std::to_string(Last());
    Columns("HEA200", 0, 3000, "0,0");
    // The 400 for extralen lies between the two thicknesses that the test uses, so the same
    // anchors stay within 600 and come out of 300.
    Play(
        "toolproperties qz_joint_icon_menu1 \"Detail 1101\"\nset joint_1101 extralen 400\npush joint_1101 OK_button\n"
        "action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2500\nkeyin 0,0,0\naction Interrupt");
    ASSERT_EQ(Warnings(), 0);
    const auto change = [&slab](const std::string& thickness) {
        return Told("objects " + slab + "\naction ConcreteSlabProperties\nset diaConcreteSlab profile " + thickness +
                    "\npush diaConcreteSlab modify\npush diaConcreteSlab cancel");
    };
    EXPECT_NE(change("300").find("Some anchors come out of the concrete"), std::string::npos);
    EXPECT_EQ(Warnings(), 1);
    // Nothing is asked of the text here. What counts is that the joint loses its warning once the
    // slab is thick again.
    change("600");
    EXPECT_EQ(Warnings(), 0);
}

TEST_F(LostJoints, BarsThatStayBehindWithTheEdgeOfTheirSlabAreNamed) {
    Play(slabOf600);
    const std::string slab = std::to_string(Last());
    Play(
        "action RebarGroupProperties\nset rebar_group optMnuRebarMethod target\nset rebar_group txtFldTargetSpacing 200\n"
        "push rebar_group ok\naction CreateRebarGroup\npick \"View_01 window_1\" 1000 -1000 0\nkeyin -1000,-1000,-600\n"
        "keyin 3000,-1000,-600\nkeyin 3000,-1000,-600\nkeyin -1000,-1000,-600\nkeyin -1000,2000,-600\naction Interrupt");
    const int bars = Last(DB_REBAR);
    // Takes the two corners of the edge at x and moves them by 500. The edge goes from 3000 to
    // 3500 in the first call, so the second has to pick it at 3500. An expected message must be
    // announced before the apply that brings it.
    const auto widen = [&slab](const std::string& x, const std::string& expected = "") {
        return Told("objects " + slab + "\npick \"View_01 window_1\" " + x + " -1000 0\npick \"View_01 window_1\" " + x +
                    " 2000 0 1 4\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 500\n" + expected +
                    "push Move dia_move_apply\npush Move dia_move_cancel");
    };
    EXPECT_EQ(widen("3000").find("farther from the edge"), std::string::npos) << "they go with it";
    // Locked bars can't follow the edge, so the second move leaves them behind where the first
    // took them along.
    ASSERT_TRUE(models().SetAttribute(bars, "OBJECT_LOCKED", 1) && models().CommitChanges());
    EXPECT_NE(widen("3500", "expect \"locked\"\n").find("Bars end or lie farther from the edge"), std::string::npos);
}

TEST_F(LostJoints, OneOfEvenJoistsThatLeavesItsPlaceWithALineOfTheGridIsNamed) {
    const std::string grid = "action SelectAll\naction CreateGrid\nanswer \"New coordinates\" 1\nset dia_grid_dialog dia_grid_xcoord ",
                      modify = "\npush dia_grid_dialog grid_modify\n", close = "push dia_grid_dialog grid_close\naction UnselectAll";
    Play(grid + "\"0 6000\"" + modify + "set dia_grid_dialog chkbutMagnetic_1 1" + modify + close);
    LieInTheMiddle();
    Beams("GIRDER", "IPE400", "0,0,3000 5000,0,3000");
    // The joists stand at 1500, 3000 and 4500, so both gaps are 1500. Their undersides at 3280 -
    // 80 rest on the girder's top at 3000 + 200.
    Beams("JOIST", "IPE160", "1500,0,3280 1500,4000,3280 3000,0,3280 3000,4000,3280 4500,0,3280 4500,4000,3280");
    // The watch must begin before the grid changes, since it is asked afterwards what has become
    // different.
    const auto tell = diaWatchGridFollowers();
    Play(grid + "\"0 6200\"" + modify + close);
    const int joist = Db().Ids(DB_PART)[2];
    // Measured from where the joist is now, so it ends at x 3200 whether or not the grid has
    // already moved it. The gaps become 1700 and 1300.
    const double withLine = 3200 - models().GetAxisPoints(joist)[0].x;  // where a rule may take it that errs
    ASSERT_TRUE(models().MoveObjects({joist}, {withLine, 0, 0}) && models().CommitChanges());
    EXPECT_NE(tell().find("have another distance now: JOIST"), std::string::npos) << tell();
}

TEST_F(LostJoints, ABraceKeepsItsLongGussetWhenItsStoreyGetsHigher) {
    // The levels are given as distances from one to the next: 0 4200 3800 means heights of 0, 4200
    // and 8000. The first call makes the grid that the members are then built on, the second
    // raises its top.
    const auto type = [](const std::string& levels) {
        return Told("action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_zcoord \"" + levels +
                    "\"\nset dia_grid_dialog chkbutMagnetic_1 1\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n"
                    "push dia_grid_dialog grid_close\naction UnselectAll");
    };
    type("0 4200 3800");
    Columns("HEA240", 0, 8000, "0,0 7200,0");
    Beams("GIRDER", "IPE450", "0,0,4200 7200,0,4200 0,0,8000 7200,0,8000");
    LieInTheMiddle();
    Beams("BRACE", "CHS219.1*5", "0,0,4200 7200,0,8000");
    // Taken before Connect, whose gussets may be parts as well.
    const int brace = Last();
    Connect();
    ASSERT_EQ(Warnings(), 0);
    EXPECT_EQ(type("0 4200 3950").find("moved apart"), std::string::npos);
    // 4200 + 3950 = 8150, so the upper end has gone up by 150 with its level.
    EXPECT_EQ(models().GetAxisPoints(brace).back().z, 8150);
    EXPECT_EQ(Warnings(), 0);
}

TEST_F(LostJoints, ABraceThatItsBeamsHaveLeftIsNamedHoweverTheySlope) {
    LieInTheMiddle();
    for (const int fall : {0, 1000}) {
        // The sloping pair stands at y 10000, far from the level one, so the two rounds don't
        // connect with each other.
        const int y = 10 * fall;
        // Each point begins with a blank, so points can simply be joined. With a fall of 1000 the
        // height is 2500 at x 3000 and 2000 at x 6000; at x 1000 whole numbers give 3000 - 166 =
        // 2834.
        const auto at = [fall](int x, int y) {
            return ' ' + std::to_string(x) + ',' + std::to_string(y) + ',' + std::to_string(3000 - fall * x / 6000);
        };
        Beams("BEAM", "IPE400", at(0, y) + at(6000, y) + at(0, y + 2000) + at(6000, y + 2000));
        // Listed before the brace is made, so the last two ids are the beams of this round.
        const Ids_t parts = Db().Ids(DB_PART);
        Beams("BRACE", "L60*60*6", at(1000, y) + at(3000, y + 2000));
        const std::string brace = std::to_string(Last());
        Connect();
        // The 2 are left from the first round, whose brace has lost both its beams. The new brace
        // must add none.
        ASSERT_EQ(Warnings(), fall ? 2 : 0);
        const std::string told = Told("objects " + std::to_string(parts.end()[-2]) + ' ' + std::to_string(parts.end()[-1]) +
                                      "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 600\npush Move dia_move_apply\n"
                                      "push Move dia_move_cancel");
        EXPECT_NE(told.find("move it to the other: BRACE " + brace), std::string::npos) << fall << ": " << told;
    }
}
