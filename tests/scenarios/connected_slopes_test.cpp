// Beams that rise over others, and what meets askew.

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>

#include "base/options/opt_options.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "scenarios/connected_steel.h"
#include "support/told.h"

using model::store::Db;

namespace {

// The constructor runs once for each test and not for each pass of a loop, so a test that changes
// how parts lie between its models calls LieInTheMiddle() again itself.
class ConnectedSlopes : public ConnectedSteel {
protected:
    ConnectedSlopes() { LieInTheMiddle(); }
};

}  // namespace

TEST_F(ConnectedSlopes, ABeamThatRisesOverAnotherOneIsBoltedToItWithATaperedPlateWhereThatIsNeeded) {
    // The distances told follow from the slope over half the carrier's 300 mm flange: 30 mm over 3
    // m is 0.01, so 150 mm give 1.5 mm, and 475 mm give 23.75, told as 24. The rows with 2 and 24
    // above lift the beam just enough, and only the steeper one needs a plate.
    const struct {
        double rise, above;  // over 3 m, and what it lies higher than on a level flange
        size_t bolts, plates;
        const char* told;
    } cases[] = {{30, 0, 1, 0, "It rises over the other part, and reaches 1.5 mm into"},
                 {30, 2, 1, 0, ""},
                 {475, 0, 0, 0, "It rises over the other part: move it 24 mm away from that"},
                 {475, 24, 1, 1, ""},
                 {900, 40, 0, 0, "It rises too steeply"}};
    for (const auto& [rise, above, bolts, plates, told] : cases) {
        system.NewModel(tools::FormatText("rise %g %g", rise, above));
        LieInTheMiddle();
        Beams("CARRIER", "HEA300", "3000,0,3000 3000,3000,3000");
        // The carrier is 290 mm high, so its top lies at 3145. Half the beam's 200 mm, measured
        // upright, grows with the slope: a rise of 475 gives 100 * 1.0125 = 101.2.
        const double middle = 3145 + 100 * std::hypot(1, rise / 3000) + above;
        Beams("BEAM", "IPE200", tools::FormatText("0,1500,%.4f 6000,1500,%.4f", middle - rise, middle + rise));
        Play("action SelectAll\naction AutoConnection");
        vgRunScriptLine("push diaAutoConnection connect", nullptr);  // false where something can't be made
        Play("push diaAutoConnection close");
        ASSERT_EQ(Db().Count(DB_JOINT), 1u) << rise;
        const std::string reason = model::objects::ReasonOfStatus(Db().Ids(DB_JOINT)[0]);
        EXPECT_EQ(reason.substr(0, std::string(told).size()), told) << rise << " " << above;
        // An empty told equals the empty prefix of whatever reason there is, so the rows without a
        // message are really tested only here.
        EXPECT_EQ(reason.empty(), !*told) << reason;
        EXPECT_EQ(Db().Count(DB_SCREW), bolts) << rise << " " << above;
        EXPECT_EQ(Db().Count(DB_PART), 2 + plates) << rise << " " << above;
        if (reason.empty()) {
            EXPECT_EQ(Clashes(), "") << rise;
        }
    }
}

TEST_F(ConnectedSlopes, ASupportUnderASlopingChordIsToldHowFarItIsOffAndTakesAnotherTaperedPlateThere) {
    // Moves a part through the dialog and returns the status of the joint whose main part it is,
    // so it needs such a joint already. The dialog is cleared first because the calls below use
    // different axes, and an earlier dx mustn't be added to dz.
    const auto move = [](int id, const std::string& axis, double by) {
        Play("objects " + std::to_string(id) + "\naction MoveTranslate\npush Move dia_move_clear");
        Play("set Move " + axis + " " + std::to_string(by));
        vgRunScriptLine("push Move dia_move_apply", nullptr);  // false where something can't be made
        Play("push Move dia_move_ok");
        const Ids_t joints = Db().Ids(DB_JOINT);
        const auto isOnSupport = [id](int joint) { return Db().Get<db_joint_c_tag>(joint)->main == id; };
        return model::objects::ReasonOfStatus(*std::ranges::find_if(joints, isOnSupport));
    };
    // The chord falls 850.23 mm over 4 m, which is 12 degrees, and is drawn about its axis,
    // whereas the girder and the support hang below their lines. Its lengths meet at x = 4000, so
    // the support starts under the first and is moved under the second.
    Beams("CHORD", "HEA160", "0,0,3000 4000,0,2149.77 4000,0,2149.77 8000,0,1299.55");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "HEB400", "0,-1000,3200 0,1000,3200");
    Beams("SUPPORT", "HEB200", "3000,-1000,2253 3000,1000,2253");
    // Kept before Connect() adds plates. The indexes below count on the order of drawing: 1 is the
    // chord's second length, 3 the support.
    const Ids_t parts = Db().Ids(DB_PART);
    Connect();
    // At x = 4500 the chord's axis is at 2043.5. Its half height, 76 / cos 12 = 77.7, and the fall
    // over half the support's flange, 21.3, put the underside at 1944.5, and the support's top at
    // 2253 is 308.5 higher.
    EXPECT_EQ(move(parts[3], "dx", 1500), "It should lie on the other part, but reaches 308.5 mm into it: move it that much away.");
    // The chord falls 318.8 mm over the 1500 of the first move, so the support gets back the gap
    // of about 10 mm it was drawn with.
    EXPECT_EQ(move(parts[3], "dz", -318.8), "") << "the next length lies there";
    Play("objects " + std::to_string(parts[1]) + "\naction PartProperties\npush part_attrib get\npush part_attrib all_values");
    Play("set part_attrib profile_enable 1\nset part_attrib profile HEB200");
    vgRunScriptLine("push part_attrib modify", nullptr);
    Play("push part_attrib cancel");
    // HEB200 is 48 mm higher than HEA160, which lowers the underside by 24 / cos 12 = 24.5 mm. The
    // gap takes up 10.3 of that, and moving by 15 clears the other 14.2.
    EXPECT_EQ(move(parts[3], "dz", -15), "");
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, ALegThatHasFollowedItsHeadBeamDownIsNotJoinedToWhatLiesOnThat) {
    // The leg is drawn up to 3000 at y = 700, where the chord comes later. The head beam hangs 200
    // mm deep from 3200, so after the move its top is at 2800, the chord's underside: the leg
    // belongs to the head, and only the head to the chord.
    Beams("LEG", "HEA200", "3000,0,0 3000,700,3000");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("HEAD", "HEB200", "3000,-1500,3200 3000,1500,3200");
    Connect();
    Play("objects " + std::to_string(Db().Ids(DB_PART)[1]) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz -400");
    Play("push Move dia_move_apply\npush Move dia_move_ok");
    Beams("CHORD", "HEB200", "0,700,3000 6000,700,3000");
    Connect();
    EXPECT_EQ(Db().Count(DB_JOINT), 2u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, ABeamThatEndsWhereAnotherOneGetsItsEndPlateIsNotTakenForThat) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BRIDGE", "IPE500", "3000,3000,3375 7500,3000,3000 7500,3000,3000 12000,3000,2625");
    const Ids_t lengths = Db().Ids(DB_PART);
    Beams("TRESTLE", "IPE300", "7500,2500,2500 7500,3500,2500");
    Play("action SelectAll\naction AutoConnection");
    vgRunScriptLine("push diaAutoConnection connect", nullptr);  // false where something can't be made
    Play("push diaAutoConnection close");
    // Each length is drawn as hypot(4500, 375) = 4516 mm. The 30 mm allow for small changes at the
    // ends, but not for an end cut back by half the trestle's flange, 75 mm.
    for (const int id : lengths) EXPECT_NEAR(models().GetLength(id), 4516, 30);
}

TEST_F(ConnectedSlopes, BoltsThroughATaperedPlateGetBevelledWashersAlsoWhereTheRafterRisesAndRunsAskew) {
    // The second rafter climbs 843.24 mm over 6 m, which is 8 degrees, and the purlin is turned by
    // the same angle and drawn at half that height. What the tapered plate has to fill comes from
    // the 10 degrees by which the rafter itself is turned.
    const struct {
        const char *rafter, *purlin;
        double rotation, depth;
    } cases[] = {{"6000,0,3000 6000,6000,3000", "3000,3000,3000 9000,3000,3000", 0, 0},
                 {"6000,0,3000 6148.6,6000,3843.24", "3000,3000,3421.62 9000,3000,3421.62", 8, -4.14}};
    for (const auto& [rafter, purlin, rotation, depth] : cases) {
        system.NewModel(tools::FormatText("turned %g", rotation));
        Play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib value_rotation 10\npush part_attrib ok");
        Beams("RAFTER", "IPE500", rafter);
        Play(
            tools::FormatText("action PartProperties\nset part_attrib value_rotation %g\nset part_attrib position_depth Front\n"
                              "set part_attrib value_position_depth %g\npush part_attrib ok",
                              rotation, depth));
        Beams("PURLIN", "IPE160", purlin);
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}}));
        ASSERT_EQ(Db().Count(DB_SCREW), 1u);
        EXPECT_TRUE(Db().Get<db_bolt_s>(Db().Ids(DB_SCREW)[0])->standard.ends_with("-I")) << rotation;
    }
}

TEST_F(ConnectedSlopes, ABraceThatRunsThroughABeamBeforeItsColumnIsNamedAndGetsNoGussetBehindThat) {
    Columns("HEA400", 0, 7000, "0,0 6000,0");
    Beams("RAIL", "HEA160", "0,0,3400 6000,0,3400");
    // The brace climbs 4300 mm over 6 m, so it crosses the rail's axis at 3400 some 1116 mm before
    // the column at x = 6000.
    Beams("BRACE", "L80*80*8", "6000,0,2600 0,0,6900");
    Play("action SelectAll\naction AutoConnection");
    vgRunScriptLine("push diaAutoConnection connect", nullptr);  // false, as one can't be made
    Play("push diaAutoConnection close");
    size_t told = 0;
    for (const int id : Db().Ids(DB_JOINT))
        told += model::objects::ReasonOfStatus(id).starts_with("The brace runs through RAIL before it gets here");
    EXPECT_EQ(told, 1u);
    double longest = 0;
    for (const int id : Db().Ids(DB_PART))
        if (Db().Get<db_part_s>(id)->name == "GUSSET") longest = std::max(longest, models().GetLength(id));
    // Without this the bound below would also hold if no gusset had been made. A plate from the
    // column's face to the rail would be longer than 500 mm.
    EXPECT_GT(longest, 0);
    EXPECT_LT(longest, 500);
}

TEST_F(ConnectedSlopes, PurlinsThatMeetAtAnAngleOverAGirderAreSawnOffThere) {
    Beams("GIRDER", "HEB600", "3000,6000,3000 12000,6000,3000");
    // The purlins lie on the girder: 3000 + 300 + 80 = 3380. Each runs 500 mm aside over 3 m,
    // about 9.5 degrees, so square ends would overlap on the inner side of the corner.
    Beams("PURLIN", "IPE160", "8000,6000,3380 7500,9000,3380 8000,6000,3380 7500,3000,3380");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, NothingLiesOnABraceThatEndsUnderIt) {
    Columns("HEA240", 0, 2200, "0,0 6000,0");
    Beams("BEAM", "HEA240", "6000,-2000,2320 6000,3000,2320");
    // The brace ends at the column's head, 2200, and the beam's underside is at 2320 - 115 = 2205,
    // so the two come close enough to be taken for parts that bear each other.
    Beams("BRACE", "L80*80*8", "0,0,0 6000,0,2200");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}, {141, 1}})) << "two gussets, and the beam on the head of the column";
}

TEST_F(ConnectedSlopes, ARafterOnTheHeadsOfColumnsDoesntLieOnTheStrutBetweenThem) {
    Columns("HEA160", 0, 2607, "3000,0 3000,5000");
    // The rafters fall 540 mm over 3600, so over the columns their axis is at 2728.7, and the
    // underside, 121.3 lower, meets the heads at 2607. The strut's top at 2500 stays 107 mm below
    // that.
    Beams("RAFTER", "IPE240", "0,0,3178.7 3600,0,2638.7 0,5000,3178.7 3600,5000,2638.7");
    Beams("STRUT", "IPE120", "3000,0,2440 3000,5000,2440");
    Connect();  // false where something is told
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}, {141, 2}}));
}

TEST_F(ConnectedSlopes, ARafterThatOverhangsItsPostsIsBoltedToBoth) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    for (const int overhang : {50, 150}) {
        system.NewModel("overhang " + std::to_string(overhang));
        Columns("HEA120", 0, 3000, "0,0");
        Columns("HEA120", 0, 3600, "3000,0");
        // The slope is 0.2 whatever the overhang, as 600 mm over 3 m. The rafter's 114 mm measure
        // 116 upright, so its underside meets the heads at 3000 and 3600.
        Beams("RAFTER", "HEA120",
              tools::FormatText("%d,0,%g %d,0,%g", -overhang, 3116 - overhang * 0.2, 3000 + overhang, 3716 + overhang * 0.2));
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{141, 2}})) << overhang;
        EXPECT_EQ(Clashes(), "") << overhang;
    }
}

TEST_F(ConnectedSlopes, SagRodsThroughHolesInTheWebsOfPurlinsStayAsTheyWereDrawn) {
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "ZZ200-70-20-2", "0,0,0 0,3000,0 1900,0,0 1900,3000,0");
    Play("action BoltProperties\nset screw_attrib sp_size 12\nset screw_attrib sp_distx 0\nset screw_attrib sp_disty 0");
    Play("set screw_attrib sp_bolt 1\npush screw_attrib ok");
    for (const char* x : {"0", "1900"}) {
        const std::string at(x), pick = "pick \"View_01 window_1\" " + at + " 500 150";
        // This plane has its x along the purlin and its y upright, so 1500,100 keyed in below
        // means y = 1500 and z = 100 in the model, the middle of the 200 mm web, where the first
        // rod passes.
        Play("action WorkPlaneByThreePoints\nkeyin !" + at + ",0,0\nkeyin !" + at + ",1000,0\nkeyin !" + at + ",0,1000");
        Play("action CreateBolts\n" + pick + "\n" + pick + " 2\nkeyin 1500,100\nkeyin 1600,100\naction Interrupt");
    }
    Play("action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !0,1000,0");
    LieInTheMiddle();
    Beams("ROD", "D12", "-30,1500,100 1930,1500,100");
    const std::string told = Told("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    // Two purlins and the rod: a gusset would be a fourth part.
    EXPECT_EQ(Db().Count(DB_PART), 3u);
    EXPECT_EQ(told.find("PURLIN"), std::string::npos) << told;
    Beams("ROD", "D12", "0,2500,100 1900,2500,100");
    Connect();
    EXPECT_EQ(Db().Count(DB_JOINT), 2u) << "without holes it gets its gussets";
}

TEST_F(ConnectedSlopes, BracesThatCrossInARoofDontLieOnEachOther) {
    // Sets all three values each time, since the second brace's rotation and offset would
    // otherwise stay for the rafters of the next pass.
    const auto lie = [](const char* depth, const char* rotation, int offset) {
        Play(
            tools::FormatText("action PartProperties\nset part_attrib position_depth %s\nset part_attrib rotation %s\n"
                              "set part_attrib value_position_depth %d\npush part_attrib ok",
                              depth, rotation, offset));
    };
    for (const auto& [rotation, apart] : {std::pair("Top", 0), {"Below", 0}, {"Below", 10}}) {  // 63 mm between the legs, none, 10 mm
        system.NewModel(tools::FormatText("%s %d", rotation, apart));
        lie("Behind", "Top", 0);
        Beams("RAFTER", "IPE450", "0,0,3000 6000,0,3000 0,6000,3000 6000,6000,3000");
        lie("Front", "Top", 0);
        Beams("BRACE", "L70*70*7", "0,0,2800 6000,6000,2800");
        lie("Behind", rotation, apart);
        Beams("BRACE", "L70*70*7", "0,6000,2800 6000,0,2800");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{11, 4}})) << rotation << apart;
    }
}

TEST_F(ConnectedSlopes, PurlinsLieOnRaftersNotOnTheBracesBelowThem) {
    Beams("RAFTER", "IPE300", "0,0,3000 6000,0,3000 0,5000,3000 6000,5000,3000");
    Beams("PURLIN", "IPE140", "200,-100,3220 200,5100,3220 3000,-100,3220 3000,5100,3220 5800,-100,3220 5800,5100,3220");
    // At 3115 the first brace's 70 mm leg reaches up to 3150, level with the rafters' tops and the
    // purlins' undersides, 3220 - 70. It touches the purlins it crosses, yet six joints, three
    // purlins on two rafters, are all they may get.
    Beams("BRACE", "L70*70*7", "200,0,3115 5800,5000,3115 200,5000,3000 5800,0,3000");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 4}, {141, 6}}));
}

TEST_F(ConnectedSlopes, APostThatIsAddedUnderAPurlinIsConnectedWithoutAWarning) {
    Beams("RAFTER", "IPE450", "0,0,2775 6000,0,2775");
    Beams("PURLIN", "IPE140", "2900,5,3070 2900,6000,3070");
    Connect();
    // The post's head is at the rafter's underside, 2775 - 225 = 2550. The second Connect() finds
    // the purlin's joint in place and has to add only the post's.
    Columns("HEA200", 0, 2550, "3000,-5");
    Connect();  // false where something is told
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 2}}));
}

TEST_F(ConnectedSlopes, SmallAnglesGetBoltsForWhichTheirLegHasRoom) {
    for (const auto& [profile, size] : {std::pair("L25*25*3", 8), {"L30*30*3", 8}, {"L35*35*4", 10}, {"L40*40*4", 12}}) {
        system.NewModel(std::string("brace ") + profile[1] + profile[2]);
        Columns("HEA160", 0, 4000, "0,0 4000,0");
        Beams("BRACE", profile, "0,0,300 4000,0,3500");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}})) << profile;
        for (const int id : Db().Ids(DB_SCREW)) {
            const double hole = Db().Get<db_bolt_s>(id)->hole;
            model::store::Value_t edge;
            // The value comes back as a variant, and std::get<double> throws if it holds another
            // type. For a hole of 10 mm, the check asks for more than 11.5 mm to the nearest edge.
            models().GetReportValue(id, "EDGE_DISTANCE_MIN", edge);
            EXPECT_EQ(Db().Get<db_bolt_s>(id)->size, size) << profile;
            EXPECT_GT(std::get<double>(edge), 1.15 * hole) << profile;
        }
    }
}

TEST_F(ConnectedSlopes, ATubeFromStrutToStrutIsABraceHoweverFlat) {
    for (const char* profile : {"CHS88.9*5", "SHS80*5"}) {
        system.NewModel(std::string("tier ") + profile[0]);
        Columns("HEB220", 0, 4000, "0,0 7000,0");
        Beams("STRUT", "IPE270", "0,0,1500 7000,0,1500 0,0,3500 7000,0,3500");
        // The tube climbs 2000 mm over 7 m, only 16 degrees, and each end is 120 mm below a
        // strut's axis, still within the strut's 270 mm.
        Beams("BRACE", profile, "0,0,1380 7000,0,3380");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}, {101, 4}})) << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
    system.NewModel("roof");  // a rafter has no strut at its upper end
    Columns("HEB220", 0, 4000, "0,0 7000,0");
    Beams("TIE", "IPE270", "0,0,1500 7000,0,1500");
    // Nearly as flat as the braces above, but its upper end meets the bare column, so it is joined
    // in the way of the tie: two ends of each make four.
    Beams("RAFTER", "SHS80*5", "0,0,1680 7000,0,3380");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 4}}));
}

// At 24 degrees they begin a metre before its axis.
TEST_F(ConnectedSlopes, FlatTubesBelowTheMiddleOfADeepGirderAreBraces) {
    Columns("HEA260", 0, 3000, "0,0 12000,0");
    // The girder is 590 mm high, so its top is level with the column heads: 2705 + 295 = 3000. The
    // braces are drawn up to its axis and so run through its lower half.
    Beams("GIRDER", "HEA600", "0,0,2705 12000,0,2705");
    Beams("BRACE", "CHS168.3*8", "0,0,0 6000,0,2705 6000,0,2705 12000,0,0");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}, {101, 2}, {141, 1}}));
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, AColumnThatEndsTooLowOrTooHighForWhatMeetsItsHeadIsToldByHowMuch) {
    // The first rafter's top is at 3000 + 80, so the column lacks 80 mm. The third starts before
    // the column and has its underside at 3100 - 200 = 2900, so the head is 100 mm too high for
    // it.
    for (const auto& [rafter, line, told] :
         {std::tuple("IPE160", "0,0,3000 3000,0,3000", "80 mm too low for it:"),
          {"SHS120*5", "0,0,2940 3000,0,2940", "56.4 mm too low for it:"},  // for the bolts above the tube
          {"IPE400", "-80,0,3100 3000,0,3100", "100 mm too high for what lies on it:"}}) {
        system.NewModel(std::string("under ") + rafter);
        LieInTheMiddle();
        Columns("HEA160", 0, 3000, "0,0");
        Beams("RAFTER", rafter, line);
        Play("action SelectAll\naction AutoConnection");
        EXPECT_FALSE(vgRunScriptLine("push diaAutoConnection connect", nullptr));
        Play("push diaAutoConnection close");
        ASSERT_EQ(Db().Count(DB_JOINT), 1u);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, std::string("The column ends ") + told,
                            model::objects::ReasonOfStatus(Db().Ids(DB_JOINT)[0]));
    }
}

TEST_F(ConnectedSlopes, ChannelsThatTurnTheirBacksOutwardsAreSplicedBetweenThem) {
    // Both rafters are drawn up to the ridge, so the second runs the opposite way in plan and its
    // back falls on the other side.
    Beams("RAFTER", "UPE140", "0,0,3000 2000,0,4600 4000,0,3000 2000,0,4600");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}}));
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, RodsAreHeldAtTheHeadsAndFeetOfTheirColumns) {
    Columns("SHS80*4", 0, 2800, "0,0 0,3000");
    Beams("ROD", "D12", "0,0,0 0,3000,2800");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}}));
}

TEST_F(ConnectedSlopes, ABraceIsHeldInTheLowCornerOfASlopingRoof) {
    for (const char* profile : {"L70*70*7", "D24", "CHS76.1*4"}) {
        system.NewModel(std::string("roof ") + char(profile[0]));
        Columns("HEA300", 0, 8150, "0,0");
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok\nanswer \"Objects outside\" 1");
        Beams("RAFTER", "IPE500", "0,0,8000 10000,0,9051 0,6000,8000 10000,6000,9051");
        LieInTheMiddle();
        // The rafters climb 1051 mm over 10 m and hang 500 mm deep from their lines. The brace
        // stays 250 mm under these at both ends, 7750 and 8000 + 525.5 - 250 = 8275.5, which is
        // about half their depth.
        Beams("BRACE", profile, "0,0,7750 5000,6000,8275.5");
        Connect();
        EXPECT_EQ(Components()[11], 2) << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
}

TEST_F(ConnectedSlopes, ABraceIsHeldThoughABoltGoesThroughItsColumnAtHalfHeight) {
    for (const char* rotation : {"Top", "Front"}) {  // a hole in its web, and in its flange
        system.NewModel(std::string("holes ") + rotation);
        Play(std::string("action ColumnProperties\nset column_attrib rotation ") + rotation + "\npush column_attrib ok");
        Play("answer \"Objects outside\" 1");
        Columns("HEA300", 0, 10252, "0,6000");
        Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
        Beams("HEADER", "HEA160", "0,0,5000 0,6000,5000");
        LieInTheMiddle();
        Beams("BRACE", "L80*80*8", "0,12000,300 0,6000,9500");
        Connect();
        // Just one, as the brace's lower end meets no part.
        EXPECT_EQ(Components()[11], 1) << rotation;
        EXPECT_EQ(Clashes(), "") << rotation;
    }
}

TEST_F(ConnectedSlopes, RailsThatMeetOverAPostAtABendOfTheRoadAreEachBoltedToIt) {
    for (const int aside : {0, 70, 196, -100}) {  // over 4 m
        system.NewModel("bend " + std::to_string(aside));
        Play("action ColumnProperties\nset column_attrib rotation Top\npush column_attrib ok");
        Columns("HEA160", 0, 3600, "0,0 4000,0 " + tools::FormatText("8000,%d", aside));
        Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
        // 103.5 is half the post's 152 mm plus half the rail's 55, so the rail touches the post.
        // The rails stop 3 mm from the middle post's axis on either side, and the second follows
        // the bend to the third post.
        Beams("RAIL", "UPE100", tools::FormatText("0,103.5,1100 3997,103.5,1100 4003,103.5,1100 8000,%g,1100", 103.5 + aside));
        Connect();
        // Counts joints by main part. All three posts have to turn up, so four joints leave two
        // for the middle one.
        std::map<int, int> ends;
        for (const int id : Db().Ids(DB_JOINT)) ++ends[Db().Get<db_joint_c_tag>(id)->main];
        EXPECT_EQ(ends.size(), 3u) << aside;
        EXPECT_EQ(Db().Count(DB_JOINT), 4u) << aside;
        EXPECT_EQ(Db().Count(DB_SCREW), 4u) << aside;
    }
}

TEST_F(ConnectedSlopes, ATieRodBetweenTwoBeamsHangsOnGussetsHoweverSquareItIs) {
    for (const int across : {0, 300, 1600, 3000}) {
        system.NewModel("rod " + std::to_string(across));
        LieInTheMiddle();
        Beams("BEAM", "IPE200", "0,0,2500 0,5000,2500 5000,0,2500 5000,5000,2500");
        Beams("ROD", "D16", tools::FormatText("0,600,2500 5000,%d,2500", 600 + across));
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}})) << across;
        EXPECT_EQ(Clashes(), "") << across;
    }
}

TEST_F(ConnectedSlopes, AnEdgeBeamIsBoltedBetweenTheEndsOfBracketsThatFallAsBetweenLevelOnes) {
    for (const char* edge : {"UPN140", "SHS100*5"})
        for (const int fall : {0, 90, -90}) {
            system.NewModel(tools::FormatText("canopy %.1s %d", edge, fall));
            Columns("HEA200", 0, 3500, "0,0 3000,0");
            Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
            // Only the inner end changes, so the edge beam stays at 2700. A fall of 90 over 1800
            // mm is 5 percent, and with -90 the brackets rise towards the edge.
            const std::string inner = std::to_string(2700 + fall);
            Beams("BRACKET", "IPE140", "0,0," + inner + " 0,1800,2700 3000,0," + inner + " 3000,1800,2700");
            Beams("EDGE", edge, "0,1800,2700 3000,1800,2700");
            Connect();
            EXPECT_EQ(Components(), (std::map<int, int>{{101, 4}})) << edge << fall;
            EXPECT_EQ(Clashes(), "") << edge << fall;
        }
}

TEST_F(ConnectedSlopes, AnEdgeBeamThatIsMovedOutStaysBoltedToBothOfItsBrackets) {
    Columns("SHS150*8", 0, 3600, "0,0 0,2400");
    Beams("BRACKET", "UPN160", "0,0,3000 1200,0,3000 0,2400,3000 1200,2400,3000");
    Beams("EDGE", "UPN160", "1200,0,3000 1200,2400,3000");
    const Ids_t parts = Db().Ids(DB_PART);  // before there are any plates
    Connect();
    const auto measures = [] {
        std::vector<double> found;
        for (const int id : Db().Ids(DB_PART)) found.push_back(std::round(models().GetLength(id)));
        std::ranges::sort(found);
        return found;
    };
    const size_t bolts = Db().Count(DB_SCREW);
    std::vector<double> expected = measures();
    // A bracket is drawn 1200 mm long from the axis of a column 150 mm wide, and moving the edge
    // beam by 600 lengthens it by as much. It still comes before the edge beam, drawn 2400 long,
    // so the list stays sorted for the comparison.
    for (double& length : expected)
        if (length > 1000 && length < 1200) length += 600;
    Play("objects " + std::to_string(parts.back()) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 600\npush Move dia_move_apply\npush Move dia_move_ok");
    EXPECT_EQ(measures(), expected);
    EXPECT_EQ(Db().Count(DB_SCREW), bolts);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, OfAGangwayHaveTheRailingOfALevelOneWhicheverWorkPlaneTheUserIsIn) {
    const std::string level = "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !8000,0,0\nkeyin !0,1000,0";
    // A foot at 70 starts below the stringer's axis at 107, one at 120 above it. In the first case
    // five welds are made on site, which leaves crossbeam, stringer and railing as three
    // assemblies; in the second there are none, and the railing belongs to the stringer.
    for (const auto& [foot, onSite, assemblies] : {std::tuple(70, 5, 3u), {120, 0, 2u}})  // beside the axis of the stringer, or above it
        for (const int rise : {0, 1000, 1600})
            for (const bool staysInPlane : {false, true}) {
                SCOPED_TRACE(tools::FormatText("foot %d rise %d plane %d", foot, rise, staysInPlane));
                system.NewModel(tools::FormatText("gangway %d %d %d", foot, rise, staysInPlane));
                LieInTheMiddle();
                // The gangway is keyed in a plane that climbs with rise, up to 1600 over 8 m or
                // 11.3 degrees, so the same numbers draw a level one and a steep one.
                Play(tools::FormatText("action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !8000,0,%d\nkeyin !0,1000,0", rise));
                Beams("CROSSBEAM", "HEA120", "3000,-1000,0 3000,1000,0");
                Beams("STRINGER", "UPN100", "0,0,107 6000,0,107");
                std::string posts;
                for (const int x : {120, 1620, 3020, 4500, 5900}) posts += tools::FormatText("%d,-45,%d %d,-45,1267 ", x, foot, x);
                Beams("POST", "SHS40*4", posts);
                Beams("RAIL", "SHS40*4", "100,-45,1267 5920,-45,1267");
                if (!staysInPlane) Play(level);
                Connect();
                Components();
                std::set<int> found;
                for (const int id : Db().Ids(DB_PART)) found.insert(models().GetAssemblyOf(id));
                EXPECT_EQ(found.size(), assemblies);
                EXPECT_EQ(Db().Count(DB_WELDING), 10u);
                EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_WELDING), [](int id) { return !Db().Get<db_weld_s>(id)->shop; }), onSite);
                // The tilted plane must not stay for the next model.
                Play(level);
            }
}

TEST_F(ConnectedSlopes, ClipsOfALadderAreWeldedWhereTheirShearTabsHaveNoRoom) {
    Beams("EDGE", "UPN160", "0,0,3000 3000,0,3000");
    Beams("CLIP", "PL10*65", "1000,-250,2950 1000,-24,2950 1400,-250,2950 1400,-24,2950");
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Play(
        "action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"\n"
        "push diaAutoConnection connect\npush diaAutoConnection close");
    // The option object is shared, so it is set back at once and later tests find it off.
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, ADeepChannelWhoseTopIsFlushWithATubeIsToldToBeTooDeepForIt) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("TUBE", "SHS100*5", "3000,0,3000 3000,2400,3000");
    // Both hang from 3000, so the tube reaches down to 2900, and the channel's axis, at 3000 - 130
    // = 2870, is 30 mm below it.
    Beams("CHANNEL", "UPN260", "0,1200,3000 3000,1200,3000");
    Play("action SelectAll\naction AutoConnection");
    vgRunScriptLine("push diaAutoConnection connect", nullptr);  // false, as it can't be made
    Play("push diaAutoConnection close");
    ASSERT_EQ(Db().Count(DB_JOINT), 1u);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "so deep that its axis passes", model::objects::ReasonOfStatus(Db().Ids(DB_JOINT)[0]));
}

TEST_F(ConnectedSlopes, ATurnedPurlinGoesOnLyingOnItsRaftersWithAnotherProfile) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("RAFTER", "IPE400", "0,0,2000 6000,0,3000 0,6000,2000 6000,6000,3000");
    // The rafters climb 1000 over 6000 mm, which is 9.46232 degrees, and the purlin is turned by
    // that to lie flat on them.
    Play(
        "action PartProperties\nset part_attrib position_depth Front\nset part_attrib value_position_depth -4.5\n"
        "set part_attrib value_rotation -9.46232\npush part_attrib ok");
    Beams("PURLIN", "IPE160", "3000,0,2500 3000,6000,2500");
    Connect();
    const int purlin = Db().Ids(DB_PART)[2];
    // IPE160, as drawn, comes last, so that the offset can be compared with the first one after
    // the loop.
    for (const char* const profile : {"IPE220", "HEA140", "IPE160"}) {
        Play("objects " + std::to_string(purlin) + "\naction PartProperties\npush part_attrib get\nset part_attrib profile " + profile +
             "\npush part_attrib modify\npush part_attrib cancel");
        for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(model::objects::ReasonOfStatus(id), "") << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
    EXPECT_NEAR(Db().Get<db_part_s>(purlin)->place.depthOffset, -4.5, 0.01) << "as it was drawn";
}

TEST_F(ConnectedSlopes, AFlatTieRodKeepsClearOfItsGussets) {
    Columns("HEA360", 0, 5030, "6000,0");
    Beams("ARM", "IPE140", "6000,0,3230 2700,0,3230");
    Beams("TIE", "D36", "3200,0,3300 6000,0,4600");
    Connect();
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedSlopes, PurlinsAtTheEavesAreBoltedToRaftersOfAllDepths) {
    for (const char* rafter : {"IPE240", "IPE300", "IPE330"}) {
        system.NewModel(rafter);
        Play("action PartProperties\nset part_attrib position_plane Middle\nset part_attrib rotation Top\npush part_attrib ok");
        Columns("HEA200", 0, 4200, "6000,0 6000,6000");
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("RAFTER", rafter, "0,0,4900 6000,0,4000 0,6000,4900 6000,6000,4000");
        Play(
            "action PartProperties\nset part_attrib position_depth Front\nset part_attrib value_rotation 8.53\n"
            "set part_attrib value_position_depth -3.6\npush part_attrib ok");
        // The rafters fall 900 over 6000 mm, or 8.53 degrees, the angle the purlin is turned by.
        // At x = 5840 their line is at 4900 - 876 = 4024, the height it is drawn at.
        Beams("PURLIN", "UPE200", "5840,0,4024 5840,6000,4024");
        Connect();
        Components();
        EXPECT_EQ(Db().Count(DB_JOINT), 4u) << rafter;
        // The next pass sets neither value before it draws its rafters, so those of the purlin
        // must not stay.
        Play("action PartProperties\nset part_attrib value_rotation 0\nset part_attrib value_position_depth 0\npush part_attrib ok");
    }
}

TEST_F(ConnectedSlopes, BoltsOfABracketBesideTheWebStandAsFarApartAsTheirHolesAskFor) {
    Play("action ColumnProperties\nset column_attrib rotation Front\npush column_attrib ok");
    Columns("HEB340", 0, 4000, "0,0");
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("BRACKET", "L80*80*8", "170,-90,3000 700,-90,3000");
    Connect();
    Components();
    // Looks the bolts up on each call, since the component runs again between the two checks.
    // Dividing by the hole makes the limit fit different sizes: for a hole of 22 mm, 2.2 asks for
    // 48.4 mm between the first two bolts.
    const auto apartByHoles = [] {
        const db_bolt_s& bolts = *Db().Get<db_bolt_s>(Db().Ids(DB_SCREW).at(0));
        const std::vector<Vector_c> places = model::objects::BoltPoints(bolts);
        return geometry::Distance(places.at(0), places.at(1)) / bolts.hole;
    };
    EXPECT_GE(apartByHoles(), 2.2);
    const int joint = Db().Ids(DB_JOINT).at(0);
    // The attribute has to be set before the component runs, as the run is what puts it to use.
    ASSERT_TRUE(models().SetAttribute(joint, "__usual", int32_t(70)) && models().RunComponent(joint));
    EXPECT_LT(apartByHoles(), 2.2) << "as it was made once";
}
