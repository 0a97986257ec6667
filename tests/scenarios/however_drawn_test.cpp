// The same steel gets the same connections, however it was drawn or came to be as it is.

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <set>
#include <tuple>

#include "base/options/opt_options.h"
#include "corpa/records/assembly.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "scenarios/connected_steel.h"

using model::store::Db;

namespace {

// Each test draws steel by script lines, has it connected, then counts or measures what stands in
// the database. Helpers share the one current model, so a test with several cases calls Begin
// before each, and attributes set by Turn matter only for what is drawn after it.
class HoweverDrawn : public ConnectedSteel {
protected:
    HoweverDrawn() { LieInTheMiddle(); }

    // Repeats the constructor's LieInTheMiddle for the new model, so that a later case in a loop
    // starts from the same placing as the first.
    void Begin(const std::string& model) {
        system.NewModel(model);
        LieInTheMiddle();
    }
    // Selects no objects, so it sets what the next Beams call draws with. Steel that should keep
    // its own rotation has to be drawn before this.
    static void Turn(const std::string& rotation) {
        Play("action PartProperties\nset part_attrib rotation " + rotation + "\npush part_attrib ok");
    }
    // Handles one part at a time: select it, get its attributes into the dialog, overwrite the
    // profile, then modify. The ids are collected once before the first change.
    static void Give(const std::string& name, const std::string& profile) {
        for (const int id : Named(name))
            Play("objects " + std::to_string(id) + "\naction PartProperties\npush part_attrib get\nset part_attrib profile " + profile +
                 "\npush part_attrib modify\npush part_attrib cancel");
    }
    static std::string Hear(const std::string& line) {  // what is told, also where it can't be done
        // The callback is a plain function pointer, so the lambda can't capture anything; a static
        // is reachable without capture. It outlives the call and therefore has to be cleared each
        // time.
        static std::string told;
        told.clear();
        vgRunScriptLine(line.c_str(), [](const char* text) { told += text; });
        return told;
    }
    // Gives the ids in database order, and an empty list if nothing bears the name. Taking element
    // [0] is only sound where the caller has just drawn such a part.
    static Ids_t Named(const std::string& name) {
        Ids_t found;
        for (const int id : Db().Ids(DB_PART))
            if (Db().Get<db_part_s>(id)->name == name) found.push_back(id);
        return found;
    }
    static geometry::Extrema_c BoxOf(const std::string& name) {  // of all that are called so
        geometry::Extrema_c all;
        for (const int id : Named(name)) {
            geometry::Extrema_c box;
            // Parts that yield no extrema are passed over, so they can't distort the common box.
            if (models().GetExtrema(id, 0, box)) all.Add(box);
        }
        return all;
    }
};

}  // namespace

TEST_F(HoweverDrawn, SquareAndRoundTubesThatLieOnARafterAreWeldedToIt) {
    const std::pair<const char*, int> tubes[] = {{"SHS80*4", 80}, {"CHS88.9*4", 89}};
    for (const auto& [profile, height] : tubes)
        for (const char* rotation : {"Front", "Top", "Back", "Below"}) {
            Begin(std::string(rotation) + " " + std::to_string(height));
            Beams("RAFTER", "IPE200", "0,0,0 3000,0,0");
            Turn(rotation);
            // The rafter's axis is at 0 and its top at 100, so a tube of 80 gets its axis at 140.
            // For 89 the integer division gives 144.
            const std::string level = std::to_string(100 + height / 2) + " ";
            // Two pieces that meet right above the rafter at x = 1000; the next line adds one that
            // runs through at x = 2000. That makes the three welds expected below.
            Beams("PURLIN", profile, "1000,-2500," + level + "1000,0," + level + "1000,0," + level + "1000,2500," + level);
            Beams("PURLIN", profile, "2000,-2500," + level + "2000,2500," + level);
            Connect();
            EXPECT_EQ(Db().Count(DB_WELDING), 3u) << profile << ' ' << rotation;
            EXPECT_EQ(Db().Count(DB_SCREW), 0u) << profile << ' ' << rotation;
        }
}

TEST_F(HoweverDrawn, GuttersThatMeetOnTheHeadOfAColumnAreSplicedAboveIt) {
    // The last number is the height as it lies, not the nominal size: a UPE200 turned to Front
    // lies flat and is as high as its flange is wide, 80.
    const std::tuple<const char*, const char*, int> gutters[] = {
        {"SHS100*5", "Top", 100}, {"SHS100*5", "Front", 100}, {"UPE200", "Front", 80}};
    for (const auto& [profile, rotation, height] : gutters) {
        Begin(std::string(rotation) + " " + std::to_string(height));
        Columns("HEA120", 0, 3000, "4000,0");
        Turn(rotation);
        // Puts the underside on the column head: height 80 gives an axis at 3040, and 3040 - 40 =
        // 3000.
        const std::string level = std::to_string(3000 + height / 2) + " ";
        Beams("GUTTER", profile, "0,0," + level + "4000,0," + level + "4000,0," + level + "8000,0," + level);
        vgRunScriptLine("action SelectAll", nullptr);
        vgRunScriptLine("action AutoConnection", nullptr);
        vgRunScriptLine("push diaAutoConnection connect", nullptr);  // which names the column, as nothing holds that
        Play("push diaAutoConnection close");
        EXPECT_EQ(Components()[33], 1) << profile;
        // The box spans all splice plates, so its lowest point shows that none reaches down into
        // the column, whose head is at 3000.
        EXPECT_NEAR(BoxOf("SPLICE PLATE").min.z, 3000, 0.1) << profile;
        EXPECT_EQ(Clashes(), "") << profile;
    }
}

TEST_F(HoweverDrawn, BeamsThatMeetOnTheHeadOfAColumnAreBothBoltedToIt) {
    const struct {
        const char *column, *beam;
        int height;
        bool comesLater, hasChord;
    } cases[] = {{"HEA300", "IPE180", 180, false, false},  // an eaves purlin over a row of columns
                 {"HEA100", "IPE180", 180, false, false},  // so small that the bolts would stand in the splice
                 {"HEA200", "IPE200", 200, true, false},   // the next bay
                 {"HEA300", "IPE180", 180, false, true}};  // a truss whose chord ends at the column, flush with its head
    for (const auto& [column, beam, height, comesLater, hasChord] : cases) {
        Begin(std::string(column) + (hasChord ? " chord" : ""));
        Columns(column, 0, 3600, "0,0 0,6000 0,12000");
        // Starts with a comma because x and y are put before it: for height 180, "0,0" becomes
        // "0,0,3690 ", with the underside on the head at 3600.
        const std::string level = "," + std::to_string(3600 + height / 2) + " ";
        Beams("EAVES", beam, "0,0" + level + "0,6000" + level);
        // Connects the first bay alone, so that the second meets a column head that already
        // carries a connection.
        if (comesLater) Connect();
        Beams("EAVES", beam, "0,6000" + level + "0,12000" + level);
        // Half of 150 above the axis at 3525 is 3600, which makes the chord's top flush with the
        // column head.
        if (hasChord) Beams("CHORD", "SHS150*8", "0,0,3525 6000,0,3525 0,6000,3525 6000,6000,3525 0,12000,3525 6000,12000,3525");
        Connect();
        EXPECT_EQ(Components()[33], 1) << column;
        EXPECT_EQ(Clashes(), "") << column;
        const Ids_t eaves = Named("EAVES");
        // Counts the bolt groups that hold both eaves beams at once. Exactly one may do so, at the
        // middle column where they meet; groups at the outer columns hold just one of them.
        EXPECT_EQ(std::ranges::count_if(Db().Ids(DB_SCREW),
                                        [&](int id) {
                                            const Ids_t& parts = Db().Get<db_bolt_s>(id)->parts;
                                            return std::ranges::all_of(eaves, [&](int one) { return std::ranges::count(parts, one) > 0; });
                                        }),
                  1)
            << column;
    }
}

TEST_F(HoweverDrawn, GussetsFollowTheBeamBesideThemThatGetsAnotherDepth) {
    double lengths[2] = {};
    for (const bool isChanged : {true, false}) {
        Begin(isChanged ? "changed" : "anew");
        Columns("HEA120", 0, 3000, "0,0 0,4000");
        Beams("GUTTER", isChanged ? "UPE140" : "UPE240", "0,0,2700 0,4000,2700");
        Beams("BRACE", "L50*50*5", "0,0,0 0,4000,2700");
        Connect();
        // Comes after Connect, so the gussets and the brace already exist and have to adapt. The
        // other run draws the deeper gutter from the start and gives the length to compare with.
        if (isChanged) Give("GUTTER", "UPE240");
        EXPECT_EQ(Clashes(), "") << isChanged;
        const geometry::Extrema_c box = BoxOf("BRACE");
        // The brace lies in the y-z plane, so the diagonal of its box follows its length, and that
        // depends on where the gussets let it end. The bool is the index: [1] is changed, [0] is
        // drawn anew.
        lengths[isChanged] = std::hypot(box.max.y - box.min.y, box.max.z - box.min.z);
    }
    EXPECT_NEAR(lengths[0], lengths[1], 0.1);
}

TEST_F(HoweverDrawn, RaftersOfAllSlopesEndOnTheHeadOfTheirColumn) {
    Columns("HEA120", 0, 3000, "0,0 0,2000 0,4000 0,6000 0,8000 0,10000 0,12000");
    // One step before the first column, as the loop adds 2000 before it draws; slope 16 thus lands
    // on y = 0 and slope 26 on y = 12000.
    int y = -2000;
    for (const int slope : {16, 18, 19, 20, 21, 22, 26}) {
        y += 2000;
        // The far end rises by the run times the tangent: at 20 degrees 3200 * 0.364 is about
        // 1165, so z ends near 4105.
        Beams("RAFTER", "IPE120",
              tools::FormatText("0,%d,2940 3200,%d,%.6f", y, y, 2940 + 3200 * std::tan(slope * std::numbers::pi / 180)));
    }
    Connect();
    EXPECT_EQ(Named("END PLATE").size(), 7u);
}

TEST_F(HoweverDrawn, AnglesBetweenColumnsAreBracesThoughTheyRiseLittle) {
    // Over the 3000 between the columns these rises are slopes of about 9.5, 18.4 and 20.1
    // degrees.
    for (const int rise : {500, 1000, 1100}) {
        Begin("rise " + std::to_string(rise));
        Columns("HEA120", 0, 4000, "0,0 3000,0");
        Beams("SIDE", "UPE140", tools::FormatText("0,0,%d 3000,0,%d", rise + 500, rise + 500));
        Beams("BRACE", "L60*60*6", tools::FormatText("0,0,500 3000,0,%d", rise + 500));
        Connect();
        EXPECT_EQ(Named("GUSSET").size(), 2u) << rise;
        EXPECT_EQ(Clashes(), "") << rise;
    }
}

TEST_F(HoweverDrawn, PostsOfARailingStandOnPlatesWhetherTheyAreRoundOrSquare) {
    for (const char* profile : {"CHS48.3*3.2", "SHS50*4"}) {
        Begin(profile);
        // Half the stringer's depth, 100, is measured square to the slope; straight down it is 100
        // * sqrt(1.36) = 116.6. Lowering the axis by that puts the top edge at z = x * slope,
        // where the posts start: 420 for x = 700.
        const double slope = 0.6, below = 100 * std::sqrt(1 + slope * slope);
        Beams("STRINGER", "UPE200", tools::FormatText("0,0,%.6f 3000,0,%.6f", -below, 3000 * slope - below));
        for (const int x : {700, 1700}) Beams("POST", profile, tools::FormatText("%d,0,%.6f %d,0,%.6f", x, x * slope, x, 1000 + x * slope));
        Connect();
        EXPECT_EQ(Named("END PLATE").size(), 2u) << profile;
        EXPECT_EQ(Named("LUG").size(), 0u) << profile;
    }
}

TEST_F(HoweverDrawn, AConnectionThatCannotFollowIsNamedEachTimeItIsAskedFor) {
    Columns("HEA120", 0, 3000, "0,0");
    Beams("RAFTER", "IPE120", "0,0,2900 3000,0,2900");
    Connect();
    const std::string change = "objects " + std::to_string(Named("RAFTER")[0]) + "\naction PartProperties\npush part_attrib get\n";
    // An IPE330 with its axis at 2900 reaches up to 3065, above the column head at 3000, whereas
    // the IPE120 ended at 2960. The expect line has to stand before the push that brings the
    // message.
    Play(change + "set part_attrib profile IPE330\nexpect \"too low for it\"\npush part_attrib modify\npush part_attrib cancel");
    Play("action SelectAll\naction AutoConnection");
    // Asks twice in the same dialog, since a message given only the first time would leave the
    // second text without it.
    for (int i = 0; i < 2; ++i) {
        const std::string told = Hear("push diaAutoConnection connect");
        EXPECT_NE(told.find("too low for it"), told.npos) << told;
    }
}

TEST_F(HoweverDrawn, SteelThatMeetsGetsTheSameConnectionsInWhateverOrderItWasDrawn) {
    using Member_t = std::array<std::string, 3>;  // name, profile, ends
    // The bracket's level comes from the heights: an HEA140 is 133 high, so 2893.5 + 66.5 = 2960,
    // the underside of the 80 high chord at 3000.
    const std::vector<Member_t> frames[] = {
        {{"BRACKET", "HEA140", "-200,0,2893.5 150,0,2893.5"},
         {"CHORD", "SHS80*4", "0,0,3000 4000,0,3000"},
         {"CROSS", "SHS80*4", "40,0,3000 40,1000,3000"}},
        {{"GIRDER", "HEA200", "0,0,3000 4000,0,3000"}, {"TUBE", "SHS100*5", "4000,0,3000 5000,0,3000"}},
        {{"EDGE", "UPE200", "0,0,3000 4000,0,3000"}, {"SIDE", "IPE200", "0,0,3000 0,3000,3000"}},
    };
    // Taken by value because the permutations below reorder it, and the frames are const.
    for (std::vector<Member_t> frame : frames) {
        // Keyed by the outcome, with the first order that led to it as the value. One entry means
        // that all orders agree; otherwise the printed map shows an example order for each
        // outcome.
        std::map<std::tuple<size_t, size_t, std::set<std::string>>, std::string> ways;  // bolts, welds, who is named: in which order
        // next_permutation stops at the last order in sorted sequence, so only a sorted start goes
        // through them all: six for three members, two for two.
        std::ranges::sort(frame);
        do {
            std::string order;
            std::set<std::string> named;
            for (const auto& [name, profile, ends] : frame) order += name + ' ';
            Begin(order);
            for (const auto& [name, profile, ends] : frame) Beams(name, profile, ends);
            Play("action SelectAll\naction AutoConnection");
            const std::string told = Hear("push diaAutoConnection connect");
            Play("push diaAutoConnection close");
            size_t bolts = 0;
            // Adds up single bolts instead of groups, so the same bolts divided into other groups
            // count as equal.
            for (const int group : Db().Ids(DB_SCREW)) bolts += models().GetBoltPositions(group).size();
            for (const auto& [name, profile, ends] : frame)
                if (told.find(name) != told.npos) named.insert(name);
            ways.try_emplace({bolts, Db().Count(DB_WELDING), named}, order);
        } while (std::ranges::next_permutation(frame).found);
        EXPECT_EQ(ways.size(), 1u) << testing::PrintToString(ways);
    }
}

TEST_F(HoweverDrawn, WhatLiesLooseAlongOtherSteelIsNamed) {
    // Both levels make the bracket's top touch the chord: 2893.5 + 66.5 = 2960 under the 80 high
    // tube, 2853.5 + 66.5 = 2920 under the 160 high beam.
    const std::pair<const char*, const char*> lying[] = {{"SHS80*4", "2893.5"}, {"IPE160", "2853.5"}};  // a bracket below each
    for (const auto& [profile, level] : lying) {
        Begin(profile);
        Beams("BRACKET", "HEA140", tools::FormatText("-200,0,%s 150,0,%s", level, level));
        Beams("CHORD", profile, "0,0,3000 4000,0,3000 0,1000,3000 4000,1000,3000");
        Beams("CROSS BEAM", "SHS80*4", "600,0,3000 600,1000,3000");
        Play("action SelectAll\naction AutoConnection");
        EXPECT_NE(Hear("push diaAutoConnection connect").find("CHORD"), std::string::npos) << profile;
        Play("push diaAutoConnection close");
    }
}

TEST_F(HoweverDrawn, EqualStairsGetOneMarkWhicheverWayTheirTreadsWereDrawn) {
    Play("action PartProperties\nset part_attrib rotation Below\nset part_attrib position_plane Right\npush part_attrib ok");
    // The second stair is the first one turned half round about x = 4000, y = 400, so its
    // stringers match end for end.
    Beams("STRINGER", "UPN240", "0,0,0 2100,0,1500 2100,800,1500 0,800,0 8000,800,0 5900,800,1500 5900,0,1500 8000,0,0");
    // The attributes set for the stringers would otherwise hold for the treads too.
    Play("action PartProperties\nset part_attrib rotation Front\nset part_attrib position_plane Middle\npush part_attrib ok");
    // Turned along with their stair, the treads of the second would run from y = 800 to 0. They
    // are drawn from 0 to 800 instead, which is the difference that must not count.
    Beams("TREAD", "PL6*240", "600,0,428 600,800,428 1500,0,1070 1500,800,1070 7400,0,428 7400,800,428 6500,0,1070 6500,800,1070");
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    Connect();
    // The options are reached through a shared object, so the setting would otherwise stay on for
    // tests that run afterwards.
    optOptions_c::Get().SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
    Play("action NumberModified");
    std::map<int, int> stairs;
    // Counts stringers per assembly number, so a single key means that all four stringers belong
    // to assemblies with the same number.
    for (const int id : Named("STRINGER")) ++stairs[Db().Get<db_assembly_s>(models().GetAssemblyOf(id))->number.number];
    EXPECT_EQ(stairs.size(), 1u) << testing::PrintToString(stairs);
}
