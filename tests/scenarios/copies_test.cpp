// A copy is joined, drilled and listed like what one draws in its place.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <variant>
#include <vector>

#include "base/model_library.h"
#include "component_client/commands.h"
#include "components/inp/applications.h"
#include "components/played_application.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "scenarios/connected_steel.h"
#include "shell/startup/appl_script.h"
#include "support/arcs.h"
#include "support/folders.h"
#include "support/told.h"

using model::store::Db;

namespace {

// Collects what a script line prints. Print gets no context argument, so the text has to live at
// file scope, and it only ever grows: clear it before a run whose output is to be checked.
std::string printed;
void Print(const char* text) { printed += text; }

// The helpers drive the program by script, as a user would. Phases serve as a way to choose: what
// is drawn after AddPhase can be picked as one set by SelectPhase and then handed to a copy
// command.
class Copies : public ConnectedSteel {
protected:
    // Makes the new phase current, so that parts drawn from here on belong to it. Row 2 is fixed,
    // so this suits a model that had a single phase before the call.
    static void AddPhase() {
        Play(
            "action PhaseManager\npush diaPhaseManager butAddPhase\nselect diaPhaseManager tablePhases 2\n"
            "push diaPhaseManager butSetCurrentPhase\npush diaPhaseManager butOk");
    }
    // Leaves the objects of that phase selected, which is what the next copy command works on.
    static void SelectPhase(int row) {
        Play("action PhaseManager\nselect diaPhaseManager tablePhases " + std::to_string(row) +
             "\npush diaPhaseManager butSelectObjects\npush diaPhaseManager butOk");
    }
    // Copies whatever is selected at the time of the call, so select first. The dialog is cleared
    // before the distances are set, so that a number of copies or a dz from an earlier use does
    // not count.
    static void CopyBy(int dx, int dy) {
        Play("action CopyTranslate\npush Copy dia_copy_clear\nset Copy dx " + std::to_string(dx) + "\nset Copy dy " + std::to_string(dy) +
             "\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    }
    // Counts bolt groups, not single bolts. The key is the name of each part in the order in which
    // the connection holds them, each followed by a space, so an expected key reads "FIRST PURLIN
    // " with the space at its end.
    static std::map<std::string, int> BoltGroups() {  // by the parts that they go through
        std::map<std::string, int> groups;
        for (const int id : Db().Ids(DB_SCREW)) {
            std::string parts;
            for (const int part : models().GetConnection(id).parts) parts += Db().Get<db_part_s>(part)->name + ' ';
            ++groups[parts];
        }
        return groups;
    }
};

}  // namespace

// The three girders are one line turned about the origin by 0, -15 and -30 degrees: 19000 * sin 15
// = 4917.56 is where SECOND begins. The purlin spans FIRST to SECOND, so its copy, turned by -15,
// spans SECOND to THIRD.
TEST_F(Copies, RoundACornerAreBoltedAtBothEnds) {
    Play("close \"View_01 window_1\"");
    Beams("FIRST", "HEB300", "0,19000,3000 0,44000,3000");
    Beams("SECOND", "HEB300", "4917.56,18352.59,3000 11388.04,42500.74,3000");
    Beams("THIRD", "HEB300", "9500,16454.48,3000 22000,38105.12,3000");
    AddPhase();
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    // It lies at -7.5 degrees, halfway between the two girders. Its end and the start of its copy
    // are about 24 mm apart on SECOND, so both find room there.
    Beams("PURLIN", "IPE200", "11.9,22198.43,3000 5733.89,21445.12,3000");
    Connect();
    SelectPhase(2);
    Play("action CopyRotate\nset Copy/rotate rot_angle -15\nset Copy/rotate no_of_copies 1\npush Copy/rotate dia_copy_rotate_apply");
    std::map<std::string, int> ends;
    // A group counts for a girder if the girder's name occurs anywhere in its key, so the order of
    // the parts and further parts in the group do not matter.
    for (const auto& [parts, count] : BoltGroups())
        for (const std::string girder : {"FIRST", "SECOND", "THIRD"})
            if (parts.find(girder) != parts.npos) ends[girder] += count;
    // SECOND carries the end of the purlin and the start of its copy, hence 2; the outer girders
    // carry one end each.
    EXPECT_EQ(ends, (std::map<std::string, int>{{"FIRST", 1}, {"SECOND", 2}, {"THIRD", 1}}));
    EXPECT_EQ(Clashes(), "");
}

// ROUND is BEND turned by 12 degrees about -20000,5000: 5000 + 20000 * sin 12 = 9158.23. The
// copies turn about the same point, so each new bay starts at the girder where the one before it
// ends.
TEST_F(Copies, OfATurnedBayAreHeldAtTheBendAndRoundTheArcBehindIt) {
    Play("close \"View_01 window_1\"\naction PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("FIRST", "HEA600", "0,0,3000 6000,0,3000");
    Beams("BEND", "HEA600", "0,5000,3000 6000,5000,3000");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "IPE160", "3000,5,3000 3000,4995,3000");
    // The purlin of the straight bay stays in the first phase. Only the turned purlin and ROUND
    // are copied.
    AddPhase();
    Beams("PURLIN", "IPE160", "3000,5005,3000 2498.43,9777.08,3000");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("ROUND", "HEA600", "-437.05,9158.23,3000 5431.84,10405.70,3000");
    Connect();
    SelectPhase(2);
    Play(
        "action CopyRotate\nset Copy/rotate x0 -20000\nset Copy/rotate y0 5000\nset Copy/rotate rot_angle 12\n"
        "set Copy/rotate no_of_copies 2\npush Copy/rotate dia_copy_rotate_apply");
    // Two copies make three ROUND girders and three purlins on the arc. The first and second ROUND
    // hold two purlin ends each and the last holds one, 2 + 2 + 1 = 5. BEND has the end of the
    // straight purlin and the start of the first turned one.
    EXPECT_EQ(BoltGroups(), (std::map<std::string, int>{{"FIRST PURLIN ", 1}, {"BEND PURLIN ", 2}, {"ROUND PURLIN ", 5}}));
}

// The foot is copied to x 2000, 3000 and 4000. The planks there differ a little from the first, in
// length or by 1 mm in place, and still count as its like; the slab at 4000 differs from the plank
// at 2000 only in name and place.
TEST_F(Copies, OfWhatIsBoltedByHandAreBoltedToTheNextPlank) {
    // Draws a slab 740 wide about x and returns its id, which it takes from the end of the list of
    // parts. The first corner is given again at the end to close the outline.
    const auto plank = [](int x, int length, int z) {
        const auto at = [&](int dx, int y) {
            return "keyin !" + std::to_string(x + dx) + ',' + std::to_string(y) + ',' + std::to_string(z) + '\n';
        };
        Play("action CreateConcreteSlab\n" + at(-370, 0) + at(370, 0) + at(370, length) + at(-370, length) + at(-370, 0) +
             "action Interrupt");
        return Db().Ids(DB_PART).back();
    };
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab name PLANK\nset diaConcreteSlab profile 120\n"
        "set diaConcreteSlab position_depth Behind\npush diaConcreteSlab ok");
    const int first = plank(1000, 5000, 0);
    plank(2000, 5100, 0);
    plank(3001, 5000, 1);
    Play("action ConcreteSlabProperties\nset diaConcreteSlab name ROOF\npush diaConcreteSlab ok");
    plank(4000, 5100, 0);
    Play("action PartProperties\nset part_attrib position_depth Front\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("FOOT", "PL8*60", "900,1000,0 1100,1000,0");
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 16;
    bolts.distX = "100";
    bolts.cutLength = 300;
    // The plank comes before the foot in the list of parts, which gives the key "PLANK FOOT ". The
    // two points lie 50 to either side of the middle of the foot, as far apart as distX.
    const int foot = Db().Ids(DB_PART).back(), group = models().CreateBolts(bolts, {first, foot}, {950, 1000, 0}, {1050, 1000, 0});
    ASSERT_GT(group, 0);
    // The foot is selected together with its bolts, but the plank is not, so each copied group has
    // to find another slab to go through.
    Play("objects " + std::to_string(foot) + ' ' + std::to_string(group) +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx 1000\nset Copy no_of_copies 3\npush Copy dia_copy_apply\n"
         "push Copy dia_copy_ok");
    // One group by hand and one each at x 2000 and 3000.
    EXPECT_EQ(BoltGroups(), (std::map<std::string, int>{{"PLANK FOOT ", 3}}));  // none to the roof
}

// Here the foot is selected without its bolts, unlike in the test before, and the copy has to
// bring them along by itself.
TEST_F(Copies, OfWhatIsBoltedByHandBringTheirBoltsButNoneWhereOthersAre) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "HEA200", "0,0,0 6000,0,0");
    const int beam = Db().Ids(DB_PART).back();
    Play("action PartProperties\nset part_attrib position_depth Front\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("FOOT", "PL10*180", "900,0,0 1100,0,0");
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 16;
    bolts.distX = "100";
    const int foot = Db().Ids(DB_PART).back();
    ASSERT_GT(models().CreateBolts(bolts, {beam, foot}, {950, 50, 0}, {1050, 50, 0}), 0);
    // Selects the first foot anew each time, so both copies start from the same place and not from
    // the copy before.
    const auto copy = [&](const std::string& by) {
        Play("objects " + std::to_string(foot) + "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy " + by +
             "\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    };
    copy("dx 1000");
    EXPECT_EQ(BoltGroups(), (std::map<std::string, int>{{"BEAM FOOT ", 2}}));
    // 20 is the plate's thickness of 10 plus the 10 of the HEA200 flange, so the copy touches the
    // flange from below. Bolts of its own would stand in the same place as those already there, so
    // the count stays at 2.
    copy("dz -20");  // under the flange, where the bolts of the first one end
    EXPECT_EQ(BoltGroups(), (std::map<std::string, int>{{"BEAM FOOT ", 2}}));
}

// The girder runs outwards from the origin at 112.5 degrees. The purlin ends on it at radius
// 32400, and turning its start 0,32400 by 22.5 degrees gives that same point, -12398.9,29933.7.
// The two meet there at an angle and would overlap if they were not cut.
TEST_F(Copies, RoundACornerAreSawnOffForEachOtherOnTheirGirder) {
    Play("close \"View_01 window_1\"");
    LieInTheMiddle();
    Beams("GIRDER", "HEB300", "-11480.5,27716.4,3600 -16072.7,38802.9,3600");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "IPE200", "0,32400,3750 -12398.9,29933.7,3750");
    Connect();
    Play("objects " + std::to_string(Db().Ids(DB_PART).back()));
    Play("action CopyRotate\nset Copy/rotate rot_angle 22.5\nset Copy/rotate no_of_copies 1\npush Copy/rotate dia_copy_rotate_apply");
    // Connecting once more after the copy must not bring in a second kind of connection or leave a
    // clash.
    Connect();
    EXPECT_EQ(Components().size(), 1u) << "and none needs a look";
    EXPECT_EQ(Clashes(), "");
}

TEST_F(Copies, OfAGirderWithOneOfItsTwoPurlinsGetTheirConnection) {
    Play("close \"View_01 window_1\"");
    LieInTheMiddle();
    Beams("GIRDER", "IPE360", "0,0,5000 0,8000,5000");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    // Each pair of points is one beam, so this draws two purlins that meet over the girder at y
    // 4000.
    Beams("PURLIN", "IPE160", "-6000,4000,5180 0,4000,5180 0,4000,5180 6000,4000,5180");
    Connect();
    const Ids_t parts = Db().Ids(DB_PART);
    // The girder and the second purlin only. The copied connection has to do with one purlin where
    // the old one holds two.
    Play("objects " + std::to_string(parts.at(0)) + ' ' + std::to_string(parts.at(2)));
    CopyBy(0, 20000);
    EXPECT_EQ(Db().Count(DB_JOINT), 2u);
    // Two groups at the old girder and one at the new, which has a single purlin.
    EXPECT_EQ(Db().Count(DB_SCREW), 3u);
}

// Run for both ways of drawing an arc, each in a model of its own, since the chord is a different
// kind of part in each.
TEST_F(Copies, OfAPurlinAreBoltedToTheNextArchedChord) {
    Play("close \"View_01 window_1\"");
    for (const bool isPolybeam : {false, true}) {
        system.NewModel(isPolybeam ? "polybeam" : "curved beam");
        Play("action PartProperties\nset part_attrib profile HEA240\nset part_attrib position_depth Middle\npush part_attrib ok");
        for (const char* x : {"0", "4000", "8000"})
            drawArc(isPolybeam, std::string(x) + ",0,3475", std::string(x) + ",3000,3600", std::string(x) + ",6000,3475");
        // The purlin rests on the top of the arc: 3600 plus 115, half the depth of the HEA240,
        // plus 100, half that of the IPE200, is 3815.
        Beams("PURLIN", "IPE200", "0,3000,3815 4000,3000,3815");
        const int purlin = Db().Ids(DB_PART).back();
        Connect();
        // The connections are selected along with the purlin, as when a user picks them all.
        std::string chosen = "objects " + std::to_string(purlin);
        for (const int connection : models().GetComponents(purlin)) chosen += ' ' + std::to_string(connection);
        Play(chosen);
        CopyBy(4000, 0);
        // Two purlins with two ends each. The chord at x 4000 holds an end of both.
        EXPECT_EQ(Db().Count(DB_SCREW), 4u) << isPolybeam;
    }
}

// The copied purlin starts at 7600,15000, where the old one ends, and carries on at the same
// slope. The second girder, which held one purlin end, now holds two, just as the first does, so
// the bolts on both must be at the same heights.
TEST_F(Copies, TakenIntoTheConnectionThereGetTheSameBolts) {
    Play("close \"View_01 window_1\"");
    LieInTheMiddle();
    Beams("GIRDER", "IPE360", "-1000,7500,3600 11000,7500,3600 -2000,15000,3600 10000,15000,3600");
    Beams("PURLIN", "UPE180", "9600,0,3600 8600,7500,3600 8600,7500,3600 7600,15000,3600");
    Connect();
    const int purlin = Db().Ids(DB_PART).at(3);
    std::string chosen = "objects " + std::to_string(purlin);
    for (const int connection : models().GetComponents(purlin)) chosen += ' ' + std::to_string(connection);
    Play(chosen);
    CopyBy(-1000, 7500);
    std::map<int, std::vector<double>> heights;  // of the bolts of each girder
    for (const int id : Db().Ids(DB_SCREW))
        for (const Vector_c& p : models().GetVertices(id)) heights[int(std::lround(p.y / 7500))].push_back(std::round(p.z));
    // No bolts may be found at another line, such as the free end of the copy at y 22500.
    ASSERT_EQ(heights.size(), 2u);
    // The order of the vertices follows the order of the bolts in the model, which says nothing
    // about height.
    for (auto& [girder, each] : heights) std::ranges::sort(each);
    EXPECT_EQ(heights[1], heights[2]);
}

// The post at x 3000 is copied to 4500, past the end of the rails at 3100. Without a next bay it
// stands free there; with one it must join the rails of that bay, and in neither case may a rail
// change its length.
TEST_F(Copies, OfARailingPostTakeTheRailsThatLieThereOrNone) {
    Play("close \"View_01 window_1\"");
    for (const bool isNextBayThere : {false, true}) {
        SCOPED_TRACE(isNextBayThere);
        system.NewModel(isNextBayThere ? "with the next bay" : "alone");
        LieInTheMiddle();
        Beams("POST", "CHS42.4*3.2", "0,0,0 0,0,1100 1500,0,0 1500,0,1100 3000,0,0 3000,0,1100");
        Beams("RAIL", "CHS42.4*3.2", "0,0,1100 3100,0,1100");
        Beams("KNEE", "CHS33.7*2.6", "-100,0,550 3100,0,550");
        Connect();
        const int post = Db().Ids(DB_PART).at(2);
        std::string chosen = "objects " + std::to_string(post);
        for (const int connection : models().GetComponents(post)) chosen += ' ' + std::to_string(connection);
        // Drawn after Connect and after the connections were listed, so the new rails have no
        // connection yet when the post is copied.
        if (isNextBayThere) {
            Beams("RAIL", "CHS42.4*3.2", "3100,0,1100 6300,0,1100");
            Beams("KNEE", "CHS33.7*2.6", "3100,0,550 6300,0,550");
        }
        Play(chosen + "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx 1500");
        // The expected message has to be announced before the button that brings it up is pushed.
        if (!isNextBayThere) Play("expect \"nothing that they could join\"");
        Play("push Copy dia_copy_apply\npush Copy dia_copy_ok");
        for (const int id : Db().Ids(DB_PART)) {
            model::Value_t length;
            if (Db().Get<db_part_s>(id)->name != "KNEE") continue;
            ASSERT_TRUE(models().GetReportValue(id, "LENGTH", length));
            // Both knee rails are 3200 long, from -100 to 3100 and from 3100 to 6300.
            EXPECT_NEAR(std::get<double>(length), 3200, 1);
        }
        // Three posts with two rails each give 6, and the copied post adds 2 if there are rails
        // for it.
        EXPECT_EQ(Components()[146], isNextBayThere ? 8 : 6);
    }
}

// The ties follow a line that bends at the second column. Where two ties meet at a column, one
// group of bolts goes through the column and both end plates, so the copy has to join the group
// already there instead of adding one.
TEST_F(Copies, OfATieThatSharesItsBoltsGetHolesInBothPlates) {
    Play("action ColumnProperties\nset column_attrib rotation Top\npush column_attrib ok");
    Columns("HEA400", 0, 3600, "0,0 8000,0 16000,1000 24000,2000");
    Beams("TIE", "HEA300", "0,0,3000 8000,0,3000");
    AddPhase();
    Beams("TIE", "HEA300", "8000,0,3000 16000,1000,3000");
    Connect();
    SelectPhase(2);
    CopyBy(8000, 1000);
    // The outer columns have one end plate each, and the two inner ones have a plate on either
    // side under a shared group.
    EXPECT_EQ(BoltGroups(), (std::map<std::string, int>{{"COLUMN END PLATE ", 2}, {"COLUMN END PLATE END PLATE ", 2}}));
    EXPECT_EQ(Clashes(), "");
}

TEST_F(Copies, OfABeamAndItsColumnAreHeldByTheColumnOfTheOldBayToo) {
    LieInTheMiddle();
    Columns("HEA200", 0, 3500, "0,0 6000,0");
    Beams("BEAM", "IPE240", "0,0,3000 6000,0,3000");
    Connect();
    const size_t ends = Db().Ids(DB_JOINT).size();
    const Ids_t parts = Db().Ids(DB_PART);
    // The column at 6000 and the beam. The copied beam starts at that same column, which is itself
    // not copied but has to hold the new end.
    Play("objects " + std::to_string(parts.at(1)) + ' ' + std::to_string(parts.at(2)));
    CopyBy(6000, 0);
    EXPECT_EQ(Db().Ids(DB_JOINT).size(), 2 * ends);
}

TEST_F(Copies, OfAGirderAndItsPostAreSplicedOverTheSharedPostOnceAllIsConnected) {
    Columns("SHS150*8", 0, 2700, "6000,0 12000,0");
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "IPE300", "6000,0,3000 12000,0,3000");
    Connect();
    const Ids_t parts = Db().Ids(DB_PART);
    Play("objects " + std::to_string(parts.at(0)) + ' ' + std::to_string(parts.at(2)));
    // Only the post at 6000 and the girder are copied, so both girders end over the post at 6000,
    // which is the old one.
    CopyBy(-6000, 0);
    Connect();
    EXPECT_EQ(Components()[33], 1);
    // One splice and three posts.
    EXPECT_EQ(Db().Ids(DB_JOINT).size(), 4u) << "and one for each post";
    EXPECT_EQ(Clashes(), "");
}

// The first copy ends at columns on both sides. The others find a connection at one end only: from
// 12000 to 18000 the last column is a hollow section, and from -6000 to 0 there is no column at
// the far end. Both are to be told to the user.
TEST_F(Copies, OfABeamAloneAreConnectedToTheColumnsThatStandThereOrNamed) {
    LieInTheMiddle();
    Columns("HEB300", 0, 3500, "0,0 6000,0");
    Columns("HEA160", 0, 3500, "12000,0");
    Columns("SHS160*8", 0, 3500, "18000,0");
    Beams("BEAM", "IPE240", "0,0,3000 6000,0,3000");
    Connect();
    const size_t ends = Db().Ids(DB_JOINT).size();
    const std::string beam = "objects " + std::to_string(Db().Ids(DB_PART).at(4));
    Play(beam);
    CopyBy(6000, 0);
    EXPECT_EQ(Db().Ids(DB_JOINT).size(), ends + 2);
    const std::pair<int, const char*> cases[] = {{12000, "not connected where they end"}, {-6000, "held at one end only"}};
    for (const auto& [by, words] : cases) {
        const size_t before = Db().Ids(DB_JOINT).size();
        // This copy leaves the work area, and the answer must be ready before the question comes.
        if (by < 0) Play("answer \"Objects outside work area\" 1");
        EXPECT_PRED_FORMAT2(testing::IsSubstring, words,
                            Told(beam + "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx " + std::to_string(by) +
                                 "\npush Copy dia_copy_apply"));
        Play("push Copy dia_copy_ok");
        EXPECT_EQ(Db().Ids(DB_JOINT).size(), before + 1) << by;
    }
}

// The plates are 10 thick with middles at y 0 and 10, so they touch at y 5, and they overlap from
// z 100 to 300. Bolts along z from 50, with a first distance of 100 and a spacing of 100, sit at
// 150 and 250, inside the overlap.
TEST_F(Copies, OfUprightPlatesAreBoltedThroughTheirFacesWhicheverWayTheyAreTurned) {
    Play(
        "action PartProperties\nset part_attrib profile PL10*100\nset part_attrib rotation Front\nset part_attrib position_depth Middle\n"
        "push part_attrib ok\n"
        "action BoltProperties\nset screw_attrib sp_size 16\nset screw_attrib sp_distx 100\nset screw_attrib sp_disty 0\n"
        "set screw_attrib sp_dx1 100\nset screw_attrib sp_rotation Front\npush screw_attrib ok");
    const auto boltPlates = [](const std::string& line) {
        Play("action CreateBeam");
        Type("0,0,0 0,0,300 0,10,100 0,10,400");
        const Ids_t plates = Db().Ids(DB_PART);
        Play("run acmd_create_bolt \"\" obj#" + std::to_string(*(plates.end() - 2)) + ';' + std::to_string(plates.back()) + " pos#" + line);
    };
    boltPlates("0:5:50;0:5:350");
    // A set, so one entry means that every group has the same length. A group turned the wrong way
    // would go through another thickness and show up as a second value.
    const auto lengths = [] {
        std::set<long> all;
        for (const int id : Db().Ids(DB_SCREW)) {
            model::Value_t value;
            EXPECT_TRUE(models().GetReportValue(id, "LENGTH", value));
            all.insert(std::lround(std::get<double>(value)));
        }
        return all;
    };
    const std::set<long> before = lengths();
    ASSERT_EQ(before.size(), 1u);
    const struct {
        std::string command, dialog, button, angle;
    } ways[] = {{"CopyRotate", "Copy/rotate", "dia_copy_rotate", "rot_angle 90"},
                {"CopyMirror", "Copy/mirror", "dia_copy_mirror", "angle 30"},
                {"MoveRotate", "Move/rotate", "dia_move_rotate", "rot_angle 30"},
                {"MoveMirror", "Move/mirror", "dia_move_mirror", "angle 45"}};
    // Each way acts on all that the ones before it left behind. The two copies double the groups
    // from 1 to 2 to 4 and the two moves add none.
    for (const auto& [command, dialog, button, angle] : ways) {
        Play("action SelectAll\naction " + command + "\nset " + dialog + " x0 1000\nset " + dialog + ' ' + angle + "\npush " + dialog +
             ' ' + button + "_apply\npush " + dialog + ' ' + button + "_ok");
        EXPECT_EQ(lengths(), before) << command;
    }
    EXPECT_EQ(Db().Ids(DB_SCREW).size(), 4u);

    // The new x axis runs along the global y, so the plates, typed in the plane's coordinates,
    // have their touching faces at global x 5000 - 5 = 4995. The bolt line is given in global
    // coordinates.
    Play("action WorkPlaneByTwoPoints\nkeyin 5000,0\nkeyin 5000,1000");
    boltPlates("4995:0:50;4995:0:350");
    EXPECT_EQ(Db().Ids(DB_SCREW).size(), 5u);
    EXPECT_EQ(lengths(), before) << "in a turned work plane";
}

// Over the middle columns the rafters of two bays meet end to end, and so do the two braces. Each
// brace must take the rafter on its own side.
TEST_F(Copies, OfBracesInAVAreEachBoltedToTheRafterOfTheirBay) {
    Columns("HEA400", 0, 5000, "0,0 8000,0 16000,0 0,5000 8000,5000 16000,5000 0,10000 8000,10000 16000,10000");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    for (const std::string y : {"0", "5000", "10000"})
        Beams("RAFTER", "IPE500", "0," + y + ",5000 8000," + y + ",5000 8000," + y + ",5000 16000," + y + ",5000");
    AddPhase();
    LieInTheMiddle();
    Beams("BRACE", "L100*100*10", "0,0,4700 8000,5000,4700 8000,5000,4700 16000,0,4700");
    Connect();
    SelectPhase(2);
    CopyBy(0, 5000);
    // Two braces and their two copies, each with two ends.
    EXPECT_EQ(Components()[11], 8);
}

TEST_F(Copies, OfABeamByItsPhaseAreWholeWhereNoColumnStands) {
    Play("close \"View_01 window_1\"");
    LieInTheMiddle();
    Columns("SHS200*8", 0, 3900, "0,0 8000,0");
    AddPhase();
    Beams("GIRDER", "HEA280", "0,0,3600 8000,0,3600");
    Connect();
    // Counts the cuts and fittings that refer to a part; a part is whole if there are none.
    const auto cutsOf = [](int part) {
        const Ids_t users = Db().Referrers(part);
        return std::ranges::count_if(users, [](int id) {
            const int type = models().dbGetObjectType(id);
            return type == DB_CUT || type == DB_FITTING || type == DB_ANTIMATERIAL;
        });
    };
    const auto girders = [] {
        Ids_t ids = Db().Ids(DB_PART);
        std::erase_if(ids, [](int id) { return Db().Get<db_part_s>(id)->name != "GIRDER"; });
        return ids;
    };
    // Makes sure that the old girder has been cut at its columns, as otherwise the check of the
    // copy would prove nothing.
    EXPECT_GT(cutsOf(girders().at(0)), 0);
    SelectPhase(2);
    CopyBy(0, 20000);
    ASSERT_EQ(girders().size(), 2u);
    EXPECT_EQ(cutsOf(girders().at(1)), 0);
}

// The beams are drawn in phase 1 and the bars while phase 2 is current. The copy moves the bars by
// 2000, into the second beam.
TEST_F(Copies, OfBarsAreInTheCurrentPhaseOrInThatOfTheirPart) {
    Play("action CreateConcreteBeam\nkeyin 0,0,0\nkeyin 6000,0,0\nkeyin 0,2000,0\nkeyin 6000,2000,0");
    AddPhase();
    Play(
        "action CreateRebarGroup\npick \"View_01 window_1\" 3000 0 0\nkeyin 0,-150,-600\nkeyin 6000,-150,-600\nkeyin 6000,-150,-600\n"
        "keyin 0,-150,-600\nkeyin 0,150,-600\naction Interrupt");
    const int bars = Db().Ids(DB_REBAR).at(0);
    // Undoes the copy after reading its phase, so that each call starts from the same model and
    // finds the copy at the end of the list.
    const auto phaseOfCopy = [&] {
        Play("objects " + std::to_string(bars));
        CopyBy(0, 2000);
        const int phase = models().GetPhaseOfObject(Db().Ids(DB_REBAR).back());
        Play("action Undo");
        return phase;
    };
    EXPECT_EQ(phaseOfCopy(), 1) << "as the beam in which it lies";
    Play("objects " + std::to_string(bars) +
         "\naction PhaseManager\nselect diaPhaseManager tablePhases 2\npush diaPhaseManager butModifyObjects\npush diaPhaseManager butOk");
    EXPECT_EQ(phaseOfCopy(), 2) << "somebody has put the bars there";
}

// The first purlin, moved by 6000, falls exactly on the second, so the program has to ask before
// it copies.
TEST_F(Copies, OnEqualPartsAreNamedInTheQuestion) {
    Beams("PURLIN", "IPE200", "0,0,3600 6000,0,3600 6000,0,3600 12000,0,3600");
    Play("action SelectAll\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx 6000");
    printed.clear();
    // Run directly, because the line is expected to fail on the unanswered question and its
    // printed text is what is checked.
    EXPECT_FALSE(vgRunScriptLine("push Copy dia_copy_apply", Print)) << "it asks";
    EXPECT_NE(printed.find("\n  PURLIN 1"), printed.npos) << printed;
    EXPECT_NE(printed.find(" at 2-3/A/+3600"), printed.npos) << printed;
}

TEST_F(Copies, OfARailGetASeatOfAnotherProgramOnThePostThatHasOneAlready) {
    const TemporaryFolder seats;
    writeFile(seats / "application.inp", "\"seats\" 41\n\"seats.inp\"\n");
    ASSERT_TRUE(appl_read_application_file(seats.path()));
    // Stands in for the other program: it gets the connection's arguments and makes one seat, on
    // the side of the post where the rail lies.
    const PlayedApplication played(
        "seats", "jcmd_run_standard_joint", [](component::Application_c& application, component::Arguments_c& arguments) {
            component::Commands_c system(application);
            const auto joint = arguments.Next<component::qz_joint_t>(component::Reference);
            // Since only the first secondary is read, a copied rail added to the existing
            // connection as a second one would get no seat. It needs a connection of its own.
            const auto [low, high] = system.Extrema(joint.Get(joint.secondaries[0]));  // it looks at no other one
            // At the post at 4000 the old rail has its middle at 2000, giving -1, and the copy has
            // it at 6000, giving 1, so the two seats lie on opposite sides.
            const double post = system.CenterLine(joint.Get(joint.main)).at(0).x, side = (low.x + high.x) / 2 > post ? 1 : -1;
            component::ucmd_part_record_t seat;
            seat.Set(seat.name, "SEAT");
            seat.Set(seat.profile, "PL10*100");
            seat.Set(seat.material, system.DefaultMaterial());
            seat.Set(seat.rotation, 0);
            return system.CreateBeam(seat, {post + side * 3, 0, low.z - 5}, {post + side * 70, 0, low.z - 5});
        });
    Play("action ColumnProperties\nset column_attrib rotation Top\npush column_attrib ok");
    Columns("HEA160", 0, 3000, "0,0 4000,0 8000,0");
    Beams("RAIL", "IPE140", "13,0,1000 3987,0,1000");
    const Ids_t parts = Db().Ids(DB_PART);
    db_joint_c_tag seat;
    seat.joint_no = 410'000'011;
    for (const int post : {parts.at(0), parts.at(1)}) ASSERT_TRUE(models().InsertComponent(seat, post, {parts.at(3)}, {}));
    Play("objects " + std::to_string(parts.at(3)));
    CopyBy(4000, 0);
    // Two rails with two ends each; the post at 4000 carries two of the seats.
    EXPECT_EQ(std::ranges::count(Db().Ids(DB_PART), "SEAT", [](int id) { return Db().Get<db_part_s>(id)->name; }), 4);
    EXPECT_EQ(Components()[seat.joint_no], 4);
}
