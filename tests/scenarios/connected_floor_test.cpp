// A floor on columns, with braces, is connected in one command: each end gets what its framing condition asks for, and nothing clashes.

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <map>
#include <numbers>
#include <regex>
#include <set>
#include <sstream>
#include <tuple>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/rpc/rpclib.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/connections.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "scenarios/connected_steel.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "support/told.h"

using model::store::Db;

namespace {

// The fixture draws and drives the program through script lines sent by Play and adds one helper
// to its base. A scenario has three steps: steel is drawn as lines between points, the dialog
// connects what is selected, and the result is read back from the database. The map of Components
// goes from a component's number to how often it was made, and it is mostly compared whole, so a
// connection too many fails a scenario as surely as one that is missing.
class ConnectedFloor : public ConnectedSteel {
protected:
    // Gives the text of the part's NC file, not its path. Numbering has to come first, because the
    // file is named after the part's mark, and a part that has changed since the last numbering
    // may carry another one. Each call numbers and writes again, so a caller that changes a
    // connection and calls once more reads the new outline.
    static std::string NcFileOf(int part) {
        Play("action NumberModified\naction CreateNCFiles\nset diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create");
        model::store::Value_t mark;
        models().GetReportValue(part, "PART_POS", mark);
        std::string name = std::get<std::string>(mark);
        // The mark is turned into the name under which the file lies in the folder: a mark such as
        // P\1001 would be looked for as P_1001.nc1, a backslash in it being taken for a folder
        // otherwise.
        std::ranges::replace(name, '\\', '_');
        return readFile(db_get_project_directory_name() + "/DSTV_Profiles/" + name + ".nc1");
    }
};

}  // namespace

// The same floor is built in a plane along the axes and in one that is turned by 17 degrees, and
// each is connected twice: with the components that the dialog chooses itself, then with those set
// for its six framing conditions. The counts have to be alike at both angles, as nothing may
// depend on members that run along x or y.
TEST_F(ConnectedFloor, InOneCommandAndNothingClashes) {
    for (const double angle : {0.0, 17.0}) {  // turned, nothing stands on the axes
        system.NewModel("floor at " + std::to_string(int(angle)));
        // Turns a point of the floor into global coordinates and puts the separator behind both
        // numbers, so that a caller only appends the height. At 17 degrees place(1000, 0, ",")
        // gives "956.3048,292.3717," and with "0" behind it a complete point; with a space as
        // separator the same text fits a pick.
        const auto place = [turn = angle * std::numbers::pi / 180](double x, double y, const char* separator) {
            const double global[] = {x * std::cos(turn) - y * std::sin(turn), x * std::sin(turn) + y * std::cos(turn)};
            return tools::FormatText("%.4f%s%.4f%s", global[0], separator, global[1], separator);
        };
        // The plane is set by its origin, a point on its x axis and one on its y side. From here
        // on Columns, Beams and plain keyin take the untouched numbers of the floor and land on
        // the turned places, which is why they aren't sent through place.
        Play("action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !" + place(1000, 0, ",") + "0\nkeyin !" + place(0, 1000, ",") + "0");
        Columns("HEA240", 0, 4500, "0,0 6000,0 0,6000 6000,6000");
        Play("action \"Detail 1101\"");
        // Two kinds of coordinates meet here. The pick needs the place in space, so it is turned
        // by place, while the point typed for the foot is one of the work plane and stays as it
        // is. At 17 degrees the column at 6000,0 is picked at 5737.8290,1754.2302 and its foot
        // typed as 6000,0,0.
        for (const auto& [x, y] : {std::pair{0, 0}, {6000, 0}, {0, 6000}, {6000, 6000}})
            Play("pick \"View_01 window_1\" " + place(x, y, " ") + "2000\nkeyin " + tools::FormatText("%d,%d,0", x, y));
        Play("action Interrupt");
        Columns("HEA200", 4500, 8000, "0,0 6000,0");
        Beams("PRIMARY", "IPE360", "0,0,3500 6000,0,3500 0,6000,3500 6000,6000,3500");
        Beams("SECONDARY", "IPE240",
              "0,0,3500 0,6000,3500 6000,0,3500 6000,6000,3500 2000,0,3500 2000,2500,3500 2000,2500,3500 2000,6000,3500");
        Beams("TRIMMER", "IPE160", "4000,0,3660 4000,6000,3660");  // on top of the primary beams
        Beams("BRACE", "L80*80*8", "0,0,0 0,6000,3500 6000,6000,0 6000,0,3500 0,6000,0 6000,6000,3500");
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect");
        // The ten of 101 can be counted by ends: four of the two primary beams and four of the two
        // edge beams at the columns, and two of the short secondary beams at the primary ones. The
        // short beams meet each other in the one 33. Three braces with two ends make six of 11,
        // the two upper columns two of 42, and the trimmer lies on two beams with 141.
        EXPECT_EQ(Components(), (std::map<int, int>{{11, 6}, {33, 1}, {42, 2}, {101, 10}, {141, 2}, {1101, 4}})) << angle;
        EXPECT_EQ(Clashes(), "") << angle;

        Play("action Undo\naction SelectAll");  // and with the component that is offered for each framing condition
        const char* offered[] = {"144", "141", "144", "141", "33", "42"};
        // The options of the dialog count from 1, the array from 0, hence i + 1.
        for (int i = 0; i < 6; ++i) Play("set diaAutoConnection optConnectionType" + std::to_string(i + 1) + " " + offered[i]);
        Play("push diaAutoConnection connect\npush diaAutoConnection close");
        // The settings of the dialog outlive the model. If they stayed, the floor at 17 degrees
        // would start with 144 where the first comparison expects 101, and the scenarios after
        // this one would be connected with them too.
        diaAutoConnectionSettings() = {};
        // The same ends as before, with other components: the ten that had 101 now have 144, and
        // the six brace ends join the trimmer's two under 141, which makes eight. The splice, the
        // column splices and the base plates keep their counts.
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}, {42, 2}, {141, 8}, {144, 10}, {1101, 4}})) << angle;
        EXPECT_EQ(Clashes(), "") << angle;
    }
}

// Two rafters and two ridge beams end at one point, 9000,6000,6900. The splice of the rafters
// takes the place there, and the ridge beams must not be spliced through it. That the others fail
// is part of what is expected, so the question about them is answered beforehand and the command
// isn't sent through Play.
TEST_F(ConnectedFloor, RidgeBeamsAreNotSplicedThroughTheRafters) {
    Beams("RAFTER", "IPE400", "0,6000,6000 9000,6000,6900 18000,6000,6000 9000,6000,6900");
    Beams("RIDGE", "IPE200", "9000,0,6900 9000,6000,6900 9000,6000,6900 9000,12000,6900");
    system.Answer("could not be built", 1);
    Play("action SelectAll\naction AutoConnection");
    vgRunScriptLine("push diaAutoConnection connect", nullptr);
    std::map<int, int> made;
    // Ids also gives the connections that couldn't be built, so only those with status 0 are
    // counted. The database is asked directly for this, since failed ones are wanted here.
    for (const int id : Db().Ids(DB_JOINT))
        if (models().GetJointStatus(id) == 0) ++made[Db().Get<db_joint_c_tag>(id)->joint_no];
    EXPECT_EQ(made, (std::map<int, int>{{33, 1}})) << "the plates of the rafters' splice leave no room for others";
}

// The purlins lie 200 mm to each side of the ridge at 7000. Their height follows from the slope of
// 2100 in 7000, which is 0.3 or 16.699 degrees: the rafter's middle is at 6540 where x is 6800,
// and half of both profiles, 150 + 60, measured upright is 219.25, which gives 6759.25. With
// another profile or slope they would float or stand in the rafter.
TEST_F(ConnectedFloor, RaftersAreSplicedAtTheRidgeThoughPurlinsLieBesideIt) {
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "0,0,4500 7000,0,6600 14000,0,4500 7000,0,6600");
    // Each purlin is turned with the slope it lies on. The value is set in the properties before
    // the purlin is drawn, because a part takes the properties that are set at that moment.
    for (const auto& [angle, x] : {std::pair{"-16.699", "6800"}, {"16.699", "7200"}}) {
        Play(std::string("action PartProperties\nset part_attrib value_rotation ") + angle + "\npush part_attrib ok");
        Beams("PURLIN", "SHS120*5", std::string(x) + ",-300,6759.25 " + x + ",5000,6759.25");
    }
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}, {141, 2}}));
    EXPECT_EQ(Clashes(), "");
}

// The purlins are only 230 mm from the ridge, so on a steep roof the end of one rafter comes under
// the purlin that belongs to the other. That purlin must not keep the two rafters from being
// spliced. Both purlins still get their own 141.
TEST_F(ConnectedFloor, RaftersAreSplicedAtASteepRidgeThoughEachEndsUnderThePurlinOfTheOther) {
    for (const double slope : {0.583, 1.0}) {
        system.NewModel(tools::FormatText("slope %g", slope));
        // The rafters are drawn by their upper edge and the purlins by their middle, so half of
        // the IPE160, 80 mm, is added square to the slope. For a slope of 1 that is 6770 + 80 *
        // 1.41421 = 6883.137. The same height serves the other side, since 7230 is 14000 - 6770.
        const double angle = std::atan(slope) * 180 / std::numbers::pi, height = 6770 * slope + 80 * std::hypot(slope, 1);
        // The purlins further down set another depth and a rotation, so each round puts the values
        // for the rafters back before they are drawn.
        Play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib value_rotation 0\npush part_attrib ok");
        const std::string ridge = tools::FormatText("7000,0,%.3f", 7000 * slope);
        Beams("RAFTER", "IPE360", "0,0,0 " + ridge + " 14000,0,0 " + ridge);
        LieInTheMiddle();
        for (const auto& [turned, x] : {std::pair{-angle, 6770}, {angle, 7230}}) {
            Play(tools::FormatText("action PartProperties\nset part_attrib value_rotation %.3f\npush part_attrib ok", turned));
            Beams("PURLIN", "IPE160", tools::FormatText("%d,-300,%.3f %d,5000,%.3f", x, height, x, height));
        }
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}, {141, 2}})) << slope;
        EXPECT_EQ(Clashes(), "") << slope;
    }
}

TEST_F(ConnectedFloor, BoltsAtASteepRidgeKeepOffTheFlangesThatFallFromIt) {
    LieInTheMiddle();
    Beams("RAFTER", "HEB200", "0,0,4500 6000,0,6300 12000,0,4500 6000,0,6300");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{33, 1}}));
}

// The columns are inclined across their flanges or along them and reach their drawn head at 4750.
// Three ends are to be connected in both cases: one of the rafter, whose other end is free, and
// two of the tie that runs from column to column.
TEST_F(ConnectedFloor, ColumnsMayLean) {
    for (const auto& [name, lean] : {std::pair{"Front", "-100"}, {"Top", "-300"}}) {  // beside the flanges, along them
        system.NewModel(std::string("leaning ") + name);
        LieInTheMiddle();
        // The rotation that is varied belongs to the columns alone. It goes back to Top before the
        // rafter and the tie are drawn, so that these are alike in both rounds.
        Play(std::string("action PartProperties\nset part_attrib rotation ") + name + "\npush part_attrib ok");
        Beams("COLUMN", "HEB240", std::string(lean) + ",0,0 0,0,4750 " + lean + ",5000,0 0,5000,4750");
        Play("action PartProperties\nset part_attrib rotation Top\npush part_attrib ok");
        Beams("RAFTER", "IPE300", "0,0,4500 6000,0,4800");
        Beams("TIE", "IPE160", "0,0,4200 0,5000,4200");
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 3}})) << name;
        EXPECT_EQ(Clashes(), "") << name;
    }
}

// The channel passes both columns outside: half of the HEA280 is 135 mm deep and half of the
// UPN140 is 30 mm wide, so at x -165 the two just touch. It has no end there that a fin plate
// could hold. Though fin plates are chosen for the whole tree, both crossings have to come out
// bolted.
TEST_F(ConnectedFloor, RailsAreBoltedToTheirColumnsThoughBeamsGetFinPlates) {
    LieInTheMiddle();
    Columns("HEA280", 0, 4500, "0,0 0,5000");
    Beams("RAIL", "UPN140", "-165,-500,2200 -165,5500,2200");
    Play("action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"");
    Play("push diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 2}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
}

// The beam leaves the column at 45 degrees over its corner, so a tab could easily come to stand
// half beside the flange. The picture is judged by boxes: the tab has to begin at the flange's
// face, 100 mm from the axis, and reach more than 10 mm past the corner along it.
TEST_F(ConnectedFloor, AHipAtTheCornerOfAColumnHasItsTabOnTheFlange) {
    Columns("HEB200", 0, 4500, "0,0");
    Beams("HIP", "IPE240", "0,0,4000 -2500,-2500,4000");
    Play("action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"");
    Play("push diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 1}}));
    geometry::Extrema_c column, tab;
    // The parts come in the order in which they were made: 0 is the column, 1 the hip and 2 the
    // tab that the connection added. Drawing anything else before them would shift these indices.
    ASSERT_TRUE(models().GetExtrema(Db().Ids(DB_PART)[0], 0, column) && models().GetExtrema(Db().Ids(DB_PART)[2], 0, tab));
    EXPECT_NEAR(tab.max.x, column.min.x, 0.1);
    EXPECT_GT(tab.max.y, column.min.y + 10) << "its whole thickness is on the flange";
}

// The joists rise by 125 in 6000, and at y 3000 their line is at 4062.5, where the level beam is
// put on them. Across its flange of 160 mm the joist rises by 3.3 mm, so the two touch only near
// one edge. Both crossings must be connected without a warning all the same.
TEST_F(ConnectedFloor, LevelBeamsAcrossASlightFallStandInNothing) {
    Beams("JOIST", "IPE300", "0,0,4000 0,6000,4125 2000,0,4000 2000,6000,4125");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("DUNNAGE", "HEA160", "-300,3000,4062.5 2300,3000,4062.5");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 2}}));
}

// The rails are joined to their posts by welds alone, without a connection that could be found.
// Two of them meet on the middle post, where the rules would otherwise see two ends to be joined
// to each other.
TEST_F(ConnectedFloor, RailsThatAreWeldedToOnePostGetNoPlatesBetweenThem) {
    Columns("SHS80*5", 0, 1000, "0,0 2000,0 4000,0");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("RAIL", "L80*80*8", "0,0,1000 2000,0,1000 2000,0,1000 4000,0,1000");
    const std::vector<int> parts = Db().Ids(DB_PART);
    // Indices into the parts as drawn: 0 to 2 are the posts, 3 and 4 the rails. Each rail is
    // welded at both of its ends, and the middle post has a weld to both rails.
    for (const auto& [post, rail] : {std::pair(0, 3), {1, 3}, {1, 4}, {2, 4}})
        Play(tools::FormatText("run acmd_create_welding \"\" obj#%d obj#%d", parts[size_t(post)], parts[size_t(rail)]));
    Connect();
    // Only the number of parts is compared. It stays at five, so any plate that was put between
    // the rails would show.
    EXPECT_EQ(Db().Count(DB_PART), parts.size());
}

// The angle and the channel end at the same place on the joist in the middle, one on each side of
// its web. The angle slopes and can't be joined there. The channel behind the web must still have
// both of its connections, without a reason to look at them.
TEST_F(ConnectedFloor, AnAngleThatCantBeJoinedLeavesTheChannelBehindTheWebItsConnection) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("JOIST", "IPE300", "0,0,4000 0,6000,4000 1500,0,4000 1500,6000,4000 3000,0,4000 3000,6000,4000");
    Beams("ANGLE", "L100*100*10", "0,2000,3900 1500,2000,4000");
    Beams("CHANNEL", "UPN200", "1500,2000,4000 3000,2000,4000");
    const int channel = models().db_last_object_id(DB_PART);
    Play("action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"");
    // An expect stands before the command that is to tell the text. Here it makes the failure of
    // the angle a part of the scenario instead of an end to it.
    Play("expect \"could not be built\"\npush diaAutoConnection connect\npush diaAutoConnection close");
    const std::vector<int> held = models().GetComponents(channel);
    EXPECT_EQ(held.size(), 2u);
    for (const int id : held) EXPECT_EQ(model::objects::ReasonOfStatus(id), "");
}

// Four channels form a closed ring, once drawn round it and once with each side reversed, so that
// their webs look to the other side. Both must end in the same count: four members and four plates
// make eight parts, with a group of bolts at each of the four corners.
TEST_F(ConnectedFloor, AFrameOfChannelsGetsFinPlatesAtItsCornersWhicheverWayTheyLook) {
    for (const char* ring : {"0,0,3000 3000,0,3000 3000,0,3000 3000,2000,3000 3000,2000,3000 0,2000,3000 0,2000,3000 0,0,3000",
                             "3000,0,3000 0,0,3000 3000,2000,3000 3000,0,3000 0,2000,3000 3000,2000,3000 0,0,3000 0,2000,3000"}) {
        system.NewModel(std::string("from ") + ring[0]);
        LieInTheMiddle();
        Beams("FRAME", "UPE140", ring);
        Play("action SelectAll\naction AutoConnection\nset diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"");
        Play("push diaAutoConnection connect\npush diaAutoConnection close");
        // The map isn't compared here. The call is kept for the check that Components makes
        // itself, that no connection warns.
        Components();
        EXPECT_EQ(Db().Count(DB_PART), 8u) << ring;
        EXPECT_EQ(Db().Count(DB_SCREW), 4u) << ring;
        EXPECT_EQ(Clashes(), "") << ring;
    }
}

// Headers and a trimmer of angles are joined to joists and to each other by notches and welds.
// Five parts are drawn and five have to remain, and three angles with two ends each make six
// welds. The rotation is varied because the notch has to suit whichever leg is on top.
TEST_F(ConnectedFloor, AnglesRoundAnOpeningAreNotchedAndWelded) {
    for (const char* rotation : {"Top", "Front", "Back", "Below"}) {  // whichever leg lies under the deck
        system.NewModel(std::string("Angles ") + rotation);
        // The joists are to stand upright in each round, so the rotation that the angles of the
        // round before were given is set back first.
        Play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib rotation Top\npush part_attrib ok");
        Beams("JOIST", "IPE300", "0,0,4000 0,4000,4000 1500,0,4000 1500,4000,4000");
        Play(std::string("action PartProperties\nset part_attrib rotation ") + rotation + "\npush part_attrib ok");
        Beams("HEADER", "L100*100*10", "0,1000,4000 1500,1000,4000 0,2500,4000 1500,2500,4000");
        Beams("TRIMMER", "L100*100*10", "400,1000,4000 400,2500,4000");
        Connect();
        EXPECT_FALSE(Components().empty()) << rotation;  // and none warns
        EXPECT_EQ(Db().Count(DB_PART), 5u) << "no plates, " << rotation;
        EXPECT_EQ(Db().Count(DB_WELDING), 6u) << rotation;
        EXPECT_EQ(Clashes(), "") << rotation;
    }
}

// Four angles are drawn through the middles of a frame of 2000 by 1500. At a corner one of them
// has to go on to the outside and the other to end at it, or a corner would be left open or filled
// twice.
TEST_F(ConnectedFloor, AFrameOfAnglesClosesAtItsCornersThoughItIsDrawnByTheirMiddle) {
    LieInTheMiddle();
    Beams("FRAME", "L80*80*8", "0,0,4000 2000,0,4000 2000,0,4000 2000,1500,4000 2000,1500,4000 0,1500,4000 0,1500,4000 0,0,4000");
    Connect();
    EXPECT_EQ(Db().Count(DB_WELDING), 4u);
    EXPECT_EQ(Clashes(), "");
    int wholeSides = 0;
    for (const int angle : Db().Ids(DB_PART)) {
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(angle, 0, box));
        // A side is whole if its box reaches from -40 to 2040, which is the drawn length and half
        // of the 80 mm leg beyond each corner. The two sides along y are only as wide as their
        // profile in x and don't count, so the sum is the number of long sides that run through.
        wholeSides += std::abs(box.min.x + 40) < 0.1 && std::abs(box.max.x - 2040) < 0.1;
    }
    EXPECT_EQ(wholeSides, 2);
}

// The bracket of tube meets the web from one side at y 3250, and the joist from the other at y
// 3000. They are so near to each other that one group of bolts for both might be tried. Each has
// to get its own, so two connections are expected.
TEST_F(ConnectedFloor, AShortBracketOfTubeSharesNoBoltsWithAJoistBesideItBehindTheWeb) {
    Beams("GIRDER", "IPE450", "0,0,4200 0,6000,4200");
    Beams("JOIST", "IPE200", "0,3000,4200 3000,3000,4200");
    LieInTheMiddle();
    Beams("BRACKET", "SHS60*4", "-270,3250,3975 0,3250,3975");
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
    geometry::Extrema_c plate;
    // The bracket was drawn last, and its plate is the last part made. The tube is 60 mm high, so
    // a plate of more than 150 mm has to reach past it with its bolts.
    ASSERT_TRUE(models().GetExtrema(models().db_last_object_id(DB_PART), 0, plate));
    EXPECT_GT(plate.max.z - plate.min.z, 150) << "bolts above and below the tube, where their nuts can be reached";
}

// The strut is connected first and the brace is added to the same corner afterwards. In the second
// round the strut's connections are exploded in between, so its plates and bolts stand there
// without a connection that could be asked about them. The gussets have to find room beside them
// in both cases.
TEST_F(ConnectedFloor, GussetsKeepClearOfWhatWasJoinedByHand) {
    for (const bool byHand : {false, true}) {
        system.NewModel(byHand ? "By hand" : "By rules");
        LieInTheMiddle();
        Beams("RAFTER", "HEA200", "0,0,3000 0,6000,3000 4000,0,3000 4000,6000,3000");
        Beams("STRUT", "HEA200", "0,300,3000 4000,300,3000");
        Connect();
        if (byHand) Play("action SelectAll\naction ExplodeComponent");
        Beams("BRACE", "L80*80*8", "0,300,3000 4000,2300,3000");
        Connect();
        EXPECT_EQ(Clashes(), "") << byHand;
        // The index into the returned map gives 0 where no gusset was made, so this comparison
        // also fails if component 11 is missing altogether.
        EXPECT_EQ(Components()[11], 2) << byHand;
    }
}

// Two beams of different height meet on adjoining faces of a tube of only 100 mm, where their
// plates and bolts have no room beside each other. Both may be made, but the later connection has
// to say what stands in its way.
TEST_F(ConnectedFloor, BeamsAtAColumnThatIsTooNarrowForThemAreTold) {
    Columns("SHS100*5", 0, 4000, "0,0");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("HIGH", "IPE300", "0,0,3500 5000,0,3500");
    Beams("WIDE", "HEA160", "0,0,3500 0,4000,3500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_NE(model::objects::ReasonOfStatus(models().db_last_object_id(DB_JOINT)).find("connection beside it"), std::string::npos);
}

// Only the last secondary beam is selected. The primary beams that carry it aren't, yet they have
// to be found. Two connections are its two ends; the beam at x 2000 has none, because nobody
// selected it.
TEST_F(ConnectedFloor, ABeamThatIsSelectedAloneFindsWhatCarriesIt) {
    Beams("PRIMARY", "IPE360", "0,0,3500 6000,0,3500 0,6000,3500 6000,6000,3500");
    Beams("SECONDARY", "IPE240", "2000,0,3500 2000,6000,3500 4000,0,3500 4000,6000,3500");
    Play("objects " + std::to_string(models().db_last_object_id(DB_PART)) + "\naction AutoConnection\npush diaAutoConnection connect");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
}

// One beam is added at a time and everything is connected again. After the first there are two
// connections; the second makes one at its far end and joins the one on the middle column, where
// both hang on the same bolts. So there are three and not four, with three groups of bolts.
TEST_F(ConnectedFloor, ABayThatIsAddedSharesTheBoltsOfTheOldOne) {
    Columns("HEB260", 0, 3600, "0,0 0,5000 0,10000");
    for (const char* positions : {"0,0,3000 0,5000,3000", "0,5000,3000 0,10000,3000"}) {
        Beams("TIE", "IPE160", positions);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    }
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 3}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 3u);
    EXPECT_EQ(Clashes(), "");

    Beams("GIRDER", "IPE300", "6000,5000,3000 12000,5000,3000");  // the first plate at its web stands upright, but is no column
    for (const char* positions : {"9000,5000,3000 9000,9000,3000", "9000,1000,3000 9000,5000,3000"}) {
        Beams("TIE", "IPE160", positions);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    }
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 4}}));
    // The last connection holds both ties at the web of the girder. Without the second one in its
    // secondaries there would be two connections with bolts in the same holes.
    EXPECT_EQ(Db().Get<db_joint_c_tag>(models().db_last_object_id(DB_JOINT))->secondaries.size(), 2u);
    EXPECT_EQ(Clashes(), "");
}

// One beam is bolted to the web of a HEA120 and one to its flange. In so small a column the bolts
// of the two come too near to each other to be tightened, and the later connection has to say so,
// even if nothing clashes.
TEST_F(ConnectedFloor, BoltsOfTwoConnectionsLeaveRoomForAWrenchOrItIsTold) {
    Columns("HEA120", 0, 3000, "0,0");
    Beams("BEAM", "IPE200", "0,0,3000 1400,0,3000 0,0,3000 0,1400,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    const std::string told = model::objects::ReasonOfStatus(models().db_last_object_id(DB_JOINT));
    EXPECT_NE(told.find("meet those of another connection"), std::string::npos) << told;
}

TEST_F(ConnectedFloor, AWarningOfNeighboursStandsWhileTheyAreInTheWay) {
    // Asks for the newest connection at each call and not once for all. After an undo or another
    // connection the last one may have changed, and so may its reason.
    const auto told = [] { return model::objects::ReasonOfStatus(models().db_last_object_id(DB_JOINT)); };
    // Bolts through the flanges of a small column have no room beside those through its web.
    Columns("HEA160", 0, 3600, "6000,5000");
    Beams("BEAM", "IPE240", "6000,5000,3000 9000,5000,3000");
    // Taken before the other two beams are drawn, because the last part is asked for. This is the
    // beam whose removal is to end the warning.
    const int inTheWay = models().db_last_object_id(DB_PART);
    Beams("BEAM", "IPE240", "6000,5000,3000 6000,9000,3000 6000,5000,3000 6000,1000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_NE(told().find("meet those of another connection"), std::string::npos) << told();
    Play("objects " + std::to_string(inTheWay) + "\naction DeleteSelected");
    // The two beams that are left meet the web from both sides and share one connection, hence one
    // and not two. Its warning has to go as soon as the neighbour is deleted and, as undo brings
    // that back, return without connecting again.
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 1}}));
    EXPECT_EQ(told(), "");
    Play("action Undo");
    EXPECT_NE(told(), "");

    // While a column turns, the connection that follows first finds the other one where it was.
    Columns("HEB300", 0, 3600, "0,0");
    const std::string column = std::to_string(models().db_last_object_id(DB_PART));
    Beams("BEAM", "IPE300", "0,0,3000 4000,0,3000 0,0,3000 0,4000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    // The column is turned by a quarter and back. Its connections are renewed one after the other,
    // so the first of them still meets the second at its old place. Neither may keep a warning
    // from that moment, so all connections that refer to the column are asked after each turn.
    for (const char* rotation : {"Top", "Front"}) {
        Play("objects " + column + "\naction ColumnProperties\npush column_attrib all_values\nset column_attrib rotation " + rotation +
             "\npush column_attrib modify\npush column_attrib cancel");
        for (const int id : Db().Referrers(std::stoi(column), DB_JOINT)) EXPECT_EQ(model::objects::ReasonOfStatus(id), "") << rotation;
    }
}

// A plate and its bolts are altered by hand, and then the beam gets other profiles. What follows
// from the beam has to follow, and what was set by hand has to stay. The order counts: the move of
// the whole group comes first, to show that it isn't taken for a change by hand.
TEST_F(ConnectedFloor, WhatWasChangedByHandStaysWhenTheBeamDoesNot) {
    Columns("HEB300", 0, 3600, "0,0");
    Beams("BEAM", "IPE300", "0,0,3000 4000,0,3000");
    const int beam = models().db_last_object_id(DB_PART);
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    const int joint = models().db_last_object_id(DB_JOINT), plate = models().db_last_object_id(DB_PART),
              bolts = models().db_last_object_id(DB_SCREW);
    // Selects one part, reads its values into the dialog and sends only the given settings back.
    // The dialog is closed at the end, so the next call starts with values read from its own part.
    const auto change = [](int part, const std::string& values) {
        Play("objects " + std::to_string(part) + "\naction PartProperties\npush part_attrib get\npush part_attrib all_values\n" + values +
             "\npush part_attrib modify\npush part_attrib cancel");
    };
    const auto told = [joint] { return model::objects::ReasonOfStatus(joint); };
    const int column = Db().Get<db_joint_c_tag>(joint)->main;
    // Column, beam and plate are moved together by 1000. The plate lies elsewhere afterwards, but
    // where the connection would put it, so there is nothing to tell.
    Play("objects " + std::to_string(column) + ' ' + std::to_string(beam) + ' ' + std::to_string(plate) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 1000\npush Move dia_move_apply\npush Move dia_move_ok");
    EXPECT_EQ(told(), "") << "the plate is where it belongs";

    change(plate, "set part_attrib profile PL15*160\nset part_attrib dx1 -30");
    Play("objects " + std::to_string(bolts) + "\naction BoltProperties\npush screw_attrib get\nset screw_attrib sp_dx1 10\n" +
         "push screw_attrib modify\npush screw_attrib cancel");
    // The plate goes to a width of 170 for the IPE360 and has to come back to the 160 that was set
    // by hand for the IPE300, on which it was set. The offsets of -30 at the plate and 10 at the
    // bolts have to survive both changes.
    for (const auto& [profile, plates] : {std::pair{"IPE360", "PL15*170"}, {"IPE300", "PL15*160"}}) {
        change(beam, std::string("set part_attrib profile ") + profile);
        EXPECT_EQ(Db().Get<db_part_s>(plate)->profile, plates);
        EXPECT_EQ(Db().Get<db_part_s>(plate)->place.d1[0], -30);
        EXPECT_EQ(Db().Get<db_bolt_s>(bolts)->place.d1[0], 10);
        EXPECT_EQ(told(), "") << "the beam ends at the thicker plate";
    }

    // This time the plate alone is moved, 20 mm up. The next profile has to keep it as much higher
    // as it is, and that isn't to be told as a conflict with the change by hand.
    Play("objects " + std::to_string(plate) +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz 20\npush Move dia_move_apply\n" + "push Move dia_move_ok");
    change(beam, "set part_attrib profile IPE330");
    EXPECT_EQ(told().find("changed by hand"), std::string::npos) << "the plate stays as much higher";
}

// Three bays are braced in the plane of a roof that is level or rises by 1 or 10 percent, each
// with another kind of profile: an angle, a rod and a round tube. Each brace is held at both of
// its ends, which makes six of component 11 at every slope.
TEST_F(ConnectedFloor, BracingOfLevelAndSlopingRoofsIsHeldByTheRafters) {
    for (const double rise : {0.0, 0.01, 0.1}) {
        system.NewModel("roof " + std::to_string(rise));
        LieInTheMiddle();
        // Gives a point of the roof with a space behind it, so that two calls make the line of a
        // member. With a rise of 0.1 the end of a brace at x 5500 is at 3500 + 550 = 4050.
        const auto at = [rise](int x, int y) { return tools::FormatText("%d,%d,%.3f ", x, y, 3500 + rise * x); };
        Columns("HEB200", 0, 4000, "0,0 0,5000 0,10000 0,15000");
        for (int y = 0; y <= 15000; y += 5000) Beams("RAFTER", "IPE300", at(0, y) + at(6000, y));
        Beams("EAVES", "IPE160", "0,0,3500 0,5000,3500 0,5000,3500 0,10000,3500 0,10000,3500 0,15000,3500");
        int y = 0;
        for (const char* profile : {"L70*70*7", "D20", "CHS76.1*4"}) {
            Beams("BRACE", profile, at(0, y) + at(5500, y + 5000));
            y += 5000;
        }
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        EXPECT_EQ(Components()[11], 6) << rise;
        EXPECT_EQ(Clashes(), "") << rise;
    }
}

// The rafters rise by 2798 in 6000, which is 25 degrees. At the ridge two rafters meet, and a
// brace that ends there must be joined to the one on its own side. The rod's lower end shows how
// the heights were found: 1000 from the eaves gives 3000 + 466.3.
TEST_F(ConnectedFloor, BracingOfASteepRoofEndsAtItsOwnRafterAndTellsHowFarToTurnAnAngle) {
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "0,0,3000 6000,0,5798 12000,0,3000 6000,0,5798 0,5000,3000 6000,5000,5798 12000,5000,3000 6000,5000,5798");
    Beams("ROD", "D20", "11000,0,3466.3 6000,5000,5798");
    // The angle is drawn upright and has to be turned into the slope. Its plan runs 2700 by 5000,
    // so a level line across it lies in the direction of the slope to 5000 / 5682.4 = 0.880. With
    // the sine of 25 degrees, 0.4226, that gives 0.3719, the sine of 21.83 degrees.
    Beams("ANGLE", "L70*70*7", "3000,0,4399 300,5000,3139.9");
    Play(
        "action SelectAll\naction AutoConnection\nexpect \"turn it by -21.83 degrees\"\npush diaAutoConnection connect\n"
        "push diaAutoConnection close");
    std::string angle;
    // Plates were made since the angle was drawn, so it is no longer the last part. It is found by
    // its name.
    for (const int id : Db().Ids(DB_PART))
        if (Db().Get<db_part_s>(id)->name == "ANGLE") angle = std::to_string(id);
    Play("objects " + angle +
         "\naction PartProperties\npush part_attrib all_values\nset part_attrib value_rotation -21.83\n"
         "push part_attrib modify\npush part_attrib cancel");
    // After the turn the angle can be held too. Four are the two ends of the rod and the two ends
    // of the angle, and no further command to connect was needed.
    EXPECT_EQ(Components()[11], 4);
    EXPECT_EQ(Clashes(), "");
}

// The plates are checked as the workshop would get them: in the files for the machine and in the
// list of bolts, not in the model. Beams of four heights hang on one girder, and their four
// different plates are numbered from 1001 on.
TEST_F(ConnectedFloor, PlatesOfSmallBeamsHoldTheirBolts) {
    Beams("MAIN", "IPE400", "0,0,3500 8000,0,3500");
    int at = 0;
    for (const char* profile : {"IPE120", "IPE200", "UPN200", "IPE300"}) {
        const std::string x = std::to_string(at += 1500);
        Beams("SMALL", profile, x + ",0,3500 " + x + ",3000,3500");
    }
    Play(
        "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\naction NumberModified\naction CreateNCFiles\n"
        "set diaNCFilesDialog PartsOption 0\npush diaNCFilesDialog create\naction CreateReport\nset qz_report_dialog show_report 0\n"
        "select qz_report_dialog qz_report_list bolt_list\npush qz_report_dialog create_all");
    const std::string folder = db_get_project_directory_name();
    for (const int plate : {1001, 1002, 1003, 1004}) {
        std::istringstream file(readFile(folder + "/DSTV_Profiles/P_" + std::to_string(plate) + ".nc1"));
        int holes = 0, row = 0;
        double width = 0;
        // The file is read line by line, with row counting from 0. The loop counts on even where
        // the body leaves early by continue. The width stands in row 11, before the lines with
        // holes, so it is known when the first hole is compared.
        for (std::string line; std::getline(file, line); ++row) {
            if (row == 11) width = std::stod(line);
            double x = 0, y = 0, hole = 0;
            // Only a line that begins with v and gives two places and a diameter is a hole. The
            // letter s behind the first number belongs to the format and has to be matched, or
            // fewer than three values are read. Outlines and headings fall out by this, and so
            // does an entry without a diameter.
            if (std::sscanf(line.c_str(), "  v %lfs %lf %lf", &x, &y, &hole) != 3 || !(hole > 0)) continue;
            ++holes;
            // A hole needs 1.2 times its diameter to the nearer long edge, whichever that is. For
            // a hole of 18 mm these are 21.6 mm. The hundredth that is taken off allows for the
            // rounding in the file.
            EXPECT_GE(std::min(y, width - y), 1.2 * hole - 0.01) << plate << ": " << line;
        }
        EXPECT_GE(holes, 2) << plate;
    }
    const std::string bolts = readFile(folder + "/bolt_list.qzr");  // 10 and 8.6 held, washer 3, nut 18, and a pitch of 2.5
    // The numbers above add up to 10 + 8.6 + 3 + 18 + 2.5 = 42.1, so a bolt of 40 would be too
    // short and 45 is the next length. The pattern allows any number of spaces between the columns
    // of the list.
    EXPECT_TRUE(std::regex_search(bolts, std::regex("4017-8.8 +20 +45 "))) << bolts;
}

// Low H profiles leave little height between their flanges for two rows of bolts with washers.
// Each of the three columns has a beam at both sides, and the two share one connection, so three
// are made for six beams.
TEST_F(ConnectedFloor, WashersLieBesideTheFlangesOfLowBeams) {
    int at = 0;
    for (const char* profile : {"HEA120", "HEA140", "HEB160"}) {
        const std::string x = std::to_string(at += 2000);
        Columns("HEB300", 0, 3600, x + ",5000");
        Beams("TIE", profile, x + ",5000,3000 " + x + ",8000,3000 " + x + ",5000,3000 " + x + ",2000,3000");
    }
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 3}}));
    EXPECT_EQ(Clashes(), "");
}

// Nobody gets at a nut inside a tube, nor where the root of a flange stands.
TEST_F(ConnectedFloor, BoltsStandWhereTheyCanBeTightened) {
    // Each case below puts bolts where a hand or a wrench has no way in: in the joint of two
    // tubes, in a beam of tube, at a web with a higher beam on one side and a lower one on the
    // other, and at a rod that is braced to an open profile. The clash check at the end is the
    // common measure.
    Columns("SHS200*8", 0, 4000, "0,0 0,6000");
    Columns("SHS200*8", 4000, 8000, "0,0 0,6000");
    Beams("TUBE", "RHS200*120*8", "0,0,3000 0,6000,3000");
    Beams("BRACE", "SHS80*5", "0,0,0 0,6000,3000");
    Beams("MAIN", "IPE400", "6000,11000,3000 14000,11000,3000");
    Beams("LEFT", "IPE300", "10000,11000,3000 10000,14000,3000");
    Beams("RIGHT", "IPE200", "10000,11000,3000 10000,8000,3000");
    Columns("HEA200", 0, 4000, "20000,0 20000,6000");
    Beams("ROD", "D20", "20000,0,0 20000,6000,3500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Clashes(), "");
}

// Eleven ends meet steel here: two each of MAIN, SIDE, CHANNEL and SMALL CHANNEL, and one each of
// BETWEEN, LOWER and TUBE. BETWEEN and LOWER lie opposite each other at the web of MAIN, at
// heights that differ by 50 mm, and hang on the same bolts. That leaves ten groups.
TEST_F(ConnectedFloor, BoltsStandBesideWebsOfChannelsWallsOfTubesAndLowerFlanges) {
    Columns("HEB240", 0, 5000, "0,0 6000,0 0,5000 6000,5000");
    Beams("MAIN", "IPE300", "0,0,4000 6000,0,4000");
    Beams("SIDE", "IPE270", "0,0,4000 0,5000,4000");
    Beams("CHANNEL", "UPN260", "6000,0,4000 6000,5000,4000");
    Beams("BETWEEN", "IPE160", "3000,0,4000 3000,5000,4000");
    Beams("LOWER", "IPE200", "3000,0,3950 3000,-2000,3950");
    Beams("TUBE", "RHS200*100*8", "5000,0,4000 5000,-2000,4000");
    Beams("SMALL CHANNEL", "UPN180", "0,2500,3940 3000,2500,3940");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Db().Count(DB_SCREW), 10u);
    EXPECT_EQ(Clashes(), "");
}

// The two beams fall by 556 in 5000, that is by 111.2 in each metre. Rails of four kinds lie
// between them at the height of the beams' line, so their level tops and bottoms meet flanges that
// slope. Four rails with two ends make eight connections.
TEST_F(ConnectedFloor, RailsBetweenSlopingBeamsKeepOffTheirFlanges) {
    Beams("CANOPY", "IPE200", "0,0,3000 0,5000,2444 2000,0,3000 2000,5000,2444");
    const char* rails[] = {"SHS80*5", "SHS60*4", "IPE120", "IPE200"};
    for (int i = 0; i < 4; ++i) {
        // Holds y and z of a rail and begins with the comma, so that only x is put before it. The
        // first one is ",1000,2888.8 ", which gives "0,1000,2888.8 2000,1000,2888.8 " as the line
        // of the rail.
        const std::string at = tools::FormatText(",%d,%.1f ", 1000 * (i + 1), 3000 - 111.2 * (i + 1));
        Beams("RAIL", rails[i], "0" + at + "2000" + at);
    }
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 8}}));
    EXPECT_EQ(Clashes(), "");
}

// A flat bar might be a brace or just a plate that was drawn as a bar, and an option decides
// which. With the option off the bar is left alone, but it is named together with the beam that
// ends at the concrete wall. With it on, only the bar's two ends are added.
TEST_F(ConnectedFloor, FlatBarsAreBracesWhereTheUserWantsSo) {  // else they are named
    Columns("HEA240", 0, 4000, "0,0 0,5000 3000,0 3000,5000 6000,0 6000,5000");
    Beams("TIE", "FL10*80", "0,0,100 0,5000,2900");
    // The message lists members by name and number, so the number is taken while the bar is still
    // the last part.
    const std::string tie = "TIE " + std::to_string(models().db_last_object_id(DB_PART));
    Beams("SMALL TUBE", "SHS60*5", "3000,0,100 3000,5000,2900");
    Beams("SMALL BEAM", "IPE120", "6000,0,100 6000,5000,2900");
    Play("action CreateConcretePanel\nkeyin 9000,0,0\nkeyin 9000,5000,0\nkeyin 9000,5000,0\naction Interrupt");  // no flat bar
    Beams("AT WALL", "IPE200", "9060,2500,1500 12000,2500,1500");
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    Play(connect);
    // Read right after the command, since the next one writes another text to the status bar. The
    // leading part of the sentence isn't compared, only what is off, which bar it is and what
    // follows on the concrete.
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, " is off: " + tie + ". Nothing holds these on the concrete", told);
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}, {101, 2}}));
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Play(connect);
    // The option belongs to the program and not to the model. It is put back as soon as the
    // command has run, or flat bars would become members in the scenarios that follow.
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 4}, {101, 2}}));
    EXPECT_EQ(Clashes(), "");
}

// The heights make the parts just touch: the console's top is at -120 under the HEB240, whose top
// at 120 carries a rail of 50 mm with its middle at 145. The rails meet end to end above the
// console, and a plate in their joint would stand in the way of the wheels.
TEST_F(ConnectedFloor, CraneRailsGetNoPlatesAcrossTheirRunningSurface) {
    LieInTheMiddle();
    Beams("CONSOLE", "HEB200", "5000,-600,-220 5000,600,-220");
    Beams("GIRDER", "HEB240", "0,0,0 5000,0,0 5000,0,0 10000,0,0");
    Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("RAIL", "FL50*50", "0,0,145 5000,0,145 5000,0,145 10000,0,145");
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    // Five parts are the console, two girders and two rails. The girders have to be bolted without
    // an added plate, and the rails are named as held by nothing, which makes clear that they were
    // left out and not forgotten.
    EXPECT_EQ(Db().Count(DB_PART), 5u) << "no plates";
    EXPECT_GT(Db().Count(DB_SCREW), 0u) << "the beams are bolted to their console";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "RAIL", daf_getstatusbartext("main_frame", "status_text_1")) << "which nothing holds";
}

// The stringers rise by 0.8, so a tread at x 500 lies at 400 and one at 750 at 600. They are drawn
// in opposite directions, which turns their webs towards the treads. Four welds are the two ends
// of two treads, and the count of parts stays at four.
TEST_F(ConnectedFloor, TreadsAreWeldedToTheirStringers) {
    LieInTheMiddle();
    Beams("STRINGER", "UPN200", "3000,0,2400 0,0,0 0,1000,0 3000,1000,2400");  // back to back with the treads
    Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("TREAD", "FL8*250", "500,0,400 500,1000,400 750,0,600 750,1000,600");
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Connect();
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    EXPECT_EQ(Components().size(), 1u);  // without a warning
    EXPECT_EQ(Db().Count(DB_PART), 4u) << "no plates";
    EXPECT_EQ(Db().Count(DB_WELDING), 4u);
    EXPECT_EQ(Clashes(), "");
}

// Three flat bars that are drawn lying flat get a connection by hand: an end plate of an ordered
// thickness, bolts on top of a beam, and a fin plate at a round column. Each has its own place
// along the members, so that none disturbs the others.
TEST_F(ConnectedFloor, FlatBarsGetThePlateThatIsOrderedLieOnBeamsAndEndAtRoundColumns) {
    LieInTheMiddle();
    // Gives the reference that a command takes for the part that is newest at the time of the
    // call. So beam and column have to be stored before anything else is drawn.
    const auto last = [] { return "obj#" + std::to_string(models().db_last_object_id(DB_PART)); };
    Beams("BEAM", "IPE300", "0,0,3000 0,2000,3000");
    const std::string beam = last();
    Beams("COLUMN", "CHS406.4*8", "0,5000,0 0,5000,4000");
    const std::string column = last();
    Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
    // The thickness is set in the properties of component 101 whichever component follows, so the
    // calls with an empty text also clear the 15 that was ordered for the first bar. The bar is
    // drawn before the command is started, because it is passed to it as the last part.
    const auto join = [&](const std::string& main, const std::string& component, const char* thickness, const char* line) {
        Play("toolproperties qz_joint_icon_menu1 \"Joint 101\"\nset joint_101 tpl1 \"" + std::string(thickness) +
             "\"\npush joint_101 OK_button");
        Beams("FLAT", "PL20*300", line);
        Play("action \"Joint " + component + "\"");
        system.Run("acmd_create_joint", "", {main, last()});
        Play("action Interrupt");
    };
    join(beam, "101", "15", "0,500,3000 3000,500,3000");
    // Beam, column and bar were drawn, so the fourth part is the plate.
    EXPECT_EQ(Db().Count(DB_PART), 4u) << "with its plate";
    // The beam's middle is at 3000 and its top at 3150. With half of the bar's 20 mm the line is
    // at 3160, so the bar lies on the beam without a gap.
    join(beam, "141", "", "-200,1500,3160 3000,1500,3160");
    join(column, "146", "", "0,5000,3000 3000,5000,3000");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 1}, {141, 1}, {146, 1}}));
    EXPECT_EQ(Clashes(), "");
}

// Purlins don't only need bolts at their ends. One ends on the outer rafters and one runs 800 mm
// past them, and both cross three, which makes six connections. The line at 3140 is the purlin's
// top: 140 mm above the rafters.
TEST_F(ConnectedFloor, APurlinIsBoltedToEachBeamThatItPasses) {
    Beams("RAFTER", "IPE300", "0,0,3000 0,8000,3000 5000,0,3000 5000,8000,3000 10000,0,3000 10000,8000,3000");
    Beams("PURLIN", "IPE140", "0,2000,3140 10000,2000,3140 -800,5000,3140 10800,5000,3140");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 6}}));
    EXPECT_EQ(Db().Count(DB_PART), 5u) << "no plates: purlins are sawn and drilled";
    EXPECT_EQ(Clashes(), "");
    // Everything is connected a second time with nothing changed. The crossings that are held
    // already have to be recognised, or each would get its bolts twice.
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 6}})) << "once";
}

// A beam near the end of a purlin could be taken both for a support of that end and for a beam
// that the purlin passes. Each row puts such a place to the test, and the bolts are counted one by
// one, so doubled ones show even if the connections look right.
TEST_F(ConnectedFloor, APurlinIsBoltedOnceToABeamNearItsEnd) {
    struct Case_s {
        const char *name, *rafter, *rafters, *purlin;
        size_t bolts;
    };
    const char* girders = "0,0,6000 14000,0,6000 0,6000,6000 14000,6000,6000 0,12000,6000 14000,12000,6000";
    // The expected bolts are four for each crossing: three girders make 12, the single beam at the
    // corner 4. The purlin of the second row runs 4513 aside in 12400, which is 20 degrees, so its
    // bolts have to fit flanges that cross askew.
    const Case_s cases[] = {{"half a flange and 100 mm beyond", "IPE500", girders, "7000,-200,6120 7000,12200,6120", 12},
                            {"askew", "IPE500", girders, "5000,-200,6120 9513,12200,6120", 12},
                            {"at a corner", "IPE200", "0,0,3000 0,4000,3000", "-100,100,3120 3000,100,3120", 4}};
    for (const Case_s& one : cases) {
        system.NewModel(one.name);
        Beams("RAFTER", one.rafter, one.rafters);
        Beams("PURLIN", "IPE120", one.purlin);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        size_t bolts = 0;
        for (const int group : Db().Ids(DB_SCREW)) bolts += Db().Get<db_bolt_s>(group)->positions.size();
        EXPECT_EQ(bolts, one.bolts) << one.name;
        // The number of connections is taken from the same row: 12 bolts are three connections, 4
        // are one.
        EXPECT_EQ(Components(), (std::map<int, int>{{141, int(one.bolts / 4)}})) << one.name;
    }
}

// Small profiles leave hardly any room for bolts. Three beams are spliced in their middle, and two
// posts of 2800 stand under a rafter whose top is at 3000 and whose height is 200. The posts
// differ by a quarter turn, so the rafter's flange meets theirs both along and across.
TEST_F(ConnectedFloor, BoltsOfSmallSplicesAndPostsFitThere) {
    int at = 0;
    for (const char* profile : {"IPE120", "IPE140", "IPE160"}) {
        // Holds the two coordinates that all points of one beam line have in common. For the first
        // profile the text becomes "0,1000,3000 3000,1000,3000 3000,1000,3000 6000,1000,3000 ",
        // two beams that meet at x 3000.
        const std::string y = "," + std::to_string(at += 1000) + ",3000 ";
        Beams("SPLICED", profile, "0" + y + "3000" + y + "3000" + y + "6000" + y);
    }
    Beams("RAFTER", "IPE200", "10000,-400,3000 10000,8000,3000");
    Columns("HEA160", 0, 2800, "10000,0");
    Play("action ColumnProperties\nset column_attrib rotation Top\npush column_attrib ok");
    Columns("HEA160", 0, 2800, "10000,4000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{33, 3}, {141, 2}}));
    EXPECT_EQ(Clashes(), "");
}

// A railing post stands on beams whose flanges are from 60 to 160 mm wide. The end plate must not
// reach over the flange, because it would be in the way of whatever lies beside the beam. The
// width of the flange comes with each profile and is the measure.
TEST_F(ConnectedFloor, PostsOfARailingStandOnTheFlangesOfCommonBeams) {
    for (const auto& [profile, flange] : {std::pair("IPE200", 100),
                                          {"IPE240", 120},
                                          {"IPE300", 150},
                                          {"HEA140", 140},
                                          {"HEA160", 160},
                                          {"UPE120", 60},
                                          {"UPE140", 65},
                                          {"UPE160", 70}}) {
        system.NewModel(profile);
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", profile, "0,0,3000 6000,0,3000");
        Columns("RHS40*40*3", 3000, 4050, "3000,0");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}})) << profile;
        // The post's plate was made last and so stands at the end of the list. The name is
        // compared too, so that the post itself would not pass for it.
        const int plate = Db().Ids(DB_PART).back();
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(plate, 0, box));
        EXPECT_EQ(Db().Get<db_part_s>(plate)->name, "END PLATE");
        EXPECT_LE(box.max.y - box.min.y, flange + 0.1) << profile;
        ASSERT_EQ(Db().Count(DB_SCREW), 1u);
        // Of the profiles in this list just the three channels are narrower than 100 mm; the
        // IPE200 with exactly 100 counts as a beam with flanges on both sides. A channel takes two
        // bolts, the others four.
        const bool isChannel = flange < 100;  // which has room on one side of its web
        EXPECT_EQ(Db().Get<db_bolt_s>(Db().Ids(DB_SCREW)[0])->positions.size(), isChannel ? 2u : 4u) << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
}

// On a HEB280 the washers of so slender a post come to lie just at the foot of the flange's root.
// That is good enough: the connection has to be made with status 0, not with a hint that would be
// told for each post of a railing.
TEST_F(ConnectedFloor, APostWhoseWashersReachOverTheFootOfARootIsBoltedWithoutAWarning) {
    Beams("BEAM", "HEB280", "0,0,3000 6000,0,3000");
    Columns("CHS48.3*3.2", 3000, 4100, "1800,0");
    Connect();
    // The comparison has to hold before the next line takes the first connection, or there might
    // be none to ask.
    ASSERT_EQ(Components(), (std::map<int, int>{{141, 1}}));
    EXPECT_EQ(Db().Get<db_joint_c_tag>(Db().Ids(DB_JOINT)[0])->status, 0);
}

// Sill and lintel lie on their webs with the flanges turned away from the opening or into it, and
// the posts end 5 mm inside their lines, at the webs. Each post is joined at both ends, so there
// are twice as many connections as posts, all of one kind.
TEST_F(ConnectedFloor, PostsOfAWindowAreBoltedToTheWebsOfTheRailsThatLieFlat) {
    Play("action PartProperties\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("SILL", "UPE120", "0,0,1000 6000,0,1000");
    Play("action PartProperties\nset part_attrib rotation Back\npush part_attrib ok");
    Beams("LINTEL", "UPE120", "0,0,2200 6000,0,2200");
    const std::vector<std::string> posts{"UPE120", "SHS80*4", "IPE80"};
    for (size_t i = 0; i < posts.size(); ++i) Columns(posts[i], 1005, 2195, std::to_string(1500 * (i + 1)) + ",0");
    Connect();
    EXPECT_EQ(Components().size(), 1u);
    EXPECT_EQ(Db().Ids(DB_JOINT).size(), 2 * posts.size());
    EXPECT_EQ(Clashes(), "");
    for (const int id : Db().Ids(DB_PART)) {  // cladding lies on the rails
        geometry::Extrema_c box;
        ASSERT_TRUE(models().GetExtrema(id, 3, box));
        // The rails are 120 mm wide and so reach 60 mm to each side of their line. No part, plates
        // included, may stand out farther than half a millimetre beyond that, or the cladding
        // wouldn't lie flat.
        EXPECT_LT(std::max(-box.min.y, box.max.y), 60.5) << Db().Get<db_part_s>(id)->name;
    }
}

// The first posts stand beside the beam: half of the flange, 50 mm, and half of the tube, 21.2 mm,
// give the 71.2 of their place, so they touch its tips and are welded. The others stand on the
// flange, and it depends on how far from the web they are where the bolts go.
TEST_F(ConnectedFloor, PostsOfARailingAreWeldedToTheTipsOfAFlangeAndBoltedInLineWithTheirMiddleBesideAWeb) {
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "IPE200", "0,0,3000 4000,0,3000");
    Columns("CHS42.4*3.2", 2820, 4100, "500,-71.2 3500,71.2");
    Connect();
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);

    // The second number is where the middle of the bolts has to be. At 40 mm from the web there is
    // room for them in line with the post. At 20 or 30 mm the web would be in the way, so they are
    // set evenly to both sides of it and their middle is at 0.
    for (const auto& [aside, ofBolts] : {std::pair(40, 40), {-40, -40}, {20, 0}, {-30, 0}}) {
        system.NewModel("beside the web " + std::to_string(aside));
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", "IPE300", "0,0,3000 6000,0,3000");
        Columns("CHS48.3*3.2", 3000, 4100, "2000," + std::to_string(aside));
        Connect();
        ASSERT_EQ(Db().Count(DB_SCREW), 1u);
        geometry::Extrema_c bolts;
        ASSERT_TRUE(models().GetExtrema(Db().Ids(DB_SCREW)[0], 0, bolts));
        EXPECT_NEAR((bolts.min.y + bolts.max.y) / 2, ofBolts, 2);
        Components();
        EXPECT_EQ(Clashes(), "");
    }
}

// The chord begins at -50 and the footing reaches from -400 to 400, so they lie over each other
// from -50 to 400. A pick within that puts the plate where it was picked. A pick at the end or
// beyond the footing puts it in the middle of the stretch, at (-50 + 400) / 2 = 175.
TEST_F(ConnectedFloor, ABearingPlateComesWhereItIsPickedOnTheConcrete) {
    LieInTheMiddle();
    const std::pair<int, int> places[] = {{0, 0}, {300, 300}, {-50, 175}, {500, 175}};  // at the end, and beside it: in the middle
    // The first number is typed as the point, the second is where the plate is expected.
    for (const auto& [picked, middle] : places) {
        system.NewModel("bearing " + std::to_string(picked));
        Beams("CHORD", "SHS140*6.3", "-50,0,0 6000,0,0");
        Play(
            "action PadFootingProperties\nset diaConcretePadFooting profile 800*800\nset diaConcretePadFooting top -130\n"
            "set diaConcretePadFooting bottom -1130\npush diaConcretePadFooting ok\naction CreatePadFooting\nanswer \"Objects outside\" 1");
        Type("0,0");
        Play("action \"Detail 1101\"\npick \"View_01 window_1\" 3000 0 70");
        Type(std::to_string(picked) + ",0,0");
        geometry::Extrema_c plate;
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->name == "BEARING PLATE") models().GetExtrema(id, 0, plate);
        EXPECT_NEAR((plate.min.x + plate.max.x) / 2, middle, 1) << picked;
    }
}

// A stringer of a ramp may lie on its slab with a bearing plate as long as it is flat enough. The
// rises in 4 m are 2, 10 and 15 degrees: the first two get the bearing plate without a word, the
// last is given a base plate and a remark that the concrete is too far from it.
TEST_F(ConnectedFloor, TheStringerOfARampLiesOnItsSlabAndOneTooSteepForThatIsNamed) {
    const struct {
        int rise;  // in 4 m
        const char *plate, *told;
    } ramps[] = {{140, "BEARING PLATE", ""}, {705, "BEARING PLATE", ""}, {1072, "BASE PLATE", "lies too far from it"}};
    for (const auto& [rise, plate, told] : ramps) {
        system.NewModel("ramp " + std::to_string(rise));
        Play(
            "action ConcreteSlabProperties\nset diaConcreteSlab profile 300\nset diaConcreteSlab position_depth Behind\n"
            "push diaConcreteSlab ok\naction CreateConcreteSlab");
        Type("-3000,-3000,0 9000,-3000,0 9000,3000,0 -3000,3000,0 -3000,-3000,0");
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("STRINGER", "IPE330", "0,0,385 4000,0," + std::to_string(385 + rise));
        Play("view3d 0 -90\naction \"Detail 1101\"\npick \"View_02 window_1\" 2000 0 " + std::to_string(385 + rise / 2));
        // The lambda that takes the output has no capture and can reach the text only because it
        // is static. So the text lives on from one ramp to the next and is cleared before each.
        static std::string printed;
        printed.clear();
        vgRunScriptLine("keyin !0,0,385", [](const char* text) { printed += text; });
        Play("action Interrupt");
        // An empty text is found in any output, so this line says nothing about the first two
        // ramps. For those the next line does: a call for a look may come only where a reason is
        // expected.
        EXPECT_NE(printed.find(told), printed.npos) << rise << printed;
        EXPECT_EQ(printed.find("need a look") != printed.npos, *told != 0) << rise << printed;
        geometry::Extrema_c box;
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->name == plate) models().GetExtrema(id, 0, box);
        EXPECT_FALSE(box.IsEmpty()) << rise;
        // The size of the plate matters only for ramps without a reason. There it has to lie low,
        // with its underside below 70, and be shorter than 250 mm along the stringer.
        EXPECT_TRUE(*told || (box.min.z < 70 && box.max.x - box.min.x < 250)) << rise << ' ' << box.min.z;
    }
}

// The beam runs over the head of the column by 5, 15 or 30 degrees off its axes. Open and closed
// profiles are tried, since the bolts of a tube have to stand outside it. One group of bolts and
// no clash is asked for at each angle.
TEST_F(ConnectedFloor, AColumnUnderABeamThatRunsAskewIsBoltedToIt) {
    for (const char* column : {"HEA200", "SHS120*6.3"})
        for (const double degrees : {5.0, 15.0, 30.0}) {
            system.NewModel(column + std::to_string(int(degrees)));
            Columns(column, 0, 3000, "4000,4000");
            // Half of the beam's length in its direction. The ends are 4000 plus and minus these,
            // so its middle stays over the column at every angle.
            const double x = 3000 * std::cos(degrees * std::numbers::pi / 180), y = 3000 * std::sin(degrees * std::numbers::pi / 180);
            Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
            Beams("BEAM", "IPE300",
                  tools::FormatText("%.3f,%.3f,3000", 4000 - x, 4000 - y) + tools::FormatText(" %.3f,%.3f,3000", 4000 + x, 4000 + y));
            Connect();
            EXPECT_EQ(Components().size(), 1u) << column << degrees;
            ASSERT_EQ(Db().Count(DB_SCREW), 1u) << column << degrees;
            EXPECT_EQ(Clashes(), "") << column << degrees;
        }
}

// Two members whose ends face each other across a plate look like a column that is to be spliced.
// A post on its floor plate and a shear key under a base plate show that they aren't: no splice is
// made, and the user is told to join them by hand.
TEST_F(ConnectedFloor, WhatAPlatePartsFromAColumnIsNoSpliceOfIt) {
    // Connects everything and returns what was printed by it. The lines before and after go
    // through Play, and only the command itself hands its output to the lambda, so nothing else
    // gets into the text.
    const auto toldAtConnecting = [] {
        static std::string printed;
        printed.clear();
        Play("action SelectAll\naction AutoConnection");
        vgRunScriptLine("push diaAutoConnection connect", [](const char* text) { printed += text; });
        Play("push diaAutoConnection close");
        return printed;
    };
    Columns("SHS100*5", 0, 2992, "0,0");
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL8\nset contour_plate_dialog position_depth Front\n"
        "push contour_plate_dialog ok\naction CreateContourPlate");
    // The outline is closed by typing its first point again. The plate of 8 mm lies from 2992, the
    // head of the column, to 3000, the foot of the post.
    Type("-75,-75,2992 3000,-75,2992 3000,3000,2992 -75,3000,2992 -75,-75,2992");
    Columns("CHS48.3*3.2", 3000, 4100, "0,0");  // the post of a railing on its floor
    const std::string post = std::to_string(Db().Ids(DB_PART).back());
    const std::string ofPost = toldAtConnecting();
    EXPECT_NE(ofPost.find("connect them by hand"), ofPost.npos) << ofPost;
    EXPECT_NE(ofPost.find(post), ofPost.npos) << ofPost;
    EXPECT_EQ(Db().Count(DB_JOINT), 0u);

    system.NewModel("shear key");
    Columns("HEB300", 0, 4000, "0,0");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 150 -150 2000\nkeyin !0,0,0\naction Interrupt");
    const int plate = Db().Ids(DB_PART).back();
    Columns("HEB100", -150, 0, "0,0");
    const int key = Db().Ids(DB_PART).back();
    // The key stands under the plate without a weld and is named for it. As soon as a weld holds
    // it, there must be nothing left to tell, and the only component is the base plate that was
    // there before.
    EXPECT_NE(toldAtConnecting().find("connect them by hand"), std::string::npos);
    Play("run acmd_create_welding \"\" obj#" + std::to_string(plate) + " obj#" + std::to_string(key));
    EXPECT_EQ(toldAtConnecting(), "");
    EXPECT_EQ(Components(), (std::map<int, int>{{1101, 1}}));
}

// The beams are drawn to the line of the fascia, which comes later and is to run through. So the
// beams have to give way and the fascia has to keep its 6000 mm. With the IPE220 the beam is 20 mm
// higher than the channel that it ends at, which must not turn that round.
TEST_F(ConnectedFloor, BeamsEndBehindTheFasciaThatIsDrawnBeforeThem) {
    for (const char* profile : {"IPE200", "IPE220"}) {  // as high as that, and a little higher
        system.NewModel(profile);
        Play("action PartProperties\nset part_attrib position_plane Middle\npush part_attrib ok");
        Columns("HEA300", 0, 3600, "0,0 6000,0");
        Beams("BEAM", profile, "0,0,3000 0,2400,3000 6000,0,3000 6000,2400,3000");
        Play("action PartProperties\nset part_attrib position_plane Left\npush part_attrib ok");
        Beams("FASCIA", "UPE200", "0,2400,3000 6000,2400,3000");
        Connect();
        for (const int id : Db().Ids(DB_PART)) {
            geometry::Extrema_c box;
            ASSERT_TRUE(models().GetExtrema(id, 0, box));
            const std::string name = Db().Get<db_part_s>(id)->name;
            // Written so that other names pass: only a BEAM has to end before 2401, and only a
            // FASCIA to be longer than 5999. Columns and plates go through this loop too.
            EXPECT_TRUE(name != "BEAM" || box.max.y < 2401) << profile << ": " << box.max.y;
            EXPECT_TRUE(name != "FASCIA" || box.max.x - box.min.x > 5999) << profile;
        }
        EXPECT_EQ(Clashes(), "") << profile;
    }
}

// The post doesn't stand on the beam but on a loose plate of 30 mm between them, at 3030. Its
// bolts have to go through all of it, so each group holds three parts: the beam, the bearing plate
// and the post's own end plate.
TEST_F(ConnectedFloor, APostOnABearingPlateIsBoltedThroughThatToTheBeam) {
    for (const char* post : {"CHS42.4*3.2", "HEA100"}) {
        system.NewModel(post);
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", "IPE300", "0,0,3000 4000,0,3000");
        Play(
            "action ContourPlateProperties\nset contour_plate_dialog profile PL30\nset contour_plate_dialog position_depth Front\n"
            "push contour_plate_dialog ok\naction CreateContourPlate");
        Type("1900,-75,3000 2100,-75,3000 2100,75,3000 1900,75,3000 1900,-75,3000");
        Columns(post, 3030, 4100, "2000,0");
        Connect();
        Components();
        ASSERT_EQ(Db().Count(DB_SCREW), 1u) << post;
        EXPECT_EQ(models().GetConnection(Db().Ids(DB_SCREW)[0]).parts.size(), 3u) << post;
        EXPECT_EQ(Clashes(), "") << post;
    }
}

// A seat is welded to a column, and two girders end on it without being held. It has to be named
// after each try to connect, however much else is joined around it, and fall silent only when real
// bolts go through seat and girders.
TEST_F(ConnectedFloor, ASeatOnWhichGirdersEndIsNamedUntilItHoldsThem) {
    Columns("HEB300", 0, 8000, "0,6000");
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL20\nset contour_plate_dialog name SEAT\n"
        "set contour_plate_dialog position_depth Behind\npush contour_plate_dialog ok\naction CreateContourPlate");
    Type("150,5850,5000 550,5850,5000 550,6150,5000 150,6150,5000 150,5850,5000");
    // At this moment just two parts exist: 0 is the column and 1 the seat. The weld between them
    // and the bolts further down use these indices.
    const Ids_t parts = Db().Ids(DB_PART);
    db_weld_s weld;
    ASSERT_GT(models().CreateWeld(weld, parts[0], parts[1]), 0);
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("GIRDER", "HEA300", "380,0,5000 380,6000,5000 380,6000,5000 380,12000,5000");
    const Ids_t girders{Db().Ids(DB_PART).end()[-2], Db().Ids(DB_PART).back()};
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "SEAT", Told(connect));
    EXPECT_EQ(Db().Count(DB_JOINT), 1u) << "the splice of the girders";

    Beams("TIE", "L80*80*8", "150,5920,5290 530,5920,5290");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "SEAT", Told(connect)) << "an angle steadies their tops";
    EXPECT_GT(Db().Count(DB_JOINT), 1u);

    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.distX = "160";
    // The first round makes holes without bolts, and the seat is still named, because holes hold
    // nothing. The second puts bolts at the same places, and the name has to disappear. Both
    // girders get theirs before the program is asked.
    for (const int holesAlone : {1, 0}) {
        bolts.structure = holesAlone;
        for (const int girder : girders) {
            // The girders meet at 6000, so each group is set 110 mm to its own side of the joint.
            // Across, the bolts stand at 300 and 460, which is 80 mm to each side of the girders'
            // line at 380.
            const double y = girder == girders[0] ? 5890 : 6110;
            ASSERT_GT(models().CreateBolts(bolts, {parts[1], girder}, {300, y, 5000}, {460, y, 5000}), 0);
        }
        EXPECT_EQ(Told(connect).find("SEAT") != std::string::npos, holesAlone == 1);
    }
}

// A connection that has failed once might stay silent when it fails again. The support is moved
// twice, to two places where it can't be connected for different reasons, and each move has to
// tell it.
TEST_F(ConnectedFloor, AConnectionThatHasFailedTellsWhenItFailsForAnotherReason) {
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Middle\npush part_attrib ok");
    Beams("CHORD", "HEA160", "0,0,3000 6000,0,1724.66");
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "HEB400", "0,-1000,3200 0,1000,3200");
    // The support is drawn to lie just under the sloping chord. The chord's middle is at 2362.33
    // there, its half depth of 76 measured upright takes 77.70, and the fall across half of the
    // support's flange 21.26. That leaves 10 mm to 2253.38 at the nearest edge.
    Beams("SUPPORT", "HEB200", "3000,-1000,2253.38 3000,1000,2253.38");
    Connect();
    const int support = Db().Ids(DB_PART).at(2);
    // Each move starts from where the last one ended. So the support stands 60 mm lower first and
    // then 40 mm higher than it was drawn, which brings it into the chord.
    for (const char* by : {"-60", "100"})  // away from the chord, then into it
        Play(
            tools::FormatText("objects %d\naction MoveTranslate\npush Move dia_move_clear\nset Move dz %s\n"
                              "expect \"could not be built\"\npush Move dia_move_apply\npush Move dia_move_ok",
                              support, by));
}

// The girder lies on the head of a deep column, but 200 or 280 mm beside its axis, where the usual
// search by axes could miss it. It has to be named for as long as nothing holds it. A weld made by
// hand between column and girder is enough to end that.
TEST_F(ConnectedFloor, AGirderBesideTheAxisOfTheColumnOnWhichItLiesIsNamedUntilItIsHeld) {
    for (const int aside : {200, 280}) {
        system.NewModel("girder " + std::to_string(aside));
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Front\npush part_attrib ok");
        Play("action ColumnProperties\nset column_attrib rotation Front\npush column_attrib ok");
        Columns("HEB900", 0, 3000, "0,3000");
        Beams("GIRDER", "HEB500", tools::FormatText("%d,0,3000 %d,6000,3000", aside, aside));
        const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "GIRDER", Told(connect)) << aside;
        const Ids_t parts = Db().Ids(DB_PART);
        db_weld_s weld;
        ASSERT_GT(models().CreateWeld(weld, parts[0], parts[1]), 0);
        EXPECT_PRED_FORMAT2(testing::IsNotSubstring, "GIRDER", Told(connect)) << aside;
    }
}

// A grating of 30 mm lies on the channels, whose tops are at 3000. An end plate usually may stand
// out above its beam, but here it has to end at 3000, both where the columns end at that height
// and where they go on past the floor.
TEST_F(ConnectedFloor, PlatesOfChannelsEndUnderTheGratingThatLiesOnThem) {
    for (const int head : {3000, 4000}) {  // of the columns
        system.NewModel("grating " + std::to_string(head));
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Columns("HEA160", 0, head, "0,0 5000,0");
        Beams("BEAM", "UPE200", "0,0,3000 5000,0,3000");
        Play(
            "action ContourPlateProperties\nset contour_plate_dialog profile PL30\nset contour_plate_dialog position_depth Front\n"
            "push contour_plate_dialog ok\naction CreateContourPlate");
        Type("90,-36,3000 4910,-36,3000 4910,1000,3000 90,1000,3000 90,-36,3000");
        Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}})) << head;
        for (const int id : Db().Ids(DB_PART)) {
            geometry::Extrema_c box;
            // Only the end plates are measured. Beams, columns and the grating itself pass by.
            if (Db().Get<db_part_s>(id)->name != "END PLATE") continue;
            ASSERT_TRUE(models().GetExtrema(id, 0, box));
            EXPECT_NEAR(box.max.z, 3000, 0.1) << head;
        }
        EXPECT_EQ(Clashes(), "") << head;
    }
}

// The post's end plate has to follow the floor that is under it: up when a chequer plate is laid,
// by 2 mm when it gets thinner, down to the beam when it is gone. Nobody connects again in
// between; the one connection made at first has to do it all.
TEST_F(ConnectedFloor, PostsOfARailingStandOnTheChequerPlateThatLiesThereWheneverItComesOrGoes) {
    const auto layFloor = [](const std::string& profile) {
        Play("action ContourPlateProperties\nset contour_plate_dialog profile " + profile +
             "\nset contour_plate_dialog position_depth Front\npush contour_plate_dialog ok\naction CreateContourPlate");
        Type("0,-60,3000 6000,-60,3000 6000,1000,3000 0,1000,3000 0,-60,3000");
        return Db().Ids(DB_PART).back();
    };
    // Checks one state of the floor. The underside of the end plate lies on top of the floor, and
    // the bolts hold beam, floor and end plate, which are three, or only two where there is no
    // floor. One connection and one group of bolts have to remain throughout.
    const auto expect = [&](const char* what, double floor, size_t bolted) {
        geometry::Extrema_c box;
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->name == "END PLATE") models().GetExtrema(id, 0, box);
        EXPECT_NEAR(box.min.z, 3000 + floor, 0.1) << what;
        ASSERT_EQ(Db().Count(DB_SCREW), 1u) << what;
        EXPECT_EQ(models().GetConnection(Db().Ids(DB_SCREW)[0]).parts.size(), bolted) << what;
        EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}})) << what;
        EXPECT_EQ(Clashes(), "") << what;
    };
    const auto select = [](int id) { Play("objects " + std::to_string(id)); };
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "HEA160", "0,0,3000 6000,0,3000");
    const int first = layFloor("PL8");
    Columns("CHS42.4*3.2", 3008, 4100, "3000,0");
    Connect();
    expect("drawn before", 8, 3);
    select(first);
    // The plate is changed and not replaced, so the number in first is still good for the delete
    // that follows.
    Play("action ContourPlateProperties\nset contour_plate_dialog profile PL6\npush contour_plate_dialog modify");
    expect("thinner", 6, 3);
    select(first);
    Play("action DeleteSelected");
    expect("gone", 0, 2);
    const int last = layFloor("PL10");
    expect("drawn later", 10, 3);
    std::string steel = "objects";
    // Collects what is to be moved without the floor. Parts with a father belong to a connection
    // and go with it, so selecting them as well would be a change by hand.
    for (const int id : Db().Ids(DB_PART))
        if (id != last && !Db().Find(id)->father) steel += " " + std::to_string(id);
    const auto move = [&steel](const std::string& way) {
        Play(steel + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy " + way +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    // The steel leaves the plate lying where it is, and the post has to come down to the beam.
    // Moved back by the same amount, it has to stand on the plate again.
    move("5000");
    expect("moved away without it", 0, 2);
    move("-5000");
    expect("moved back onto it", 10, 3);
}

// The floor under the post consists of two plates with a joint near or under it. Chequer plates
// are clamped between beam and end plate, while gratings are cut out round it so that it stands on
// the steel. Each row says how high the end plate lies and how many parts the bolts hold.
TEST_F(ConnectedFloor, PostsOfARailingStandOverTheJointOfTheirFloorsAndInOpeningsOfGratings) {
    const struct {
        const char* what;
        const char *beam, *floor;
        double joint, gap;
        int plateOn;   // over the beam; -1: the post is welded to it
        // Counted with the beam and the end plate: both chequer plates under the bolts make four,
        // one of them three, and none two, as in the openings of the gratings. A post that is
        // welded has no bolts and so 0.
        size_t parts;  // that its bolts hold
    } floors[] = {{"chequer plates with a joint under the post", "IPE300", "PL6", 2000, 2, 6, 4},
                  {"a joint beside it", "IPE300", "PL6", 1980, 0, 6, 4},
                  {"a joint between it and the next bolts", "IPE300", "PL6", 2200, 2, 6, 3},
                  {"gratings", "IPE300", "PL30", 2000, 2, 0, 2},
                  {"gratings on a tube", "SHS120*5", "PL30", 2000, 2, -1, 0}};
    for (const auto& [what, beam, floor, joint, gap, plateOn, parts] : floors) {
        SCOPED_TRACE(what);
        system.NewModel(what);
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", beam, "0,0,3000 4000,0,3000");
        Play("action ContourPlateProperties\nset contour_plate_dialog profile " + std::string(floor) +
             "\nset contour_plate_dialog position_depth Front\npush contour_plate_dialog ok");
        Ids_t plates;
        // The two plates end half a gap before and behind the joint. For a joint at 2000 with a
        // gap of 2 they run from 0 to 1999 and from 2001 to 4000; without a gap they touch.
        for (const auto& [from, to] : {std::pair(0.0, joint - gap / 2), {joint + gap / 2, 4000.0}}) {
            const std::string low = std::to_string(from) + ",", high = std::to_string(to) + ",";
            Play("action CreateContourPlate");
            Type(low + "-75,3000 " + high + "-75,3000 " + high + "1000,3000 " + low + "1000,3000 " + low + "-75,3000");
            plates.push_back(Db().Ids(DB_PART).back());
        }
        Columns("CHS42.4*3.2", 3000, 4100, "2000,0");
        const auto expectFit = [&, parts = parts, plateOn = plateOn] {
            EXPECT_EQ(Clashes(), "");
            geometry::Extrema_c box;
            for (const int id : Db().Ids(DB_PART))
                if (Db().Get<db_part_s>(id)->name == "END PLATE") models().GetExtrema(id, 0, box);
            // An empty box means that no end plate was found, which is written as -1 like in the
            // table. The height is rounded to whole millimetres before it is compared.
            EXPECT_EQ(box.IsEmpty() ? -1 : std::lround(box.min.z - 3000), plateOn);
            const Ids_t bolts = Db().Ids(DB_SCREW);
            EXPECT_EQ(bolts.empty() ? 0 : models().GetConnection(bolts[0]).parts.size(), parts);
        };
        const auto workIn = [](const std::string& plane) {
            Play("action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !1000,0,0\nkeyin !" + plane);
        };
        // The connection is made while the work plane stands upright, because the openings and
        // plates must come to the same places whichever plane is set. The level plane is put back
        // before the heights are read.
        workIn("0,0,1000");  // which changes nothing
        Connect();
        workIn("0,1000,0");
        expectFit();
        // Only the two plates of the floor are moved, by 20 mm across the beam. The openings of
        // the gratings would move with them and no longer fit the post, so they have to be cut
        // again at its place.
        Play("objects " + std::to_string(plates[0]) + " " + std::to_string(plates[1]) +
             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy 20\npush Move dia_move_apply\npush Move dia_move_ok");
        expectFit();  // in openings that are made anew
    }
}

TEST_F(ConnectedFloor, AllPostsOfALongRailingStandOnTheirChequerPlate) {  // many that are connected at once take each other's pattern
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "HEA160", "0,0,3000 12000,0,3000");
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL8\nset contour_plate_dialog position_depth Front\n"
        "push contour_plate_dialog ok\naction CreateContourPlate");
    Type("0,-60,3000 12000,-60,3000 12000,1000,3000 0,1000,3000 0,-60,3000");
    // Used for the places, for the number of groups and so for the loop. Eleven posts at 1000 to
    // 11000 stay clear of both ends of the beam of 12000.
    constexpr size_t posts = 11;
    std::string places;
    for (size_t i = 1; i <= posts; ++i) places += std::to_string(1000 * i) + ",0 ";
    Columns("CHS42.4*3.2", 3008, 4100, places);
    Connect();
    ASSERT_EQ(Db().Count(DB_SCREW), posts);
    for (const int bolts : Db().Ids(DB_SCREW)) EXPECT_EQ(models().GetConnection(bolts).parts.size(), 3u) << bolts;
    EXPECT_EQ(Clashes(), "");
}

// At the post in the middle two edge beams meet, and a third beam ends between them. That one
// holds both, so they mustn't be spliced through it. Afterwards the floor is raised by means of
// the grid, and the connections have to come out the same at the new level.
TEST_F(ConnectedFloor, EdgeBeamsAreHeldByTheBeamThatEndsBetweenThemOverAPost) {
    Play(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"0 3000\"\n"
        "set dia_grid_dialog dia_grid_ycoord \"0 6000 6000\"\nset dia_grid_dialog dia_grid_zcoord \"0 3200 3800\"\n"
        "set dia_grid_dialog chkbutMagnetic_1 1\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\n"
        "push dia_grid_dialog grid_close\naction FitWorkArea");
    Columns("HEA200", 0, 6200, "0,0 0,6000 0,12000");
    Columns("SHS120*5", 0, 2800, "3000,0 3000,6000 3000,12000");
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "IPE240", "0,0,3040 3000,0,3040 0,6000,3040 3000,6000,3040 0,12000,3040 3000,12000,3040");
    Beams("EDGE", "IPE240", "3000,0,3040 3000,6000,3040 3000,6000,3040 3000,12000,3040");
    Connect();
    const std::map<int, int> joints = Components();
    const size_t bolts = Db().Count(DB_SCREW);
    EXPECT_FALSE(joints.contains(33)) << "no splice over the post";
    EXPECT_EQ(Clashes(), "");
    // The coordinates of the grid are distances from line to line: 3200 and 3800 before, 3500 and
    // 3500 now. The total of 7000 stays and only the level in the middle goes up, by 300 mm,
    // taking along what is bound to it.
    Play(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_zcoord \"0 3500 3500\"\nanswer \"New coordinates\" 1\n"
        "push dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close");
    EXPECT_EQ(Components(), joints) << "at another level";
    EXPECT_EQ(Db().Count(DB_SCREW), bolts);
    EXPECT_EQ(Clashes(), "");
}

// The post ends at 2550, right under the girder of 450 mm, and the edge beams are only 300 mm
// high. Their ends have to be held by the girder's end that lies between them. A splice of the two
// would have to go through it.
TEST_F(ConnectedFloor, ShallowerEdgeBeamsEndAtTheGirderWhoseEndLiesOnThePost) {
    Columns("SHS150*8", 0, 2550, "3000,6000");
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "IPE450", "0,6000,3000 3000,6000,3000");
    Beams("EDGE", "IPE300", "3000,0,3000 3000,6000,3000 3000,6000,3000 3000,12000,3000");
    Connect();
    EXPECT_FALSE(Components().contains(33)) << "no splice through the girder";
    EXPECT_EQ(Clashes(), "");
}

// Each row puts a small purlin on a beam, or a small post under it, and names the bolt that just
// fits beside the roots. One more pair is added in each round and everything is connected again,
// so the pairs before have to stay as they are: seven rows, seven connections at the end.
TEST_F(ConnectedFloor, SmallFlangesTakeBoltsWhoseHeadsLieBesideTheirRoots) {
    const struct {
        const char *beam, *profile;
        int top, at;  // of the purlin on it, or of the post under it, and how far from the end of the beam
        double size;
    } rows[] = {{"HEA200", "IPE100", 3100, 1000, 8},  {"HEA200", "HEB100", 3100, 1000, 12}, {"IPE120", "IPE120", 3120, 1000, 8},
                {"IPE140", "IPE160", 3160, 1000, 10}, {"IPE160", "IPE120", 3120, 100, 10},  {"IPE140", "HEA140", 2860, 1000, 10},
                {"IPE120", "HEA120", 2880, 1000, 8}};
    int x = 0;
    for (const auto& [beam, profile, top, at, size] : rows) {
        const std::string here = std::to_string(x += 3000), y = "," + std::to_string(at), end = y + "," + std::to_string(top);
        Beams("RAFTER", beam, here + ",0,3000 " + here + ",3000,3000");
        // The top of the beams is at 3000. A larger number is the top of a purlin that lies on it,
        // as 3100 for a profile of 100. A smaller one is the head of a post, as 2880 under an
        // IPE120.
        if (top > 3000)
            Beams("PURLIN", profile, std::to_string(x - 900) + end + " " + std::to_string(x + 900) + end);
        else
            Columns(profile, 0, top, here + y);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        const db_bolt_s& bolts = *Db().Get<db_bolt_s>(models().db_last_object_id(DB_SCREW));
        EXPECT_EQ(bolts.size, size) << profile << " and " << beam;
        EXPECT_EQ(bolts.positions.size(), 4u) << profile << " and " << beam;
    }
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 7}}));
    EXPECT_EQ(Clashes(), "");
}

// Purlins of several shapes lie across one rafter and are bolted through the flange that touches
// it. How many bolts fit depends on the shape and on how far the purlin reaches past the rafter's
// axis: up to 60 mm beyond gets two, 70 mm gets four.
TEST_F(ConnectedFloor, PurlinsAreBoltedByTheFlangeThatLiesOnTheRafter) {
    Beams("RAFTER", "IPE300", "0,0,3000 12000,0,3000");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    struct Row_s {
        const char *profile, *from, *to;
        size_t bolts;
        double size;
    };
    const Row_s rows[] = {{"UPN100", ",-900", ",900", 2, 12}, {"HEA100", ",-900", ",900", 4, 16}, {"ZZ200*70*20*2", ",-900", ",900", 2, 16},
                          {"IPE140", ",-900", ",0", 2, 12},   {"IPE140", ",-900", ",60", 2, 12},  {"IPE140", ",-900", ",70", 4, 12}};
    constexpr const char* connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    int at = 0;
    for (const Row_s& row : rows) {
        const std::string x = std::to_string(at += 1500);
        Beams("PURLIN", row.profile, x + row.from + ",3000 " + x + row.to + ",3000");
        Play(connect);
        const int group = models().db_last_object_id(DB_SCREW);
        EXPECT_EQ(Db().Get<db_bolt_s>(group)->positions.size(), row.bolts) << row.profile << row.to;
        EXPECT_EQ(Db().Get<db_bolt_s>(group)->size, row.size) << row.profile << row.to;
        // Each bolt is looked at by what it goes through. Two parts and less than 30 mm of steel
        // are a flange of the purlin on a flange of the rafter; a bolt that went through the whole
        // purlin would be far longer.
        for (const model::objects::BoltStack_s& held : model::objects::StacksOf(group)) {
            EXPECT_EQ(held.parts, 2) << row.profile << row.to;
            EXPECT_LT(held.top - held.bottom, 30) << row.profile << row.to;
        }
    }
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 6}}));
    // The rafter and six purlins, so no plate was added.
    EXPECT_EQ(Db().Count(DB_PART), 7u);
    EXPECT_EQ(Clashes(), "");

    const std::string purlin = std::to_string(models().db_last_object_id(DB_PART)),
                      joint = std::to_string(models().db_last_object_id(DB_JOINT));
    // Purlin and connection are copied together, but the rafter isn't. The copy lands at 10500,
    // still on the same rafter of 12000, and its connection has to find that by itself, with bolts
    // of its own.
    Play("objects " + purlin + " " + joint +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx 1500\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 7}})) << "a copy lies on the same rafter";
    EXPECT_EQ(Db().Count(DB_SCREW), 7u);
}

// Two beams meet one web from both sides, and the lower one is from 0 to 260 mm deeper. In between
// the rows of bolts of one come near to those of the other. Whatever is shared or shifted for
// that, each end plate has to keep at least two rows.
TEST_F(ConnectedFloor, BeamsAtTwoLevelsOfOneWebHangOnTheirOwnBolts) {
    Beams("MAIN", "IPE500", "0,0,3500 16000,0,3500");
    for (const int lower : {0, 60, 120, 150, 180, 240, 260}) {
        // The pairs are put along the girder by their difference: 0 is at 1500, 60 at 4500 and 260
        // at 14500. They can't touch each other, and the x in a failure tells which pair it was.
        const std::string x = std::to_string(1500 + 50 * lower), z = std::to_string(3500 - lower);
        Beams("UPPER", "IPE240", x + ",0,3500 " + x + ",2000,3500");
        Beams("LOWER", "IPE240", x + ",0," + z + " " + x + ",-2000," + z);
    }
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    Components();
    EXPECT_EQ(Clashes(), "");
    std::map<int, size_t> rows;  // that hold a plate
    for (const int group : Db().Ids(DB_SCREW)) {
        const db_bolt_s& bolts = *Db().Get<db_bolt_s>(group);
        // Every bolt has to go through as many parts as its group claims to hold. So a group that
        // is shared by two plates may have no bolt that misses one of them.
        for (const model::objects::BoltStack_s& held : model::objects::StacksOf(group)) EXPECT_EQ(size_t(held.parts), bolts.parts.size());
        // Bolts stand in pairs, so half of their number is the number of rows. They are added for
        // each part in the group, and a shared group counts for the plates on both sides of the
        // web. A plate without bolts isn't in the map and reads as 0.
        for (const int part : bolts.parts) rows[part] += bolts.positions.size() / 2;
    }
    for (const int id : Db().Ids(DB_PART))
        EXPECT_TRUE(Db().Get<db_part_s>(id)->name != "END PLATE" || rows[id] >= 2) << models().GetVertices(id)[0].x;
}

// The column becomes a closed tube, in which nobody can tighten a nut. The two end plates stay,
// but a warning has to come at once. Only when the user connects again are they replaced by fin
// plates, as the count shows: two of 146 and none of 101.
TEST_F(ConnectedFloor, AColumnThatBecomesATubeTellsOfItsBoltsAndGetsFinPlates) {
    Columns("HEA200", 0, 3600, "0,0");
    const std::string column = std::to_string(models().db_last_object_id(DB_PART));
    Beams("BEAM", "IPE240", "0,0,3000 4000,0,3000 0,0,3000 0,4000,3000");
    constexpr const char* connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    Play(connect);
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
    static std::string printed;
    Play("objects " + column + "\naction ColumnProperties\npush column_attrib all_values\nset column_attrib profile SHS180*8");
    // The command itself has to succeed, since a warning isn't a failure. What it prints is
    // compared from its first word on, with the number of connections before the reason.
    EXPECT_TRUE(vgRunScriptLine("push column_attrib modify", [](const char* text) { printed += text; }));
    EXPECT_TRUE(printed.starts_with("Warning: Connections that need a look since this change: 2. The bolts go through one wall"))
        << printed;
    Play("push column_attrib cancel");
    Play(connect);
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 2}}));
    EXPECT_EQ(Clashes(), "");
}

// Two beams meet the web of a column from opposite sides at different heights, with bolts of their
// own. Then the upper floor is lowered by 150 mm and comes so near to the beam behind the web that
// the bolts are in each other's way. That is told, and connecting again makes one connection out
// of the two.
TEST_F(ConnectedFloor, AFloorThatComesDownToTheBeamBehindAWebTellsItAndSharesItsBolts) {
    // Sets the heights of the grid, has the objects go with it, and gives the answer for the
    // question that will come. It only fills in the dialog; a grid_modify has to follow.
    const auto lines = [](const std::string& levels) {
        return "set dia_grid_dialog dia_grid_zcoord \"" + levels +
               "\"\nset dia_grid_dialog chkbutMagnetic_1 1\nanswer \"New coordinates\" 1";
    };
    Play(
        "action SelectAll\naction CreateGrid\nset dia_grid_dialog dia_grid_xcoord \"0 6000\"\nset dia_grid_dialog dia_grid_ycoord \"0 "
        "4000\"\n" +
        lines("0 3200 2800") + "\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close\naction FitWorkArea\n" +
        "action ColumnProperties\nset column_attrib rotation Front\npush column_attrib ok");
    Columns("HEA240", 0, 6000, "0,4000");
    Beams("JOIST", "IPE200", "0,0,3200 0,4000,3200");
    Play("answer \"Objects outside\" 1");
    Beams("RAFTER", "CHS88.9*4", "0,4000,2800 0,9000,2800");
    Columns("CHS114.3*5", 0, 2800, "0,9000");
    Connect();
    const size_t joints = Db().Count(DB_JOINT);
    Play("action SelectAll\naction CreateGrid\npush dia_grid_dialog grid_get\n" + lines("0 3050 2800"));
    static std::string printed;
    vgRunScriptLine("push dia_grid_dialog grid_modify", [](const char* text) { printed += text; });
    EXPECT_NE(printed.find("Connections that need a look since this change: 1."), printed.npos) << printed;
    Play("push dia_grid_dialog grid_close");
    Connect();
    // One connection fewer than before: the joist and the rafter now hang on the same bolts at the
    // column.
    EXPECT_EQ(Db().Count(DB_JOINT), joints - 1);
    EXPECT_EQ(Clashes(), "");
}

// A bay is copied with its connections, and at the seam the copied connection meets one that
// exists. The two have to become one. Two copies lengthen the row of girders from three to five,
// and there is one connection at each girder, shared wherever beams come from both sides.
TEST_F(ConnectedFloor, ACopiedBayJoinsTheConnectionsThatAreThere) {
    Beams("MAIN", "IPE360", "0,0,3000 6000,0,3000 0,4000,3000 6000,4000,3000 0,8000,3000 6000,8000,3000");
    Beams("SECONDARY", "IPE240", "3000,0,3000 3000,4000,3000 3000,4000,3000 3000,8000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    std::string bay;
    // Chooses by the sum of both y, twice the height of the middle. The last girder has 16000 and
    // the second short beam 12000, while the girder at 4000 and the first short beam stay below
    // 11000. End plates are left out, since they come with their connections.
    for (const int id : Db().Ids(DB_PART))
        if (const auto axis = models().GetAxisPoints(id); Db().Get<db_part_s>(id)->name != "END PLATE" && axis[0].y + axis[1].y > 11000)
            bay += std::to_string(id) + " ";
    // These are the connections on the girders at 4000 and 8000; the one at y 0 belongs to the
    // first bay.
    for (const int id : Db().Ids(DB_JOINT))
        if (Db().Get<db_joint_c_tag>(id)->frame[0].y > 3000) bay += std::to_string(id) + " ";
    Play("objects " + bay +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dy 4000\nset Copy no_of_copies 2\npush Copy dia_copy_apply\npush Copy "
         "dia_copy_ok");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 5}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 5u);
    // Five girders, four short beams and eight end plates, two for each short beam.
    EXPECT_EQ(Db().Count(DB_PART), 5u + 4u + 8u);
    EXPECT_EQ(Clashes(), "");
}

// The rafters rise by 600 in 6000, which is 5.71 degrees, but the purlin stands upright. It can't
// lie on them like that, so the angle is told. Once it is turned by just that angle, it has to be
// connected without a further command.
TEST_F(ConnectedFloor, AnUprightPurlinOnASlopeTellsHowFarToTurnItAndIsConnectedWhenItIs) {
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "0,0,3000 6000,0,3600 0,4000,3000 6000,4000,3600");
    // The height is that of a purlin which is turned already: the rafter's middle at x 3000 is
    // 3300, and 150 + 60 square to the slope is 211.05 upright.
    Beams("PURLIN", "IPE120", "3000,-500,3511.1 3000,4500,3511.1");
    const std::string purlin = std::to_string(models().db_last_object_id(DB_PART));
    Play(
        "action SelectAll\naction AutoConnection\nexpect \"turn it by -5.71 degrees\"\npush diaAutoConnection connect\n"
        "push diaAutoConnection close\nobjects " +
        purlin +
        "\naction PartProperties\npush part_attrib all_values\nset part_attrib value_rotation -5.71\npush part_attrib modify\n"
        "push part_attrib cancel");
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 2}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
    EXPECT_EQ(Clashes(), "");

    const std::string rafter = std::to_string(models().db_previous_object_id(DB_PART, std::stoi(purlin)));
    // The rafter just before the purlin gets a higher profile, while the purlin stays where it is.
    // Half of the height grows from 150 to 165, so the purlin now stands in the rafter, and that
    // has to be told at the change.
    Play("objects " + rafter +
         "\naction PartProperties\npush part_attrib all_values\nset part_attrib profile IPE330\nexpect \" mm into it\"\n"
         "push part_attrib modify\npush part_attrib cancel");
}

// The rafter goes from 400 to 200 mm in height over 6000, so its upper flange falls by 100, which
// is 0.955 degrees. In its middle it is 300 high: 3700 + 150 + 70 for half of the purlin gives the
// height at which that lies. The knee below has to be cut to the other flange, which slopes too.
TEST_F(ConnectedFloor, PurlinsAndKneesFollowTheFlangesOfATaperedRafter) {
    LieInTheMiddle();
    Columns("HEB200", 0, 4000, "0,0");
    Beams("RAFTER", "HI400-200-6-10*150", "0,0,3700 6000,0,3700");
    Beams("KNEE", "L80*80*8", "0,0,2500 1400,0,3520");
    Play("action PartProperties\nset part_attrib value_rotation 0.955\npush part_attrib ok");  // as its upper flange slopes
    Beams("PURLIN", "IPE140", "3000,-1000,3920.1 3000,1000,3920.1");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 1}, {101, 1}, {141, 2}}));
    EXPECT_EQ(Clashes(), "");
}

// Two braces of the same face cross in the middle, which no choice of gusset can help. They are
// connected all the same, and the clash is told with the way out of it, in the output of the
// command and as a reason that stays with the connections.
TEST_F(ConnectedFloor, CrossedBracesGetAllTheirGussetsAndTellThatTheyClash) {
    Columns("HEA200", 0, 3500, "0,0 0,6000");
    Beams("BRACE", "L80*80*8", "0,0,0 0,6000,3500 0,6000,0 0,0,3500");
    Play("action SelectAll\naction AutoConnection");
    static std::string printed, reasons;
    EXPECT_TRUE(vgRunScriptLine("push diaAutoConnection connect", [](const char* text) { printed += text; }));
    EXPECT_TRUE(printed.starts_with("Warning: The braces clash where they cross")) << printed << "who runs a script hears it, too";
    Play("push diaAutoConnection close");
    for (const int id : Db().Ids(DB_JOINT)) reasons += model::objects::ReasonOfStatus(id) + '|';
    const std::string clash = "The braces clash where they cross: move one of them aside, to the other face of the gussets.";
    // Four connections in the order of their numbers, each followed by a bar. The first two have
    // no reason, the other two both give the clash, so it is told at both ends of one brace and
    // not four times.
    EXPECT_EQ(reasons, "||" + clash + '|' + clash + '|');
    EXPECT_EQ(Db().Count(DB_SCREW), 4u);
}

// A tee can be bolted to a gusset only by its flange. Drawn with the stem towards the gusset it
// gets no bolts, and the turn that helps is named. After that turn four bolts at each end have
// room beside the stem.
TEST_F(ConnectedFloor, ATeeLiesWithItsFlangeOnTheGussetAndHasBoltsBesideItsStem) {
    LieInTheMiddle();
    Columns("HEA240", 0, 4300, "0,0 6000,0");
    Beams("BRACE", "T100-8-10*140", "0,0,300 6000,0,3900");
    const std::string brace = "objects " + std::to_string(models().db_last_object_id(DB_PART)),
                      connect = "\npush diaAutoConnection connect\npush diaAutoConnection close";
    Play("action SelectAll\naction AutoConnection\nexpect \"turn it by 90 degrees\"" + connect);
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    Play(brace +
         "\naction PartProperties\npush part_attrib all_values\nset part_attrib rotation Front\npush part_attrib modify\n"
         "push part_attrib cancel\naction SelectAll\naction AutoConnection" +
         connect);
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}}));
    ASSERT_EQ(Db().Count(DB_SCREW), 2u);
    for (const int id : Db().Ids(DB_SCREW)) EXPECT_EQ(Db().Get<db_bolt_s>(id)->positions.size(), 4u);
    EXPECT_EQ(Clashes(), "");
}

// A brace of two angles takes the gusset into the gap between them, so the gap decides its
// thickness: 12 mm give a PL12. Each group of bolts holds both angles and the gusset, which are
// three parts. With no gap there is nowhere to put one, and that is told.
TEST_F(ConnectedFloor, TwinAnglesShareTheGussetThatLiesInTheirGap) {
    const std::string twin = "\naction CreateTwinProfile\nkeyin 0,0,300\nkeyin 6000,0,3900\naction Interrupt\n",
                      connect = "\npush diaAutoConnection connect\npush diaAutoConnection close";
    for (const char* arrangement : {"Turned", "Mirrored"}) {
        system.NewModel(arrangement);
        Columns("HEA240", 0, 4300, "0,0 6000,0");
        Play("action TwinProfileProperties\nset diagon_attrib profile L80*80*8\nset diagon_attrib dx 12\nset diagon_attrib diagon_type " +
             std::string(arrangement) + "\npush diagon_attrib ok" + twin + "action SelectAll\naction AutoConnection" + connect);
        EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}}));
        for (const int id : Db().Ids(DB_SCREW)) EXPECT_EQ(models().GetConnection(id).parts.size(), 3u);
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->name == "GUSSET") {
                EXPECT_EQ(Db().Get<db_part_s>(id)->profile, "PL12");
            }
        EXPECT_EQ(Clashes(), "");
    }
    system.NewModel("touching");
    Columns("HEA240", 0, 4300, "0,0 6000,0");
    Play("action TwinProfileProperties\nset diagon_attrib dx 0\npush diagon_attrib ok" + twin +
         "action SelectAll\naction AutoConnection\nexpect \"no gap for the gusset\"" + connect);
}

// A window often catches the symbol of a connection without its parts. If that selection is moved,
// the connection must not leave the parts it joins. It stays, while the beam that was selected
// with it moves. If nothing else was selected, the user is told why nothing happened.
TEST_F(ConnectedFloor, AConnectionStaysWithItsPartsWhenAWindowHoldsItAlone) {
    Columns("HEA200", 0, 6000, "0,0");
    Beams("BEAM", "IPE200", "0,0,4000 6000,0,4000");
    Connect();
    ASSERT_EQ(Db().Count(DB_JOINT), 1u);
    const int upper = Db().Ids(DB_JOINT)[0];
    Beams("BEAM", "IPE200", "0,0,1000 6000,0,1000");
    const std::string lower = std::to_string(models().db_last_object_id(DB_PART));
    Connect();
    // The plate that the upper connection has made, found through the connection and not by its
    // number, because the lower beam and its plate came after it.
    const int plate = models().GetChildren(upper, DB_PART).at(0);
    const auto heightOf = [](int part) { return models().GetVertices(part).at(0).z; };
    const double ofPlate = heightOf(plate), ofBeam = heightOf(std::stoi(lower));
    const std::string connection = "objects " + std::to_string(upper), move = "\naction MoveTranslate\nset Move dz 375\n",
                      apply = "push Move dia_move_apply\npush Move dia_move_ok";
    // The upper connection and the lower beam are moved by 375 in one step. The upper plate has to
    // stay at its height and the lower beam to arrive at 1375.
    Play(connection + " " + lower + move + apply);
    EXPECT_NEAR(heightOf(plate), ofPlate, 0.01);
    EXPECT_NEAR(heightOf(std::stoi(lower)), ofBeam + 375, 0.01);
    Play(connection + move + "expect \"stay with the parts\"\n" + apply);
    EXPECT_EQ(Clashes(), "");
}

// The length of anchors depends on the concrete behind the plate and has to follow it as it is
// drawn. They end 50 mm before the far side: a slab of 250 gives 200, a wall of 120 gives 70.
// Where there is no concrete yet, or a footing below the slab, they keep the full 350.
TEST_F(ConnectedFloor, AnchorsEndBeforeTheFarSideOfASlabOrWall) {
    const auto lengths = [] {
        std::vector<double> found;
        for (const int group : Db().Ids(DB_SCREW)) found.push_back(Db().Get<db_bolt_s>(group)->extraLength);
        return found;
    };
    Columns("HEA200", 125, 3000, "1000,1000 5000,1000");
    Play("action CreateConcreteSlab\nkeyin 0,0,0\nkeyin 2000,0,0\nkeyin 2000,2000,0\nkeyin 0,2000,0\nkeyin 0,0,0\naction Interrupt");
    Play("action CreateConcretePanel\nkeyin 9000,0,0\nkeyin 9000,5000,0\nkeyin 9000,5000,0\naction Interrupt");
    Beams("AT WALL", "IPE200", "9060,2500,1500 12000,2500,1500");
    Play(
        "action \"Detail 1101\"\npick \"View_01 window_1\" 1000 1000 2000\nkeyin 1000,1000,125\n"
        "pick \"View_01 window_1\" 5000 1000 2000\nkeyin 5000,1000,125\n"
        "pick \"View_01 window_1\" 11000 2500 1500\nkeyin 9060,2500,1500\naction Interrupt");
    EXPECT_EQ(lengths(), (std::vector<double>{200, 350, 70})) << "slab of 250, nothing yet, wall of 120";
    Play(
        "action CreateConcreteSlab\nkeyin 4000,0,0\nkeyin 6000,0,0\nkeyin 6000,2000,0\nkeyin 4000,2000,0\nkeyin 4000,0,0\naction "
        "Interrupt");
    EXPECT_EQ(lengths(), (std::vector<double>{200, 200, 70}));
    Play(
        "action PadFootingProperties\nset diaConcretePadFooting profile 800*800\nset diaConcretePadFooting top -125\n"
        "set diaConcretePadFooting bottom -700\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 5000,1000\n"
        "action Interrupt");
    EXPECT_EQ(lengths(), (std::vector<double>{200, 350, 70})) << "into the footing below the slab";
    // The second column is copied to 4300 and moved itself to 5700. The footing reaches from 4600
    // to 5400, so both now stand on the slab only, and both go back to 200. The copy's anchors are
    // the last in the list.
    Play("objects " + std::to_string(Db().Ids(DB_PART)[1]) +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dx -700\npush Copy dia_copy_apply\npush Copy dia_copy_ok\n"
         "action MoveTranslate\npush Move dia_move_clear\nset Move dx 700\npush Move dia_move_apply\npush Move dia_move_ok");
    EXPECT_EQ(lengths(), (std::vector<double>{200, 200, 70, 200})) << "beside it";
    Play("action CreateConcretePanel\nkeyin 8940,2500,0\nkeyin 7000,2500,0\nkeyin 7000,2500,0\naction Interrupt");
    EXPECT_EQ(lengths().at(2), 70) << "on both sides of a cross wall that stands behind the middle of the joist";

    Play("action ConcreteSlabProperties\nset diaConcreteSlab profile 300\npush diaConcreteSlab ok");
    Columns("HEA200", 150, 3000, "1000,4000");
    Play(
        "action CreateConcreteSlab\nkeyin 0,3000,0\nkeyin 2000,3000,0\nkeyin 2000,5000,0\nkeyin 0,5000,0\nkeyin 0,3000,0\n"
        "action Interrupt\naction \"Detail 1101\"\npick \"View_01 window_1\" 1000 4000 2000\nkeyin 1000,4000,150\naction Interrupt");
    geometry::Extrema_c anchors;
    ASSERT_TRUE(models().GetExtrema(Db().Ids(DB_SCREW).back(), 0, anchors));
    // The slab of 300 lies with its middle at 0, so its underside is at -150, which the rods
    // mustn't reach.
    EXPECT_GT(anchors.min.z, -150) << "rods of 300 or 400";
}

// The column's foot is at 300, but the slab's top is at 0. The base plate is made and named as too
// far from the concrete. A second slab with its top at 300 comes right under it, and the reason
// has to go without the base plate being touched.
TEST_F(ConnectedFloor, ABasePlateInTheAirIsNamedUntilThereIsConcreteUnderIt) {
    const auto slab = [](const std::string& top) {
        Play(
            "action ConcreteSlabProperties\nset diaConcreteSlab profile 250\nset diaConcreteSlab position_depth Behind\n"
            "push diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0," +
            top + "\nkeyin 2000,0," + top + "\nkeyin 2000,2000," + top + "\nkeyin 0,2000," + top + "\nkeyin 0,0," + top);
    };
    slab("0");
    Columns("HEA200", 300, 3000, "1000,1000");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 1000 1000 2000\nkeyin 1000,1000,300\naction Interrupt");
    const int foot = Db().Ids(DB_JOINT).at(0);
    EXPECT_NE(model::objects::ReasonOfStatus(foot).find("lies too far"), std::string::npos);
    slab("300");
    EXPECT_EQ(model::objects::ReasonOfStatus(foot), "");
}

// The beam runs 845.24 by 1812.62, which is 25 degrees off the y axis. On so small a post the
// bolts fit only if the post is turned with the beam. The angle to type has to be named as long as
// the post isn't turned, and not when it is.
TEST_F(ConnectedFloor, ASmallPostUnderAnAskewBeamIsNamedWithTheAngleByWhichToTurnIt) {
    for (const char* rotation : {"0", "-25"}) {
        system.NewModel(std::string("turned") + rotation);
        Play("action ColumnProperties\nset column_attrib value_rotation " + std::string(rotation) + "\npush column_attrib ok");
        Columns("HEA100", 0, 3000, "0,0");
        Beams("BEAM", "HEA200", "-845.24,-1812.62,3190 845.24,1812.62,3190");
        Connect();
        const std::string told = model::objects::ReasonOfStatus(Db().Ids(DB_JOINT).at(0));
        EXPECT_EQ(told.find("turn the post by -25.00 degrees") != std::string::npos, rotation == std::string("0")) << told;
    }
}

// Slabs are exchanged under a column in various orders: the new one first and then the old one
// deleted, or the other way round. The anchors have to end up the same as if the last slab had
// been there from the beginning, without any trace of the thicker one before it.
TEST_F(ConnectedFloor, AnchorsReachAsDeepInTheNextSlabAsIfTheyWereMadeThere) {
    const auto draw = [](const std::string& thickness, const std::string& size) {
        Play("action ConcreteSlabProperties\nset diaConcreteSlab profile " + thickness +
             "\nset diaConcreteSlab position_depth Behind\npush diaConcreteSlab ok\naction CreateConcreteSlab\nkeyin 0,0,0\nkeyin " + size +
             ",0,0\nkeyin " + size + ',' + size + ",0\nkeyin 0," + size + ",0\nkeyin 0,0,0\naction Interrupt");
        return models().db_last_object_id(DB_PART);
    };
    // Two measures are taken together: the length that is stored and how deep the anchors really
    // reach. Rounding the depth lets the pairs be compared with each other directly.
    const auto lengths = [] {
        geometry::Extrema_c anchors;
        EXPECT_TRUE(models().GetExtrema(Db().Ids(DB_SCREW).at(0), 0, anchors));
        return std::pair(Db().Get<db_bolt_s>(Db().Ids(DB_SCREW)[0])->extraLength, std::lround(anchors.min.z));
    };
    const auto remove = [](int slab) { Play("objects " + std::to_string(slab) + "\naction DeleteSelected"); };
    int slab = draw("400", "3000");
    Columns("HEA200", 0, 3000, "1000,1000");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 1000 1000 2000\nkeyin 1000,1000,0\naction Interrupt");
    const auto made = lengths();
    // First the new slab is deleted again, then the old one. In the second case the new one takes
    // the place of the old, and slab has to name it, as it is removed further down.
    for (const bool isOldDeleted : {false, true}) {
        const int next = draw("400", "3500");
        EXPECT_EQ(lengths(), made) << "two in one place";
        remove(isOldDeleted ? slab : next);
        if (isOldDeleted) slab = next;
        EXPECT_EQ(lengths(), made) << isOldDeleted;
    }
    const int thinner = draw("300", "3000");
    remove(slab);
    const auto now = lengths();
    EXPECT_GT(now.second, -300) << "they end in it";
    // For a moment there is no concrete at all, which would allow the long anchors again. The new
    // slab of 300 has to bring them back to what they were in the thinner one.
    remove(thinner);
    draw("300", "3000");
    EXPECT_EQ(lengths(), now);
}

// The girder's top is level with the wall's. A base plate usually stands out above and below, but
// above there is no concrete. So it has to end at the top of the wall and reach only below the
// girder, 500 mm and 100 more, with the anchors more than 20 mm under the edge.
TEST_F(ConnectedFloor, TheBasePlateOfAGirderEndsAtTheTopOfItsWall) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Play("action CreateConcretePanel\nkeyin 0,0,2400\nkeyin 0,5000,2400\nkeyin 0,5000,2400\naction Interrupt");
    geometry::Extrema_c wall, plate, anchors;
    ASSERT_TRUE(models().GetExtrema(models().db_last_object_id(DB_PART), 0, wall));
    // Face and top are measured at the wall that was drawn and not written down, so the girder
    // meets it whatever thickness the panel has. They are cut to whole millimetres for the script.
    const std::string top = std::to_string(int(wall.max.z)), end = std::to_string(int(wall.max.x)) + ",2500," + top;
    Beams("GIRDER", "HEB500", end + " 6000,2500," + top);
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 3000 2500 " + top + "\nkeyin " + end + "\naction Interrupt");
    ASSERT_TRUE(models().GetExtrema(models().db_last_object_id(DB_PART), 0, plate) &&
                models().GetExtrema(Db().Ids(DB_SCREW)[0], 0, anchors));
    EXPECT_NEAR(plate.max.z, wall.max.z, 0.1);
    EXPECT_NEAR(plate.min.z, wall.max.z - 600, 0.1) << "below the girder as everywhere";
    EXPECT_LT(anchors.max.z, wall.max.z - 20);
}

// The foot of the base plate was typed 30 mm beside the girder's line. It still has to count as
// the end of the girder: when the wall is moved, the plate has to stay at its face and the
// girder's end to follow by the same amount.
TEST_F(ConnectedFloor, AGirderGoesWithItsWallThoughTheFootOfItsPlateWasTypedBesideItsLine) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Play("action CreateConcretePanel\nkeyin 0,0,0\nkeyin 0,5000,0\nkeyin 0,5000,0\naction Interrupt");
    const int wall = models().db_last_object_id(DB_PART);
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(wall, 0, box));
    const std::string face = std::to_string(int(box.max.x));
    Beams("BRACKET", "HEA160", face + ",2500,2000 1800,2500,2000");
    const int bracket = models().db_last_object_id(DB_PART);
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 1000 2500 2000\nkeyin " + face + ",2530,2000\naction Interrupt");
    const int plate = models().db_last_object_id(DB_PART);
    ASSERT_NE(plate, bracket);
    for (const double by : {-40, 70}) {
        const double end = models().GetAxisPoints(bracket).front().x;
        ASSERT_TRUE(models().GetExtrema(plate, 0, box));
        const double atWall = box.min.x;
        Play("objects " + std::to_string(wall) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx " +
             std::to_string(int(by)) + "\npush Move dia_move_apply\npush Move dia_move_ok");
        // The plate is looked for again as the last part, because it may have been made anew by
        // the move. The measures before each move are taken inside the loop, so the second one
        // starts from where the first has ended.
        ASSERT_TRUE(models().GetExtrema(models().db_last_object_id(DB_PART), 0, box));
        EXPECT_NEAR(box.min.x, atWall + by, 0.1);
        EXPECT_NEAR(models().GetAxisPoints(bracket).front().x, end + by, 0.1);
    }
}

// One girder lies on a wall at its one end and on a concrete column at the other. Its underside is
// at 3230 - 200 = 3030, and the concrete ends at 3000, which leaves 10 mm for grout and 20 mm for
// a level plate. The anchors go down into the concrete, and the girder isn't cut.
TEST_F(ConnectedFloor, AGirderThatLiesOnConcreteGetsALevelPlateWithAnchorsInItsTop) {
    Play(
        "action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok\n"
        "action ConcretePanelProperties\nset diaConcretePanel profile 3000*240\npush diaConcretePanel ok\n"
        "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 0,5000,0\nkeyin 0,5000,0\naction Interrupt");
    const std::string wall = std::to_string(models().db_last_object_id(DB_PART));
    Play(
        "action ConcreteColumnProperties\nset diaConcreteColumn profile 300*300\nset diaConcreteColumn bottom 0\n"
        "set diaConcreteColumn top 3000\npush diaConcreteColumn ok\naction CreateConcreteColumn\nkeyin 6000,2000\naction Interrupt");
    Beams("GIRDER", "HEB200", "-100,2000,3230 6150,2000,3230");
    const int girder = models().db_last_object_id(DB_PART);
    Play(
        "action \"Detail 1101\"\npick \"View_01 window_1\" 3000 2000 3230\nkeyin -100,2000,3230\n"
        "pick \"View_01 window_1\" 3000 2000 3230\nkeyin 6150,2000,3230\naction Interrupt");
    const Ids_t details = Db().Ids(DB_JOINT);
    ASSERT_EQ(details.size(), 2u);
    const auto extentOf = [&](size_t detail, int type) {
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(models().GetChildren(details[detail], type).at(0), 0, box));
        return box;
    };
    // The plate has to lie on the concrete entirely: within halfX to each side of x, which is half
    // of the wall's 240 or of the column's 300. Across, only its width is limited.
    const auto expectOn = [&](size_t detail, double x, double halfX, double halfY) {
        const geometry::Extrema_c plate = extentOf(detail, DB_PART), anchors = extentOf(detail, DB_SCREW);
        EXPECT_NEAR(plate.min.z, 3010, 0.1);
        EXPECT_NEAR(plate.max.z, 3030, 0.1) << "under the flange";
        EXPECT_LT(anchors.min.z, 2750);
        EXPECT_GT(plate.min.x, x - halfX);
        EXPECT_LT(plate.max.x, x + halfX);
        EXPECT_LT(plate.max.y - plate.min.y, 2 * halfY);
    };
    expectOn(0, 0, 120, 250);
    expectOn(1, 6000, 150, 150);  // its anchors go through the flange
    EXPECT_NEAR(models().GetLength(girder), 6250, 0.1) << "nothing cuts it";
    EXPECT_EQ(Clashes(), "");

    const auto move = [](const std::string& id, const char* by) {
        Play("objects " + id + "\naction MoveTranslate\npush Move dia_move_clear\nset Move " + by +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    move(wall, "dx 300");
    expectOn(0, 300, 120, 250);
    // The girder now rests on the concrete itself, its underside at 3000. The plate of 20 mm has
    // no room, and the way to make it, up by 20 mm, has to be told.
    move(std::to_string(girder), "dz -30");
    EXPECT_NE(model::objects::ReasonOfStatus(details[0]).find("move the girder up by 20 mm"), std::string::npos)
        << model::objects::ReasonOfStatus(details[0]);
}

// The girder ends at the wall's face, and that moves when the wall gets thicker or thinner as well
// as when the wall is moved. Each of the four changes builds on the one before. The face is where
// the plate has to begin.
TEST_F(ConnectedFloor, AGirderGoesOnEndingAtTheFaceOfItsWallAndAnOpeningBehindItsPlateIsTold) {
    Play(
        "action ConcretePanelProperties\nset diaConcretePanel profile 3000*240\npush diaConcretePanel ok\n"
        "action CreateConcretePanel\nkeyin 0,0,0\nkeyin 0,5000,0\nkeyin 0,5000,0\naction Interrupt");
    const std::string wall = "objects " + std::to_string(models().db_last_object_id(DB_PART)) + '\n';
    Beams("GIRDER", "IPE200", "120,2000,2700 6000,2000,2700");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 3000 2000 2700\nkeyin 120,2000,2700\naction Interrupt");
    const int basePlate = Db().Ids(DB_JOINT).front();
    const std::string resize = wall + "action ConcretePanelProperties\nset diaConcretePanel profile 3000*",
                      move = wall + "action MoveTranslate\npush Move dia_move_clear\nset Move dx ",
                      moveNow = "\npush Move dia_move_apply\npush Move dia_move_ok";
    // A wall of 300 around the same line has its face at 150, one of 200 at 100. Moved by 60 the
    // face is at 160, and by -90 from there at 70.
    for (const auto& [change, face] : {std::pair(resize + "300\npush diaConcretePanel modify", 150.0),
                                       {resize + "200\npush diaConcretePanel modify", 100.0},
                                       {move + "60" + moveNow, 160.0},
                                       {move + "-90" + moveNow, 70.0}}) {
        Play(change);
        geometry::Extrema_c plate;
        ASSERT_TRUE(models().GetExtrema(models().GetChildren(basePlate, DB_PART).at(0), 0, plate));
        EXPECT_NEAR(plate.min.x, face, 0.1) << change;
        EXPECT_EQ(Clashes(), "") << change;
    }
    // The work plane is stood upright in the line of the wall so that a polygon can be cut out of
    // it. The opening reaches from 1000 to 3000 and from 2000 to 2900 in height, so it takes away
    // the concrete behind the plate at 2000 and 2700. The undo has to end the warning too.
    Play(
        "action WorkPlaneByThreePoints\nkeyin !0,0,0\nkeyin !0,1000,0\nkeyin !0,0,1000\naction CutWithPolygon\n"
        "pick \"View_01 window_1\" 70 0 1500\nkeyin !0,1000,2000\nkeyin !0,3000,2000\nkeyin !0,3000,2900\nkeyin !0,1000,2900\n"
        "keyin !0,1000,2000\naction Interrupt");
    EXPECT_NE(model::objects::ReasonOfStatus(basePlate).find("beside the concrete"), std::string::npos);
    Play("action Undo");
    EXPECT_EQ(model::objects::ReasonOfStatus(basePlate), "");
}

// Base plate and footing are drawn in either order and changed in either order. The anchors are to
// be told as beside the concrete exactly while they are: not before a footing exists, yes at 370
// mm, no longer at 400.
TEST_F(ConnectedFloor, AnchorsBesideTheirFootingAreToldUntilThatIsLargeEnough) {
    Columns("HEA200", 0, 3000, "0,0");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2000\nkeyin 0,0,0\naction Interrupt");
    const int basePlate = Db().Ids(DB_JOINT).front();
    const auto isTold = [&] { return model::objects::ReasonOfStatus(basePlate).find("beside the concrete") != std::string::npos; };
    EXPECT_FALSE(isTold()) << "nothing is drawn yet";
    Play(
        "action PadFootingProperties\nset diaConcretePadFooting profile 370*370\nset diaConcretePadFooting top 0\n"
        "set diaConcretePadFooting bottom -500\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 0,0\naction Interrupt");
    EXPECT_TRUE(isTold());
    Play("objects " + std::to_string(models().db_last_object_id(DB_PART)) +
         "\naction PadFootingProperties\nset diaConcretePadFooting profile 400*400\npush diaConcretePadFooting modify");
    EXPECT_FALSE(isTold());
    const std::string column = std::to_string(Db().Ids(DB_PART).front()), footing = std::to_string(models().db_last_object_id(DB_PART));
    const auto move = [](const std::string& part, const std::string& by) {
        Play("objects " + part + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dy " + by +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
    };
    // Either the footing is moved away or the column. Each move is told, and its undo has to take
    // that back, so the next one starts from a sound state.
    for (const auto& [part, by] : {std::pair(footing, "400"), {footing, "1000"}, {column, "200"}}) {
        move(part, by);
        EXPECT_TRUE(isTold()) << "moved by " << by;
        Play("action Undo");
        EXPECT_FALSE(isTold()) << "moved back by " << by;
    }
    move(column, "200");
    move(column, "-200");
    EXPECT_FALSE(isTold()) << "moved back by hand";
    // Up and down there are other reasons. With the footing 550 lower the member is too short, and
    // 30 higher its foot is in the concrete. The undo between the two brings the footing back, so
    // the 30 are counted from its right place.
    Play("objects " + footing +
         "\naction MoveTranslate\npush Move dia_move_clear\nset Move dz -550\nanswer \"Objects outside\" 1\n"
         "push Move dia_move_apply");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "lies too far from it: make the member longer", model::objects::ReasonOfStatus(basePlate));
    Play("action Undo\nset Move dz 30\npush Move dia_move_apply");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "stands in the concrete: make the member shorter", model::objects::ReasonOfStatus(basePlate));
}

// Two brackets point towards each other, one along y and one against it. The runway beams lie 150
// mm before their ends. The bolts have to stand on the bracket in both cases, though its end comes
// from the other side.
TEST_F(ConnectedFloor, ABeamLiesOnTheEndOfItsBracketWhicheverWayThatPoints) {
    Columns("HEB400", 0, 7000, "6000,0 6000,10000");
    Beams("BRACKET", "HEA300", "6000,0,5500 6000,900,5500 6000,10000,5500 6000,9100,5500");
    Beams("RUNWAY", "HEB300", "6000,750,5800 12000,750,5800 6000,9250,5800 12000,9250,5800");
    Connect();
    // Both brackets are folded onto one by taking the distance from the nearer column. Bolts at
    // the columns are left out by the limit of 400. The distance is doubled before rounding, so
    // that halves survive: 667.5 and 832.5 become 1335 and 1665, and both are 82.5 from the
    // runway's line at 750.
    std::multiset<long> bolts;
    for (const int id : Db().Ids(DB_SCREW))
        for (const Vector_c& p : model::objects::BoltPoints(*Db().Get<db_bolt_s>(id)))
            if (const double y = std::min(p.y, 10000 - p.y); y > 400) bolts.insert(std::lround(2 * y));
    for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(model::objects::ReasonOfStatus(id), "");
    EXPECT_EQ(bolts, (std::multiset<long>{1335, 1335, 1665, 1665})) << "all before the end of the bracket";
}

// The footing reaches from 1000 to 3000, and the first post stands at 0 without concrete. When all
// is moved by 1000, the post passes to where the footing's edge was before. Compared with the
// footing's old place, its anchors would seem to be beside the concrete.
TEST_F(ConnectedFloor, AFootingThatMovesWithThePostBesideItLeavesThatAlone) {
    Columns("HEA140", 0, 3000, "0,0 2000,0");
    Play(
        "action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2000\nkeyin 0,0,0\naction Interrupt\n"
        "action PadFootingProperties\nset diaConcretePadFooting profile 2000*2000\nset diaConcretePadFooting top 0\n"
        "set diaConcretePadFooting bottom -500\npush diaConcretePadFooting ok\naction CreatePadFooting\nkeyin 2000,0\naction Interrupt\n"
        "action SelectAll\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 1000\npush Move dia_move_apply\n"
        "push Move dia_move_ok");
    EXPECT_EQ(model::objects::ReasonOfStatus(Db().Ids(DB_JOINT).front()), "") << "though it stands where the edge of the footing was";
}

// The posts are so near to each other that their base plates overlap. The second one has to tell
// it, and that must change at once when the jamb is moved away by a little or by much, comes back
// by undo, or loses its neighbour.
TEST_F(ConnectedFloor, BasePlatesThatStandInEachOtherAreToldUntilOneGivesWay) {
    Columns("HEA300", 0, 3000, "0,0");
    Columns("SHS100*5", 0, 2000, "350,0");
    const int jamb = models().db_last_object_id(DB_PART);
    Play(
        "action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2900\nkeyin 0,0,0\n"
        "pick \"View_01 window_1\" 350 0 1000\nkeyin 350,0,0\naction Interrupt");
    const Ids_t basePlates = Db().Ids(DB_JOINT);
    ASSERT_EQ(basePlates.size(), 2u);
    const auto isTold = [&] { return model::objects::ReasonOfStatus(basePlates[1]).find("base plate beside it") != std::string::npos; };
    EXPECT_TRUE(isTold());
    for (const char* const by : {"60", "4000"}) {
        Play("objects " + std::to_string(jamb) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx " + by +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
        EXPECT_FALSE(isTold()) << "moved by " << by;
        Play("action Undo");
        EXPECT_TRUE(isTold());
    }
    Play("objects " + std::to_string(Db().Get<db_joint_c_tag>(basePlates[0])->main) + "\naction DeleteSelected");
    EXPECT_FALSE(isTold()) << "it stands alone";
}

// The slab of 250 lies with its middle at 0, so the post stands on its top at 125. The usual plate
// would reach over the edge at 1500 and the usual anchors out of the underside at -125. Both have
// to be smaller here.
TEST_F(ConnectedFloor, ThePostOfABalconyStandsOnASmallPlateWhoseAnchorsEndInTheSlab) {
    LieInTheMiddle();
    Play("action CreateConcreteSlab\nkeyin 0,0,0\nkeyin 4000,0,0\nkeyin 4000,1500,0\nkeyin 0,1500,0\nkeyin 0,0,0\naction Interrupt");
    Beams("POST", "SHS40*4", "2000,1420,125 2000,1420,1100");  // 80 mm from the edge, on a slab of 250
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 2000 1420 600\nkeyin 2000,1420,125\naction Interrupt");
    geometry::Extrema_c plate, anchors;
    ASSERT_TRUE(models().GetExtrema(models().db_last_object_id(DB_PART), 0, plate) &&
                models().GetExtrema(Db().Ids(DB_SCREW)[0], 0, anchors));
    EXPECT_LE(plate.max.y, 1500);
    EXPECT_GT(anchors.min.z, -125);
}

// Without any concrete a base plate is no warning, as the footing may still be drawn. Once it had
// a slab, it is one if that goes: lowered too far or deleted. A gap of 100 mm still passes.
TEST_F(ConnectedFloor, ABasePlateWarnsWhenItsConcreteHasGone) {
    Columns("HEA180", 0, 3000, "3000,3000");
    Play("action \"Detail 1101\"\npick \"View_01 window_1\" 3000 3000 1500\nkeyin 3000,3000,0\naction Interrupt");
    const auto status = [] { return Db().Get<db_joint_c_tag>(Db().Ids(DB_JOINT)[0])->status; };
    EXPECT_EQ(status(), 0) << "its footing is still to be drawn";
    Play(
        "action ConcreteSlabProperties\nset diaConcreteSlab profile 300\nset diaConcreteSlab position_depth Behind\npush diaConcreteSlab "
        "ok");
    Play("action CreateConcreteSlab\nkeyin 0,0,0\nkeyin 6000,0,0\nkeyin 6000,6000,0\nkeyin 0,6000,0\nkeyin 0,0,0\naction Interrupt");
    const std::string slab = "objects " + std::to_string(models().db_last_object_id(DB_PART));
    // Moves the slab from where it is now and gives the status after that. So after the first call
    // it lies at -100, and the -200 of the loop brings it to -300.
    const auto lower = [&](const std::string& by) {
        Play(slab + "\naction MoveTranslate\nset Move dz " + by + "\npush Move dia_move_apply\npush Move dia_move_ok");
        return status();
    };
    EXPECT_EQ(lower("-100"), 0) << "grout";
    for (const std::string way : {"-200", "-500"}) {
        EXPECT_EQ(lower(way), 1) << way;
        // The same number without its minus sign brings the slab back to -100, where the status
        // has to be 0 again.
        EXPECT_EQ(lower(way.substr(1)), 0) << "back from " << way;
    }
    Play(slab + "\naction DeleteSelected");
    EXPECT_EQ(status(), 1);
}

// Two columns with their base plates, of which the first column is taken out of the selection,
// while its detail stays in it. Moving the rest must not pull the first base plate away from its
// column. The expected offsets are counted from the places at the beginning, so they add up from
// move to move.
TEST_F(ConnectedFloor, ABasePlateStaysWithItsColumnWhenAWindowHoldsItWithOthers) {
    Columns("HEA200", 0, 4000, "0,0 6000,0");
    Play(
        "action \"Detail 1101\"\npick \"View_01 window_1\" 0 0 2000\nkeyin 0,0,0\n"
        "pick \"View_01 window_1\" 6000 0 2000\nkeyin 6000,0,0\naction Interrupt");
    const Ids_t details = Db().Ids(DB_JOINT);
    ASSERT_EQ(details.size(), 2u);
    const auto placeOf = [&](size_t which) { return models().GetVertices(models().GetChildren(details[which], DB_PART).at(0)).at(0); };
    const Vector_c own = placeOf(0), other = placeOf(1);
    const auto expectMoved = [&](const Vector_c& by, const Vector_c& otherBy) {
        EXPECT_LT(geometry::Distance(placeOf(0), own + by), 0.01);
        EXPECT_LT(geometry::Distance(placeOf(1), other + otherBy), 0.01);
    };
    // After everything is selected, the pick at 95 touches the flange of the first column and
    // takes that one part out of the selection again.
    const std::string apply = "push Move dia_move_apply\npush Move dia_move_ok\n",
                      move = "action MoveTranslate\npush Move dia_move_clear\n",
                      withoutFirst = "action SelectAll\npick \"View_01 window_1\" 95 0 2000 1 8\n" + move;
    Play(withoutFirst + "set Move dy 100\n" + apply);
    expectMoved({}, {0, 100, 0});
    Play(withoutFirst + "set Move dz 700\n" + apply);
    expectMoved({}, {0, 100, 700});
    const std::string alone = "objects " + std::to_string(details[0]) + '\n' + move;
    Play(alone + "set Move dy 700\nexpect \"stay with the parts\"\n" + apply);
    expectMoved({}, {0, 100, 700});
    // Sideways the detail can't leave its column, but upwards it may, as the grout under the plate
    // gets thicker by that. So this move alone is followed, and the 50 mm stay when all is moved
    // afterwards.
    Play(alone + "set Move dz 50\n" + apply);  // for more grout
    expectMoved({0, 0, 50}, {0, 100, 700});
    Play("action SelectAll\n" + move + "set Move dy 700\n" + apply);
    expectMoved({0, 700, 50}, {0, 800, 700});
}

// A connection cuts the beam's end. When the beam goes elsewhere, that cut has to go too, or the
// beam would stay short at its new place. The length is the measure throughout, with atOneEnd for
// what one connection takes away: 6000 is the beam without any cut, and 6000 less twice that with
// both.
TEST_F(ConnectedFloor, ABeamThatGoesOnToAnotherColumnIsNoLongerCutAtTheOldOne) {
    const auto moveEnd = [](int part, const std::string& end, int dx, const char* before) {
        Play("objects " + std::to_string(part) + "\npick \"View_01 window_1\" " + end + "\naction MoveTranslate\nset Move dx " +
             std::to_string(dx) + '\n' + before + "push Move dia_move_apply\npush Move dia_move_ok");
    };
    for (const char* column : {"HEA200", "SHS200*8"}) {  // end plates, fin plates
        system.NewModel(column[0] == 'H' ? "end plates" : "fin plates", false);
        Columns(column, 0, 4000, "0,0 6000,0 6400,0");
        Beams("BEAM", "IPE300", "0,0,3000 6000,0,3000");
        const int beam = models().db_last_object_id(DB_PART);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        const double length = models().GetLength(beam), atOneEnd = (6000 - length) / 2;
        ASSERT_GT(atOneEnd, 90);

        // The text in dx has to bring its own line break. That lets a caller put an expect behind
        // it, which then stands before the push that is to tell it.
        const auto moveWhole = [beam](const std::string& dx) {
            Play("objects " + std::to_string(beam) + "\naction MoveTranslate\nset Move dx " + dx +
                 "push Move dia_move_apply\npush Move dia_move_ok");
        };
        // By 80 the ends are still within the reach of their columns, and the beam is just fitted
        // anew. Another 120 bring it 200 beyond, where both connections let go and it has its
        // drawn length. Back by 200 it is cut at both ends again.
        moveWhole("80\n");
        EXPECT_NEAR(models().GetLength(beam), length, 0.01) << column << ": it still ends at its columns";
        moveWhole("120\nexpect \"moved apart\"\n");
        EXPECT_NEAR(models().GetLength(beam), 6000, 0.01) << column;
        moveWhole("-200\n");
        EXPECT_NEAR(models().GetLength(beam), length, 0.01) << column << ": and again";

        // Only the far end goes on, to the column at 6400. Its old connection no longer holds it,
        // so the beam is cut at the near end alone until it is connected to the new column.
        moveEnd(beam, "6000 0 3000", 400, "expect \"moved apart\"\n");
        EXPECT_NEAR(models().GetLength(beam), 6400 - atOneEnd, 0.01) << column;
        // Changing the columns makes their connections run again. The one at 6000 finds its beam
        // passing by and must not cut it a second time.
        Play(
            "action SelectAll\naction ColumnProperties\nset column_attrib top 4200\nexpect \"no columns\"\npush column_attrib modify\n"
            "push column_attrib cancel");
        EXPECT_NEAR(models().GetLength(beam), 6400 - atOneEnd, 0.01) << column << ": the old connection has run again";
        Play("objects " + std::to_string(beam) + "\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        EXPECT_NEAR(models().GetLength(beam), 6400 - 2 * atOneEnd, 0.01) << column;

        moveEnd(beam, "6400 0 3000", -400, "expect \"moved apart\"\n");
        EXPECT_NEAR(models().GetLength(beam), length, 0.01) << column << ": the first connection holds it again";
    }
}

// The column in the middle is moved aside, so the connection there fails, but its plates and bolts
// stay. Then the bay gets wider or narrower through the grid. Beams and leftovers have to go
// along, and connecting once more has to replace them by a splice of the two beams.
TEST_F(ConnectedFloor, BeamsFillTheirNewBayThoughTheColumnBetweenThemWasMovedAside) {
    for (const char* column : {"HEA400", "SHS300*10"})  // end plates, fin plates
        for (const int bay : {7000, 6300, 5000}) {
            const std::string now = std::to_string(bay), told = column + (" in a bay of " + now);
            system.NewModel(now + column[0]);
            Play("action SelectAll\naction CreateGrid\nset dia_grid_dialog chkbutMagnetic_1 1\npush dia_grid_dialog grid_modify");
            Columns(column, 0, 3600, "0,0 6000,0 12000,0");
            Beams("BEAM", "HEA300", "0,0,3600 6000,0,3600 6000,0,3600 12000,0,3600");
            const Ids_t parts = Db().Ids(DB_PART);
            Connect();
            // Parts 0 to 2 are the columns, 3 and 4 the beams. The list was taken before
            // connecting, so the plates don't change these indices.
            const double length = models().GetLength(parts.at(3)), atOneEnd = (6000 - length) / 2;
            Play("objects " + std::to_string(parts.at(1)) +
                 "\naction MoveTranslate\nset Move dy 400\nexpect \"could not be built\"\npush Move dia_move_apply\npush Move dia_move_ok");

            // Keeps where each plate and bolt of the failed connection stands. Sound connections
            // give an empty list, and other children, which have no place to measure, are passed
            // over.
            std::map<int, double> left;  // of the connection that has lost its column
            const auto placeOf = [](int id) {
                geometry::Extrema_c box;
                EXPECT_TRUE(models().GetExtrema(id, 3, box));
                return box.min.x;
            };
            for (const int joint : Db().Ids(DB_JOINT))
                for (const int id : models().GetJointStatus(joint) ? Db().Children(joint) : Ids_t())
                    if (Db().Find(id)->type == DB_PART || Db().Find(id)->type == DB_SCREW) left[id] = placeOf(id);
            EXPECT_GE(left.size(), 4u) << told;
            // The first distance of the grid becomes the new bay and the others stay at 6000. So
            // the first beam grows or shrinks by bay - 6000, the second only shifts by that, and
            // the leftovers have to shift as much.
            Play("action SelectAll\nset dia_grid_dialog dia_grid_xcoord \"0 " + now +
                 " 4*6000\"\nanswer \"New coordinates\" 1\npush dia_grid_dialog grid_modify\npush dia_grid_dialog grid_close");
            EXPECT_NEAR(models().GetLength(parts[3]), length + bay - 6000, 0.01) << told;
            EXPECT_NEAR(models().GetLength(parts[4]), length, 0.01) << told;
            for (const auto& [id, x] : left) EXPECT_NEAR(placeOf(id), x + bay - 6000, 0.01) << told;

            Connect();
            constexpr double splicePlate = 20;
            // At the outer column the beam still loses atOneEnd, and in the middle the thickness
            // of one splice plate. For a bay of 7000 these are 7000 - atOneEnd - 20.
            EXPECT_NEAR(models().GetLength(parts[3]), bay - atOneEnd - splicePlate, 0.01) << told;
            EXPECT_NEAR(models().GetLength(parts[4]), 6000 - atOneEnd - splicePlate, 0.01) << told;
            // Five members, an end plate at each outer column and two plates of the splice.
            EXPECT_EQ(Db().Count(DB_PART), 5u + 4) << told << ": nothing is left of the old connection";
            EXPECT_EQ(Clashes(), "") << told;
        }
}

// The first beam is moved 400 mm aside, away from both of its columns. One of them it shares with
// the second beam, the other it has alone, and at both its cut has to be taken back. Moved back,
// it has to find the three connections that were there, without connecting again.
TEST_F(ConnectedFloor, ABeamThatIsMovedBesideItsColumnsIsWholeUntilItIsBack) {
    Columns("HEA400", 0, 3600, "0,0 6000,0 12000,0");
    Beams("BEAM", "HEA300", "0,0,3600 6000,0,3600 6000,0,3600 12000,0,3600");
    const int beam = Db().Ids(DB_PART).at(3);
    Connect();
    const double length = models().GetLength(beam);
    const std::string moves = "objects " + std::to_string(beam) + "\naction MoveTranslate\nset Move dy ",
                      done = "\npush Move dia_move_apply\npush Move dia_move_ok";
    Play(moves + "400\nexpect \"moved apart\"" + done);
    EXPECT_NEAR(models().GetLength(beam), 6000, 0.01) << "also at the column that had no other beam";
    Play(moves + "-400" + done);
    EXPECT_NEAR(models().GetLength(beam), length, 0.01);
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 3}}));
}

// Two beams share the bolts at the column between them. One leaves, and the connection has to stay
// with the other and stay sound. So it has to drop that beam with its plate instead of failing as
// a whole.
TEST_F(ConnectedFloor, OfTwoBeamsThatShareAConnectionOneMayGoOnAlone) {
    Columns("HEA200", 0, 4000, "0,0 6000,0 12000,0");
    Beams("BEAM", "IPE300", "0,0,3000 6000,0,3000 6000,0,3000 12000,0,3000");
    const int stays = Db().Ids(DB_PART).at(3), goes = Db().Ids(DB_PART).at(4);
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    ASSERT_EQ(Db().Count(DB_JOINT), 3u) << "they share that of the column between them";
    const double length = models().GetLength(stays), atOneEnd = (6000 - length) / 2;
    // The beam's start is changed as a program would do it: a copy of the point is altered, put
    // back and committed. The beam runs from 6400 to 12000 then, which are 5600, cut at the far
    // column only.
    db_point_s end = *Db().Get<db_point_s>(Db().Get<db_part_s>(goes)->start);
    end.p.x = 6400;
    EXPECT_TRUE(Db().Update(end) && models().CommitChanges());
    EXPECT_NEAR(models().GetLength(stays), length, 0.01);
    EXPECT_NEAR(models().GetLength(goes), 5600 - atOneEnd, 0.01);
    for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(models().GetJointStatus(id), 0);
    const auto plates = std::ranges::count_if(Db().Ids(DB_PART), [](int id) { return Db().Get<db_part_s>(id)->name == "END PLATE"; });
    // Two plates at the beam that stays and one at the far end of the other.
    EXPECT_EQ(plates, 3) << "nothing is left of it at its old column";
}

// The last frame of a row is moved on by a bay, and the gap is filled with new members.
// Connections that lost their partner, ones that moved along and new ones meet at the same places.
// In the end there may be just one at each place, and all have to be sound.
TEST_F(ConnectedFloor, OneBayMoreHasOneSoundConnectionAtEachPlace) {
    const auto connect = [] {
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    };
    const auto idsText = [](const Ids_t& ids) {
        std::string text = "objects";
        for (const int id : ids) text += " " + std::to_string(id);
        return text;
    };
    for (const bool withItsBay : {false, true}) {  // the last frame goes on alone, or with the members of its bay
        system.NewModel(withItsBay ? "whole bay" : "frame");
        Columns("HEA200", 0, 4000, "0,0 0,5000 0,10000");
        Beams("RAFTER", "IPE330", "100,0,3900 4500,0,3900 100,5000,3900 4500,5000,3900 100,10000,3900 4500,10000,3900");
        const Ids_t frames = Db().Ids(DB_PART);
        Beams("EAVES", "IPE200", "0,0,3500 0,5000,3500 0,5000,3500 0,10000,3500");
        Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
        Beams("PURLIN", "IPE140", "3000,0,3900 3000,5000,3900 3000,5000,3900 3000,10000,3900");
        const Ids_t all = Db().Ids(DB_PART);
        connect();

        // The first six parts are three columns and three rafters. With the bay the last two
        // frames go, and with them number 7, the second eaves beam, and number 9, the second
        // purlin. Without it the last column and rafter go alone and leave the beams of their bay
        // behind.
        const Ids_t goesOn = withItsBay ? Ids_t{frames[1], frames[2], frames[4], frames[5], all[7], all[9]} : Ids_t{frames[2], frames[5]};
        Play(idsText(goesOn) + "\naction MoveTranslate\nset Move dy 5000\nexpect \"could not be built\"\npush Move dia_move_apply\n" +
             "push Move dia_move_ok");
        // Where a frame is missing and where the next one stands. With the bay, the frames of 5000
        // and 10000 now stand at 10000 and 15000, so 5000 is empty. Without it, 10000 is.
        const std::string gap = withItsBay ? "5000" : "10000", next = withItsBay ? "10000" : "15000";
        Columns("HEA200", 0, 4000, "0," + gap);
        Beams("PURLIN", "IPE140", "3000," + gap + ",3900 3000," + next + ",3900");
        Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("RAFTER", "IPE330", "100," + gap + ",3900 4500," + gap + ",3900");
        Beams("EAVES", "IPE200", "0," + gap + ",3500 0," + next + ",3500");
        connect();
        for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(models().GetJointStatus(id), 0) << model::objects::ReasonOfStatus(id);
        EXPECT_EQ(Db().Count(DB_PART), 14u + 4 + 6) << "four rafters and three eaves beams have an end plate at each end on a column";
        EXPECT_EQ(Clashes(), "");
    }
}

// Two purlins end on the rafter at 4000, so its connections are made for a joint. The rafter is
// copied with them to 8000, where a single purlin passes. The copied connections have to make do
// with one member there and give it its four bolts once.
TEST_F(ConnectedFloor, ARafterThatIsCopiedFromAJointOfPurlinsIsBoltedOnceToOneThatPasses) {
    Beams("RAFTER", "IPE330", "0,0,3000 6000,0,3000 0,4000,3000 6000,4000,3000 0,12000,3000 6000,12000,3000");
    const int inner = Db().Ids(DB_PART).at(1);
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "IPE140", "3000,0,3000 3000,4000,3000 3000,4000,3000 3000,12000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    std::string selected = "objects " + std::to_string(inner);  // with its connections
    for (const int id : models().GetComponents(inner)) selected += " " + std::to_string(id);
    Play(selected + "\naction CopyTranslate\nset Copy dy 4000\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    size_t bolts = 0;
    for (const int id : Db().Ids(DB_SCREW)) bolts += model::objects::BoltPoints(*Db().Get<db_bolt_s>(id)).size();
    EXPECT_EQ(bolts, 2u + 4 + 2 + 4) << "at the end of a purlin, at their joint, at the other end, and where one passes";
    EXPECT_EQ(Clashes(), "");
}

// The column is moved out by 1200, and the rafter is lengthened with it to 7200. A purlin at 6900
// lies on that new piece, beyond the old end at 6000. It has to be found there like the one at
// 3000.
TEST_F(ConnectedFloor, APurlinIsBoltedWhereARafterHasFollowedItsColumn) {
    Columns("HEA160", 0, 3100, "0,0 6000,0");
    const int column = models().db_last_object_id(DB_PART);
    Beams("RAFTER", "IPE240", "0,0,3000 6000,0,3000");
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    Play(connect + "\nobjects " + std::to_string(column) +
         "\naction MoveTranslate\nset Move dx 1200\npush Move dia_move_apply\npush Move dia_move_ok");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "IPE140", "3000,-3000,3000 3000,3000,3000 6900,-3000,3000 6900,3000,3000");
    Play(connect);
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}, {141, 2}}));
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedFloor, RaftersHaveOneGaugeWhetherPurlinsEndOnThemOrPass) {
    Beams("RAFTER", "IPE240", "0,0,3000 6000,0,3000 0,4000,3000 6000,4000,3000 0,8000,3000 6000,8000,3000 0,12000,3000 6000,12000,3000");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "IPE140", "3000,0,3000 3000,4000,3000 3000,4000,3000 3000,12000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    for (const int id : Db().Ids(DB_SCREW))
        for (const Vector_c& p : model::objects::BoltPoints(*Db().Get<db_bolt_s>(id)))
            EXPECT_NEAR(std::abs(p.y - 4000 * std::round(p.y / 4000)), 32.5, 0.01);
}

// The rafters fall away from the columns at right angles to the brace. A box round such a rafter
// reaches far lower than the rafter does at the column, and a gusset that kept clear of the box
// would grow long for nothing. So its width is limited to less than 300.
TEST_F(ConnectedFloor, AGussetKeepsClearOfASlopingRafterWhereThatIs) {
    Columns("HEA240", 0, 4900, "0,0 0,6000");
    Beams("LEAN", "IPE240", "0,0,4200 6000,0,3600 0,6000,4200 6000,6000,3600");
    LieInTheMiddle();
    Beams("BRACE", "L70*70*7", "0,0,200 0,6000,4480");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 2}, {101, 2}}));
    for (const int id : Db().Ids(DB_PART)) {
        geometry::Extrema_c box;
        if (Db().Get<db_part_s>(id)->name != "GUSSET" || !models().GetExtrema(id, 0, box)) continue;
        EXPECT_LT(box.max.y - box.min.y, 300) << "as at the foot of the column";
    }
}

// The upper gusset has to be cut for a beam that stands beside it, and only for as long as it is
// there. Its size is taken without the beam, with it, after its removal and with it again, and the
// pairs have to match.
TEST_F(ConnectedFloor, AGussetKeepsClearOfTheBeamsThatAreThere) {
    const auto columnsAndBrace = [] {
        Columns("HEA160", 0, 3750, "0,0 0,3500 0,7000");
        LieInTheMiddle();
        Beams("BRACE", "L60*60*6", "0,0,200 0,3500,3570");
    };
    const auto lowerBeam = [] {
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("LOWER", "IPE160", "0,3500,3250 0,7000,3250");
        return models().db_last_object_id(DB_PART);
    };
    // Gives the size of the upper gusset as text, so that two states can be compared and a failure
    // shows both. The one at the foot is left out, because it ends below 1000.
    const auto upperGusset = [] {
        geometry::Extrema_c highest;
        for (const int id : Db().Ids(DB_PART)) {
            geometry::Extrema_c box;
            if (Db().Get<db_part_s>(id)->name == "GUSSET" && models().GetExtrema(id, 0, box) && box.max.z > 1000) highest = box;
        }
        return tools::FormatText("%.0f x %.0f", highest.max.y - highest.min.y, highest.max.z - highest.min.z);
    };
    columnsAndBrace();
    Connect();
    const std::string alone = upperGusset();
    system.NewModel("with the beam");
    columnsAndBrace();
    const int beam = lowerBeam();
    Connect();
    const std::string beside = upperGusset();
    EXPECT_NE(beside, alone);
    Play("objects " + std::to_string(beam) + "\naction DeleteSelected");
    EXPECT_EQ(upperGusset(), alone);
    const int next = lowerBeam();
    Connect();
    EXPECT_EQ(upperGusset(), beside);
    EXPECT_EQ(Clashes(), "");
    // All but the new beam and the parts that connections have made, which come along with their
    // connections.
    Ids_t others = Db().Ids(DB_PART);
    std::erase_if(others, [next](int id) { return id == next || Db().Find(id)->father; });
    {
        // The bracket joins both changes into one, and the block around it ends that before the
        // gusset is measured. The beam is deleted while all the rest moves away from it, and the
        // gusset must not look for it at either place.
        const model::ChangeBracket bracket;  // as a program changes both at once
        models().DeleteObject(next);
        models().MoveObjects(others, {0, 2000, 0});
    }
    EXPECT_EQ(upperGusset(), alone);
}

// Two gratings meet over the middle of the beam, edge to edge or with a joint of 4 mm. An end
// plate that stood up into the joint would touch neither in thought, but stand in both. It has to
// stay below them, and that also if the gratings are laid after the connection was made.
TEST_F(ConnectedFloor, EndPlatesStandInNoneOfTheGratingsThatMeetOnTheirBeam) {
    for (const auto& [joint, isLaidLast] : {std::pair(0, false), {4, false}, {4, true}}) {
        system.NewModel("joint of " + std::to_string(joint) + (isLaidLast ? ", last" : ""));
        Columns("HEA180", 0, 3000, "0,0 5000,0");
        Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
        Beams("BEAM", "IPE300", "0,0,3000 5000,0,3000");
        if (isLaidLast) Connect();
        Play(
            "action ContourPlateProperties\nset contour_plate_dialog profile PL30\nset contour_plate_dialog position_depth Front\n"
            "push contour_plate_dialog ok");
        for (const int side : {1, -1}) {
            // Half of the joint lies on each side of the beam's line: with a joint of 4 the near
            // edges are at 2 and -2, with 0 both are at 0. The far edges are 1000 away.
            const std::string near = "," + std::to_string(side * joint / 2) + ",3000", far = "," + std::to_string(side * 1000) + ",3000";
            Play("action CreateContourPlate");
            Type("2" + near + " 4998" + near + " 4998" + far + " 2" + far + " 2" + near);
        }
        if (!isLaidLast) Connect();
        EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
        EXPECT_EQ(Clashes(), "");
    }
}

// Connections from before the floor was heeded lack the mark for it, and may clash with what lies
// on them. A mere change of the floor's group must not make them run again, because that would
// alter a model that somebody has finished. The clash has to stay just as it was.
TEST_F(ConnectedFloor, AnotherColourOfItsFloorLeavesTheConnectionsOfAnOlderModel) {
    Columns("HEA180", 0, 3000, "0,0 5000,0");
    Play("action PartProperties\nset part_attrib rotation Top\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("BEAM", "IPE300", "0,0,3000 5000,0,3000");
    const int beam = Db().Ids(DB_PART).back();
    Connect();
    Play(
        "action ContourPlateProperties\nset contour_plate_dialog profile PL30\nset contour_plate_dialog position_depth Front\n"
        "push contour_plate_dialog ok\naction CreateContourPlate");
    Type("2,-1000,3000 4998,-1000,3000 4998,1000,3000 2,1000,3000 2,-1000,3000");
    // Taking the mark away turns the new connections into such old ones. It has to happen after
    // the floor was laid, since that is what sets them to it.
    for (const int id : Db().Ids(DB_JOINT)) Db().SetAttribute(id, "__floor", std::nullopt);  // they didn't heed what was laid later
    Play("objects " + std::to_string(beam) +
         "\naction PartProperties\npush part_attrib all_values\nset part_attrib profile_enable 1\n"
         "set part_attrib profile IPE270\npush part_attrib modify\npush part_attrib cancel");
    const std::string stored = Clashes();
    EXPECT_NE(stored, "");
    Play(
        "action SelectAll\naction ContourPlateProperties\npush contour_plate_dialog all_values\nset contour_plate_dialog group_enable 1\n"
        "set contour_plate_dialog part_group 9\npush contour_plate_dialog modify\npush contour_plate_dialog cancel");
    EXPECT_EQ(Clashes(), stored);
}

// The end of a brace is moved along its column and then to another one. Wherever it still meets
// the first, the gusset follows. When it goes beyond to the next column, the old connection has to
// fail and release it, and to hold it again when it returns.
TEST_F(ConnectedFloor, ABraceIsHeldWhereverItMeetsItsColumnButNotBeyond) {
    Columns("HEA200", 0, 5000, "0,0 6000,0 9000,0");
    LieInTheMiddle();
    Beams("BRACE", "L80*80*8", "0,0,500 6000,0,3500");
    const int brace = models().db_last_object_id(DB_PART);
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    const int joint = Db().Ids(DB_JOINT).at(1), end = Db().Get<db_part_s>(brace)->end;
    // Sets the brace's end to a new place in the plane of the frame and gives the length that
    // results after all connections have followed.
    const auto lengthTo = [&](double x, double z) {
        db_point_s point = *Db().Get<db_point_s>(end);
        point.p = {x, 0, z};
        EXPECT_TRUE(Db().Update(point) && models().CommitChanges());
        return models().GetLength(brace);
    };
    // The line is 6708.2 long, and half of what is missing from it is what one gusset takes away.
    const double length = models().GetLength(brace), atOneEnd = (std::hypot(6000, 3000) - length) / 2;
    for (const char* dx : {"80", "-80"}) {
        Play("objects " + std::to_string(brace) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx " + dx +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
        EXPECT_EQ(models().GetJointStatus(joint), 0);
    }
    EXPECT_NEAR(models().GetLength(brace), length, 0.01);
    lengthTo(6000, 4600);
    EXPECT_EQ(models().GetJointStatus(joint), 0);
    // At the far column nothing holds the brace yet, so only its lower end is short. The slope has
    // changed and with it the gusset at the foot, hence the 30 mm of tolerance.
    EXPECT_NEAR(lengthTo(9000, 5000), std::hypot(9000, 4500) - atOneEnd, 30);
    EXPECT_EQ(models().GetJointStatus(joint), 2);
    EXPECT_NEAR(lengthTo(6000, 3500), length, 0.01);
    EXPECT_EQ(models().GetJointStatus(joint), 0);
    models().TakeFailedComponents();
}

// Numbering gives equal parts one number, so it shows whether rounding has made plates differ. Six
// like bays stand round a hexagon, every other one drawn from the other end. Beams, braces and
// plates may have one number for each name; gussets have two, since the lower and the upper one
// differ.
TEST_F(ConnectedFloor, EqualBaysHaveEqualPlatesWhereverTheyStand) {
    for (const char* profile : {"L80*80*8", "SHS80*5", "UPE100", "CHS88.9*5"}) {
        system.NewModel(std::string("bays with ") + profile);
        for (int bay = 0; bay < 6; ++bay) {  // around a hexagon, every other one mirrored
            // Each plane after the first is given in the plane before it. From the origin at
            // 7003.5,0.7 the x axis goes by 500 and 866.0254, which is 60 degrees, so six bays
            // close the ring. The odd origin keeps the coordinates away from round numbers.
            Play(std::string("action WorkPlaneByThreePoints\n") +
                 (bay ? "keyin 7003.5,0.7,0\nkeyin 7503.5,866.7254,0\nkeyin 6137.4746,500.7,0"
                      : "keyin 4000,0,0\nkeyin 5000,0,0\nkeyin 4000,1000,0"));
            const std::string from = bay % 2 ? "5000,0" : "0,0", to = bay % 2 ? "0,0" : "5000,0";
            Columns("HEA200", 0, 4300, from + ' ' + to);
            LieInTheMiddle();
            Beams("BEAM", "IPE240", from + ",4000 " + to + ",4000");
            Beams("BRACE", profile, from + ",200 " + to + ",4000");
        }
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        Play("action SelectAll\naction NumberModified");
        std::map<std::string, std::set<int>> marks;
        for (const int id : Db().Ids(DB_PART)) {
            const auto& part = *Db().Get<db_part_s>(id);
            marks[part.name].insert(part.number.number);
        }
        for (const auto& [name, numbers] : marks) EXPECT_EQ(numbers.size(), name == "GUSSET" ? 2u : 1u) << name << " at " << profile;
    }
}

// Bolt sizes are chosen in steps, and a place that lies just between two may be rounded either way
// by a tiny error in the coordinates. The second pair stands far from the origin, where such
// errors are larger. Both have to get bolts of 12.
TEST_F(ConnectedFloor, EqualPurlinsHaveEqualBoltsWhereverTheyLie) {  // half of a step is no less a little farther on
    LieInTheMiddle();
    for (const auto& [x, y, end] : {std::tuple(0, 800, 0), {8100, 4000, 3100}}) {
        Beams("BRACKET", "HEA180", tools::FormatText("%d,%d,3000 %d,%d,3000", x, end, x, end + 1500));
        Beams("PURLIN", "UPE80", tools::FormatText("%d,%d,3125.5 %d,%d,3125.5", x - 500, y, x + 500, y));
    }
    Connect();
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 2}}));
    for (const int id : Db().Ids(DB_SCREW)) EXPECT_EQ(Db().Get<db_bolt_s>(id)->size, 12);
}

// Purlins whose heights differ by a tenth of a millimetre would give grips just above or below a
// limit. The lengths are gathered in a set, so the comparison says at once that there is only one,
// and that it is 35.
TEST_F(ConnectedFloor, PurlinsThatLieATenthOfAMillimetreAsideHaveTheBoltsOfTheOthers) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("RAFTER", "IPE180", "0,0,3000 6000,0,3000");
    LieInTheMiddle();
    Beams("PURLIN", "UPE80", "1000,-1000,3040 1000,1000,3040 2000,-1000,3039.9 2000,1000,3039.9 3000,-1000,3040.1 3000,1000,3040.1");
    Connect();
    std::set<double> lengths;
    for (const int id : Db().Ids(DB_SCREW))
        for (const auto& place : models().GetBoltPositions(id, nullptr)) lengths.insert(place.length);
    EXPECT_EQ(lengths, (std::set<double>{35}));
}

// Two equal frames, of which only the first has a purlin on its bracket, right where the gusset of
// the rod belongs. The gusset is made beside its line, and that has to be told there. The second
// frame shows that the same rod without a purlin has nothing to tell.
TEST_F(ConnectedFloor, AGussetThatAPurlinDrivesFromTheLineOfItsBraceIsTold) {
    LieInTheMiddle();
    Columns("HEA200", 0, 5000, "0,0 0,4000");
    Beams("BRACKET", "HEA140", "0,0,3000 1800,0,3000 0,4000,3000 1800,4000,3000");
    Beams("ROD", "D20", "0,0,3700 1550,0,3000 0,4000,3700 1550,4000,3000");
    Beams("PURLIN", "UPE80", "1200,-1000,3106.5 1200,1000,3106.5");
    Connect();
    std::multiset<std::string> told;
    // The rest of the sentence holds numbers, so only its first 44 characters are compared. The
    // erase takes out the empty texts of all connections without a reason.
    for (const int id : Db().Ids(DB_JOINT)) told.insert(model::objects::ReasonOfStatus(id).substr(0, 44));
    told.erase("");
    EXPECT_EQ(told, (std::multiset<std::string>{"PURLIN stands where the gusset should be, so"}));
}

// The rod passes under a joist with 15 mm to spare, far from its own ends. A gusset that had to
// keep clear of all that the rod passes would slide along it to there. So how far a gusset reaches
// from the rod's end is limited.
TEST_F(ConnectedFloor, AGussetKeepsItsPlaceWhateverTheBracePassesFartherOn) {
    Play("action PartProperties\nset part_attrib position_depth Behind\npush part_attrib ok");
    Beams("GIRDER", "IPE450", "0,0,3000 0,9000,3000 7500,0,3000 7500,9000,3000");
    Beams("JOIST", "IPE300", "0,1800,3000 7500,1800,3000");
    Play("action PartProperties\nset part_attrib position_depth Middle\npush part_attrib ok");
    Beams("ROD", "D20", "0,450,2675 7500,8550,2675");  // 15 mm below the joist
    Connect();
    double farthest = 0;  // from the end of the rod
    for (const int id : Db().Ids(DB_PART)) {
        geometry::Extrema_c box;
        if (Db().Get<db_part_s>(id)->name != "GUSSET" || !models().GetExtrema(id, 0, box)) continue;
        // A gusset belongs to one of the ends at y 450 and 8550. The smaller of the two distances
        // is its reach from its own end, and the largest of these over all gussets counts.
        farthest = std::max(farthest, std::min(box.max.y - 450, 8550 - box.min.y));
    }
    EXPECT_LT(farthest, 400);
    EXPECT_EQ(Clashes(), "");
}

// In one model there are plates of five kinds. One of each is made 25 mm thick, and what ends at
// it has to give way by the difference: the beams, the braces and the tubes with their lugs. The
// clash check at the end shows whether any was left in its old place.
TEST_F(ConnectedFloor, WhatRestsOnAPlateEndsAtItWhenItIsMadeThicker) {
    Columns("HEA200", 0, 4000, "0,0 6000,0");
    Columns("CHS193.7*8", 0, 4000, "0,4000 6000,4000");
    LieInTheMiddle();
    Beams("BEAM", "IPE240", "0,0,3500 3000,0,3500 3000,0,3500 6000,0,3500 0,4000,3500 6000,4000,3500");
    Beams("BRACE", "L80*80*8", "0,0,200 6000,0,3000");
    Beams("ROD", "CHS76.1*5", "0,4000,200 6000,4000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    std::set<std::string> changed;
    for (const int id : Db().Ids(DB_PART)) {
        const auto& part = *Db().Get<db_part_s>(id);
        // The order matters: only plates get as far as the insert, so the set holds their names
        // alone. The insert fails for a name that was there, which leaves one changed plate for
        // each name.
        if (!part.profile.starts_with("PL") || !changed.insert(part.name).second) continue;
        const size_t width = part.profile.find('*');
        const bool isBar = width != std::string::npos;
        const std::string dialog = isBar ? "part_attrib" : "contour_plate_dialog",
                          profile = "PL25" + (isBar ? part.profile.substr(width) : "");
        Play("objects " + std::to_string(id) + "\naction " + (isBar ? "PartProperties" : "ContourPlateProperties") + "\npush " + dialog +
             " all_values\nset " + dialog + " profile " + profile + "\npush " + dialog + " modify\npush " + dialog + " cancel");
        EXPECT_EQ(Db().Get<db_part_s>(id)->profile, profile);
    }
    EXPECT_EQ(changed, (std::set<std::string>{"END PLATE", "FIN PLATE", "GUSSET", "LUG", "SPLICE PLATE"}));
    Components();
    EXPECT_EQ(Clashes(), "");
}

// The beam passes over the head of the column, along its web or across it. The column is shifted
// below it by small steps, so that the bolts have to find their place anew between beam and
// column. At each step there must be one kind of connection and no clash.
TEST_F(ConnectedFloor, ABeamKeepsItsBoltsWhenAColumnBelowItIsMovedAside) {
    const struct {
        const char *beam, *aside;
        std::vector<int> places;
    } cases[] = {{"0,-200,5150 0,6200,5150", "dx", {20, 30, 60}}, {"-200,0,5150 6200,0,5150", "dy", {-10, 15}}};
    for (const auto& [beam, aside, places] : cases) {
        system.NewModel(std::string("aside by ") + aside);
        Columns("HEB200", 0, 5000, "0,0");
        const int column = models().db_last_object_id(DB_PART);
        LieInTheMiddle();
        Beams("CRANE BEAM", "HEB300", beam);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        int before = 0;
        for (const int place : places) {
            // The places are counted from the beginning, but a move goes from the last one. The
            // exchange gives the old place and keeps the new one, so 20, 30, 60 become moves by
            // 20, 10 and 30, and -10, 15 become -10 and 25.
            Play("objects " + std::to_string(column) + "\naction MoveTranslate\npush Move dia_move_clear\nset Move " + aside + ' ' +
                 std::to_string(place - std::exchange(before, place)) + "\npush Move dia_move_apply\npush Move dia_move_ok");
            EXPECT_EQ(Components().size(), 1u) << aside << place;
            EXPECT_EQ(Clashes(), "") << aside << place;
        }
    }
}

// The beam runs at 45 degrees, so the post's bolts can't be set along the axes of the model. A
// round post has no direction of its own and has to take that of the beam.
TEST_F(ConnectedFloor, ARoundPostIsBoltedToABeamThatRunsAskew) {
    LieInTheMiddle();
    Beams("BEAM", "IPE160", "0,0,3000 4000,4000,3000");
    Beams("POST", "CHS88.9*5", "2000,2000,3080 2000,2000,5000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{141, 1}}));
    EXPECT_EQ(Clashes(), "");
}

// The two halves of the upper chord meet at the ridge and are bolted in both cases. If the lower
// chord runs through, the truss leaves the workshop in one piece, and so those bolts are put in
// there. If it is divided as well, there are two groups, and both belong to the site.
TEST_F(ConnectedFloor, BoltsBelongToTheWorkshopWhereTheTrussComesWhole) {
    for (const bool isWhole : {true, false}) {
        system.NewModel(isWhole ? "whole" : "in halves");
        LieInTheMiddle();
        Beams("TOP", "SHS120*5", "-300,0,2950 6000,0,4000 12300,0,2950 6000,0,4000");
        Beams("BOTTOM", "SHS120*5", isWhole ? "-200,0,1000 12200,0,1000" : "-200,0,1000 6000,0,1000 12200,0,1000 6000,0,1000");
        Beams("POST", "SHS80*5", "0,0,1000 0,0,3000 4000,0,1000 4000,0,3666 8000,0,1000 8000,0,3666 12000,0,1000 12000,0,3000");
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        const Ids_t bolts = Db().Ids(DB_SCREW);
        EXPECT_EQ(bolts.size(), isWhole ? 1u : 2u);
        for (const int id : bolts) EXPECT_EQ(Db().Get<db_bolt_s>(id)->assemblyType, int(isWhole));
    }
}

// A plate at a round tube has to begin at its surface and neither stand in it nor leave a gap for
// the weld. The tolerance covers a place from just inside that surface to 0.03 mm outside it.
TEST_F(ConnectedFloor, FinPlatesEndAtTheSurfaceOfRoundTubes) {
    constexpr double radius = 193.7 / 2;
    Columns("CHS193.7*8", 0, 4000, "0,0");
    LieInTheMiddle();
    Beams("BEAM", "IPE240", "0,0,3000 4000,0,3000 0,0,3000 0,4000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    for (const int id : Db().Ids(DB_PART)) {
        geometry::Extrema_c box;
        if (Db().Get<db_part_s>(id)->name != "FIN PLATE" || !models().GetExtrema(id, 0, box)) continue;
        // The distance from the column's axis to the nearest point of the plate's box. Where the
        // box spans the axis, both differences are negative and the 0 counts. A plate from x 96.86
        // to 200 that spans y from -5 to 5 gives 96.86.
        const double nearest = std::hypot(std::max({box.min.x, -box.max.x, 0.0}), std::max({box.min.y, -box.max.y, 0.0}));
        EXPECT_NEAR(nearest, radius + 0.01, 0.02);
    }
}

// The channel hangs below the beam, its upper end at 2920, which is the underside of an IPE160
// with its middle at 3000. Its web doesn't lie in the middle of the profile, so the plate has to
// be set where the web is. The connection is ordered by hand, since the fin plate is what is to be
// tried.
TEST_F(ConnectedFloor, AChannelHangsOnAFinPlateWhereverItsWebMeetsTheBeam) {
    LieInTheMiddle();
    Beams("BEAM", "IPE160", "0,0,3000 3000,0,3000");
    Play("action PartProperties\nset part_attrib position_depth Behind\nset part_attrib rotation Front\npush part_attrib ok");
    Beams("HANGER", "UPE240", "1500,0,2920 1500,0,1000");
    const Ids_t parts = Db().Ids(DB_PART);
    Play("callback acmd_set_current_joint_type 146\nrun acmd_create_joint \"\" obj#" + std::to_string(parts[0]) + " obj#" +
         std::to_string(parts[1]));
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 1}}));
    EXPECT_EQ(Clashes(), "");
}

// The second diagonal runs from 1700 to 2300 and so through the post at 2000, as if it had been
// left from an earlier draft. The first one ends before that post. At least one connection has to
// tell the crossing; how many do isn't fixed.
TEST_F(ConnectedFloor, AForgottenDiagonalThatCrossesAPostIsTold) {
    LieInTheMiddle();
    Beams("CHORD", "SHS120*5", "-300,0,1500 4300,0,1500 -300,0,3000 4300,0,3000");
    Beams("POST", "SHS80*5", "0,0,1500 0,0,3000 2000,0,1500 2000,0,3000 4000,0,1500 4000,0,3000");
    Beams("DIAGONAL", "SHS60*4", "100,0,3000 1900,0,1500 1700,0,3000 2300,0,1500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    int told = 0;
    for (const int id : Db().Ids(DB_JOINT)) told += model::objects::ReasonOfStatus(id).find("Two members cross") != std::string::npos;
    EXPECT_GT(told, 0);
}

// Open profiles need fin plates at tubes, and tubes are welded to each other directly. Four beams
// with two ends make eight plates and eight groups of bolts. The tube between the columns adds two
// welds and the purlin that crosses it one, which gives eleven connections and eleven welds.
TEST_F(ConnectedFloor, BeamsGetFinPlatesOnTubesAndTubesAreWeldedToEachOther) {
    LieInTheMiddle();
    Columns("SHS200*8", 0, 4000, "0,0 0,6000 6000,6000");
    Columns("CHS193.7*8", 0, 4000, "6000,0");
    Beams("SMALL", "IPE120", "0,0,3000 6000,0,3000");
    Beams("CHANNEL", "UPN200", "0,6000,3000 6000,6000,3000");
    Beams("SKEW", "IPE200", "0,6000,3600 6000,0,3800");
    Beams("TUBE", "RHS200*120*8", "0,0,3500 0,6000,3500");
    Beams("PURLIN", "SHS80*5", "-500,3000,3640 500,3000,3640");
    Beams("WITH ROUND ROOTS", "HEA160", "0,6000,2000 6000,6000,2000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 11}}));
    EXPECT_EQ(Db().Count(DB_SCREW), 8u);
    EXPECT_EQ(Db().Count(DB_WELDING), 11u);
    for (const int id : Db().Ids(DB_WELDING)) {
        const auto& weld = *Db().Get<db_weld_s>(id);
        // The secondary part of the weld tells the two kinds apart. A plate has seams of equal
        // size on both sides, while a tube is welded all round, and its second seam is 0.
        const bool isPlate = Db().Get<db_part_s>(weld.secondary)->name == "FIN PLATE";
        EXPECT_EQ(weld.around, isPlate ? 0 : 1);
        EXPECT_EQ(weld.seams[1].size, isPlate ? weld.seams[0].size : 0) << "a plate on its edge is welded on both sides";
    }
    EXPECT_EQ(Clashes(), "");
}

// One truss in several shapes: level, sloping, lying flat, round, without posts, and drawn with or
// without room at its nodes. All its members have to be welded into one assembly. It has to stay
// so when it is connected again, when a chord is moved and when a post is.
TEST_F(ConnectedFloor, ATrussOfTubesIsOneAssemblyWithoutClashes) {
    const struct {
        const char *name, *chord, *post, *diagonal;
        double slope, beyond, off;  // the chords' angle, how far they run on, and the diagonals' ends from the nodes
        bool isFlat = false;        // it lies, as a wind girder does
    } cases[] = {{"level, with room at the nodes", "SHS120*5", "SHS80*5", "SHS60*4", 0, 100, 60},
                 {"all drawn to the nodes", "SHS120*5", "SHS80*5", "SHS60*4", 0, 0, 0},
                 {"on a slope", "RHS160*80*6", "RHS80*40*4", "SHS40*4", 12, 100, 0},
                 {"round", "CHS139.7*6.3", "CHS76.1*4", "CHS60.3*4", 0, 100, 0},
                 {"without posts", "CHS139.7*6.3", "", "CHS76.1*4", 12, 300, 0},
                 {"flat", "SHS120*5", "SHS80*5", "SHS60*4", 0, 100, 60, true},
                 {"flat and drawn to the nodes", "SHS120*5", "SHS80*5", "SHS60*4", 0, 0, 0, true}};
    for (const auto& c : cases) {
        system.NewModel(c.name);
        LieInTheMiddle();
        // Turns a place in the truss into space: along the chord and up from the lower one. A
        // truss on a slope is turned about its beginning at 3000, and a flat one has its height
        // laid along y. The space at the end lets places be strung together.
        const auto place = [turn = c.slope * std::numbers::pi / 180, isFlat = c.isFlat](double along, double up) {
            if (isFlat) return tools::FormatText("%.4f,%.4f,3000 ", along, up);
            return tools::FormatText("%.4f,0,%.4f ", along * std::cos(turn) - up * std::sin(turn),
                                     3000 + along * std::sin(turn) + up * std::cos(turn));
        };
        Beams("CHORD", c.chord, place(-c.beyond, 0) + place(6000 + c.beyond, 0) + place(-c.beyond, 2000) + place(6000 + c.beyond, 2000));
        const int chord = models().db_last_object_id(DB_PART);
        std::string posts, diagonals;
        // Each panel is 2000 long. With posts one diagonal crosses it from top to bottom, drawn
        // short of the nodes by off. Without them two diagonals fill it: down to the middle of the
        // panel and up again.
        for (int x = 0; x <= 6000; x += 2000) {
            posts += place(x, 0) + place(x, 2000);
            if (x < 6000) diagonals += place(x + c.off, 2000) + place(x + (*c.post ? 2000 : 1000) - c.off, 0);
            if (x < 6000 && !*c.post) diagonals += place(x + 1000, 0) + place(x + 2000, 2000);
        }
        if (*c.post) Beams("POST", c.post, posts);
        Beams("DIAGONAL", c.diagonal, diagonals);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        const auto check = [&](const std::string& when) {
            // The map is sorted by number, so its first entry being 146 means that no component
            // with a smaller number, such as 101 or 141, was made in the truss.
            EXPECT_EQ(Components().begin()->first, 146) << c.name << when;
            EXPECT_EQ(Clashes(), "") << c.name << when;
            for (const int id : Db().Ids(DB_PART))
                EXPECT_EQ(models().GetAssemblyOf(id), models().GetAssemblyOf(chord)) << c.name << when << ", part " << id;
        };
        check("");
        // Connecting again must find all nodes held. If members were joined to each other in a
        // second way now, the number would grow.
        const size_t joints = Db().Count(DB_JOINT);
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        EXPECT_EQ(Db().Count(DB_JOINT), joints) << c.name;
        check(" once more");
        Play("objects " + std::to_string(chord) +
             "\naction MoveTranslate\nset Move dz 10\npush Move dia_move_apply\npush Move dia_move_ok");
        check(" and higher");
        if (!*c.post || c.slope != 0) continue;
        const auto isPost = [](int id) { return Db().Get<db_part_s>(id)->name == "POST"; };
        const Ids_t parts = Db().Ids(DB_PART);
        // The second post is moved along, so that its nodes no longer match those of the
        // diagonals. The move dialog still holds the 10 mm of the move before, which is why it is
        // cleared here. The parts are kept in a list of their own, in which the search and the
        // step to the next one go.
        Play("objects " + std::to_string(*std::next(std::ranges::find_if(parts, isPost))) +
             "\naction MoveTranslate\npush Move dia_move_clear\nset Move dx 100\npush Move dia_move_apply\npush Move dia_move_ok");
        check(", a post aside");
    }
}

// A post and a diagonal share a node, and the post is cut for the diagonal. Its length has to
// depend on what is there now: shorter while the diagonal needs the room, also if that one's
// connections are made anew, and whole again when it is deleted. An undo has to bring the cut
// back.
TEST_F(ConnectedFloor, APostReachesItsChordAgainWhenTheDiagonalThatCutItIsGone) {
    const std::string connect = "action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    LieInTheMiddle();
    Beams("CHORD", "SHS150*8", "0,0,3000 6000,0,7000 0,0,2500 6000,0,2500");
    Beams("POST", "SHS80*5", "3600,0,2500 3600,0,5400");
    const int post = models().db_last_object_id(DB_PART);
    Play(connect);
    const double whole = models().GetLength(post);
    Beams("DIAGONAL", "SHS80*5", "5300,0,2500 3600,0,5400");
    const int diagonal = models().db_last_object_id(DB_PART);
    Play(connect);
    EXPECT_EQ(Clashes(), "");
    const double cut = models().GetLength(post);
    // The comparisons further down would say nothing if the post had never been cut, so this has
    // to hold first.
    ASSERT_LT(cut, whole - 10);

    for (const int id : Db().Ids(DB_JOINT))  // made anew, it needs the room again
        if (std::ranges::count(Db().Get<db_joint_c_tag>(id)->secondaries, diagonal)) Play("objects " + std::to_string(id) + "\nkey 46");
    Play(connect);
    EXPECT_EQ(Clashes(), "");
    EXPECT_NEAR(models().GetLength(post), cut, 0.1);

    Play("objects " + std::to_string(diagonal) + "\nkey 46");
    EXPECT_NEAR(models().GetLength(post), whole, 0.1);
    Play("action Undo");
    EXPECT_NEAR(models().GetLength(post), cut, 0.1);
}

// The chords run on beyond the outer posts by 100 or 300 mm. With little beyond, the end of a
// chord is as near to the post as the post's own end, and the two could be taken the wrong way
// round. Three posts at two chords give six sound connections.
TEST_F(ConnectedFloor, PostsOfTubeHoldTheirChordsWhereverTheseEnd) {
    for (const char* beyond : {"100", "300"}) {
        system.NewModel(std::string("beyond ") + beyond);
        LieInTheMiddle();
        const std::string from = std::string("-") + beyond + ",0,", to = std::to_string(4000 + std::atoi(beyond)) + ",0,";
        Beams("CHORD", "HEA120", from + "4200 " + to + "4200 " + from + "2000 " + to + "2000");
        Beams("POST", "SHS60*4", "0,0,2000 0,0,4200 2000,0,2000 2000,0,4200 4000,0,2000 4000,0,4200");
        Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        const Ids_t joints = Db().Ids(DB_JOINT);
        EXPECT_EQ(joints.size(), 6u) << beyond;
        for (const int id : joints) EXPECT_EQ(models().GetJointStatus(id), 0) << beyond << ": " << model::objects::ReasonOfStatus(id);
        EXPECT_EQ(Clashes(), "") << beyond;
    }
}

// The post and two diagonals come together at the chords. What carries the post is read from the
// connections that have it as a secondary, and these have to be both chords and nothing else.
TEST_F(ConnectedFloor, PostsOfATrussEndAtItsChordsNotAtTheDiagonals) {
    LieInTheMiddle();
    Beams("CHORD", "HEA120", "-500,0,3000 4500,0,3000 -500,0,4000 4500,0,4000");
    const std::set<int> chords = {Db().Ids(DB_PART)[0], Db().Ids(DB_PART)[1]};
    Beams("POST", "SHS60*4", "2000,0,3000 2000,0,4000");
    const int post = models().db_last_object_id(DB_PART);
    Beams("DIAGONAL", "SHS60*4", "0,0,4000 2000,0,3000 2000,0,4000 4000,0,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    std::set<int> carriers;
    for (const int id : Db().Ids(DB_JOINT))
        if (const auto joint = Db().Get<db_joint_c_tag>(id); std::ranges::count(joint->secondaries, post)) carriers.insert(joint->main);
    EXPECT_EQ(carriers, chords);
}

// Two trusses stand 4000 apart and are joined by ties and a brace. Each is welded in the workshop,
// but together they would be one assembly if all welds between tubes counted alike. So the chords
// of one have to share an assembly, and the two trusses must not.
TEST_F(ConnectedFloor, BracingBetweenTwoTrussesLeavesEachAnAssemblyOfItsOwn) {
    LieInTheMiddle();
    std::string chords, posts;
    for (const char* y : {",0,", ",4000,"}) {  // more than a lorry can carry
        for (const char* z : {"3000 ", "5000 "}) chords += std::string("-100") + y + z + "4100" + y + z;
        for (const char* x : {"0", "2000", "4000"}) posts += std::string(x) + y + "3000 " + x + y + "5000 ";
    }
    Beams("CHORD", "SHS120*5", chords);
    // Only the four chords exist yet, in pairs: 0 and 1 are the lower and upper one at y 0, and 2
    // and 3 those at y 4000.
    const Ids_t all = Db().Ids(DB_PART);
    Beams("POST", "SHS80*5", posts);
    Beams("TIE", "SHS60*4", "1000,0,3000 1000,4000,3000 3000,0,3000 3000,4000,3000");
    Beams("WIND", "SHS60*4", "1100,0,3000 2900,4000,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    const auto assemblyOf = [&](size_t chord) { return models().GetAssemblyOf(all.at(chord)); };
    EXPECT_EQ(assemblyOf(0), assemblyOf(1));
    EXPECT_EQ(assemblyOf(2), assemblyOf(3));
    EXPECT_NE(assemblyOf(0), assemblyOf(2));
}

// Two tubes meet with a slight bend and are welded. The short pair is about 12 m long and can go
// as one piece, the long pair about 24 m and can't. The weld is made in both cases, but only the
// first makes one assembly.
TEST_F(ConnectedFloor, TheWorkshopWeldsABentTubeAsLongAsALorryCanCarryIt) {
    LieInTheMiddle();
    Beams("SHORT", "SHS200*10", "0,0,3000 6000,0,3000 6000,0,3000 12000,600,3000");
    Beams("LONG", "SHS200*10", "0,9000,3000 12000,9000,3000 12000,9000,3000 24000,9600,3000");
    const Ids_t all = Db().Ids(DB_PART);
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(models().GetAssemblyOf(all.at(0)), models().GetAssemblyOf(all.at(1)));
    EXPECT_NE(models().GetAssemblyOf(all.at(2)), models().GetAssemblyOf(all.at(3)));
}

// A post and a diagonal are held by two chords, which are four connections. When one chord is
// deleted, those at the other have to stay. Connecting again must not join the post and the
// diagonal to each other instead, now that they have lost an end.
TEST_F(ConnectedFloor, TheMembersOfATrussStayOnOneChordWhenTheOtherIsDeleted) {
    LieInTheMiddle();
    Beams("CHORD", "SHS160*8", "0,0,5000 5200,0,5000 0,0,6200 5200,0,6200");
    const int upper = models().db_last_object_id(DB_PART);
    Beams("POST", "SHS60*4", "0,0,5000 0,0,6200");
    Beams("DIAGONAL", "SHS60*4", "0,0,5000 1300,0,6200");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect");
    const auto connections = Db().Count(DB_JOINT);
    EXPECT_EQ(connections, 4u);
    Play("objects " + std::to_string(upper) + "\naction DeleteSelected\naction SelectAll\npush diaAutoConnection connect");
    EXPECT_EQ(Db().Count(DB_JOINT), 2u);
}

// The rafters rise by 2817 in 9000, and the brace follows them, to 4878 at x 6000. It starts at
// the line of a column that is 450 by 250 mm large, so the gusset there has to be moved out of the
// tube.
TEST_F(ConnectedFloor, GussetsOfASlopingRoofKeepOffItsColumns) {
    LieInTheMiddle();
    Columns("RHS450*250*8", 0, 3160, "0,0 0,5000");
    Beams("RAFTER", "HEB280", "0,0,3000 9000,0,5817 0,5000,3000 9000,5000,5817");
    Beams("BRACE", "CHS60.3*5", "0,0,3000 6000,5000,4878");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect");
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedFloor, AGapUnderAWeldIsTold) {
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "0,0,3000 6000,0,3000");
    // The rafter's top is at 3150 and the underside of the tube at 3204 - 50 = 3154. A weld can't
    // bridge these 4 mm, so the size of the gap is told.
    Beams("PURLIN", "SHS100*5", "3000,-1000,3204 3000,1000,3204");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect");
    EXPECT_NE(model::objects::ReasonOfStatus(models().db_last_object_id(DB_JOINT)).find("4 mm away"), std::string::npos);
}

// Two Z purlins overlap by 1000 mm over the rafter in the middle. They can lie in each other only
// if the second is shifted by its sheet of 2 mm, up and aside, which the program has to say first.
// After the move they are bolted together at the ends of the lap and share the bolts on the
// rafter.
TEST_F(ConnectedFloor, PurlinsThatLapOverARafterShareItsBoltsAndAreBoltedWebToWeb) {
    Beams("RAFTER", "IPE300", "0,0,3000 6000,0,3000 0,5000,3000 6000,5000,3000 0,10000,3000 6000,10000,3000");
    Play("action PartProperties\nset part_attrib position_depth Front\npush part_attrib ok");
    Beams("PURLIN", "ZZ200*70*20*2", "3000,-100,3000 3000,5500,3000 3000,4500,3000 3000,10100,3000");
    Play("action SelectAll\naction AutoConnection\nexpect \"up by the thickness of its sheet, 2 mm, and aside\"");
    Play("push diaAutoConnection connect\npush diaAutoConnection close");
    Play("objects " + std::to_string(Db().Ids(DB_PART).back()));  // as advised
    Play("action MoveTranslate\nset Move dx 2\nset Move dz 2\npush Move dia_move_apply\npush Move dia_move_ok");
    EXPECT_EQ(Components()[141], 3);
    std::multiset<size_t> held;
    for (const int id : Db().Ids(DB_SCREW)) held.insert(Db().Get<db_bolt_s>(id)->parts.size());
    EXPECT_EQ(held, (std::multiset<size_t>{2, 2, 2, 2, 3}))
        << "at both ends of the lap, on the outer rafters, and through all on the middle one";
    EXPECT_EQ(Clashes(), "");
}

TEST_F(ConnectedFloor, APurlinThatStandsInItsRafterIsTold) {
    LieInTheMiddle();
    Beams("RAFTER", "IPE300", "0,0,3000 6000,0,3000");
    // Half of the purlin is 60 mm, so its underside is at 3120, while the IPE300 reaches up to
    // 3150. The 30 mm between them are what has to be told.
    Beams("PURLIN", "IPE120", "3000,-1000,3180 3000,1000,3180");  // as for an IPE240
    Play("action SelectAll\naction AutoConnection\nexpect \"reaches 30 mm into it\"\npush diaAutoConnection connect");
}

// Whether ties between two trusses are welded in the workshop or on site can't be seen from the
// drawing, so the setting of component 146 decides. Left as drawn, they belong to the site. Two
// ties with two ends make four welds, which all have to follow the choice.
TEST_F(ConnectedFloor, TiesBetweenTrussesAreWeldedWhereTheUserSays) {
    const std::pair<const char*, bool> places[] = {{"0", false}, {"2", true}, {"1", false}};  // as drawn, in the workshop, on site
    for (const auto& [place, isInShop] : places) {
        system.NewModel(std::string("ties ") + place);
        LieInTheMiddle();
        Beams("CHORD", "SHS120*5", "-100,0,3000 14100,0,3000 -100,2400,3000 14100,2400,3000");
        Beams("TIE", "SHS80*5", "0,0,3000 0,2400,3000 4000,0,3000 4000,2400,3000");
        // Taken before the post is drawn, which keeps that out of the selection, though it stands
        // under a node that is connected.
        const Ids_t chosen = Db().Ids(DB_PART);
        Beams("POST", "SHS80*5", "0,0,0 0,0,3000");  // under the first node, and not selected
        Play("action ComponentCatalog\nactivate ElementCatalogDialog tableElements 5\npush joint_146 welds");
        Play("set joint_146_weld w1_wtype " + std::string(place) + "\npush joint_146_weld weld_OK_button\npush joint_146 OK_button");
        std::string ids;
        for (const int id : chosen) ids += ' ' + std::to_string(id);
        Play("objects" + ids + "\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
        const Ids_t welds = Db().Ids(DB_WELDING);
        EXPECT_EQ(welds.size(), 4u);
        for (const int id : welds) EXPECT_EQ(Db().Get<db_weld_s>(id)->shop, isInShop) << place;
    }
}

// Plates and bolts must not get the phase that is current while connecting, but that of the work
// they belong to. Columns, beams and the moment of connecting each have a phase of their own here,
// and in the end nothing may be in the last.
TEST_F(ConnectedFloor, PlatesAndBoltsAreOfThePhaseInWhichTheyAreErected) {
    enum Phase_e { COLUMNS = 1, BEAMS, CURRENT };
    const auto phases = models().CreatePhaseHandler();
    for (const int phase : {BEAMS, CURRENT}) ASSERT_TRUE(phases->Add()) << phase;
    LieInTheMiddle();
    Columns("HEA200", 0, 4000, "0,0");
    Columns("SHS200*8", 0, 4000, "6000,0");  // gets a fin plate
    phases->SetCurrent(BEAMS);
    Beams("BEAM", "IPE200", "0,0,3000 6000,0,3000");
    phases->SetCurrent(CURRENT);
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 1}, {146, 1}}));
    EXPECT_EQ(phases->Objects(std::vector<int>{CURRENT}, false), Ids_t());
    for (const int id : Db().Ids(DB_SCREW)) EXPECT_EQ(models().GetPhaseOfObject(id), BEAMS);
    std::map<std::string, int> phaseOf;
    // Kept by name, so of two columns the later one counts. An end plate comes with its beam, a
    // fin plate with the column to which it is welded.
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        phaseOf[Db().Get<db_part_s>(id)->name] = models().GetPhaseOfObject(id);
    EXPECT_EQ(phaseOf, (std::map<std::string, int>{{"BEAM", BEAMS}, {"COLUMN", COLUMNS}, {"END PLATE", BEAMS}, {"FIN PLATE", COLUMNS}}));
}

// The beam's top is 70 mm above the head of the column, so it can't be connected. The reason has
// to come with each try, but moving the beam afterwards must not ask again. The second try has to
// reuse or replace the failed connection, so one is left, and the list names its reason.
TEST_F(ConnectedFloor, WhatCannotBeConnectedTellsWhyOnceAndIsTriedAgain) {
    Columns("HEA200", 0, 3000, "0,0");
    Beams("BEAM", "IPE240", "0,0,3070 6000,0,3070");
    const std::string connect =
        "action SelectAll\naction AutoConnection\nexpect \"The column ends 70 mm too low\"\npush diaAutoConnection connect\n"
        "push diaAutoConnection close";
    Play(connect);
    EXPECT_EQ(Db().Count(DB_SCREW), 0u);
    // The last part is still the beam, because the failed connection has made no plate.
    Play("objects " + std::to_string(models().db_last_object_id(DB_PART)) +
         "\naction MoveTranslate\nset Move dx 5\npush Move dia_move_apply\npush Move dia_move_ok");  // a question would end it
    Play(connect);
    ASSERT_EQ(Db().Count(DB_JOINT), 1u);
    Play(
        "action NumberModified\naction CreateReport\nset qz_report_dialog show_report 0\nselect qz_report_dialog qz_report_list "
        "connection_list\n"
        "push qz_report_dialog create_all");
    const std::string list = readFile(db_get_project_directory_name() + "/connection_list.qzr");
    EXPECT_NE(list.find("failed: The column ends 70 mm too low"), std::string::npos) << list;
}

// Two cross beams are selected first. One ends at a chord that isn't selected and the other
// nowhere, so nothing is made. With all selected, the chord is joined to the column below it and
// the cross beam to the chord, on which it ends, and not to the column that stands close by.
TEST_F(ConnectedFloor, OnlySelectedPartsAreConnectedAndABeamToWhatItEndsOn) {
    LieInTheMiddle();
    Columns("HEA160", 0, 2910, "0,0");
    Beams("CHORD", "SHS120*6.3", "0,0,3000 6000,0,3000");
    const int chord = models().db_last_object_id(DB_PART);
    Beams("CROSS BEAM", "IPE120", "150,0,3000 150,2400,3000 4000,4000,3000 4000,6000,3000");
    const int far = models().db_last_object_id(DB_PART), cross = models().db_previous_object_id(DB_PART, far);
    const std::string connect = "\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close";
    Play("objects " + std::to_string(cross) + " " + std::to_string(far) + connect);
    EXPECT_EQ(Db().Count(DB_JOINT), 0u);
    Play("action SelectAll" + connect);
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 2}})) << "the chord lies on the column's head";
    for (const int joint : Db().Ids(DB_JOINT)) EXPECT_EQ(Db().Get<db_joint_c_tag>(joint)->main, chord);
}

// Members meet others at odd angles and in narrow places: a channel that runs up between two
// beams, a beam between the flanges of columns with another one behind the web, and a knee and a
// brace at the same column. The whole map is compared, so each end has to get its own kind of
// connection.
TEST_F(ConnectedFloor, StringersKneesAndBeamsBetweenFlangesClearWhatTheyMeet) {
    LieInTheMiddle();
    Beams("TRIMMER", "IPE160", "0,1200,2000 3000,1200,2000 0,3800,3700 3000,3800,3700");
    Beams("STRINGER", "UPN200", "400,1200,2000 400,3800,3700");
    Columns("HEA180", 0, 3000, "6000,0 6000,4000");
    Beams("BETWEEN", "IPE300", "6000,0,2850 6000,4000,2850");
    Beams("CANTILEVER", "IPE300", "6000,0,2850 7500,0,2850");
    Beams("KNEE", "L80*80*8", "6000,0,1800 7000,0,2850");
    Beams("BRACE", "L60*60*6", "6000,0,100 6000,4000,2850");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 3}, {101, 5}, {141, 1}}));
    EXPECT_EQ(Clashes(), "");
}

// Beams as wide as the column are joined to its web from both sides, with plates that have to pass
// between the flanges. The pair at each column shares one connection. A tube needs its bolts
// outside, more than 60 mm from its middle. At last a column comes that is too small, and that has
// to be told.
TEST_F(ConnectedFloor, WideBeamsAndTubesFitBetweenTheFlangesOfAColumn) {
    Columns("HEB300", 0, 3000, "0,0");
    Beams("WIDE", "HEB300", "0,0,2500 0,1500,2500 0,0,2500 0,-1500,2500");
    Columns("HEB240", 0, 3000, "4000,0");
    Beams("TUBE", "SHS100*5", "4000,0,2500 4000,1500,2500 4000,0,2500 4000,-1500,2500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{101, 2}}));
    EXPECT_EQ(Clashes(), "");
    for (const Vector_c& bolt : Db().Get<db_bolt_s>(Db().Ids(DB_SCREW).back())->positions)
        EXPECT_GT(std::abs(bolt.x), 50 + 10) << "nobody tightens bolts in a closed tube";

    Columns("HEA100", 0, 3000, "8000,0");
    Beams("TOO WIDE", "HEB300", "8000,0,2500 8000,1500,2500");
    Play(
        "action SelectAll\naction AutoConnection\nexpect \"too little room between the flanges\"\npush diaAutoConnection connect\n"
        "push diaAutoConnection close");
}

// Joists meet the web high, low and at a slope, so some plates come near the roots of the flanges.
// Wherever that is, the plate has to lie flat on the web, and half of its 7.1 mm is where the
// plate has to begin. The joists' other ends are free, so there are four plates.
TEST_F(ConnectedFloor, PlatesLieOnTheWebWhereverABeamMeetsIt) {
    LieInTheMiddle();
    Beams("GIRDER", "IPE300", "0,-500,3000 0,6500,3000");
    Beams("JOIST", "IPE200",
          "0,0,3125 3000,0,3125 0,2000,3138 3000,2000,2238 0,4000,2868 3000,4000,2868 0,6000,3000 3000,6000,3000");  // in its round roots,
                                                                                                                     // too
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect");
    int plates = 0;
    for (const int id : Db().Ids(DB_PART)) {
        geometry::Extrema_c box;
        if (Db().Get<db_part_s>(id)->name != "END PLATE" || !models().GetExtrema(id, 3, box)) continue;
        EXPECT_NEAR(box.min.x, 7.1 / 2, 0.1) << box.min.y;
        ++plates;
    }
    EXPECT_EQ(plates, 4);
    EXPECT_EQ(Clashes(), "");
}

// The beam is drawn to the line of the channel, but the web lies aside from it, so the beam has to
// be made longer to reach it. That is the normal case at a channel and no reason for a warning.
TEST_F(ConnectedFloor, ABeamThatIsLengthenedToTheWebOfAChannelIsNoWarning) {
    Beams("CHANNEL", "UPN240", "0,0,2500 3000,0,2500");
    Beams("INSIDE", "IPE160", "1000,0,2500 1000,1500,2500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components().size(), 1u);
}

// The cope of the beam is compared in the file for the machine. The corner at 174.00 carries a
// radius of 10 when it is made now. A connection without the mark __usual comes from an older
// model and has to keep the sharp corner, with 0, even if it runs again.
TEST_F(ConnectedFloor, CopesAreRoundedButThoseOfOlderModelsStayAsTheyAre) {
    Beams("MAIN", "IPE300", "0,0,3000 0,4000,3000");
    Beams("COPED", "IPE200", "0,1500,3000 3000,1500,3000");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    const int joint = Db().Ids(DB_JOINT).at(0);
    const auto outline = [&] { return NcFileOf(Db().Get<db_joint_c_tag>(joint)->secondaries[0]); };
    EXPECT_NE(outline().find("174.00t    -10.00"), std::string::npos) << outline();
    ASSERT_TRUE(models().RemoveAttribute(joint, "__usual"));
    ASSERT_TRUE(models().RunComponent(joint));
    EXPECT_NE(outline().find("174.00w      0.00"), std::string::npos) << outline();
}

TEST_F(ConnectedFloor, NotchesForTheRootOfAMainBeamAreInTheFilesOfChannels) {
    Beams("MAIN", "HEA240", "0,0,3000 0,9000,3000");
    const struct {
        const char *profile, *corner;
    } cases[] = {{"UPE200", "663.52      13.00"}, {"UPN200", "663.52      15.00"}, {"IPE200", "22.73      13.00"}};
    std::map<int, const char*> corners;
    for (const auto& [profile, corner] : cases) {
        // The size of the map is the number of beams drawn so far, which places them at 1000, 3000
        // and 5000.
        const std::string y = std::to_string(1000 + 2000 * corners.size());
        Beams("COPED", profile, "0," + y + ",2991 700," + y + ",2991");
        corners[models().db_last_object_id(DB_PART)] = corner;
    }
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    for (const auto& [id, corner] : corners) EXPECT_PRED_FORMAT2(testing::IsSubstring, corner, NcFileOf(id));
}

// The joist lies between a girder and a column, but only the joist and the column are selected. It
// is connected to the column, and because its other end touches something that was left out, it
// has to be named. With all selected only that one connection is still to be made.
TEST_F(ConnectedFloor, ABeamIsNamedWhoseOtherEndTouchesWhatIsNotSelected) {
    Beams("MAIN", "IPE400", "0,0,3000 0,5000,3000");
    Columns("HEA140", 0, 3000, "2000,2500");
    const int column = models().db_last_object_id(DB_PART);
    Beams("JOIST", "IPE200", "0,2500,3000 2000,2500,3000");
    const std::string joist = std::to_string(models().db_last_object_id(DB_PART));
    Play("objects " + std::to_string(column) + ' ' + joist +
         "\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_TRUE(told.ends_with("weren't selected: JOIST " + joist)) << told;
    Connect();
    EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), "Connections made: 1.");
}

// The treads are flat bars welded to the stringers by the same component that makes end plates
// elsewhere. Someone who gives all of these connections a new plate thickness must not turn the
// welds into plates. So the two welds stay, and the connection says that it ignored the order.
TEST_F(ConnectedFloor, TreadsStayWeldedWhenAllEndPlatesGetAnotherThickness) {
    Beams("STRINGER", "UPN200", "0,0,0 0,4400,3000 800,0,0 800,4400,3000");
    Play("action PartProperties\nset part_attrib rotation Front\nset part_attrib position_depth Middle\npush part_attrib ok");
    Beams("TREAD", "PL6*240", "0,2200,1500 800,2200,1500");
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Connect();
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    ASSERT_EQ(Db().Count(DB_WELDING), 2u);
    std::string joints;
    for (const int id : Db().Ids(DB_JOINT)) joints += ' ' + std::to_string(id);
    Play("objects" + joints + "\naction acmd_display_selected_object_dialog\npush joint_101 on_off_button\nset joint_101 tpl1_en 1\n" +
         "set joint_101 tpl1 15\npush joint_101 modify_button\npush joint_101 CANCEL_button");
    EXPECT_EQ(Db().Count(DB_WELDING), 2u);
    const std::string told = model::objects::ReasonOfStatus(models().db_last_object_id(DB_JOINT));
    EXPECT_NE(told.find("stays welded"), std::string::npos) << told;
}

// One beam meets the web of the column and one its flange. At the web the fin plate has to be long
// enough to bring the bolts out from between the flanges: farther than half of the HEB240, 120 mm,
// and 40 more from the axis.
TEST_F(ConnectedFloor, FinPlatesReachOutBetweenTheFlangesOfAColumn) {
    LieInTheMiddle();
    Columns("HEB240", 0, 6000, "0,0");
    const std::string column = "obj#" + std::to_string(models().db_last_object_id(DB_PART));
    for (const char* line : {"0,0,3000 3000,0,3000", "0,0,4000 0,3000,4000"}) {  // one at the web, one at a flange
        Beams("BEAM", "IPE300", line);
        Play("action \"Joint 146\"");
        system.Run("acmd_create_joint", "", {column, "obj#" + std::to_string(models().db_last_object_id(DB_PART))});
        Play("action Interrupt");
    }
    EXPECT_EQ(Components(), (std::map<int, int>{{146, 2}}));
    // The distance is measured from the column's axis, which stands at 0,0, so it serves for both
    // directions.
    for (const int id : Db().Ids(DB_SCREW))
        for (const Vector_c& bolt : model::objects::BoltPoints(*Db().Get<db_bolt_s>(id)))
            EXPECT_GT(std::hypot(bolt.x, bolt.y), 120 + 40) << "no wrench gets between the flanges";
}

// A window over the right bay takes in the second beam and the last column. The connections at
// that beam are deleted with it, but the one at the middle column is shared, and the first beam
// still needs it. So two groups of bolts remain.
TEST_F(ConnectedFloor, ABayThatIsDeletedByAWindowLeavesTheOtherOneConnected) {
    Columns("HEA200", 0, 3000, "0,0 3000,0 6000,0");
    Beams("BEAM", "IPE140", "0,0,2500 3000,0,2500 3000,0,2500 6000,0,2500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    Play(
        "view3d 0 0\naction ZoomArea\ndrag \"View_02 window_1\" -500 0 -500 7000 0 4000\naction UnselectAll\n"
        "drag \"View_02 window_1\" 3050 0 -200 6500 0 3500\naction DeleteSelected");
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
    EXPECT_EQ(Db().Count(DB_PART), 5u) << "two columns, a beam and both its end plates";
    Components();
}

// Each row makes one connection by hand with one field set to a value that just fits or doesn't.
// An empty reason means that nothing may be told, any other text that it has to be found in what
// is told. The numbers are the user's, so they are followed where possible and not changed in
// silence.
TEST_F(ConnectedFloor, MembersAndBoltsHaveRoomOrItIsTold) {
    const struct {
        const char *column, *beam, *line, *component, *field, *value, *reason;
    } cases[] = {
        {"HEB260", "IPE240", "0,0,3000 3000,0,3000", "101", "nb", "2", ""},       // bolts beside the root of the column's web
        {"SHS200*8", "HEB240", "0,0,3000 2600,1500,3000", "146", "nb", "2", ""},  // a flange that would run into the tube's corner
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "146", "nw", "2", ""},
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "first_row", "100", ""},
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "first_row", "400", "lie as usual"},
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "first_row", "-45", "lie as usual"},  // above the beam's flange
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "nw", "4", "don't fit on the plate"},
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "nw", "1", "hold only one part"},
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "lwd", "110", "too near to the edge"},
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "lwd", "50", "no room for their heads"},
        {"HEB260", "HEA160", "0,0,3000 3000,0,3000", "101", "lwd", "110", "too near to the edge"},  // 25 mm from that of the plate
        {"HEB240", "IPE300", "0,0,3000 3000,0,3000", "101", "lbd", "25", "too near to each other"},
        {"HEB160", "SHS140*5", "0,0,3000 3000,0,3000", "101", "lbd", "60", "No wrench gets"},  // in the tube
    };
    for (const auto& c : cases) {
        system.NewModel(std::string("joint ") + c.column + c.field + c.value);
        LieInTheMiddle();
        Columns(c.column, 0, 6000, "0,0");
        const int column = models().db_last_object_id(DB_PART);
        Beams("BEAM", c.beam, c.line);
        const int beam = models().db_last_object_id(DB_PART);
        const std::string dialog = std::string("joint_") + c.component, name = std::string("\"Joint ") + c.component + '"';
        // Writes the field into the component's properties, from which the next connection is
        // made. So it has to run before the connection is created, and with an empty text after
        // it, or the value would spoil the following row with the same component.
        const auto apply = [&](const std::string& value) {
            Play("toolproperties qz_joint_icon_menu1 " + name + "\nset " + dialog + ' ' + c.field + " \"" + value + "\"\npush " + dialog +
                 " OK_button");
        };
        apply(c.value);
        Play("action " + name);
        system.Run("acmd_create_joint", "", {"obj#" + std::to_string(column), "obj#" + std::to_string(beam)});
        Play("action Interrupt");
        apply("");
        const std::string told = model::objects::ReasonOfStatus(models().db_last_object_id(DB_JOINT));
        EXPECT_TRUE(*c.reason ? told.find(c.reason) != std::string::npos : told.empty()) << c.column << ' ' << c.value << ": " << told;
    }
    models().TakeFailedComponents();
}
