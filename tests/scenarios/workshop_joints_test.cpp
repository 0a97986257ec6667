// What a workshop makes of connections: no member loses its end, no bolt or weld is left to the site without need.

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "base/options/opt_options.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/dimension_line.h"
#include "plana/drawings.h"
#include "plana/records.h"
#include "scenarios/connected_steel.h"
#include "shell/script/appl_drawing_summary.h"
#include "support/arcs.h"
#include "voluma/query_interface.h"

using model::store::Db;

namespace {

// Fixture for joints made from drawn members. Its static helpers query Db() afresh at each call
// and keep nothing, so a test can call them again after a script has changed the model or a loop
// has started a new one. Expected counts below are mostly products, such as members times ends, so
// adding a member to a test changes the numbers too.
class WorkshopJoints : public ConnectedSteel {
protected:
    // Beams start out lying centred on their typed line, and the levels in the tests rest on that:
    // an IPE300 typed at 3000 reaches from 2850 to 3150. Tests that alter the position settings
    // have to allow for it themselves.
    WorkshopJoints() { LieInTheMiddle(); }

    // Tallies parts by name. Comparing the whole map also proves that nothing else was made, while
    // Parts()["GUSSET"] looks at one name and gives 0 where there is none, since it indexes a
    // temporary copy.
    static std::map<std::string, int> Parts() {
        std::map<std::string, int> counts;
        for (const int id : Db().Ids(DB_PART)) ++counts[Db().Get<db_part_s>(id)->name];
        return counts;
    }
    // Counts bolt positions over all groups, not groups: two groups of four give 8 here but 2 from
    // Db().Count(DB_SCREW). Tests choose between the two according to whether bolts or groups
    // matter.
    static size_t Bolts() {
        size_t count = 0;
        for (const int id : Db().Ids(DB_SCREW)) count += Db().Get<db_bolt_s>(id)->positions.size();
        return count;
    }
    // The variant starts as a double, so a report that leaves it untouched reads as 0 and fails
    // the comparison. std::get throws if the report answers with another type. It also serves for
    // bolt groups, as the anchor test does.
    static double LengthOf(int part) {
        model::Value_t length = 0.0;
        models().GetReportValue(part, "LENGTH", length);
        return std::get<double>(length);
    }
};

}  // namespace

// The purlin first rests exactly on the beam: the top is at 3000 + 150 and half an IPE120 is 60,
// hence 3210. Lowered by 200, its axis runs at 3010 through the middle of the beam, where fitting
// it to the beam could cost it a piece.
TEST_F(WorkshopJoints, APurlinThatIsLoweredIntoItsBeamStaysWholeAndIsTold) {
    Beams("BEAM", "IPE300", "0,5300,3000 5000,5300,3000");
    Beams("PURLIN", "IPE120", "2500,0,3210 2500,10600,3210");
    // The id is taken before Connect, while the purlin is still the newest part; parts that a
    // joint adds would come after it.
    const int purlin = Db().Ids(DB_PART).back();
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}}));
    // The expectation is set before the push that applies the move, because the message comes
    // while that step runs.
    Play("objects " + std::to_string(purlin) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz -200\nexpect \"It goes on beyond the other part\"\n"
         "push Move dia_move_apply\npush Move dia_move_ok");
    EXPECT_NEAR(LengthOf(purlin), 10600, 0.1);
}

// The plate is placed 2000 mm above the foot of a 6000 mm column. Had the column been fitted to
// the plate there, 4000 mm would be left, so the unchanged length shows that nothing was cut.
TEST_F(WorkshopJoints, ABasePlateDoesNotCutOffTheColumnBelowAPickedPlace) {
    Columns("HEA200", 0, 6000, "0,0");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2000\nexpect \"before the end of the part\"\nkeyin 0,0,2000");
    EXPECT_NEAR(LengthOf(Db().Ids(DB_PART).front()), 6000, 0.1);
}

// The column starts at 4000 and the plate is placed at 0, which gives the 4000 mm in the message.
// The map with a single column proves that no plate was left behind.
TEST_F(WorkshopJoints, ABasePlateThatIsPickedFarFromItsColumnIsToldAndNotMade) {
    Columns("HEA200", 4000, 8000, "0,0");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 6000\nexpect \"4000 mm away from the end\"\nkeyin 0,0,0");
    EXPECT_EQ(Parts(), (std::map<std::string, int>{{"COLUMN", 1}}));
}

// The picked point 1000,-800,-60 is a top corner of the footing: half of 2000, half of 1600, and
// its top level. So the pick meets the footing and not the column, whose foot is 60 mm higher.
TEST_F(WorkshopJoints, AFootingThatIsPickedForItsColumnGetsNoBasePlate) {
    Columns("HEB360", 0, 5000, "0,0");
    Play(
        "action PadFootingProperties\nset diaConcretePadFooting profile 2000*1600\nset diaConcretePadFooting top -60\n"
        "set diaConcretePadFooting bottom -860\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,0\naction Interrupt\n"
        "action \"Detail 1101\"\npick \"View_01 window_1\" 1000 -800 -60\nexpect \"pick the column that stands on it\"\nkeyin 0,0,0");
    EXPECT_EQ(Parts(), (std::map<std::string, int>{{"COLUMN", 1}, {"FOOTING", 1}}));
}

// The slab reaches from 0 down to -150. One footing starts at -230, leaving a gap of 80 mm, the
// other at -150, touching the slab. Five columns stand beside, over the edge of or in the middle
// of these footings, and the lengths of their anchors are compared with those of the first, which
// has the slab alone under it.
TEST_F(WorkshopJoints, AnchorsEndInTheFloorOnWhichTheirPlateLiesThoughALowerFootingReachesUnderIt) {
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 150\nset diaConcreteSlab position_depth Behind\n"
        "push diaConcreteSlab ok\naction CreateConcreteSlab");
    Type("0,0,0 9000,0,0 9000,5000,0 0,5000,0 0,0,0");
    for (const auto& [top, place] : {std::pair(-230, "3650,2500"), {-150, "6650,2500"}}) {  // 80 mm below the floor, and right under it
        Play(
            tools::FormatText("action PadFootingProperties\nset diaConcretePadFooting profile 1400*1400\n"
                              "set diaConcretePadFooting top %d\nset diaConcretePadFooting bottom -830\n"
                              "push diaConcretePadFooting ok\naction CreatePadFooting",
                              top));
        Type(place);
    }
    // The footings reach 700 mm to each side, so they span 2950 to 4350 and 5950 to 7350. The
    // columns at 3000 and 6000 stand 50 mm inside an edge, where part of their anchors would miss
    // the footing, and those at 3650 and 6650 stand over the middle.
    Columns("HEA160", 0, 3000, "1000,2500 3000,2500 3650,2500 6000,2500 6650,2500");
    // The column is picked at mid-height, clear of slab and footing, and its plate is then placed
    // at the foot. The order of this list is the order of the anchor groups below.
    for (const char* x : {"1000", "3000", "3650", "6000", "6650"})
        Play(tools::FormatText("action \"Detail 1101\"\npick \"View_01 window_1\" %s 2500 1500\nkeyin %s,2500,0\naction Interrupt", x, x));
    std::vector<double> lengths;
    for (const int id : Db().Ids(DB_SCREW)) lengths.push_back(LengthOf(id));
    // A fatal check, since the lines below index up to lengths[4].
    ASSERT_EQ(lengths.size(), 5u);
    // The columns at 3000, 3650 and 6000 must get the same anchors as the one at 1000: over a gap,
    // or with part of the group beside the footing, the slab alone counts. The last column is left
    // out here and checked below.
    for (size_t i = 1; i < 4; ++i) EXPECT_EQ(lengths[i], lengths[0]) << i;
    EXPECT_GT(lengths[4], lengths[0] + 150) << "all of them stand in both";
}

// The edge beam is joined to the web of the IPE160 at x = 2400, just where the post then arrives
// from below. The post ends at 2540, the underside of the beam: 2620 less half of 160.
TEST_F(WorkshopJoints, ARoundPostHoldsABeamWhoseWebHasAHoleThereForAnother) {
    Beams("BEAM", "IPE160", "0,0,2620 2700,0,2620");
    Beams("EDGE", "UPE160", "2400,0,2620 2400,4500,2620");
    Connect();
    Columns("CHS114.3*5", 0, 2540, "2400,0");
    const int post = Db().Ids(DB_PART).back();
    Connect();
    // Finds the first part among the children of the post's components and gives its profile. It
    // searches anew at each call, so it still finds the plate when changing the post has remade
    // it, and an empty string tells that there is none.
    const auto widthOfHeadPlate = [post] {
        for (const int id : models().GetComponents(post))
            for (const int plate : Db().Children(id))
                if (const auto* part = Db().Get<db_part_s>(plate)) return part->profile;
        return std::string();
    };
    // The plate is as wide as the tube, rounded up to whole 5 mm: 114.3 gives 115, and 139.7 gives
    // 140 after the change.
    EXPECT_EQ(widthOfHeadPlate(), "PL10*115");
    Play("objects " + std::to_string(post) + "\naction ColumnProperties\nset column_attrib profile CHS139.7*5\npush column_attrib modify");
    EXPECT_EQ(widthOfHeadPlate(), "PL10*140");
    Components();
}

// An HEA400 is 390 deep, so its face is at -195, just where the rail is drawn. An HEA450 is 440
// deep and reaches to -220, which is the 25 mm in the expected message.
TEST_F(WorkshopJoints, ARailInWhichItsColumnStandsIsToldHowFarToMove) {
    Columns("HEA400", 0, 3600, "0,0 0,2500");  // only one of which gets larger
    LieInTheMiddle();
    Play("action PartProperties\nset part_attrib position_plane Left\npush part_attrib ok");
    Beams("RAIL", "UPE120", "-195,-3000,1500 -195,3000,1500");
    Connect();
    // The first column alone is changed; the second keeps touching the rail as before, so the
    // message has to concern the one that grew.
    Play("objects " + std::to_string(Db().Ids(DB_PART).front()) +
         "\naction ColumnProperties\nset column_attrib profile HEA450\nexpect \"reaches 25 mm into it\"\npush column_attrib modify");
    Play("action PartProperties\nset part_attrib position_plane Middle\npush part_attrib ok");
}

// A square tube looks the same from both sides, so turning the whole frame by 90 degrees must not
// change the plate. The frame is built along x and along y, level and rising, and the plate
// profiles of each pair are compared.
TEST_F(WorkshopJoints, PostsOfSquareTubeGetOnePlateWhicheverWayTheirBeamRuns) {
    for (const int rise : {0, 1097}) {
        std::vector<std::string> plates;
        for (const bool isAlongX : {true, false}) {
            system.NewModel(tools::FormatText("rises %d along %s", rise, isAlongX ? "x" : "y"));
            LieInTheMiddle();
            // Level of the beam's underside above the post, which stands at a third of the span.
            // Half the depth is measured square to the beam, so its upright share grows with the
            // slope: for a rise of 1097 it is 4000 + 365.67 - 182.98 = 4182.68, and for a level
            // beam 3820.
            const double top = 4000 + rise / 3.0 - 180 * std::hypot(1, rise / 6000.0);
            Beams("BEAM", "IPE360", tools::FormatText(isAlongX ? "0,0,4000 6000,0,%d" : "0,0,4000 0,6000,%d", 4000 + rise));
            Beams("POST", "SHS80*4", tools::FormatText(isAlongX ? "2000,0,0 2000,0,%.2f" : "0,2000,0 0,2000,%.2f", top));
            Connect();
            Components();
            EXPECT_EQ(Bolts(), 4u) << rise << isAlongX;
            // The newest part is the plate that Connect has just added, as both members were drawn
            // before it.
            plates.push_back(Db().Get<db_part_s>(Db().Ids(DB_PART).back())->profile);
        }
        EXPECT_EQ(plates[0], plates[1]) << rise;
    }
}

// The purlins lie at 50, 130, 300 and 2500 mm from the thin end, so the shallow tip and the middle
// are both covered. Bolts are wanted everywhere, and a weld anywhere fails the test.
TEST_F(WorkshopJoints, PurlinsAreBoltedAllAlongABeamThatTapers) {
    constexpr double length = 5000, high = 320, low = 150, purlin = 120;
    // The depth shrinks evenly above and below the axis, so each flange slopes by half the
    // difference: 85 over 5000, or about 0.97 degrees.
    const double tilt = std::atan((high - low) / 2 / length);
    for (const bool isTurned : {false, true}) {  // with the flange, or level
        system.NewModel(isTurned ? "turned" : "level");
        LieInTheMiddle();
        // Each arm has its own purlin, 2000 long, and the next pair is 3000 further on. That
        // leaves 1000 mm between neighbouring purlins, so pairs can't be joined to one another.
        double y = 1500;
        for (const double fromEnd : {50, 130, 300, 2500}) {
            // The level of the upper flange under the purlin: 50 mm from the end x is 4950 and top
            // is 160 - 84.15 = 75.85.
            const double x = length - fromEnd, top = high / 2 - (high - low) / 2 * x / length;
            // The purlin's centre lies half its depth from the flange, measured upwards if it is
            // level and square to the flange if it is turned. Turned, it shifts by about 1 mm
            // along the arm and loses less than 0.01 mm of height; without this its lower flange
            // would not lie on the arm.
            const double aside = isTurned ? purlin / 2 * std::sin(tilt) : 0, above = top + purlin / 2 * (isTurned ? std::cos(tilt) : 1);
            // Arm and purlin share this dialog value, so it is set before each of them; the tilt
            // of the last purlin must not turn the next arm.
            Play("action PartProperties\nset part_attrib value_rotation 0\npush part_attrib ok");
            Beams("ARM", "HI320-150-8-12*180", tools::FormatText("0,%g,0 5000,%g,0", y, y));
            Play(tools::FormatText("action PartProperties\nset part_attrib value_rotation %.4f\npush part_attrib ok",
                                   isTurned ? tilt * 180 / M_PI : 0));
            Beams("PURLIN", "IPE120",
                  tools::FormatText("%.3f,%g,%.3f %.3f,%g,%.3f", x + aside, y - 1000, above, x + aside, y + 1000, above));
            y += 3000;
        }
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{141, 4}})) << isTurned;
        // Four joints of four bolts each.
        EXPECT_EQ(Bolts(), 16u) << isTurned;
        EXPECT_EQ(Db().Count(DB_WELDING), 0u) << isTurned;
    }
}

// The girder has four diagonals and two posts, each ending on the axis of a chord. The exact map
// of parts shows that no gusset was made and that the four chord ends got end plates at the
// columns.
TEST_F(WorkshopJoints, WebsOfTubeAreWeldedBetweenTheFlangesOfALatticeGirder) {
    Columns("HEA240", 0, 6700, "0,0 12000,0");
    Beams("CHORD", "HEA160", "0,0,6500 12000,0,6500 0,0,5000 12000,0,5000");
    Beams("WEB", "SHS80*5",
          "1500,0,5000 3000,0,6500 3000,0,6500 4500,0,5000 4500,0,5000 6000,0,6500 6000,0,6500 7500,0,5000 3000,0,5000 3000,0,6500 "
          "6000,0,5000 6000,0,6500");
    Connect();
    EXPECT_EQ(Parts(), (std::map<std::string, int>{{"CHORD", 2}, {"COLUMN", 2}, {"END PLATE", 4}, {"WEB", 6}}));
    // The shop flag is added up as a number, so a weld made on site adds nothing. Both ends of six
    // webs give 12, and the end plates 4.
    size_t inShop = 0;
    for (const int id : Db().Ids(DB_WELDING)) inShop += Db().Get<db_weld_s>(id)->shop;
    EXPECT_EQ(inShop, 12u + 4u) << "of the webs and of the end plates";
    EXPECT_EQ(Clashes(), "");
}

// Five posts and four diagonals, several of which meet at one node. No plates may appear, and the
// set of assemblies must shrink to one, which proves that the welds link every member and not just
// neighbouring pairs.
TEST_F(WorkshopJoints, WebsOfAnglesAreWeldedToTheFlangesOfALatticeGirderToo) {
    Beams("CHORD", "HEA140", "0,0,5000 6000,0,5000 0,0,6500 6000,0,6500");
    Beams("WEB", "L70*70*7",
          "0,0,5000 0,0,6500 1500,0,5000 1500,0,6500 3000,0,5000 3000,0,6500 4500,0,5000 4500,0,6500 6000,0,5000 6000,0,6500 "
          "0,0,5000 1500,0,6500 1500,0,6500 3000,0,5000 3000,0,5000 4500,0,6500 4500,0,6500 6000,0,5000");
    Connect();
    EXPECT_EQ(Parts(), (std::map<std::string, int>{{"CHORD", 2}, {"WEB", 9}}));
    std::set<int> assemblies;
    for (const int id : Db().Ids(DB_PART)) assemblies.insert(models().GetAssemblyOf(id));
    EXPECT_EQ(assemblies.size(), 1u);
    EXPECT_EQ(Clashes(), "");
}

// Each chord is a pair of angles 16 mm apart, and the round bars are 16 mm thick, so a bar touches
// both angles of its chord and can be welded to each.
TEST_F(WorkshopJoints, WebsOfABarJoistAreWeldedToTheLegsOfItsChords) {
    // The rotation differs between the chords so that both turn their legs the right way for the
    // webs; profile and gap stay the same.
    const auto chord = [](const char* rotation, const char* positions) {
        Play("action TwinProfileProperties\nset diagon_attrib profile L50*50*5\nset diagon_attrib dx 16\nset diagon_attrib rotation " +
             std::string(rotation) + "\npush diagon_attrib ok\naction CreateTwinProfile");
        Type(positions);
    };
    chord("Front", "0,0,3500 2500,0,3500");
    chord("Top", "300,0,3000 2200,0,3000");
    Beams("WEB", "D16",
          "50,0,3500 500,0,3000 500,0,3000 1250,0,3500 1250,0,3500 2000,0,3000 2000,0,3000 2450,0,3500 1250,0,3000 1250,0,3500");
    Connect();
    // Two chords of two angles are the 4. Whatever else exists must be a web, so any plate breaks
    // the sum.
    EXPECT_EQ(Parts()["WEB"] + 4, int(Db().Count(DB_PART))) << "no plates";
    // Five webs times two ends times two angles.
    EXPECT_EQ(Db().Count(DB_WELDING), 20u) << "of 5 webs, at both angles of both chords";
    std::set<int> assemblies;
    for (const int id : Db().Ids(DB_PART)) assemblies.insert(models().GetAssemblyOf(id));
    EXPECT_EQ(assemblies.size(), 1u);
    EXPECT_EQ(Clashes(), "");
}

// The angles of a chord are centred at 50 and -50 and are 60 wide, so they leave free the 40 mm
// from -20 to 20. The L40 webs fill that exactly, touching one angle with a leg and the other
// merely with a toe, and both contacts must be welded.
TEST_F(WorkshopJoints, AnAngleBetweenTheTwoOfEachChordIsWeldedToBothByItsLegAndByItsToe) {
    const auto turn = [](const char* rotation) {
        Play("action PartProperties\nset part_attrib rotation " + std::string(rotation) + "\npush part_attrib ok");
    };
    // The webs are drawn while this rotation still holds, and the second angle of each chord after
    // the turn to Back, which makes it the mirror image of the first.
    turn("Top");
    Beams("CHORD", "L60*60*6", "0,50,3500 2500,50,3500 0,50,3000 2500,50,3000");
    Beams("WEB", "L40*40*4", "100,0,3500 600,0,3000 700,0,3000 1200,0,3500 1300,0,3500 1800,0,3000");
    turn("Back");
    Beams("CHORD", "L60*60*6", "0,-50,3500 2500,-50,3500 0,-50,3000 2500,-50,3000");
    Connect();
    EXPECT_EQ(Db().Count(DB_WELDING), 12u) << "of 3 webs, at both angles of both chords";
    std::set<int> assemblies;
    for (const int id : Db().Ids(DB_PART)) assemblies.insert(models().GetAssemblyOf(id));
    EXPECT_EQ(assemblies.size(), 1u);
    EXPECT_EQ(Clashes(), "");
}

// The rafter's underside is at 4820, so the stays start 20 mm above it, at the lower flange, and
// end at the purlin, whose axis is at 5000 + 180 + 70 = 5250. One stay goes to each side.
TEST_F(WorkshopJoints, StaysFromAPurlinToTheLowerFlangeOfItsRafterGetGussetsAtBothEnds) {
    Beams("RAFTER", "IPE360", "4000,0,5000 4000,8000,5000");
    Beams("PURLIN", "IPE140", "1500,4000,5250 6500,4000,5250");
    Beams("STAY", "L50*50*5", "4000,4000,4840 4500,4000,5200 4000,4000,4840 3500,4000,5200");
    Connect();
    Components();
    EXPECT_EQ(Parts()["GUSSET"], 4);
    // Two stays with two ends of two bolts are 8, and the purlin's joint on the rafter adds 4.
    EXPECT_EQ(Bolts(), 12u) << "two at each end of both stays, and those of the purlin";
    EXPECT_EQ(Clashes(), "");
}

// The webs reach from -10 to 20 and so touch the chord angle that begins at 20. Its partner ends
// at -20, 10 mm short of them. The near angles must be welded while the far ones are named in the
// log.
TEST_F(WorkshopJoints, AnAngleOfAChordThatItsWebsDoNotReachIsNamed) {
    Beams("CHORD", "L60*60*6", "0,50,3500 2500,50,3500 0,50,3000 2500,50,3000");
    Beams("WEB", "L30*30*3", "400,5,3500 900,5,3000 1000,5,3000 1500,5,3500 1600,5,3500 2100,5,3000");
    Play("action PartProperties\nset part_attrib rotation Back\npush part_attrib ok");
    Beams("FARTHER", "L60*60*6", "0,-50,3500 2500,-50,3500 0,-50,3000 2500,-50,3000");
    // Drops what was logged so far, so that the text taken after Connect holds its messages alone.
    system.TakeLog();
    Connect();
    // Three webs at two chords, one angle each. Twice as many would mean that the gap had been
    // welded over.
    EXPECT_EQ(Db().Count(DB_WELDING), 6u);
    const std::string told = system.TakeLog();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Not connected, though they touch others or end right beside them", told);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "FARTHER", told);
}

// A chord angle centred on 0 has its side at 30, and each web is set off by just its own half
// width: 38 - 8, 50 - 20 and 36 - 6 are all 30. What differs is whether a leg of the chord lies
// flat at that side, which its rotation decides.
TEST_F(WorkshopJoints, WebsOfLightTrussesAndMastsAreWeldedWhereTheyLieAtALegElseToldSo) {
    // The bindings in the loop unpack these fields by position, so a new field has to be added in
    // the same place there.
    struct Case_s {
        const char *chord, *rotation, *chords, *web, *aside;
        size_t welds;
    };
    // The cases keep c_str() pointers to these strings, so both must outlive the loop.
    const std::string truss = "-100,0,3000 2100,0,3000 -100,0,3500 2100,0,3500", mast = "0,0,3000 0,0,5000 500,0,3000 500,0,5000";
    for (const auto& [chord, rotation, chords, web, aside, welds] : std::initializer_list<Case_s>{
             {"L60*60*6", "Below", truss.c_str(), "D16", "38", 6},
             {"L60*60*6", "Below", truss.c_str(), "L40*40*4", "50", 6},
             {"L60*60*6", "Front", mast.c_str(), "D12", "36", 6},
             {"L60*60*6", "Top", truss.c_str(), "D16", "38", 0},
         }) {
        system.NewModel(std::string(web) + rotation);
        LieInTheMiddle();
        Play("action PartProperties\nset part_attrib rotation " + std::string(rotation) + "\npush part_attrib ok");
        Beams("CHORD", chord, chords);
        Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
        // A string is needed here, because the positions below are put together with +.
        const std::string y = aside;
        // The comparison is by content, as one side is a std::string. A truss gets webs that
        // zigzag along x between its levels, a mast gets them climbing in z between its two
        // uprights.
        Beams("WEB", web,
              chords == truss
                  ? "0," + y + ",3000 500," + y + ",3500 500," + y + ",3500 1000," + y + ",3000 1000," + y + ",3000 1500," + y + ",3500"
                  : "0," + y + ",3000 500," + y + ",3500 500," + y + ",3500 0," + y + ",4000 0," + y + ",4000 500," + y + ",4500");
        Play("action SelectAll\naction AutoConnection");
        // In the case without welds the reason is expected before connect is pushed, or the script
        // would stop at the message.
        if (!welds) Play("expect \"turn the chord about its axis\"");
        Play("push diaAutoConnection connect\npush diaAutoConnection close");
        EXPECT_EQ(Db().Count(DB_WELDING), welds) << web << ' ' << rotation;
        EXPECT_EQ(Db().Count(DB_PART), 5u) << web << ' ' << rotation;
        // The clash check must agree with the welds: where nothing could be welded, the contact
        // between web and chord is still reported.
        EXPECT_EQ(Clashes().empty(), welds > 0) << web << ' ' << rotation;
    }
}

// The braces run 1 mm from the channels' centre line. Two braces with two ends must give four
// gussets; the other parts are not looked at.
TEST_F(WorkshopJoints, BracesBetweenTheChannelsOfTwoFloorsGetGussetsThoughTheyLieAtTheirWebs) {
    LieInTheMiddle();
    Beams("BEAM", "UPE200", "0,0,1000 6000,0,1000 0,0,3900 6000,0,3900");
    Beams("BRACE", "L70*70*7", "200,1,1000 3000,1,3900 3000,1,3900 5800,1,1000");
    Connect();
    EXPECT_EQ(Parts()["GUSSET"], 4);
}

// Each bay climbs by 2758 * 0.325 = 896 mm, so a diagonal from an upper node to the next lower one
// falls by just 604 and is flatter than the chord itself. The posts must still be cut at the
// chords and not at those diagonals.
TEST_F(WorkshopJoints, PostsOfATrussThatClimbsEndAtItsChordsThoughTheDiagonalsAreFlatter) {
    constexpr double slope = 0.325, panel = 2758, depth = 1500, half = 30;
    for (const auto& [chord, height] : {std::pair("HEA300", 290), {"SHS100*5", 100}}) {
        system.NewModel(tools::FormatText("climbing %s", chord));
        LieInTheMiddle();
        // A node on the lower or upper chord line. The trailing space lets nodes be joined into
        // one list of positions.
        const auto node = [](int i, bool isUp) {
            return tools::FormatText("%g,0,%g ", i * panel, 1000 + i * panel * slope + (isUp ? depth : 0));
        };
        Beams("CHORD", chord, node(0, false) + node(4, false) + node(0, true) + node(4, true));
        std::string posts, diagonals;
        for (int i = 0; i <= 4; ++i) posts += node(i, false) + node(i, true);
        for (int i = 0; i < 4; ++i) diagonals += node(i, true) + node(i + 1, false);
        Beams("POST", "SHS60*4", posts);
        Beams("DIAGONAL", "SHS60*4", diagonals);
        Connect();
        // Length over the longest corners. Half a chord is taken off at each end, measured
        // upright, and each sloping cut adds half the post's width times the slope. For HEA300 it
        // is 1500 - 304.9 + 19.5 = 1214.6, for the tube 1500 - 105.1 + 19.5 = 1414.4.
        const double length = depth - height * std::hypot(1, slope) + 2 * half * slope;
        for (const int id : Db().Ids(DB_PART)) {
            if (Db().Get<db_part_s>(id)->name != "POST") continue;
            EXPECT_NEAR(LengthOf(id), length, 1) << chord << ' ' << id;
        }
        EXPECT_EQ(Clashes(), "") << chord;
    }
}

// The chords are of different kinds, an open section below and a tube above. All five members have
// to share the assembly of the first, without any plate between them.
TEST_F(WorkshopJoints, ATrussOfABeamAndATubeIsWeldedToOneAssembly) {
    Beams("CHORD", "HEA300", "0,0,1000 9000,0,1000");
    Beams("CHORD", "SHS100*5", "0,0,2500 9000,0,2500");
    Beams("WEB", "SHS60*4", "3000,0,1000 3000,0,2500 6000,0,1000 6000,0,2500 3000,0,2500 6000,0,1000");
    Connect();
    EXPECT_EQ(Parts(), (std::map<std::string, int>{{"CHORD", 2}, {"WEB", 3}}));
    const Ids_t parts = Db().Ids(DB_PART);
    for (const int id : parts) EXPECT_EQ(models().GetAssemblyOf(id), models().GetAssemblyOf(parts[0])) << id;
    EXPECT_EQ(Clashes(), "");
}

// One truss is 3500 deep, the other two have an arched upper chord, once as a curved beam and once
// as a polybeam. The four webs are the same in kind, so the same 8 welds are due in all three.
TEST_F(WorkshopJoints, DeepTrussesAndThoseWithAnArchedChordAreWelded) {
    // The four heights are filled in as outer, inner, inner, inner. The first belongs to the post
    // at 3000, the others to the web ends at midspan, so on the arch they are 1876 and 2000.
    constexpr const char* webs = "3000,0,0 3000,0,%g 6000,0,0 6000,0,%g 3000,0,0 6000,0,%g 6000,0,%g 9000,0,0";
    for (const auto& [name, outer, inner] : {std::tuple("deep", 3500, 3500), {"curved beam", 1876, 2000}, {"polybeam", 1876, 2000}}) {
        system.NewModel(name);
        LieInTheMiddle();
        Beams("CHORD", "HEA240", "-300,0,0 12300,0,0");
        if (outer == inner)
            Beams("CHORD", "HEA240", "-300,0,3500 12300,0,3500");
        else
            drawArc(name == std::string("polybeam"), "-300,0,1452", "6000,0,2000", "12300,0,1452");
        // The heights are ints in the tuple, but %g reads a double, so each is converted.
        Beams("WEB", "SHS100*5", tools::FormatText(webs, double(outer), double(inner), double(inner), double(inner)));
        Connect();
        EXPECT_EQ(Parts(), (std::map<std::string, int>{{"CHORD", 2}, {"WEB", 4}})) << name;
        EXPECT_EQ(Db().Count(DB_WELDING), 8u) << name;
        EXPECT_EQ(Clashes(), "") << name;
    }
}

// The upper chord spans 60.6 m with very little curvature, and the webs at its left end are cut by
// it. After mirroring the same cuts are made from the other side and must give the same lengths.
TEST_F(WorkshopJoints, ATrussUnderAnArchAndItsMirrorImageGetEqualWebs) {
    Play("close \"View_01 window_1\"");
    Beams("CHORD", "HEA300", "-300,3000,0 60300,3000,0");
    drawArc(false, "-300,3000,949.39", "30000,3000,3500", "60300,3000,949.39");
    Beams("WEB", "SHS100*5", "3000,3000,0 3000,3000,1477.68 0,3000,1000 3000,3000,0 3000,3000,1477.68 6000,3000,0");
    Connect();
    const size_t welds = Db().Count(DB_WELDING);
    Play("action SelectAll\naction CopyMirror\npush Copy/mirror dia_copy_mirror_apply\npush Copy/mirror dia_copy_mirror_ok");
    // The copy must carry its welds along, since Connect is not run again.
    EXPECT_EQ(Db().Count(DB_WELDING), 2 * welds);
    // Rounded to whole millimetres, so that tiny differences of the mirrored geometry don't count.
    // The first three entries are the original webs and the last three their copies, which are
    // compared in drawing order.
    std::vector<long> lengths;
    for (const int id : Db().Ids(DB_PART))
        if (Db().Get<db_part_s>(id)->name == "WEB") lengths.push_back(std::lround(LengthOf(id)));
    ASSERT_EQ(lengths.size(), 6u);
    EXPECT_TRUE(std::equal(lengths.begin(), lengths.begin() + 3, lengths.begin() + 3));
}

// The joist starts exactly at a node, where a post and the chord are both within reach. Its single
// joint must name the chord as main part.
TEST_F(WorkshopJoints, AFloorBeamAtTheNodeOfATrussIsBoltedToTheChord) {
    Beams("CHORD", "HEA160", "0,0,1000 9000,0,1000 0,0,2500 9000,0,2500");
    Beams("WEB", "SHS60*4", "3000,0,1000 3000,0,2500 3000,0,2500 6000,0,1000 6000,0,1000 6000,0,2500");
    Beams("JOIST", "HEA100", "3000,0,1000 3000,1800,1000");
    const int joist = Db().Ids(DB_PART).back(), chord = Db().Ids(DB_PART).front();
    Connect();
    const Ids_t joints = models().GetComponents(joist);
    // Fatal, because joints[0] is read next.
    ASSERT_EQ(joints.size(), 1u);
    EXPECT_EQ(Db().Get<db_joint_c_tag>(joints[0])->main, chord);
    Components();
    EXPECT_EQ(Clashes(), "");
}

// The girder's top is at 5000 and the beam's lies 14 to 24 mm lower, so the depth of the cope
// varies around the thickness of the flanges. A thin leftover of the beam's upper flange is what
// the test looks for.
TEST_F(WorkshopJoints, ACopeThatReachesIntoAFlangeTakesAllOfIt) {
    for (const int lower : {14, 18, 20, 24}) {
        system.NewModel(tools::FormatText("lower by %d", lower));
        Beams("GIRDER", "IPE300", "5000,0,4850 5000,2000,4850");
        Beams("BEAM", "IPE200", tools::FormatText("0,1000,%d 5000,1000,%d", 4900 - lower, 4900 - lower));
        const int beam = Db().Ids(DB_PART).back();
        Connect();
        Components();
        // A line straight up through the place of the cope: 40 mm from the girder's axis, where
        // its flange reaches 75, and 30 mm from the beam's axis, outside the web but within the
        // flange of 50.
        const Vector_c axis{4960, 1030, 4900.0 - lower}, above{4960, 1030, 5100};  // below the girder's flange, beside the beam's web
        std::vector<Vector_c> met;
        models().IntersectLine(beam, axis, above, met);
        // Any hit above the start of the line is flange that was left standing. Hits at or below
        // the start don't count.
        EXPECT_TRUE(std::ranges::none_of(met, [&](const Vector_c& p) { return p.z > axis.z; })) << lower;
    }
}

// The user asks for the first row 60 mm below the top. On a rising rafter that has to be measured
// from the top edge at the column, not from the level of the drawn axis.
TEST_F(WorkshopJoints, TopBoltsLieWhereTheUserWantsThemOnARafterToo) {
    // Stores the settings of the joint tool, from which the next joint is made. The test calls it
    // again with empty values, so that the chosen rows don't reach later joints.
    const auto apply = [](const char* first, const char* rows, const char* pitch) {
        Play(
            tools::FormatText("toolproperties qz_joint_icon_menu1 \"Joint 101\"\nset joint_101 first_row \"%s\"\nset joint_101 nb \"%s\"\n"
                              "set joint_101 lbd \"%s\"\npush joint_101 OK_button",
                              first, rows, pitch));
    };
    for (const int rise : {0, 100, 700}) {  // over 5 m
        system.NewModel(tools::FormatText("rises by %d", rise));
        Columns("HEA400", 0, 6000, "0,0");
        LieInTheMiddle();
        Beams("RAFTER", "IPE400", tools::FormatText("0,0,3400 5000,0,%d", 3400 + rise));
        const Ids_t parts = Db().Ids(DB_PART);
        apply("60", "2", "150");
        Play("action \"Joint 101\"");
        system.Run("acmd_create_joint", "", {"obj#" + std::to_string(parts[0]), "obj#" + std::to_string(parts[1])});
        Play("action Interrupt");
        apply("", "", "");
        Components();
        double highest = 0;
        for (const int id : Db().Ids(DB_SCREW))
            for (const Vector_c& bolt : model::objects::BoltPoints(*Db().Get<db_bolt_s>(id))) highest = std::max(highest, bolt.z);
        // The rafter's top edge 10 mm in front of the column's face, which is at 195. For a rise
        // of 700 the slope is 0.14 and top is 3400 + 28.7 + 202.0 = 3630.7, so the highest bolt is
        // due at about 3570.7.
        const double slope = rise / 5000.0, face = 195, top = 3400 + (face + 10) * slope + 200 * std::hypot(1, slope);
        EXPECT_NEAR(top - highest, 60, 1) << rise;
    }
}

// Both angles are set 5 mm to the left of their line, and the second is drawn backwards, so its
// left is the other side. That leaves 10 mm between them for a gusset. One gusset at each column
// shows that they are treated as a pair.
TEST_F(WorkshopJoints, TwoAnglesThatAreDrawnOneByOneTakeTheirGussetBetweenThem) {
    Columns("HEB200", 0, 4000, "0,0 0,6000");
    Play("action PartProperties\nset part_attrib position_plane Left\nset part_attrib value_position_plane 5\npush part_attrib ok");
    Beams("BRACE", "L100*100*10", "0,0,300 0,6000,3500 0,6000,3500 0,0,300");
    Connect();
    EXPECT_EQ(Parts(), (std::map<std::string, int>{{"BRACE", 2}, {"COLUMN", 2}, {"GUSSET", 2}}));
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}}));
    EXPECT_EQ(Clashes(), "");
}

// The ring is an arc of radius 2500 about 8000,7000 from 0 to 120 degrees. Brackets at 10 and 35
// degrees come from inside, the one at 95 from outside, and each is drawn as far as the ring's
// centre line.
TEST_F(WorkshopJoints, BracketsEndAtTheWebOfARingFromBothSides) {
    for (const auto& [ring, isPolybeam] :
         {std::pair("UPE160", false), {"HEA200", false}, {"SHS150*8", false}, {"UPE160", true}, {"HEA200", true}, {"SHS150*8", true}}) {
        system.NewModel(tools::FormatText("ring %s %d", ring, isPolybeam));
        LieInTheMiddle();
        Play(std::string("action PartProperties\nset part_attrib name RING\nset part_attrib profile ") + ring + "\npush part_attrib ok");
        drawArc(isPolybeam, "10500,7000,1000", "9250,9165.064,1000", "6750,9165.064,1000");
        // A point in polar terms about the ring's centre, with a trailing space for joining. At 10
        // degrees and 2500 it gives 10462.019,7434.120.
        const auto at = [](double degrees, double radius) {
            const double angle = degrees * M_PI / 180;
            return tools::FormatText("%.3f,%.3f,1000 ", 8000 + radius * std::cos(angle), 7000 + radius * std::sin(angle));
        };
        Beams("BRACKET", "IPE140", at(10, 1100) + at(10, 2500) + at(35, 1100) + at(35, 2500) + at(95, 3500) + at(95, 2500));
        Connect();
        // The first letter of the profile tells tube from open section: only the SHS gets
        // component 146, the others 101.
        EXPECT_EQ(Components(), (std::map<int, int>{{*ring == 'S' ? 146 : 101, 3}})) << ring << isPolybeam;
        EXPECT_EQ(Clashes(), "") << ring << isPolybeam;
    }
}

// The rail turns a corner at 3000,0 and climbs from 1000 to 2000 over its last leg. The posts
// stand on the first leg, behind the corner, and halfway up the climb, where the rail is at 1500.
// So they can't be found by looking at the first leg alone.
TEST_F(WorkshopJoints, PostsAreWeldedUnderAHandRailBehindItsCornersAndWhereItRises) {
    Play(
        "action PartProperties\nset part_attrib profile CHS42.4*2.6\npush part_attrib ok\naction CreatePolybeam\nkeyin 0,0,1000\n"
        "keyin 3000,0,1000\nkeyin 3000,2000,1000\nkeyin 5000,2000,2000\nkeyin 5000,2000,2000\naction Interrupt");
    Beams("POST", "CHS42.4*2.6", "1500,0,0 1500,0,1000 3000,1500,0 3000,1500,1000 4000,2000,500 4000,2000,1500");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 3}}));
    EXPECT_EQ(Db().Count(DB_WELDING), 3u);
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    EXPECT_EQ(Clashes(), "");
}

// An HEA180 is 171 deep, so its top is near 5085 and its underside near 4914. The hanger below and
// the post above stand on the same line, and if the post is drawn down to the axis both come close
// to each other.
TEST_F(WorkshopJoints, AHangerIsBoltedUnderItsBeamNotToThePostOnThat) {
    for (const int foot : {5000, 5085}) {  // drawn to the axis of the beam, or on it
        system.NewModel("post at " + std::to_string(foot));
        LieInTheMiddle();
        Beams("CHORD", "HEA180", "-3000,0,5000 3000,0,5000");
        const int chord = Db().Ids(DB_PART).back();
        Columns("SHS80*5", foot, 7000, "0,0");
        Columns("HEA120", 3000, 4914, "0,0");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{141, 2}})) << foot;
        // The main part must be the chord in both joints, or the hanger would hang on the post.
        for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(Db().Get<db_joint_c_tag>(id)->main, chord);
        EXPECT_EQ(Clashes(), "") << foot;
    }
}

// The stringer climbs 3100 over 5000, about 32 degrees. Its joint is found as a 101 with a single
// pair of bolts.
TEST_F(WorkshopJoints, ASteepStringerHangsOnTwoBolts) {
    Beams("BEAM", "HEA200", "0,5000,3200 6000,5000,3200");
    Beams("STRINGER", "UPN200", "2600,0,0 2600,5000,3100");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 1}}));
    EXPECT_EQ(Bolts(), 2u);
}

// The lintel lies with its underside at 2500 on top of the jambs and is drawn just from axis to
// axis. Each jamb gets an end plate, and the clash check covers the lintel's ends there.
TEST_F(WorkshopJoints, ALintelReachesOverTheWholeHeadsOfItsJambs) {
    Play("action ColumnProperties\nset column_attrib rotation Front\npush column_attrib ok");
    Columns("UPE160", 0, 2500, "0,0 1500,0");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("LINTEL", "IPE160", "0,0,2500 1500,0,2500");
    Connect();
    Components();
    EXPECT_EQ(Parts()["END PLATE"], 2);
    EXPECT_EQ(Clashes(), "");
}

// Four beams run round a rectangle and each corner is one joint with one plate. The second half
// changes a bolt diameter and checks that a remark on the plate outlives the rebuilding of the
// joint.
TEST_F(WorkshopJoints, EdgeBeamsAreBoltedAtTheCornersOfTheirPlatform) {
    for (const char* profile : {"UPE200", "HEA200"}) {
        system.NewModel(tools::FormatText("platform of %s", profile));
        LieInTheMiddle();
        Beams("EDGE", profile, "0,0,3000 4000,0,3000 4000,0,3000 4000,3000,3000 4000,3000,3000 0,3000,3000 0,3000,3000 0,0,3000");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 4}})) << profile;
        EXPECT_EQ(Parts()["END PLATE"], 4) << profile;
        EXPECT_EQ(Clashes(), "") << profile;

        const int joint = Db().Ids(DB_JOINT).front();
        // Looks up the plate anew at each call, as its id may differ once the joint is rebuilt.
        // Children that are no parts, such as bolts, are dropped first, and at(0) throws if no
        // plate is left.
        const auto plate = [joint] {
            Ids_t plates = Db().Children(joint);
            std::erase_if(plates, [](int id) { return Db().Find(id)->type != DB_PART; });
            return plates.at(0);
        };
        ASSERT_TRUE(models().SetAttribute(plate(), "comment", std::string("galvanised")));
        Play("objects " + std::to_string(joint) +
             "\naction acmd_display_selected_object_dialog\nset joint_101 diameter 24\npush joint_101 modify_button\nclose joint_101");
        std::string comment;
        EXPECT_TRUE(models().GetAttribute(plate(), "comment", comment) && comment == "galvanised") << "it is made anew, after another try";
    }
}

// The chords rise by 625 over 12500, and the brace ends at 3250, just on the axis at 5000. One
// gusset is made, and it must stay clear of the rounding between web and flange.
TEST_F(WorkshopJoints, GussetsOfASlopingRoofEndBeforeTheRootsOfItsChords) {
    Beams("CHORD", "HEA160", "0,0,3000 12500,0,3625");
    Beams("BRACE", "L70*70*7", "0,0,3000 5000,6000,3250");
    Connect();
    EXPECT_EQ(Parts()["GUSSET"], 1);
    EXPECT_EQ(Clashes(), "");
}

// Flanges of UPN sections taper, those of UPE, HEA and IPE don't. The standard with the ending -U
// is due if either member has tapered flanges, so both the purlin and the beam are tried as the
// tapered one.
TEST_F(WorkshopJoints, BoltsInSlopingFlangesGetBevelledWashers) {
    struct Case_s {
        const char *purlin, *beam, *standard;
    };
    for (const auto& [purlin, beam, standard] :
         {Case_s{"UPN200", "HEA200", "4017-8.8-U"}, {"UPE200", "HEA200", "4017-8.8"}, {"IPE200", "UPN300", "4017-8.8-U"}}) {
        system.NewModel(purlin);
        LieInTheMiddle();
        Beams("BEAM", beam, "0,-2000,0 0,2000,0");
        // Half of both depths together puts the purlin on the beam. The number after the three
        // letters is the depth, except for HEA200, which is 190 deep: UPN200 on HEA200 gives 195,
        // IPE200 on UPN300 gives 250.
        const int height = (std::atoi(purlin + 3) + (std::string(beam) == "HEA200" ? 190 : 300)) / 2;
        Beams("PURLIN", purlin, tools::FormatText("-2000,0,%d 2000,0,%d", height, height));
        Connect();
        ASSERT_EQ(Db().Count(DB_SCREW), 1u) << purlin;
        const int bolts = Db().Ids(DB_SCREW).front();
        EXPECT_EQ(Db().Get<db_bolt_s>(bolts)->standard, standard) << purlin;
        EXPECT_EQ(Clashes(), "") << purlin;
    }
}

// Floor and beams meet at 3000, the floor above and the beams below. An end plate that stands up
// beyond its beam would enter the floor. It is tried with a thin steel plate and a cast slab, and
// with beams at columns as well as beams spliced to each other.
TEST_F(WorkshopJoints, EndPlatesDoNotStandInTheFloorThatLiesOnTheirBeam) {
    const std::string plate =
                          "action ContourPlateProperties\nset contour_plate_dialog profile PL30\n"
                          "set contour_plate_dialog position_depth Front\npush contour_plate_dialog ok\naction CreateContourPlate",
                      castInPlace =
                          "action ConcreteSlabProperties\nset diaConcreteSlab profile 160\nset diaConcreteSlab position_depth Front\n"
                          "set diaConcreteSlab optionmenu_cast_unit_type \"Cast in place\"\npush diaConcreteSlab ok\n"
                          "action CreateConcreteSlab";
    for (const std::string& floor : {plate, castInPlace})
        for (const auto& [component, beams] :
             {std::pair(101, "0,0,3000 5000,0,3000"), {33, "0,0,3000 2500,0,3000 2500,0,3000 5000,0,3000"}}) {
            // The length of the floor's script serves to tell the two floors apart in the model's
            // name.
            system.NewModel(tools::FormatText("floor %zu %d", floor.size(), component));
            if (component == 101) Columns("HEA200", 0, 3000, "0,0 5000,0");
            Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
            Beams("BEAM", "HEA200", beams);
            Play(floor);
            Type("-300,-300,3000 5300,-300,3000 5300,300,3000 -300,300,3000 -300,-300,3000");
            Connect();
            // Two columns give two joints of 101, the two half beams one splice of 33.
            EXPECT_EQ(Components(), (std::map<int, int>{{component, component == 101 ? 2 : 1}}));
            EXPECT_EQ(Clashes(), "") << component << floor;
        }
}

// At midspan the rafter's top is at about 3900.06 and both purlins start at 3900.1. The slope of 2
// % over half a purlin's width makes the difference: 50 mm gives 1.0 and 60 mm gives 1.2, and only
// the first is let pass.
TEST_F(WorkshopJoints, AnUprightPurlinThatFitsOnAFlatRoofDoesNotClashThere) {
    for (const auto& [purlin, level, fits] : {std::tuple("IPE200", 4000.1, true), {"IPE240", 4020.1, false}}) {
        system.NewModel(purlin);
        LieInTheMiddle();
        Beams("RAFTER", "IPE600", "0,0,3540 6000,0,3660 0,8000,3540 6000,8000,3660");  // 2 %: the edges are 1.0 and 1.2 mm too low
        Beams("PURLIN", purlin, tools::FormatText("3000,0,%.1f 3000,8000,%.1f", level, level));
        Connect();
        EXPECT_EQ(Clashes().empty(), fits) << purlin;
    }
}

// There are 98 mm between the flanges of an HEA120. An IPE160 is 82 wide and keeps 8 mm on each
// side, an IPE180 is 91 wide and keeps 3.5, so the second has to be notched. A cut shows as a
// record of DB_ANTIMATERIAL.
TEST_F(WorkshopJoints, ABeamBetweenTheFlangesOfAColumnIsCutOnlyWhereItWouldTouchThem) {
    for (const auto& [beam, column, isCut] : {std::tuple("IPE160", "HEA120", false), {"IPE180", "HEA120", true}}) {
        system.NewModel(std::string(beam) + column);
        Play("action ColumnProperties\nset column_attrib rotation Top\npush column_attrib ok");
        Columns(column, 0, 3000, "0,0 3000,0");
        Beams("BEAM", beam, "0,0,1600 3000,0,1600");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
        EXPECT_EQ(Db().Count(DB_ANTIMATERIAL) > 0, isCut) << beam;
        EXPECT_EQ(Clashes(), "") << beam;
    }
}

// The second tie leaves the middle column about 3 degrees askew, 361 over 6890. Both ties share
// the bolts at that web, so their rows must match.
TEST_F(WorkshopJoints, TiesAtTheWebOfAColumnKeepTheirPitchThoughOneLeavesItAtAnAngle) {
    Play("action ColumnProperties\nset column_attrib rotation Front\npush column_attrib ok");
    Columns("HEA300", 0, 6000, "0,0 0,7200 -361,14090");
    Beams("TIE", "HEA160", "0,0,3800 0,7200,3800 0,7200,3800 -361,14090,3800");
    Connect();
    // A set, so equal pitches collapse to one entry. The height between the lowest and highest
    // bolt is rounded, which keeps tiny differences from counting as another pitch.
    std::set<double> pitches;
    for (const int id : Db().Ids(DB_SCREW)) {
        geometry::Extrema_c bolts;
        for (const Vector_c& p : model::objects::BoltPoints(*Db().Get<db_bolt_s>(id))) bolts.Add(p);
        pitches.insert(std::round(bolts.max.z - bolts.min.z));
    }
    EXPECT_EQ(pitches, std::set<double>{90});
}

// The beams' top is at 150 and half a UPE160 is 80, so 230 would be contact and the gap is added
// to it. The purlin is drawn once from axis to axis and once 500 mm beyond the beams; the message
// must give the gap in both cases.
TEST_F(WorkshopJoints, APurlinThatHangsOverItsBeamsIsTold) {
    for (const char* purlin : {"0,1000,%d 4000,1000,%d", "-500,1000,%d 4500,1000,%d"})
        for (const int gap : {12, 60}) {
            system.NewModel(tools::FormatText("%c%d", purlin[0], gap));
            LieInTheMiddle();
            Beams("BEAM", "IPE300", "0,0,0 0,2000,0 4000,0,0 4000,2000,0");
            Beams("PURLIN", "UPE160", tools::FormatText(purlin, 230 + gap, 230 + gap));
            Play(
                tools::FormatText("action SelectAll\naction AutoConnection\nexpect \"is %d mm away from it\"\n"
                                  "push diaAutoConnection connect\npush diaAutoConnection close",
                                  gap));
        }
}

// The tee is centred on 3000 and 140 deep, so its stem ends at 2930, while the twin angles stop 30
// mm lower. They don't lie on the stem and so get a bolted joint instead of welds.
TEST_F(WorkshopJoints, TwinAnglesAreBoltedBelowTheStemOfATee) {
    Beams("CHORD", "T140-10-12*140", "0,0,3000 6000,0,3000");
    Play("action TwinProfileProperties\nset diagon_attrib profile L60*60*6\npush diagon_attrib ok\naction CreateTwinProfile");
    Type("1500,0,1500 2900,0,2900");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}}));
    EXPECT_EQ(Clashes(), "");
}

// The stems of the two chords point at each other and the twin angles straddle them with 10 mm
// between, the thickness of the stem. Diagonals and posts need that gap in different directions,
// hence dx for the one and dy for the other.
TEST_F(WorkshopJoints, TwinAnglesOnTheStemsOfATrussOfTeesAreWelded) {
    const auto twins = [](const std::string& values, const std::string& positions) {
        Play("action TwinProfileProperties\nset diagon_attrib profile L60*60*6\n" + values +
             "\npush diagon_attrib ok\naction CreateTwinProfile");
        Type(positions);
    };
    const std::string chords = "0,0,%d 6000,0,%d";
    for (const int into : {60, 140}) {  // the stem, or as far as the chord's line
        system.NewModel(std::to_string(into));
        // The webs overlap the chords by into: for 60 they run from 2080 to 2920, for 140 from
        // chord line to chord line, 2000 to 3000.
        const int low = 2000 + 140 - into, high = 3000 - 140 + into;
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("CHORD", "T140-10-12*140", tools::FormatText(chords.c_str(), 3000, 3000));
        Play("action PartProperties\nset part_attrib rotation Below\nset part_attrib position_depth Front\npush part_attrib ok");
        Beams("CHORD", "T140-10-12*140", tools::FormatText(chords.c_str(), 2000, 2000));
        twins("set diagon_attrib rotation Front\nset diagon_attrib dx 10\nset diagon_attrib dy 0",
              tools::FormatText("0,0,%d 1500,0,%d 1500,0,%d 3000,0,%d 3000,0,%d 4500,0,%d", high, low, low, high, high, low));
        twins("set diagon_attrib rotation Top\nset diagon_attrib dx 0\nset diagon_attrib dy 10",
              tools::FormatText("1500,0,%d 1500,0,%d 3000,0,%d 3000,0,%d", low, high, low, high));
        // The depth setting is still Front from the lower chord, so the purlins stand on the upper
        // chord, with their underside at 3000.
        Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
        Beams("PURLIN", "UPE160", "1500,-2000,3000 1500,2000,3000 3000,0,3000 3000,2000,3000");  // with bolts just above the posts
        Connect();
        // Three diagonals and two posts, at two chords, with two angles each.
        EXPECT_EQ(Db().Count(DB_WELDING), 20u) << into;
        EXPECT_EQ(Db().Count(DB_SCREW), 2u) << into;
        EXPECT_EQ(Clashes(), "") << into;
    }
}

// The same post is tried in two turns. With dx it stands across the stem and has to be refused
// with advice, with dy its angles lie flat on both faces of the stem.
TEST_F(WorkshopJoints, ATwinPostOnTheStemOfATeeIsWeldedWhereItLiesFlatElseItIsToldHowToTurnIt) {
    Play("action PartProperties\nset part_attrib rotation Below\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("CHORD", "T140-10-12*140", "0,0,2000 6000,0,2000");
    // The slot takes an expectation that must come after the dialog opens and before connect is
    // pushed. An empty text leaves it out, so any message then counts against the test.
    const std::string connect = "action SelectAll\naction AutoConnection\n%spush diaAutoConnection connect\npush diaAutoConnection close";
    const auto post = [](const char* values) {
        Play("action TwinProfileProperties\nset diagon_attrib profile L60*60*6\n" + std::string(values) +
             "\npush diagon_attrib ok\naction CreateTwinProfile");
        Type("3000,0,2060 3000,0,3000");
    };
    post("set diagon_attrib rotation Front\nset diagon_attrib dx 10\nset diagon_attrib dy 0");
    Play(tools::FormatText(connect.c_str(), "expect \"stands across the stem\"\n"));
    // Takes the refused attempt back, so that the second post does not stand in the place of the
    // first.
    Play("action Undo\naction Undo");
    post("set diagon_attrib rotation Top\nset diagon_attrib dx 0\nset diagon_attrib dy 10");
    Play(tools::FormatText(connect.c_str(), ""));
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
    EXPECT_EQ(Clashes(), "");
}

// Both lists describe the same stringer, once from the column and once towards it, with the last
// point repeated as for other polybeams here. It is connected first, and the girder arrives later
// at the other side of the same web.
TEST_F(WorkshopJoints, AGirderSharesTheBoltsOfTheStringerBehindTheWebWhereverThatWasBegun) {
    for (const char* stringer :
         {"6000,5000,3000 6000,6500,3000 6000,8500,1500 6000,8500,1500", "6000,8500,1500 6000,6500,3000 6000,5000,3000 6000,5000,3000"}) {
        system.NewModel(std::string(stringer, 9));
        Play("close \"View_01 window_1\"");
        Columns("HEB300", 0, 4000, "6000,5000");
        Play("action PartProperties\nset part_attrib profile UPE200\npush part_attrib ok\naction CreatePolybeam");
        Type(stringer);
        Connect();
        Beams("GIRDER", "UPE200", "6000,2000,3000 6000,5000,3000");
        Connect();
        // Counts groups: a second group at that web would mean that the girder got bolts of its
        // own through the stringer's.
        EXPECT_EQ(Db().Count(DB_SCREW), 1u) << stringer;
        EXPECT_EQ(Clashes(), "") << stringer;
    }
}

// The purlin rests on the crown of the arch, at 6100 + 115, and measures about 5612.6 mm. Turning
// it by 15 degrees about a far point takes it off the arch, so its joint can't be built, and it
// must not stay shortened or stretched by the failed attempt.
TEST_F(WorkshopJoints, APurlinThatIsTurnedAwayFromItsArchStaysAsLongAsItWas) {
    Play("action PartProperties\nset part_attrib profile HEA240\npush part_attrib ok");
    drawArc(false, "0,1000,5600", "0,3500,6100", "0,6000,5600");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "IPE200", "0,3500,6215 5564.61,2767.41,6215");
    const int purlin = Db().Ids(DB_PART).back();
    Connect();
    Play("objects " + std::to_string(purlin) +
         "\naction MoveRotate\nset Move/rotate y0 -18000\nset Move/rotate rot_angle -15\nexpect \"Some components could not be built\"\n"
         "push Move/rotate dia_move_rotate_apply\npush Move/rotate dia_move_rotate_ok");
    EXPECT_NEAR(LengthOf(purlin), 5612.7, 1);
}

// The braces are mirror images about the column and are connected one after the other, so the
// second finds a column that already has a gusset. Equal lengths show that it was treated like the
// first.
TEST_F(WorkshopJoints, ABraceBehindTheWebOfAColumnGetsTheSameGussetLater) {
    Columns("IPE330", 0, 3900, "6000,5000");
    for (const char* brace : {"6000,0,300 6000,5000,2300", "6000,10000,300 6000,5000,2300"}) {
        Beams("BRACE", "L80*80*8", brace);
        Connect();
    }
    std::vector<long> lengths;
    for (const int id : Db().Ids(DB_PART))
        if (Db().Get<db_part_s>(id)->name == "BRACE") lengths.push_back(std::lround(LengthOf(id)));
    ASSERT_EQ(lengths.size(), 2u);
    EXPECT_EQ(lengths[0], lengths[1]);
    EXPECT_EQ(Clashes(), "");
}

// The arc is a half circle of radius 3000, so it meets the ground upright. Its end must be cut
// level there: the lowest corner of the solid would otherwise lie below or above 0.
TEST_F(WorkshopJoints, AnArchStandsFlatOnTheGround) {
    Play("action PartProperties\nset part_attrib profile HEA240\npush part_attrib ok");
    for (const bool isPolybeam : {false, true}) {
        drawArc(isPolybeam, "0,0,0", "3000,0,3000", "6000,0,0");
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(Db().Ids(DB_PART).back());
        // Fatal, as the solid is dereferenced next.
        ASSERT_TRUE(solid);
        EXPECT_NEAR(std::ranges::min(solid->vertices, {}, &Vector_c::z).z, 0, 0.1) << isPolybeam;
    }
}

// The bracket's top is at 3000 and the HEB400 just reaches it from 3400. An HEB360 leaves 40 mm
// and an HEB280 leaves 120, as its upper side stays where it was.
TEST_F(WorkshopJoints, ACraneBeamThatGetsLessDeepIsToldHowFarItStandsOffItsBrackets) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BRACKET", "HEB300", "0,0,3000 600,0,3000 0,6000,3000 600,6000,3000");
    Beams("CRANE", "HEB400", "400,0,3400 400,6000,3400");
    Connect();
    // The Undo at the end brings the HEB400 back, so both gaps are measured from the same start.
    for (const auto& [profile, gap] : {std::pair("HEB360", "40 mm away"), {"HEB280", "120 mm away"}})
        Play("objects " + std::to_string(Db().Ids(DB_PART)[2]) +
             "\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\nset part_attrib profile " + profile +
             "\nexpect \"" + gap + "\"\npush part_attrib modify\npush part_attrib cancel\naction Undo");
}

// A flat bar on a beam is passed over with a message as long as nothing holds it. Once the weld
// exists, the same steps run without an expectation, so the message must be gone.
TEST_F(WorkshopJoints, ARailIsNamedUntilItIsWeldedToItsBeam) {
    Beams("BEAM", "HEB340", "0,0,3000 0,6000,3000");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("RAIL", "PL40*50", "0,0,3000 0,6000,3000");
    const std::string connect = "action SelectAll\naction AutoConnection\n", press = "push diaAutoConnection connect";
    Play(connect + "expect \"Flat bars are left out\"\n" + press);
    const Ids_t parts = Db().Ids(DB_PART);
    Play("run acmd_create_welding \"\" obj#" + std::to_string(parts[0]) + " obj#" + std::to_string(parts[1]) + '\n' + connect + press);
}

// The rail's near side is at 145 - 21.2 = 123.8, while the column reaches no further than 100. It
// starts level with the column's axis, which alone must not be taken for a joint.
TEST_F(WorkshopJoints, AHandRailInFrontOfAColumnIsNotJoinedToIt) {
    Columns("HEA200", 0, 3000, "0,0");
    Beams("RAIL", "CHS42.4*3.2", "0,145,1000 3000,145,1000");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>()));
}

// A column is moved aside so that its girders no longer meet it, and a bay of the grid is widened
// from 6000 to 7000, in either order. Both ways lead to the same steel, so the number of bolts
// must be the same.
TEST_F(WorkshopJoints, GirdersThatLoseTheirColumnAreJoinedAlikeWhateverWasChangedFirst) {
    const auto widen = [] {
        Play(
            "action SelectAll\nset dia_grid_dialog dia_grid_xcoord \"0 6000 7000 3*6000\"\nanswer \"New coordinates\" 1\n"
            "push dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close");
    };
    const auto moveAside = [](int column, double by) {
        Play(
            tools::FormatText("objects %d\naction MoveTranslate\npush Move dia_move_clear\nset Move dx %g\nexpect \"without meeting it\"\n"
                              "push Move dia_move_apply\npush Move dia_move_ok",
                              column, by));
    };
    std::vector<size_t> bolts;
    for (const bool isMovedFirst : {true, false}) {
        system.NewModel(isMovedFirst ? "moved first" : "widened first");
        Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify");
        Columns("HEA400", 0, 3600, "0,5000 6000,5000 12000,5000 18000,5000 12000,0");
        const int column = Db().Ids(DB_PART)[2];
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", "HEA300",
              "0,5000,3600 6000,5000,3600 6000,5000,3600 12000,5000,3600 12000,5000,3600 18000,5000,3600 12000,0,3600 12000,5000,3600");
        Connect();
        if (isMovedFirst) moveAside(column, -400);
        widen();
        // The same place as -400 before the widening: 400 * 7000 / 6000 is 466.7.
        if (!isMovedFirst) moveAside(column, -467);
        // These lines are run one by one instead of through Play, since a warning is due here and
        // must not end the test.
        vgRunScriptLine("action SelectAll", nullptr);
        vgRunScriptLine("action AutoConnection", nullptr);
        vgRunScriptLine("push diaAutoConnection connect", nullptr);  // tells that one girder can't be joined
        vgRunScriptLine("push diaAutoConnection close", nullptr);
        bolts.push_back(Bolts());
    }
    EXPECT_EQ(bolts[0], bolts[1]);
}

// The beam's top is at 3150 and its underside at 2850. The setting moves the plate's upper edge
// alone; the lower one stays 10 mm below the beam. An empty field gives 10, which differs from a
// typed 0.
TEST_F(WorkshopJoints, TheUserTellsHowFarAnEndPlateStandsAboveItsBeam) {
    const auto apply = [](const std::string& value) {
        Play("toolproperties qz_joint_icon_menu1 \"Joint 101\"\nset joint_101 over_top \"" + value + "\"\npush joint_101 OK_button");
    };
    for (const auto& [value, above] : {std::pair("", 10), {"0", 0}, {"25", 25}}) {
        system.NewModel(tools::FormatText("above %d", above));
        Columns("HEB240", 0, 6000, "0,0");
        LieInTheMiddle();
        Beams("BEAM", "IPE300", "0,0,3000 3000,0,3000");
        const Ids_t parts = Db().Ids(DB_PART);
        apply(value);
        Play("action \"Joint 101\"");
        system.Run("acmd_create_joint", "", {"obj#" + std::to_string(parts[0]), "obj#" + std::to_string(parts[1])});
        Play("action Interrupt");
        // Empties the field again, so that the chosen height doesn't pass to joints made later.
        apply("");
        geometry::Extrema_c plate;
        ASSERT_TRUE(models().GetExtrema(Db().Ids(DB_PART).back(), 0, plate));
        EXPECT_NEAR(plate.max.z, 3150 + above, 0.1) << value;
        EXPECT_NEAR(plate.min.z, 2840, 0.1) << value;
        Components();
    }
}

// Rows are counted down from the first one, and the plate has to reach 40 mm beyond the outer
// bolts. A told height is kept if it leaves that much and is enlarged if not.
TEST_F(WorkshopJoints, AnEndPlateGrowsDownwardsWithItsRowsWhereItsTopIsTold) {
    constexpr double top = 3150;
    struct Case_s {
        const char *distances, *firstRow, *overTop;
        double above, below, firstBolt;  // of the beam's top
    };
    // With a first row of -50 the top bolt is 50 above the beam and the last 400 lower, at -350,
    // so the plate ends at -390. Above, 60 is too little and becomes 50 + 40 = 90, while 100 is
    // kept. In the third case one distance serves for all four rows: -40 to -340, with the plate
    // from 0 to -380.
    for (const Case_s& c : {Case_s{"100 200 100", "-50", "100", 100, 390, 50},
                            {"100 200 100", "-50", "60", 90, 390, 50},
                            {"100", "", "0", 0, 380, -40},
                            {"100 200 100", "-50", "", 90, 390, 50}}) {
        system.NewModel(tools::FormatText("rows %s, above %s", c.firstRow, c.overTop));
        Columns("HEB240", 0, 6000, "0,0");
        LieInTheMiddle();
        Beams("BEAM", "IPE300", "0,0,3000 3000,0,3000");
        const Ids_t parts = Db().Ids(DB_PART);
        Play(
            tools::FormatText("toolproperties qz_joint_icon_menu1 \"Joint 101\"\nset joint_101 nb 4\nset joint_101 lbd \"%s\"\n"
                              "set joint_101 first_row \"%s\"\nset joint_101 over_top \"%s\"\npush joint_101 OK_button\n"
                              "action \"Joint 101\"",
                              c.distances, c.firstRow, c.overTop));
        system.Run("acmd_create_joint", "", {"obj#" + std::to_string(parts[0]), "obj#" + std::to_string(parts[1])});
        // All four fields are emptied before the checks, so a failed check leaves no settings
        // behind.
        Play(
            "action Interrupt\ntoolproperties qz_joint_icon_menu1 \"Joint 101\"\nset joint_101 nb \"\"\nset joint_101 lbd \"\"\n"
            "set joint_101 first_row \"\"\nset joint_101 over_top \"\"\npush joint_101 OK_button");
        geometry::Extrema_c plate, bolts;
        ASSERT_TRUE(models().GetExtrema(Db().Ids(DB_PART).back(), 0, plate));
        for (const Vector_c& p : model::objects::BoltPoints(*Db().Get<db_bolt_s>(Db().Ids(DB_SCREW).front()))) bolts.Add(p);
        EXPECT_NEAR(bolts.max.z, top + c.firstBolt, 0.1) << c.overTop;
        EXPECT_NEAR(plate.max.z, top + c.above, 0.1) << c.overTop;
        EXPECT_NEAR(plate.min.z, top - c.below, 0.1) << c.overTop;
    }
}

// Column and beam both end at 4000, so the bolts have no column above them to spread into. Two
// ends with four bolts each are due for a channel as well as for a tube.
TEST_F(WorkshopJoints, ChannelsAndTubesAreBoltedToTheFlangeOfAColumnThatEndsAtTheirTop) {
    for (const char* beam : {"UPN240", "SHS100*5"}) {
        system.NewModel(tools::FormatText("head %s", beam));
        Columns("HEB200", 0, 4000, "0,0 6000,0");
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", beam, "0,0,4000 6000,0,4000");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}})) << beam;
        EXPECT_EQ(Bolts(), 8u) << beam;
        EXPECT_EQ(Clashes(), "") << beam;
    }
}

// The seat stands on the beam from 0 to 75 and the joist lies on it from 75. Joist and seat are
// welded beforehand, so the one joint left to make is the seat on the beam, and the joist must not
// be joined to the beam as well.
TEST_F(WorkshopJoints, TheSeatOfAJoistIsBoltedOnceAndTheJoistOnItNotToTheBeamBelow) {
    Beams("BEAM", "HEA300", "0,0,-145 3000,0,-145");
    Beams("SEAT", "L75*75*8", "1000,5,37.5 1000,155,37.5");
    Beams("JOIST", "IPE120", "1000,5,135 1000,4000,135");
    const Ids_t parts = Db().Ids(DB_PART);
    Play("run acmd_create_welding \"\" obj#" + std::to_string(parts[2]) + " obj#" + std::to_string(parts[1]));
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 1u);
}

// Here nothing is welded beforehand. The joist ends over the middle of the seat, at 35 of -75 to
// 75, and both must become one assembly.
TEST_F(WorkshopJoints, TheSeatOnWhichAJoistEndsIsWeldedToItAndHoldsItsBoltsOnTheBeam) {
    Beams("BEAM", "HEA300", "0,0,-145 3000,0,-145");
    Beams("SEAT", "L75*75*8", "1000,-75,37.5 1000,75,37.5");
    Beams("JOIST", "IPE120", "1000,35,135 1000,4000,135");
    const Ids_t parts = Db().Ids(DB_PART);
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 1}, {141, 1}}));
    EXPECT_EQ(models().GetAssemblyOf(parts[1]), models().GetAssemblyOf(parts[2]));
    EXPECT_EQ(Bolts(), 2u) << "on both sides of the web";
}

// The joists end 10 mm apart on a common seat. Welding both to it would make them a single
// assembly, so at least one connection is left open and named in the log.
TEST_F(WorkshopJoints, JoistsThatMeetOnOneSeatStayAssembliesOfTheirOwn) {
    Beams("BEAM", "HEA300", "0,3000,-145 3000,3000,-145");
    Beams("SEAT", "L75*75*8", "1000,2860,37.5 1000,3140,37.5");
    Beams("JOIST", "IPE120", "1000,3005,135 1000,5900,135 1000,2995,135 1000,100,135");
    const Ids_t parts = Db().Ids(DB_PART);
    system.TakeLog();
    Play("action SelectAll\naction AutoConnection");
    // Run directly, because the warning makes this line return false and Play would not accept
    // that.
    EXPECT_FALSE(vgRunScriptLine("push diaAutoConnection connect", nullptr)) << "what is left is a warning";
    Play("push diaAutoConnection close");
    EXPECT_NE(models().GetAssemblyOf(parts[2]), models().GetAssemblyOf(parts[3]));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Not connected, though they touch others", system.TakeLog());
}

// Two seats stand on one beam, left and right of its axis, and one on the other. The chord angles
// run from 10 to 5990 and so lie on two of the three; each angle overlaps its seat by 25 mm.
TEST_F(WorkshopJoints, SeatsOfTubeAreWeldedToTheirBeamOnceAndComeWithAllAnglesOfTheirJoist) {
    Beams("BEAM", "HEB300", "0,0,-150 0,4000,-150 6000,0,-150 6000,4000,-150");
    Beams("SEAT", "SHS100*5", "10,2000,50 120,2000,50 -10,2000,50 -120,2000,50 5990,2000,50 5880,2000,50");
    Beams("CHORD", "L60*60*6", "10,2055,130 5990,2055,130");
    Play("action PartProperties\nset part_attrib rotation Back\npush part_attrib ok");
    Beams("CHORD", "L60*60*6", "10,1945,130 5990,1945,130");
    Connect();
    const Ids_t welds = Db().Ids(DB_WELDING);
    // Three seats on their beams, and two angles on each of two seats. The welds on the beams are
    // the ones made on site, counted below by the shop flag.
    EXPECT_EQ(welds.size(), 3u + 4u);
    EXPECT_EQ(std::ranges::count_if(welds, [](int id) { return Db().Get<db_weld_s>(id)->shop == 0; }), 3) << "on the beams";
}

// Moving the column by 1000 leaves the place at 6000 free, where joints of the old position used
// to be. A post set on the girder there must get its four bolts as on any other stretch.
TEST_F(WorkshopJoints, APostIsBoltedToAGirderWhereTheColumnStoodBeforeItWasMoved) {
    Columns("HEA400", 0, 4000, "0,0 6000,0 12000,0");
    const int column = Db().Ids(DB_PART)[1];
    Beams("GIRDER", "IPE500", "0,0,3750 6000,0,3750 6000,0,3750 12000,0,3750");
    Connect();
    Play("objects " + std::to_string(column) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx -1000\npush Move dia_move_apply\npush Move dia_move_ok");
    // Counted after the move, which may itself change the bolts, so the difference belongs to the
    // post.
    const size_t before = Bolts();
    Columns("HEB200", 4000, 5200, "6000,0");
    Connect();  // a warning would end it
    EXPECT_EQ(Bolts(), before + 4);
}

// Two equal angles lie on one beam at 60 and -60, the second turned so that its other leg is
// upright. Bolt size and number must not depend on which leg was drawn that way.
TEST_F(WorkshopJoints, AnglesSideBySideOnABeamGetEqualBoltsWhicheverLegWasDrawnUpright) {
    Beams("BEAM", "HEA240", "0,-500,-115 0,500,-115");
    for (const char* const rotation : {"Top", "Back"}) {
        Play("action PartProperties\nset part_attrib rotation " + std::string(rotation) + "\npush part_attrib ok");
        const int y = *rotation == 'T' ? 60 : -60;
        Beams("ANGLE", "L80*80*8", tools::FormatText("0,%d,40 3000,%d,40", y, y));
    }
    Connect();
    const Ids_t groups = Db().Ids(DB_SCREW);
    ASSERT_EQ(groups.size(), 2u);
    const db_bolt_s &one = *Db().Get<db_bolt_s>(groups[0]), &other = *Db().Get<db_bolt_s>(groups[1]);
    EXPECT_EQ(one.size, other.size);
    EXPECT_EQ(one.positions.size(), other.positions.size());
}

// The joists come to the channel from both sides at different places. Components() has one entry
// per kind of joint, so a size of 1 says that both got the same kind; their two bolts each make
// the 4.
TEST_F(WorkshopJoints, JoistsOnTheBackOfAChannelHaveRoomForTheirNuts) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "UPN240", "0,5000,4000 6000,5000,4000");
    Beams("JOIST", "UPN140", "2000,5000,4000 2000,10000,4000 4000,5000,4000 4000,0,4000");
    Connect();
    EXPECT_EQ(Components().size(), 1u);
    EXPECT_EQ(Bolts(), 4u);
    EXPECT_EQ(Clashes(), "");
}

// Five pairs in which a channel's web, root or skew leaves little room for a nut. The clash check
// does the real work, and the number of bolts makes sure that none was dropped to pass it.
TEST_F(WorkshopJoints, NutsHaveRoomOnAndAtChannelsAndInFrontOfSkewOnes) {
    struct Case_s {
        const char *girder, *joist, *ends;
        size_t bolts;
        // Given a default, so the cases that don't turn the joist can leave it out.
        const char* rotation = "Top";
    };
    for (const Case_s& one : {Case_s{"UPE300", "IPE240", "-1000,0,120 3000,0,120", 2},  // on its flange
                              {"UPE300", "UPE200", "-1000,0,100 3000,0,100", 2},
                              {"UPE300", "SHS120*5", "0,0,-60 3000,0,-60", 4},  // at its back
                              {"IPE400", "UPE200", "0,0,-100 3000,1732,-100", 2},
                              {"UPE300", "HEA160", "0,0,0 0,0,3000", 2, "Front"}}) {  // a post whose web stands across it
        // The girder hangs below 0 and the joist is centred on its line, so the shared settings
        // are written twice per case; without this the next girder would take over the last
        // joist's.
        Play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib rotation Top\npush part_attrib ok");
        Beams("GIRDER", one.girder, "0,-2500,0 0,2500,0");
        Play("action PartProperties\nset part_attrib position_depth Middle\nset part_attrib rotation " + std::string(one.rotation) +
             "\npush part_attrib ok");
        Beams("JOIST", one.joist, one.ends);
        Connect();  // a warning would end it
        EXPECT_EQ(Bolts(), one.bolts) << one.girder << ", " << one.joist;
        EXPECT_EQ(Clashes(), "") << one.girder << ", " << one.joist;
        // The cases share one model, so it is emptied here; bolts left over would be counted in
        // the next case.
        Play("action SelectAll\naction DeleteSelected");
    }
}

// The lower column is a tube, into which no bolts can be led from within, so all four have to
// stand outside it.
TEST_F(WorkshopJoints, AColumnOfAnOpenSectionIsSplicedToTheOneOfTubeBelowIt) {
    Columns("SHS200*8", 0, 4000, "0,0");
    Columns("HEA240", 4000, 8000, "0,0");
    Connect();  // a warning would end it
    EXPECT_EQ(Bolts(), 4u) << "around the tube";
    EXPECT_EQ(Clashes(), "");
}

// The flats are 10 thick and centred 5 mm to each side of the same plane, so they touch face to
// face where they cross. That contact is wanted and must not raise a warning. Two flats with two
// ends of two bolts give 8.
TEST_F(WorkshopJoints, FlatsThatBraceABayBackToBackAreNotNamedWhereTheyCross) {
    Columns("HEA240", 0, 4200, "0,0 5000,0");
    Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("BRACE", "FL80*10", "0,5,300 5000,5,3500 0,-5,3500 5000,-5,300");
    // The option is global and not part of the model, so it is switched off again straight after
    // Connect.
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Connect();  // a warning would end it
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    EXPECT_EQ(Bolts(), 8u);
}

// The landing is 100 mm long in the first case and 1000 in the second, and the third is the second
// drawn from below. Top of stringer and beam are both at 2400.
TEST_F(WorkshopJoints, AStringerWithALandingHangsOnOnePlateWhicheverWayItWasDrawn) {
    for (const char* corners : {"1000,6000,2300 1000,5900,2300 1000,2300,0", "1000,6000,2300 1000,5000,2300 1000,2300,0",
                                "1000,2300,0 1000,5000,2300 1000,6000,2300"}) {
        system.NewModel(corners);
        LieInTheMiddle();
        Beams("BEAM", "IPE300", "0,6000,2250 3000,6000,2250");
        Play("action PartProperties\nset part_attrib profile UPE200\npush part_attrib ok\naction CreatePolybeam");
        // Appends the last point once more: the text from the last space on already starts with
        // its separator.
        Type(std::string(corners) + std::string(corners).substr(std::string(corners).rfind(' ')));
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 1}})) << corners;
        EXPECT_EQ(Parts()["END PLATE"], 1) << corners;
        EXPECT_EQ(Bolts(), 2u) << corners;
    }
}

// Contact would be at 150 + 100 = 250, so 248.5 puts the purlin 1.5 mm into the beams. That is
// small enough to be bolted, two bolts on each beam, but it must be told.
TEST_F(WorkshopJoints, APurlinThatIsTypedALittleTooLowIsBoltedAndTold) {
    Beams("BEAM", "IPE300", "0,0,0 0,2000,0 4000,0,0 4000,2000,0");
    Beams("PURLIN", "UPE200", "-150,1000,248.5 4150,1000,248.5");
    system.TakeLog();
    Connect();
    EXPECT_NE(system.TakeLog().find("reaches 1.5 mm into it"), std::string::npos);
    EXPECT_EQ(Bolts(), 4u);
}

// Three members that touch or nearly touch a girder in a way no joint fits. The last lies 15 mm
// under the tube: its top is at -165 and the girder's underside at -150. All have to appear by
// name in the log.
TEST_F(WorkshopJoints, WhatTouchesOthersButCannotBeConnectedIsNamed) {
    const std::pair<const char*, const char*> members[] = {{"SHS100*5", "-400,1000,150 3000,1000,150"},  // deep in the flange
                                                           {"IPE200", "-400,1000,0 3000,1000,0"},        // through the web
                                                           {"UPE200", "0,1000,-265 3000,1000,-265"}};    // under a plate that was forgotten
    for (const auto& [profile, ends] : members) {
        system.NewModel(std::string(profile) + ends);
        LieInTheMiddle();
        // The channel case gets a tube as girder, the others an IPE300; the first letter of the
        // profile decides.
        Beams("GIRDER", profile[0] == 'U' ? "RHS300*100*8" : "IPE300", "0,0,0 0,2000,0");
        Beams("MEMBER", profile, ends);
        system.TakeLog();
        Connect();
        EXPECT_NE(system.TakeLog().find("MEMBER"), std::string::npos) << profile << ends;
    }
}

// The beam is 160 wide and reaches from 2835 to 3165, and the plates are 8 thick. At y = 84 a
// plate touches the flange, at 85 it misses by 1 mm, and at 120 by 36. Lying on top at 3169 needs
// no joint, but hanging underneath at 2831 does.
TEST_F(WorkshopJoints, APlateThatLeansAtTheSideOfABeamIsNamedButNotOneThatLiesOnIt) {
    const struct {
        const char *what, *corners;
        bool isNamed;
    } plates[] = {{"side of a hopper", "500,84,3165 2500,84,3165 2500,84,1500 500,84,1500 500,84,3165", true},
                  {"1 mm beside the flange", "500,85,3165 2500,85,3165 2500,85,1500 500,85,1500 500,85,3165", true},
                  {"beside it", "500,120,3165 2500,120,3165 2500,120,1500 500,120,1500 500,120,3165", false},
                  {"chequer plate", "500,-400,3169 2500,-400,3169 2500,400,3169 500,400,3169 500,-400,3169", false},
                  {"under it", "500,-400,2831 2500,-400,2831 2500,400,2831 500,400,2831 500,-400,2831", true}};
    for (const auto& [what, corners, isNamed] : plates) {
        system.NewModel(what);
        LieInTheMiddle();
        Beams("RING", "IPE330", "0,0,3000 3000,0,3000");
        Play(
            "action ContourPlateProperties\nset contour_plate_dialog name SHEET\nset contour_plate_dialog profile PL8\n"
            "set contour_plate_dialog position_depth Middle\npush contour_plate_dialog ok\naction CreateContourPlate");
        Type(corners);
        system.TakeLog();
        Connect();
        EXPECT_EQ(system.TakeLog().find("SHEET") != std::string::npos, isNamed) << what;
    }
}

// The row of holes starts at 2900 and the beam is split at 3050, so holes lie on both sides of the
// cut and near it. They must not keep the two halves from being spliced.
TEST_F(WorkshopJoints, ABeamThatIsSplitInARowOfHolesIsSpliced) {
    Beams("BEAM", "HEA300", "0,0,3000 6000,0,3000");
    Play(
        "action BoltProperties\nset screw_attrib sp_bolt 1\npush screw_attrib ok\naction CreateBolts\npick \"View_01 window_1\" 500 0 "
        "3000\n"
        "pick \"View_01 window_1\" 500 0 3000\npick \"View_01 window_1\" 0 0 0 2\nkeyin 2900,0,3000\nkeyin 5000,0,3000\n"
        "action BoltProperties\nset screw_attrib sp_bolt 0\npush screw_attrib ok\n"
        "action Split\npick \"View_01 window_1\" 500 0 3000\nkeyin 3050,0,3000");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}}));
}

// The edge beams run 50 mm before the tips, between the cantilevers. Three joints hold the
// cantilevers at their columns and three hold the edge beams at the tips. The middle tip takes a
// beam from each side, so there are seven plates to six joints.
TEST_F(WorkshopJoints, EdgeBeamsHangOnTheTipsOfCantilevers) {
    Columns("HEA400", 0, 3600, "0,0 5000,0 10000,0");
    LieInTheMiddle();
    Beams("CANTILEVER", "HEA260", "0,0,2400 0,4000,2400 5000,0,2400 5000,4000,2400 10000,0,2400 10000,4000,2400");
    Beams("EDGE", "UPE240", "0,3950,2400 5000,3950,2400 5000,3950,2400 10000,3950,2400");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 6}}));
    EXPECT_EQ(Parts()["END PLATE"], 7);
    EXPECT_EQ(Clashes(), "");
}

// The post stands on the corner where both edge beams meet. It is carried by them, so it may be
// the secondary part of a joint but never the main one.
TEST_F(WorkshopJoints, APostOnTheCornerOfABalconyCarriesNoneOfItsEdgeBeams) {
    Beams("EDGE", "HEA140", "0,0,2930 0,1500,2930 0,1500,2930 4000,1500,2930");
    Columns("SHS40*4", 3000, 4000, "0,1500");
    const int post = Db().Ids(DB_PART).back();
    Connect();
    EXPECT_EQ(Components().size(), 2u);
    for (const int id : Db().Ids(DB_JOINT)) EXPECT_NE(Db().Get<db_joint_c_tag>(id)->main, post);
}

// The fascia reaches 120 mm beyond the beams at both ends. A second joint at a tip, or one for
// each side of the same beam, would raise the count above two.
TEST_F(WorkshopJoints, AFasciaIsConnectedOnceToTheBeamsThatEndAtItBeforeItsTips) {
    Beams("BEAM", "IPE200", "0,0,3000 0,1500,3000 6000,0,3000 6000,1500,3000");
    Beams("FASCIA", "UPE200", "-120,1500,3000 6120,1500,3000");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
}

// The rafter's top is typed at 3500 and half an IPE450 is 225, so its axis is at 3275, where the
// axis of the eaves piece ends. The typed points are 225 mm apart all the same, so the joint must
// be found from the steel and not from them.
TEST_F(WorkshopJoints, ARafterIsSplicedToItsEavesPieceThoughOneIsDrawnByItsAxisAndTheOtherByItsTop) {
    Beams("EAVES", "IPE450", "800,0,3125 3000,0,3275");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("RAFTER", "IPE450", "3000,0,3500 9000,0,3500");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}}));
    LieInTheMiddle();
}

// The posts end at 600 and the bar lies on them from there upwards, reaching 100 mm beyond both.
// One weld to each post is enough.
TEST_F(WorkshopJoints, ABarThatLiesOnTwoPostsOfAnglesIsWeldedToThemAndNotNamed) {
    Beams("POST", "L60*60*6", "0,700,0 0,700,600 0,1500,0 0,1500,600");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("BAR", "L60*60*6", "0,600,600 0,1600,600");
    Connect();  // a warning would end it
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
}

// The guy climbs 1750 per metre, so its axis leaves the tube's face at about 747. The post ends at
// 900 and leaves some 150 mm for the gusset, which is too little.
TEST_F(WorkshopJoints, AGuyWhosePostEndsBelowItsGussetIsToldByHowMuch) {
    Beams("POST", "CHS168.3*8", "0,0,0 0,0,900");
    Beams("GUY", "D24", "0,0,600 0,4000,7600");
    Play("action SelectAll\naction AutoConnection\nexpect \"too soon for the gusset\"\npush diaAutoConnection connect");
}

// The tie lies on the girder, whose top is at 5145 + 145 = 5290, and runs from the column's face
// at 150. Moving both by 350 keeps their places to each other, so both kinds of joint must come
// back.
TEST_F(WorkshopJoints, TheTieOfACraneGirderKeepsItsBoltsWhenBothAreLifted) {
    Columns("HEB300", 0, 8000, "0,0");
    Beams("GIRDER", "HEA300", "450,-300,5145 450,3000,5145");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("TIE", "L70*70*7", "150,80,5290 580,80,5290");  // its end plate asks for the section just where it is bolted to the girder
    // Taken before Connect, so the indices below mean column, girder and tie, without the plates.
    const Ids_t parts = Db().Ids(DB_PART);
    Connect();
    ASSERT_EQ(Components().size(), 2u);
    Play("objects " + std::to_string(parts[1]) + ' ' + std::to_string(parts[2]) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 350\npush Move dia_move_apply\npush Move dia_move_ok");
    EXPECT_EQ(Components().size(), 2u);
    EXPECT_EQ(Clashes(), "");
    LieInTheMiddle();
}

// Each purlin is one of the four pairings of two rotations with two drawing directions. The leg
// that lies on the chord changes sides among them, and the bolts have to follow it: four purlins
// on two chords with one bolt each.
TEST_F(WorkshopJoints, AnAngleIsBoltedThroughTheLegOnWhichItLiesWhicheverWayItWasDrawn) {
    Beams("CHORD", "HEA160", "-500,0,3924 3500,0,3924 -500,7000,3924 3500,7000,3924");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    int place = 0;
    for (const char* const rotation : {"Top", "Back"})
        for (const bool isTurned : {false, true}) {
            // The counter is advanced right here, which puts the purlins at 600, 1200, 1800 and
            // 2400.
            const std::string x = std::to_string(place += 600);
            Play(std::string("action PartProperties\nset part_attrib rotation ") + rotation + "\npush part_attrib ok");
            Beams("PURLIN", "L80*60*7", isTurned ? x + ",6996,4000 " + x + ",4,4000" : x + ",4,4000 " + x + ",6996,4000");
        }
    Connect();
    EXPECT_EQ(Bolts(), 8u);
    EXPECT_EQ(Db().Count(DB_WELDING), 0u);
    EXPECT_EQ(Clashes(), "");
    Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
    LieInTheMiddle();
}

// The tube leans by 0.15 along x and the beam leaves it at an angle in plan, so the fin plate is
// seen slanted in every main view. The drawing must therefore give the height of the holes along
// the tube and the plate's angle around it.
TEST_F(WorkshopJoints, TheSheetOfARakingTubeSetsOutAFinPlateThatNoViewShowsSquare) {
    Beams("COLUMN", "CHS244.5*10", "6000,0,0 7222.5,0,8150");
    Beams("EDGE", "IPE300", "6600,0,4000 8600,3000,4000");
    Connect();
    const int column = Db().Ids(DB_PART).front();
    ASSERT_EQ(Db().Count(DB_SCREW), 1u);
    const Vector_c along = geometry::Normalised(Vector_c{1222.5, 0, 8150});
    // Distance from the tube's foot to the lowest hole, measured along its axis by projection. It
    // comes from the model, independently of the drawing.
    double lowest = 1e300;
    for (const Vector_c& hole : model::objects::BoltPoints(*Db().Get<db_bolt_s>(Db().Ids(DB_SCREW).front())))
        lowest = std::min(lowest, geometry::Dot(hole - Vector_c{6000, 0, 0}, along));
    // Numbering comes before the drawing is made, and the drawing is then opened, since the
    // dimensions and texts below are read from the open one.
    Play("action NumberModified\nobjects " + std::to_string(column) +
         "\naction CreateAssemblyDrawings\naction DrawingList\nactivate Drawing_selection dia_draw_select_list 1");
    // Finds the dimension that comes closest to that distance. Without any dimension the huge
    // start value stays and the check fails.
    double nearest = 1e300;
    auto& all = *drawings::Drawings_i::Get();
    for (const int id : all.GetObjectIds(GR_O_DIMENSION))
        if (drDimension_s d; all.ReadRecord(id, d)) nearest = std::min(nearest, std::abs(drToldLength(d) - lowest));
    EXPECT_LT(nearest, 2) << "a hole is " << lowest << " from the foot";
    // The inner product of beam and upright gives the normal of the plate, and crossing it with
    // the tube's axis gives the line in which the plate meets a section square to the tube. Here
    // it runs along 2, 3, -0.3, about 34.0 degrees from y, while the plan would show 33.7.
    const Vector_c trace = geometry::Normalised(geometry::Cross(along, geometry::Cross({2000, 3000, 0}, {0, 0, 1})));
    const std::string angle = tools::FormatText("%.2f\u00b0", std::acos(std::abs(trace.y)) * 180 / M_PI), sheet = applGetDrawingObjects();
    EXPECT_NE(sheet.find(angle), sheet.npos) << angle << " round the tube, as its end shows it, isn't on the sheet: " << sheet;
    // Closes what the script opened, so that no drawing stays open after the test.
    gr_close_drawing_and_editor();
}
