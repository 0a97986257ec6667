// The frame of the demonstration is connected by rules.

#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <ranges>
#include <set>
#include <tuple>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "components/autoconnection/component_catalog.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/autoconnection/rule_data.h"
#include "components/autoconnection/rule_files.h"
#include "components/autoconnection/rule_roots.h"
#include "components/rpc/rpclib.h"
#include "corpa/objects/connections.h"
#include "corpa/records/connectors.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/frames.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "os/process.h"
#include "shell/startup/appl_script.h"
#include "support/ends_by_program.h"
#include "support/system.h"
#include "testing/object_operations.h"
#include "voluma/query_interface.h"

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

constexpr const char* dialog = "diaAutoConnection";
using Counts_t = std::map<std::string, int>;

// A line that fails is reported with its text, and the test goes on with the next one.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

// A test starts with a fresh model, draws by script lines as a user would type them, connects
// everything and counts what was made. The part dialogs keep their values beyond a test, so these
// are saved when it begins and put back when it ends. Other settings, such as the kinds chosen in
// the connection dialog, a test has to reset by itself.
class AutoConnection : public testing::Test {
protected:
    AutoConnection() {
        for (const auto& one : dia_part_dialogs()) applied.push_back(one.values);
        system.NewModel();
    }
    ~AutoConnection() override {
        // Matches saved values and dialogs by index, so the list of dialogs has to keep its order
        // and length during a test.
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        rpc_CloseAllConnections();
    }

    // Two passes over one stream: the first drops the lines before "action SelectAll", the second
    // plays that line, which has been read already, and the following ones up to "say Numbered".
    // That line and what comes after it are not played.
    static void BuildFrame() {
        std::ifstream script(runFolder() + "/examples/frame.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
    }
    // Selects everything and presses the button of the dialog, so it can be called again on a
    // model that is connected already. Several tests rely on such a second run adding nothing.
    void Connect() {
        play("action SelectAll");
        play("action AutoConnection");
        system.Press(dialog, "connect");
    }

    // Points are taken in pairs, two for a beam, so a point where two beams meet is given twice.
    // Values that are not named stay as the call before left them, which is why later calls often
    // give just a profile.
    static void Draw(const std::vector<std::string>& values, const std::vector<std::string>& ends) {  // beams
        play("action PartProperties");
        for (const std::string& value : values) play("set part_attrib " + value);
        play("push part_attrib ok");
        play("action CreateBeam");
        for (const std::string& at : ends) play("keyin " + at);
        play("action Interrupt");
    }

    // A joint adds one for each part that it has made, by name; a part without a father adds the
    // number of joints that hold it. A beam with a plate at both ends thus counts 2, and a column
    // counts once per joint, even where one joint holds two beams.
    static Counts_t Made() {  // the parts of connections, and the parts that they join
        Counts_t counts;
        for (int joint = models().db_last_object_id(DB_JOINT); joint > 0; joint = models().db_previous_object_id(DB_JOINT, joint))
            for (const int id : Db().Children(joint))
                if (Db().Find(id)->type == DB_PART) ++counts[Db().Get<db_part_s>(id)->name];
        for (int id = models().db_last_object_id(DB_PART); id > 0; id = models().db_previous_object_id(DB_PART, id)) {
            const db_part_s& part = *Db().Get<db_part_s>(id);
            // A father marks a part that was made by a component. Such parts were counted above
            // and are skipped here.
            if (const int joints = int(models().GetComponents(id).size()); joints && !part.father) counts[part.name] += joints;
        }
        return counts;
    }

    // What a file is after reading and writing it.
    std::string Rewritten(int kind, const std::string& text) {
        // The file is written from a copy, after the list that the copy came from has been freed,
        // so a copy that still pointed into the old list would show. A file that can't be read
        // gives "refused".
        const std::string path = system / "some.zxt";
        EXPECT_TRUE(tools::SaveFile(path, text));
        autoJointRoot_t* list = nullptr;
        if (!autoJointReadFile(path, kind, list)) return "refused";
        autoJointRoot_t* copy = autoJointCopyList(list);
        autoJointFree(list);
        EXPECT_TRUE(autoJointWriteFile(path, copy));
        autoJointFree(copy);
        std::string written;
        for (const std::string& line : tool_read_lines(path)) written += line + '\n';
        return written;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(AutoConnection, EveryBeamEndGetsAPlateToItsColumnOnceAndOneUndoRemovesAll) {
    BuildFrame();
    // Taken before anything is connected, as the number to which a single Undo has to return.
    const size_t before = Db().Count();
    Connect();
    EXPECT_EQ(drive::Text(dialog, "optConnectionTypeRoot"), "End plates");
    EXPECT_EQ(drive::Text(dialog, "optParametersRoot"), "Standard");
    // Fourteen beam ends, 8 of eaves and 6 of girders, get a plate each. The columns count 12,
    // since two of the joints hold two beams: 10 + 2 * 2 = 14.
    EXPECT_EQ(Made(), (Counts_t{{"COLUMN", 12}, {"EAVES", 8}, {"END PLATE", 14}, {"GIRDER", 6}})) << "two joints hold two beams";
    geometry::Extrema_c frame;
    frame.Add(Vector_c{-1000, -1000, 0});
    // The box encloses the whole frame and has to find the 13 parts drawn and the 14 plates, so
    // the new parts are found by their place too, and not just by id.
    frame.Add(Vector_c{9000, 13000, 5000});
    const auto found = models().ObjectsInBox(frame);
    EXPECT_EQ(std::ranges::count_if(found, [](int id) { return models().dbGetObjectType(id) == DB_PART; }), 13 + 14);

    const size_t connected = Db().Count();
    // Connecting again adds nothing and leaves no step to undo either: the one Undo below takes
    // away what the first run made.
    Connect();
    EXPECT_EQ(Db().Count(), connected);
    play("action Undo");
    EXPECT_EQ(Made(), Counts_t{});
    EXPECT_EQ(Db().Count(), before);
}

TEST_F(AutoConnection, ItsPlatesGoIntoTheFilesOfWhatWasSelectedForIt) {
    Draw({"profile IPE300"}, {"0,0,3000", "6000,0,3000"});
    for (const char* line : {"action CreateColumn", "keyin 0,0", "keyin 6000,0", "action Interrupt"}) play(line);
    Connect();
    // The selection was made before the plates existed, yet the dialog's "Selected parts" includes
    // them. One beam, two equal columns and two equal plates make three files, as equal parts
    // share a number.
    for (const char* line : {"action NumberModified", "action CreateNCFiles", "push diaNCFilesDialog create"}) play(line);
    EXPECT_EQ(drive::Text("diaNCFilesDialog", "PartsOption"), "Selected parts");
    play("push diaNCFilesDialog close");
    EXPECT_EQ(tool_get_files_from_dir(db_get_project_directory_name() + "/DSTV_Profiles", "*.nc1"),
              (std::vector<std::string>{"P_1.nc1", "P_2.nc1", "P_1001.nc1"}));
}

// From some number of bolts on, only the holes near a connection are built while it is tried.
TEST_F(AutoConnection, TheLastOfManyPostsBetweenTwoBeamsFitsAsTheFirst) {
    constexpr int posts = 44;
    Draw({"profile HEB300"}, {"0,0,0", "20000,0,0", "0,0,2400", "20000,0,2400"});
    // Posts stand at 400, 840 and so on up to 400 + 43 * 440 = 19320, within the 20000 of the
    // beams. Each has a foot and a head to connect, hence 2 * 44 = 88 joints.
    std::vector<std::string> ends;
    for (int i = 0; i < posts; ++i)
        for (const char* const level : {",0,0", ",0,2400"}) ends.push_back(std::to_string(400 + i * 440) + level);
    Draw({"profile HEA200"}, ends);
    Connect();
    const Ids_t joints = Db().Ids(DB_JOINT);
    EXPECT_EQ(joints.size(), 2 * posts);
    EXPECT_TRUE(std::ranges::all_of(joints, [](int id) { return models().GetJointStatus(id) == 0; }));
    // The last joint must have made as much as the first, so nothing is left out when the beam is
    // already full of holes.
    const Ids_t plates = Db().Children(joints.back()), first = Db().Children(joints.front());
    EXPECT_EQ(plates.size(), first.size());
    const solids::Solid_t beam = solids::GetQueryInterface()->sol_create(Db().Ids(DB_PART).front());
    const auto isBored = [](const solids::Face_s& face) { return face.name.starts_with('h'); };
    // The solid is that of the first part, the lower beam. One group of holes gives several faces
    // with the same name, so a set is used to count the groups: one for each of the 44 posts.
    std::set<std::string> groups;
    for (const solids::Face_s& face : beam->faces)
        if (isBored(face)) groups.insert(face.name);
    EXPECT_EQ(groups.size(), posts) << "in the end it has them all";
}

TEST_F(AutoConnection, PurlinsOnAnArchGetAllTheirBoltsHoweverFineItIsDrawn) {
    // The arch is half a circle of radius 4500 about y 4500, z 3000. Both purlins lie 4747 from
    // that centre: 190 for the height of the HEA200 outside the drawn line, and 57 for half an
    // HEA120. The second lies 3636.41 aside and 3051.31 up, which is 50 degrees from the crown and
    // gives its turn.
    const std::pair<const char*, Vector_c> purlins[] = {{"0", {0, 4500, 7747}}, {"-50", {0, 8136.41, 6051.31}}};  // by how they are turned
    for (const char* const segments : {"0", "72", "180"}) {
        // A model of its own for each number of segments, so bolts of the arch before can't be
        // counted.
        system.NewModel(std::string("arch") + segments);
        play("action PartProperties");
        play(std::string("set part_attrib no_of_segments ") + segments);
        for (const char* const value : {"profile HEA200", "position_depth Front"}) play(std::string("set part_attrib ") + value);
        play("push part_attrib ok");
        play("action CreateCurvedBeam");
        for (const char* const at : {"0,0,3000", "0,4500,7500", "0,9000,3000"}) play(std::string("keyin ") + at);
        play("action Interrupt");
        for (const auto& [turn, p] : purlins) {
            const std::string at = ',' + std::to_string(p.y) + ',' + std::to_string(p.z);
            Draw({"profile HEA120", "position_depth Middle", std::string("value_rotation ") + turn}, {'0' + at, "3000" + at});
        }
        Connect();
        std::vector<double> offAxis;
        for (const int group : Db().Ids(DB_SCREW))
            for (const model::BoltPlace_s& bolt : models().GetBoltPositions(group)) {
                // With a unit axis that lies across the purlin, the x of this cross product is the
                // distance between the bolt's line and the purlin's axis. The nearer of the two
                // purlins is the one that the bolt belongs to, hence the minimum.
                const auto off = [&](const auto& purlin) { return std::abs(geometry::Cross(bolt.axis, purlin.second - bolt.at).x); };
                offAxis.push_back(std::min(off(purlins[0]), off(purlins[1])));
            }
        // Two bolts are expected for each purlin, 32.5 to either side of its axis, and the same
        // for the three numbers of segments. The count is asserted first, since with no bolts the
        // loop below would check nothing.
        ASSERT_EQ(offAxis.size(), 4u) << segments;
        for (const double distance : offAxis) EXPECT_NEAR(distance, 32.5, 0.1) << segments;
    }
}

TEST_F(AutoConnection, GirdersThatMeetAtARidgeAreBoltedToEachOtherAndGetOneMark) {
    play("action PartProperties");
    play("set part_attrib name GIRDER");
    play("set part_attrib profile IPE300");
    play("push part_attrib ok");
    // The middle point is played twice, so each frame is made of two girders that meet there.
    // Three such meetings with two splice plates apiece give the 6 plates.
    const char* const frames[][3] = {{"0,0,0", "5000,0,440", "10000,0,0"},
                                     {"0,6000,0", "3000,6000,3000", "6000,6000,0"},
                                     {"0,12000,0", "4000,12000,0", "7000,15000,0"}};  // the last one bends in plan
    play("action CreateBeam");
    for (const auto& [start, middle, end] : frames)
        for (const char* at : {start, middle, middle, end}) play(std::string("keyin ") + at);
    play("action Interrupt");
    Connect();
    EXPECT_EQ(Made(), (Counts_t{{"GIRDER", 6}, {"SPLICE PLATE", 6}}));
    play("action NumberModified");
    // Marks are read of girders alone, as the plates are parts too. One mark each for the first
    // two frames, and two for the one that bends in plan, make 4.
    std::map<std::string, int> marks;
    for (int id = models().db_last_object_id(DB_PART); id > 0; id = models().db_previous_object_id(DB_PART, id))
        if (model::store::Value_t mark; Db().Get<db_part_s>(id)->name == "GIRDER" && models().GetReportValue(id, "ASSEMBLY_POS", mark))
            ++marks[std::get<std::string>(mark)];
    EXPECT_EQ(marks.size(), 4u) << "of the frames with two slopes both girders are equal";
}

TEST_F(AutoConnection, RailsAreBoltedToTheColumnsThatTheyPassAndPostsToTheBeamAboveThem) {
    const auto apply = [](const std::string& dialog, const std::vector<std::string>& values) {
        play(dialog == "column_attrib" ? "action ColumnProperties" : "action PartProperties");
        for (const std::string& value : values) play("set " + dialog + " " + value);
        play("push " + dialog + " ok");
    };
    // Returns the last part made, so of several columns drawn in one go just the last id is known.
    // That is enough here, as the ids kept are those of single rails and of the post.
    const auto draw = [](const char* action, const std::vector<std::string>& points) {
        play(action);
        for (const std::string& point : points) play("keyin " + point);
        play("action Interrupt");
        return models().db_last_object_id(DB_PART);
    };
    struct Case_s {
        const char *profile, *rotation;
        double depth, end;  // of the rail, and how far it reaches past the outer columns
        int joined, bolts;
    };
    // The tube is joined at its three columns without bolts, and the last two rails get nothing at
    // all. The second case differs from the first just in its ends: reaching 60 past the outer
    // columns instead of 500, it gets 8 bolts rather than 12.
    const Case_s cases[] = {{"UPN140", "Top", 60, 500, 3, 12},  {"UPN140", "Top", 60, 60, 3, 8},      {"UPN300", "Top", 100, 200, 3, 12},
                            {"L70*70*7", "Top", 70, 500, 3, 6}, {"IPE140", "Front", 140, 500, 3, 12}, {"RHS100*50*4", "Top", 50, 500, 3, 0},
                            {"UPN140", "Below", 60, 500, 0, 0},  // with the edges of its flanges
                            {"IPE140", "Top", 73, 500, 0, 0}};
    std::vector<int> bars;
    apply("column_attrib", {"profile HEA280", "top 4500"});
    // Each case has its own row of three columns, 1000 further along x, and all are connected in
    // one run. So the rails must not disturb one another either.
    for (int x = 0; const Case_s& one : cases) {
        draw("action CreateColumn", {std::to_string(x) + ",0", std::to_string(x) + ",5000", std::to_string(x) + ",10000"});
        apply("part_attrib", {std::string("profile ") + one.profile, std::string("rotation ") + one.rotation, "position_depth Middle"});
        // 135 is half the height of an HEA280, so the rail's near side lies right against the
        // columns: for the first case its axis is at 0 - 135 - 30 = -165.
        const double besideColumn = x - 135 - one.depth / 2;
        bars.push_back(draw("action CreateBeam", {tools::FormatText("%g,%g,2200", besideColumn, -one.end),
                                                  tools::FormatText("%g,%g,2200", besideColumn, 10000 + one.end)}));
        x += 1000;
    }
    // The beam's height falls from 700 to 400 over 10000. At x 24000 it is 580, so its underside
    // is at 4500 - 290 = 4210, which is where the post ends.
    apply("part_attrib", {"profile HI700-400-8-12*200", "rotation Top", "position_depth Middle"});
    draw("action CreateBeam", {"20000,0,4500", "30000,0,4500"});
    apply("column_attrib", {"profile IPE200", "top 4210"});
    bars.push_back(draw("action CreateColumn", {"24000,0"}));
    Connect();
    play("action SelectAll");
    // play() expects the command to succeed, so the check for clashes is a condition of the test
    // too.
    play("action ClashCheckManager");

    for (size_t i = 0; i < bars.size(); ++i) {
        // Joints count when their status is 0. Bolts are added up over the positions of the
        // groups, as one group holds several.
        int bolts = 0, joined = 0;
        for (const int joint : models().GetComponents(bars[i])) {
            joined += models().GetJointStatus(joint) == 0;
            for (const int id : Db().Children(joint))
                if (Db().Find(id)->type == DB_SCREW) bolts += int(Db().Get<db_bolt_s>(id)->positions.size());
        }
        // The post was added to the bars after the rails, so its index is one past the cases, and
        // what is expected of it is given here.
        const Case_s expected = i < std::size(cases) ? cases[i] : Case_s{"post", "", 0, 0, 1, 4};
        EXPECT_EQ(joined, expected.joined) << expected.profile << " " << expected.rotation;
        EXPECT_EQ(bolts, expected.bolts) << expected.profile << " " << expected.rotation;
    }
}

TEST_F(AutoConnection, RailsThatMeetALittleOffTheirColumnAreNamedAndNotSpliced) {
    const std::vector<std::string> rail{"name RAIL", "profile UPN120", "rotation Top", "position_plane Left"};
    play("action ColumnProperties");
    for (const char* value : {"profile HEA160", "rotation Top", "top 4000"}) play(std::string("set column_attrib ") + value);
    play("push column_attrib ok");
    play("action CreateColumn");
    for (const char* at : {"6000,0", "6000,5000"}) play(std::string("keyin ") + at);
    play("action Interrupt");
    // Half the height of an HEA160 is 76, so the rails at y 80 stand 4 off the first column, and
    // those at 5081 stand 5 off the second. Of the four rails two get joined. The others meet end
    // to end, yet no splice plate may appear for them.
    Draw(rail, {"1000,80,1000", "6000,80,1000", "6000,80,1000", "11000,80,1000"});  // 4 mm
    Draw(rail, {"1000,5081,1000", "6000,5081,1000", "6000,5081,1000", "11000,5081,1000"});
    // Empties the log, so that what is taken after Connect() comes from connecting.
    system.TakeLog();
    Connect();
    EXPECT_EQ(Made(), (Counts_t{{"COLUMN", 2}, {"RAIL", 2}}));
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Not connected, though they touch others or end right beside them", system.TakeLog());
}

// Nobody reaches nuts in a tube, and beside the toe of a leg bolts would go through air.
TEST_F(AutoConnection, WhatRunsPastATubeOrStandsOnItsToeIsWeldedThere) {
    // half and depth place the rail so that it touches the post: in the first case its axis is 75
    // + 40 = 115 away. way is the axis along which the rail runs. Two posts stand there, so 4
    // bolts are two at each, and 2 welds are one at each. The same angle at the same HEB200 is
    // bolted or welded depending on its rotation alone.
    const struct {
        const char* post;
        double half;  // of it, towards the rail
        const char *rail, *rotation;
        double depth;  // of that, away from the post
        char way;
        int bolts, welds;
    } cases[] = {{"SHS150*8", 75, "L80*80*8", "Top", 80, 'y', 0, 2},      {"SHS80*5", 40, "L80*80*8", "Back", 80, 'x', 0, 2},
                 {"RHS140*80*5", 70, "UPN140", "Top", 60, 'y', 0, 2},     {"RHS140*80*5", 40, "IPE140", "Front", 140, 'x', 0, 2},
                 {"CHS168.3*8", 84.15, "UPN140", "Top", 60, 'y', 0, 2},   {"HEB200", 100, "L100*100*10", "Top", 100, 'y', 4, 0},
                 {"HEB200", 100, "L100*100*10", "Below", 100, 'y', 0, 2}, {"HEB200", 100, "L100*100*10", "Back", 100, 'y', 0, 2}};
    for (int number = 0; const auto& [post, half, rail, rotation, depth, way, bolts, welds] : cases) {
        const std::string what = std::string(rail) + ' ' + rotation + " past " + post;
        system.NewModel("rails" + std::to_string(number++));
        // Swaps the first two coordinates, so one description serves for rails that pass the post
        // along x and along y.
        const auto at = [&](double along, double beside, int height) {
            return way == 'x' ? tools::FormatText("%g,%g,%d", along, beside, height) : tools::FormatText("%g,%g,%d", beside, along, height);
        };
        Draw({std::string("profile ") + post, "rotation Front", "position_depth Middle"},
             {at(0, 0, 0), at(0, 0, 3000), at(2000, 0, 0), at(2000, 0, 3000)});
        const double beside = -half - depth / 2;
        Draw({std::string("profile ") + rail, std::string("rotation ") + rotation}, {at(-300, beside, 2000), at(2300, beside, 2000)});
        Connect();
        // Counts single bolts, not groups, while the welds further down are counted as objects.
        int made = 0;
        for (const int id : Db().Ids(DB_SCREW)) made += int(Db().Get<db_bolt_s>(id)->positions.size());
        EXPECT_EQ(made, bolts) << what;
        EXPECT_EQ(int(Db().Count(DB_WELDING)), welds) << what;
        // An empty reason means that nothing is wrong with the joint, so welding in place of bolts
        // must not be recorded as a failure.
        for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(model::objects::ReasonOfStatus(id), "") << what;
    }
}

TEST_F(AutoConnection, LeavesTimberToTheCarpenterWhateverItsSection) {
    Draw({"name BEAM", "profile IPE270", "position_depth Behind"}, {"0,0,3000", "0,5000,3000"});
    Draw({"name PURLIN", "profile 80*200", "material C24", "position_depth Front"}, {"-1000,1000,3000", "4000,1000,3000"});
    Draw({"name POLE", "profile D160", "material GL28h", "position_depth Middle"}, {"0,3000,2865", "4000,3000,2865"});
    play("action SelectAll");
    play("action AutoConnection");
    // The button is pushed by a script line and not by Connect(), because this way the messages
    // come to the callback. The callback has no capture, so the text has to be static, and it is
    // cleared before use.
    static std::string told;
    told.clear();
    EXPECT_TRUE(vgRunScriptLine("push diaAutoConnection connect", [](const char* piece) { told += piece; }));
    EXPECT_EQ(Db().Count(DB_JOINT), 0u);
    for (const char* name : {"Timber", "PURLIN", "POLE"}) EXPECT_PRED_FORMAT2(testing::IsSubstring, name, told);

    const std::vector<int32_t> parts = Db().Ids(DB_PART);  // by hand: the beam, then what ends at it
    // The same is tried by hand, from the beam to the round pole. "expect" announces the text that
    // the command has to bring, so here the message about timber is a condition for the script to
    // go on without failure.
    play("callback acmd_set_current_joint_type 144");
    play("expect \"of timber\"");
    play("run acmd_create_joint \"\" obj#" + std::to_string(parts[0]) + " obj#" + std::to_string(parts[2]));
    // Three parts are in the model, but one file is expected, that of the steel beam: timber gets
    // none.
    for (const char* line : {"action NumberModified", "action CreateNCFiles", "set diaNCFilesDialog PartsOption 0",
                             "push diaNCFilesDialog create", "push diaNCFilesDialog close"})
        play(line);
    EXPECT_EQ(tool_get_files_from_dir(db_get_project_directory_name() + "/DSTV_Profiles").size(), 1u);
}

TEST_F(AutoConnection, SteelThatBecomesTimberLaterLosesItsPlates) {
    Draw({"name BEAM", "profile IPE270", "material S235JR", "position_depth Behind"}, {"0,0,3000", "0,5000,3000"});
    Draw({"name JOIST", "profile IPE200"}, {"0,3000,3000", "4000,3000,3000"});
    Connect();
    // On the returned map [] gives 0 for a name that isn't there, so the same form serves for one
    // plate and for none.
    EXPECT_EQ(Made()["END PLATE"], 1);
    // The second part drawn is the joist. Changing its material has to take the plate away by
    // itself: the dialog for connecting is opened afterwards, but its button is pushed only after
    // the plates have been counted.
    play("objects " + std::to_string(Db().Ids(DB_PART)[1]));
    for (const char* line : {"action PartProperties", "push part_attrib get", "set part_attrib material C24", "expect \"of timber\"",
                             "push part_attrib modify", "action SelectAll", "action AutoConnection"})
        play(line);
    EXPECT_EQ(Made()["END PLATE"], 0);
    static std::string told;
    told.clear();
    vgRunScriptLine("push diaAutoConnection connect", [](const char* piece) { told += piece; });
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "JOIST", told);
}

TEST_F(AutoConnection, NamesCantileversThatHangOnAShearTabAlone) {
    for (const char* line : {"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib bottom 0",
                             "set column_attrib top 5000", "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 0,4000",
                             "keyin 5000,0", "keyin 5000,4000", "action Interrupt"})
        play(line);
    // Two beams run between the columns and a third between those two, so each is held at both
    // ends. The arms start at the columns at x 5000 and reach out to 7000.
    Draw({"name BEAM", "profile IPE240", "position_depth Behind"},
         {"0,0,4000", "5000,0,4000", "0,4000,4000", "5000,4000,4000", "2500,0,4000", "2500,4000,4000"});
    Draw({"name ARM"}, {"5000,0,4000", "7000,0,4000", "5000,4000,4000", "7000,4000,4000"});
    Draw({"name FASCIA", "profile IPE160"}, {"7000,0,4000", "7000,4000,4000"});  // which hangs on both arms, and holds neither
    Draw({"name ANCHORED"}, {"1500,4000,4000", "1500,6900,4000"});
    // The panel is 200 thick about y 7000, so its face is at 6900, where the last beam ends and
    // gets its detail. That beam is held at two ends and must not be named.
    for (const char* line :
         {"action ConcretePanelProperties", "set diaConcretePanel profile 4500*200", "push diaConcretePanel ok",
          "action CreateConcretePanel", "keyin 500,7000,0", "keyin 3500,7000,0", "keyin 3500,7000,0", "action Interrupt",
          "action \"Detail 1101\"", "pick \"View_01 window_1\" 1500 5500 3900", "keyin 1500,6900,4000", "action Interrupt"})
        play(line);
    play("action SelectAll");
    play("action AutoConnection");
    // This choice would outlive the test, since the fixture restores just the part dialogs. It is
    // set back right after connecting.
    play("set diaAutoConnection optConnectionTypeRoot \"Fin plates (shear tabs)\"");
    static std::string told;
    told.clear();
    EXPECT_TRUE(vgRunScriptLine("push diaAutoConnection connect", [](const char* piece) { told += piece; }));
    play("set diaAutoConnection optConnectionTypeRoot \"End plates\"");
    // Cuts out the one line of the message that names what hangs at one end. The other names could
    // stand in other lines, which must not count here.
    const size_t from = told.find("Held at one end alone");
    ASSERT_NE(from, std::string::npos) << told;
    const std::string named = told.substr(from, told.find('\n', from) - from);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "ARM", named);
    for (const char* held : {"BEAM", "FASCIA", "ANCHORED"}) EXPECT_PRED_FORMAT2(testing::IsNotSubstring, held, named);
}

TEST_F(AutoConnection, AClientThatNamesAssembliesTooGetsEachPartConnectedOnce) {
    Draw({"name RAFTER", "profile IPE300", "position_depth Behind"},
         {"0,0,2600", "5000,0,2600", "0,5000,2600", "5000,5000,2600", "0,10000,2600", "5000,10000,2600"});
    Draw({"name PURLIN", "profile IPE120", "position_depth Front"}, {"2000,0,2600", "2000,5000,2600", "2000,5000,2600", "2000,10000,2600"});
    // Assemblies name the same parts once more, so a part reaches the call by itself and by its
    // assembly. Three joints are expected, one for each rafter, the middle one taking the ends of
    // both purlins.
    Ids_t all = Db().Ids(DB_PART);
    std::ranges::copy(Db().Ids(DB_ASSEMBLY), std::back_inserter(all));
    EXPECT_TRUE(qztAutoConnect(all));
    EXPECT_EQ(Db().Count(DB_JOINT), 3u);
    for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(model::objects::ReasonOfStatus(id), "");
}

TEST_F(AutoConnection, NamesTheEndPlateOfABracketWithoutBolts) {
    Draw({"profile HEA200", "rotation Top", "position_depth Middle"}, {"0,0,0", "0,0,3600"});
    // Half the height of an HEA200 is 95, so a plate 15 thick that touches it has its middle at 95
    // + 7.5 = 102.5 and its outer face at 110, where the bracket begins.
    Draw({"name \"END PLATE\"", "profile PL15*140", "rotation Front"}, {"0,-102.5,2570", "0,-102.5,2930"});
    const int plate = Db().Ids(DB_PART).back();
    for (const char* line : {"action ContourPlateProperties", "set contour_plate_dialog position_depth Middle",
                             "push contour_plate_dialog ok", "action CreateContourPlate", "keyin 0,-110,2600", "keyin 0,-110,2900",
                             "keyin 0,-1300,2900", "keyin 0,-1300,2800", "keyin 0,-110,2600", "action Interrupt"})
        play(line);
    play(tools::FormatText("run acmd_create_welding \"\" obj#%d obj#%d", plate, Db().Ids(DB_PART).back()));
    std::string told;
    // The listener writes into a local string, so the former one has to be back before that string
    // goes out of scope.
    const auto before = msgSetWarningListener([&](const std::string& text) { told += text; });
    Connect();
    // The bolts are added by hand after the first round: 2890 - 2610 = 280 apart along the plate,
    // and 80 across. With them the bracket is held, and the second round must say nothing.
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 16;
    bolts.distX = "280";
    bolts.distY = "80";
    const int column = Db().Ids(DB_PART).front();
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "or connect them by hand: END PLATE ", told);
    told.clear();
    ASSERT_GT(models().CreateBolts(bolts, {plate, column}, {0, -95, 2610}, {0, -95, 2890}), 0);
    Connect();
    EXPECT_EQ(told, "");
    msgSetWarningListener(before);
}

TEST_F(AutoConnection, TellsOfABraceWhoseGussetsTouchNoColumn) {
    // The brace runs between the two columns, but is shifted by 35 out of their plane. The message
    // has to give the reason and the name of the brace.
    for (const char* line :
         {"action ColumnProperties", "set column_attrib profile HEA120", "push column_attrib ok", "action CreateColumn", "keyin 0,0",
          "keyin 0,5000", "action Interrupt", "action PartProperties", "set part_attrib name BRACE", "set part_attrib profile L60*60*6",
          "set part_attrib position_depth middle", "set part_attrib value_position_plane -35", "push part_attrib ok", "action CreateBeam",
          "keyin 0,0,150", "keyin 0,5000,2310", "action Interrupt"})
        play(line);
    Connect();
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_NE(told.find("The gusset would not reach the part that carries it: BRACE "), std::string::npos) << told;
}

TEST_F(AutoConnection, PurlinsLieOnATaperedRafterWithTheOffsetThatItsUserReads) {
    struct Case_s {
        const char *depth, *told;
        double purlin;  // its axis
        const char* side;
    };
    // Half of 700 - 400 is 150, the shift that the far end of the axis needs for the side with the
    // purlins to stay level. It is 150 for a rafter below its line and -150 for one above. The
    // same text serves as the number that is told and as the value that is typed in afterwards.
    const Case_s cases[] = {{"Behind", "150", 3000, "Front"}, {"Front", "-150", 3000, "Behind"}};
    for (int y = 0; const Case_s& one : cases) {
        const auto draw = [&](const std::vector<std::string>& values, const std::string& from, const std::string& to) {
            play("action PartProperties");
            for (const std::string& value : values) play("set part_attrib " + value);
            play("push part_attrib ok");
            for (const std::string& line : {std::string("action CreateBeam"), "keyin " + from, "keyin " + to}) play(line);
            // Read before the command is interrupted, so it is what making the beam has told.
            const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
            play("action Interrupt");
            return told;
        };
        const std::string start = "0," + std::to_string(y) + ",3000", end = "10000," + std::to_string(y) + ",3000";
        const std::string rafter = "profile HI700-400-8-12*200", depth = std::string("position_depth ") + one.depth;
        // Drawn first without an offset to get the advice, then taken back and drawn with the
        // advised one, which must bring no advice any more. The Undo matters for the count of
        // joints too, as one rafter has to remain in each row.
        EXPECT_PRED_FORMAT2(testing::IsSubstring, std::string("to ") + one.told, draw({rafter, depth, "dz2 0"}, start, end));
        play("action Undo");
        EXPECT_EQ(draw({rafter, depth, std::string("dz2 ") + one.told}, start, end).find("End offset"), std::string::npos);
        draw({"profile IPE140", std::string("position_depth ") + one.side, "dz2 0"}, "9000," + std::to_string(y - 1000) + ",3000",
             "9000," + std::to_string(y + 1000) + ",3000");
        y += 5000;
    }
    Connect();
    EXPECT_EQ(Db().Count(DB_JOINT), 2u);
}

TEST_F(AutoConnection, TellsTheOffsetAlsoOfARafterThatGetsAnotherTaperLater) {
    // Drawn with the 150 that suits 700 to 400. The new profile goes from 800 to 400, so (800 -
    // 400) / 2 = 200 is wanted now, and a change to an existing part has to tell this just as
    // drawing does.
    for (const char* line : {"action PartProperties", "set part_attrib profile HI700-400-8-12*200", "set part_attrib position_depth Behind",
                             "set part_attrib dz2 150", "push part_attrib ok", "action CreateBeam", "keyin 0,0,3000", "keyin 10000,0,3000",
                             "action Interrupt", "action SelectAll", "action PartProperties", "push part_attrib get",
                             "set part_attrib profile HI800-400-8-12*200", "push part_attrib modify"})
        play(line);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "\"End offset z\" to 200", std::string(daf_getstatusbartext("main_frame", "status_text_1")));
}

TEST_F(AutoConnection, ABayThatIsCopiedOntoItsGirderIsConnectedToTheOldOne) {
    const auto bolts = [] {
        size_t count = 0;
        for (const int id : Db().Ids(DB_SCREW)) count += Db().Get<db_bolt_s>(id)->positions.size();
        return count;
    };
    // The channels lie on the girders with 2 bolts at each end, so a second bay makes 8 of 4. The
    // IPE200 has 4 at each end, but at the middle girder the new end uses the 4 that are there, so
    // 8 becomes 12 and not 16.
    for (const auto& [profile, depth, before, after] :
         {std::tuple("UPN140", "Front", 4, 8), {"IPE200", "Behind", 8, 12}}) {  // end plates on both sides of a web share their bolts
        Draw({"profile HEB260", "position_depth Behind"}, {"0,0,3500", "0,8000,3500", "5000,0,3500", "5000,8000,3500"});
        Draw({std::string("profile ") + profile, std::string("position_depth ") + depth}, {"0,3000,3500", "5000,3000,3500"});
        Connect();
        EXPECT_EQ(bolts(), size_t(before)) << profile;
        // One of the copied girders lands where another stands already. The answer has to be given
        // before the copy command runs, as it asks while running. No Connect() follows: copying
        // alone has to make the connection to the old girder.
        for (const char* line : {"answer \"Vorsk Girdex - Copy\" 2", "action SelectAll", "action CopyTranslate", "push Copy dia_copy_clear",
                                 "set Copy dx 5000", "push Copy dia_copy_apply", "push Copy dia_copy_ok"})
            play(line);
        EXPECT_EQ(bolts(), size_t(after)) << profile;
        for (const char* line : {"action SelectAll", "action ClashCheckManager", "action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, HipsAtBothSidesOfTheirRidgeShareTheirBolts) {
    const struct {
        const char *ridge, *hip, *level;
        bool isOneByOne;
    } roofs[] = {{"IPE360", "IPE240", "3000", false},
                 {"IPE360", "IPE240", "3000", true},
                 {"IPE360", "IPE240", "2000", false},
                 {"IPE360", "IPE240", "2000", true},
                 {"IPE300", "IPE160", "3000", false}};  // whose web leans over usual bolts
    // With isOneByOne the first hip is connected before the second exists, and the second then has
    // to share a joint that is there already. The result must be the same as when both are
    // connected at once: one joint with four bolts.
    for (const auto& [ridge, hip, level, isOneByOne] : roofs) {
        Draw({std::string("profile ") + ridge, "position_depth Behind"}, {"0,0,3000", "6000,0,3000"});
        for (const char* way : {"1000,-2000,", "1000,2000,"}) {
            Draw({std::string("profile ") + hip, "position_depth Behind"}, {"3000,0,3000", std::string(way) + level});
            if (isOneByOne) Connect();
        }
        Connect();
        size_t bolts = 0;
        for (const int id : Db().Ids(DB_SCREW)) bolts += Db().Get<db_bolt_s>(id)->positions.size();
        EXPECT_EQ(std::pair(Db().Count(DB_JOINT), bolts), std::pair(size_t(1), size_t(4))) << hip << level << isOneByOne;
        for (const int id : Db().Ids(DB_JOINT)) EXPECT_EQ(Db().Get<db_joint_c_tag>(id)->status, 0) << hip << level << isOneByOne;
        // Checks for clashes and then empties the model, so the counts of the next roof start from
        // nothing.
        for (const char* line : {"action SelectAll", "action ClashCheckManager", "action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, ABeamThatIsMovedOntoAnEqualOneLeavesNoConnectionBehind) {
    Draw({"profile HEA200", "position_depth Middle"}, {"0,0,0", "0,0,4000", "5000,0,0", "5000,0,4000", "10000,0,0", "10000,0,4000"});
    Draw({"profile IPE240", "position_depth Behind"}, {"0,0,3500", "5000,0,3500", "5000,0,3500", "10000,0,3500"});
    Connect();
    // Three columns come first in the list, so index 3 is the beam between the first two. Moved by
    // 5000 it lies exactly on the second beam, and two plates must be left, as for a single beam.
    play("objects " + std::to_string(Db().Ids(DB_PART)[3]));  // the first beam
    for (const char* line : {"answer \"Vorsk Girdex - Move\" 2", "action MoveTranslate", "push Move dia_move_clear", "set Move dx 5000",
                             "expect moved", "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    EXPECT_EQ(Made()["END PLATE"], 2);
}

TEST_F(AutoConnection, BeamsThatHaveComeToMeetAtAWebShareTheirBoltsWhenAllIsConnectedAgain) {
    Draw({"profile IPE400", "position_depth Behind"}, {"0,4000,3000", "8000,4000,3000"});
    Draw({"profile IPE200"}, {"5000,0,3000", "5000,4000,3000", "2000,4000,3000", "2000,8000,3000"});
    Connect();
    // The first of the two small beams goes from x 5000 to 2000, where it ends opposite the other
    // one across the web. One joint with one group of bolts has to serve both, without anything
    // left of the separate connections.
    play("objects " + std::to_string(Db().Ids(DB_PART)[1]));
    for (const char* line :
         {"action MoveTranslate", "push Move dia_move_clear", "set Move dx -3000", "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    Connect();
    ASSERT_EQ(Db().Count(DB_JOINT), 1u);
    EXPECT_EQ(model::objects::ReasonOfStatus(Db().Ids(DB_JOINT)[0]), "");
    EXPECT_EQ(Db().Count(DB_SCREW), 1u);
}

TEST_F(AutoConnection, ALoweredRoofLeavesNothingAboveItsPostsThatTheyShouldHold) {
    for (const char* line :
         {"action ColumnProperties", "set column_attrib profile HEA200", "set column_attrib rotation Top", "set column_attrib top 2730",
          "push column_attrib ok", "action CreateColumn", "keyin 0,4600", "action Interrupt"})
        play(line);
    // The beam's top is at 3000 and its underside at 2730, where the post ends. After the move by
    // 300 the top is at 2700, 30 below the end of the post, while the purlin has come down with
    // the beam. The number of connections must stay the same.
    Draw({"profile IPE270", "position_depth Behind"}, {"0,0,3000", "0,5000,3000"});
    Draw({"profile IPE140", "position_depth Front"}, {"-200,4650,3000", "5000,4650,3000"});
    Connect();
    const size_t connections = Db().Count(DB_JOINT);
    const Ids_t parts = Db().Ids(DB_PART);
    play("objects " + std::to_string(parts[1]) + " " + std::to_string(parts[2]));
    for (const char* line :
         {"action MoveTranslate", "push Move dia_move_clear", "set Move dz -300", "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    Connect();
    EXPECT_EQ(Db().Count(DB_JOINT), connections);
}

TEST_F(AutoConnection, LeavesWhatIsJoinedAsItIsAndTellsNothingOfIt) {
    // Members are drawn in groups that share their values. A group that sets just a profile keeps
    // the position of the group before it, so the order of the groups matters.
    struct Members_s {
        std::vector<std::string> values, ends;
    };
    const std::string centred = "position_depth Middle";
    const std::pair<const char*, std::vector<Members_s>> frames[] = {
        {"level truss",
         {{{"profile CHS114.3*5", centred}, {"0,0,0", "6000,0,0", "0,0,1200", "6000,0,1200"}},
          {{"profile CHS76.1*5"}, {"3000,0,0", "3000,0,1200", "1500,0,0", "3000,0,1200"}}}},
        {"sloping truss",
         {{{"profile CHS114.3*5", centred}, {"12000,0,600", "6000,0,0", "12000,0,1800", "6000,0,1200"}},
          {{"profile CHS76.1*5"}, {"9000,0,300", "9000,0,1500", "10500,0,450", "9000,0,1500"}}}},
        {"truss of square tubes",
         {{{"profile SHS120*5", centred}, {"0,0,0", "6000,0,480", "0,0,1200", "6000,0,1680"}},
          {{"profile SHS80*5"}, {"3000,0,240", "3000,0,1440", "3000,0,1440", "4500,0,360"}}}},
        {"truss on columns",
         {{{"profile SHS120*5", centred}, {"0,0,4000", "6000,0,4000", "0,0,5800", "6000,0,5800"}},
          {{"profile SHS80*5"},
           {"0,0,4000", "0,0,5800", "6000,0,4000", "6000,0,5800", "0,0,4000", "3000,0,5800", "6000,0,4000", "3000,0,5800"}},
          {{"profile SHS80*5"}, {"0,0,0", "0,0,3940", "6000,0,0", "6000,0,3940"}}}},
        {"braced portal",
         {{{"profile HEA200", centred}, {"0,0,0", "0,0,4000", "8000,0,0", "8000,0,4000"}},
          {{"profile IPE270"}, {"0,0,3800", "4000,0,4500", "4000,0,4500", "8000,0,3800"}},
          {{"profile CHS76.1*5"}, {"0,0,300", "8000,0,3500"}}}},
        {"roof bracing that crosses squarely",
         {{{"profile IPE500", centred}, {"0,0,5000", "0,12500,5000", "6000,0,5000", "6000,12500,5000"}},
          {{"profile L70*70*7", "position_depth Front"}, {"0,450,4850", "6000,6000,4850"}},
          {{"profile L70*70*7", "position_depth Behind"}, {"0,6000,4850", "6000,450,4850"}}}},
        {"purlins on a frame of beams",
         {{{"profile IPE300", "position_depth Behind"}, {"0,0,3000", "0,6000,3000", "4000,0,3000", "4000,6000,3000"}},
          {{"profile IPE200"}, {"0,3000,3000", "4000,3000,3000"}},
          {{"profile IPE140", "position_depth Front"}, {"-300,1000,3000", "4300,1000,3000"}}}}};
    const auto state = [] {  // each part, as it is sawn and drilled
        // Length and net weight are part of the text, so a cut or a hole that is made twice or
        // lost shows as a difference, even if the number of parts is the same. A multiset is
        // needed, as equal members give equal texts.
        std::multiset<std::string> parts;
        for (const int id : Db().Ids(DB_PART)) {
            model::store::Value_t length, weight;
            models().GetReportValue(id, "LENGTH", length);
            models().GetReportValue(id, "WEIGHT_NET", weight);
            parts.insert(Db().Get<db_part_s>(id)->profile +
                         tools::FormatText(" %.2f %.3f", std::get<double>(length), std::get<double>(weight)));
        }
        return std::tuple(parts, Db().Count(DB_SCREW), Db().Count(DB_WELDING));
    };
    for (const auto& [name, members] : frames) {
        for (const Members_s& some : members) Draw(some.values, some.ends);
        Connect();
        const auto connected = state();
        // The first round connects once more what is connected. The second explodes the components
        // before, so that what they made has to be recognised without them. In both rounds the
        // state must stay the same and no warning may come.
        for (const bool isByHand : {false, true}) {
            if (isByHand)
                for (const char* line : {"action SelectAll", "action ExplodeComponent"}) play(line);
            std::string told;
            const auto listenerBefore = msgSetWarningListener([&](const std::string& text) { told += text; });
            Connect();
            msgSetWarningListener(listenerBefore);
            EXPECT_EQ(state(), connected) << name << (isByHand ? ", its connections taken apart" : "");
            EXPECT_EQ(told, "") << name << (isByHand ? ", its connections taken apart" : "");
        }
        for (const char* line : {"action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, NamesNoFootThatIsBoltedToOneOfTwoSkewBeams) {
    Draw({"profile HEB300", "position_depth Behind"}, {"1000,1000,0", "3000,6500,0", "1658,761,0", "3658,6261,0"});
    // The strip lies on the first beam alone: its middle, 1600,2650, is on that beam's axis, and
    // its length of about 259 is less than the 300 of the flange. The two points given for the
    // bolts are 100 apart along it, which fits distX.
    Draw({"profile PL8*60", "position_depth Front", "rotation Front"}, {"1478,2694,0", "1722,2606,0"});
    const Ids_t parts = Db().Ids(DB_PART);
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 16;
    bolts.distX = "100";
    ASSERT_TRUE(models().CreateBolts(bolts, {parts[0], parts[2]}, {1553, 2667, 0}, {1647, 2633, 0}));
    std::string told;
    const auto listenerBefore = msgSetWarningListener([&](const std::string& text) { told += text; });
    Connect();
    msgSetWarningListener(listenerBefore);
    EXPECT_EQ(told, "");
}

TEST_F(AutoConnection, WhatIsMovedToOtherSupportsLeavesNothingOnTheOldOnes) {
    const struct {
        const char* profile;
        std::vector<std::string> ends, moves;
        const char* plate;
    } cases[] = {{"IPE240", {"0,0,3500", "5000,0,3500"}, {"dy 6000", "dy -6000", "dx 5000"}, "END PLATE"},  // to girders, back, a bay on
                 {"L80*80*8", {"0,0,300", "5000,0,3300"}, {"dx 5000"}, "GUSSET"},
                 {"IPE300", {"0,9000,3500", "0,12000,3500"}, {"dx 5000"}, "SPLICE PLATE"}};
    for (const auto& one : cases) {
        // None of these calls sets a name, so columns, girders and members count under the same
        // one in Made(). That is why the count can stay equal when a beam goes from columns to
        // girders.
        Draw({"profile HEA200", "position_depth Middle"}, {"0,0,0", "0,0,4000", "5000,0,0", "5000,0,4000", "10000,0,0", "10000,0,4000"});
        Draw({"profile IPE300", "position_depth Behind"}, {"0,3000,3500", "0,9000,3500", "5000,3000,3500", "5000,9000,3500"});
        Draw({std::string("profile ") + one.profile}, one.ends);
        const int member = Db().Ids(DB_PART).back();
        Connect();
        const Counts_t made = Made();
        const size_t bolts = Db().Count(DB_SCREW), welds = Db().Count(DB_WELDING);
        EXPECT_EQ(made.at(one.plate), 2);
        // The moves add up: the first member goes to the girders at y 6000, returns to its columns
        // and ends in the next bay. After each move and a new run, parts, bolts and welds must be
        // as many as at the start; more of them would be remains at the old supports.
        for (const std::string& to : one.moves) {
            play("objects " + std::to_string(member));
            for (const char* line : {"action MoveTranslate", "push Move dia_move_clear"}) play(line);
            play("set Move " + to);
            // The move alone leaves connections that can't be built at the new place, and the
            // message about it is expected. The following Connect() has to remove them and make
            // new ones.
            for (const char* line : {"expect \"could not be built\"", "push Move dia_move_apply", "push Move dia_move_ok"}) play(line);
            Connect();
            EXPECT_EQ(Made(), made) << one.profile << " " << to;
            EXPECT_EQ(Db().Count(DB_SCREW), bolts) << one.profile << " " << to;
            EXPECT_EQ(Db().Count(DB_WELDING), welds) << one.profile << " " << to;
        }
        for (const char* line : {"action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, APurlinThatIsShortenedToOneBayLeavesNoHolesInTheNextRafter) {
    Draw({"profile IPE240", "position_depth Middle"},
         {"0,0,3000", "0,4000,3000", "5000,0,3000", "5000,4000,3000", "10000,0,3000", "10000,4000,3000"});
    const int rafter = Db().Ids(DB_PART).back();
    // An IPE240 about z 3000 reaches up to 3120, and half an IPE100 is 50, so an axis at 3170 puts
    // the purlin right on the rafters. It passes the middle rafter and ends at the outer two.
    Draw({"profile IPE100"}, {"0,2000,3170", "10000,2000,3170"});
    const int purlin = Db().Ids(DB_PART).back();
    Connect();
    EXPECT_EQ(models().GetBolts(rafter).size(), 1u);
    SetEndsByProgram(purlin, {0, 2000, 3170}, {5000, 2000, 3170});
    std::set<std::string> told;
    // 33 characters are the length of the beginning that is compared, with the blank after the
    // comma, so the rest of the sentence may say anything. A set is enough, as the point is that
    // both outcomes occur: joints that still hold and one whose parts have come apart.
    for (const int id : Db().Ids(DB_JOINT)) told.insert(model::objects::ReasonOfStatus(id).substr(0, 33));
    EXPECT_EQ(told, (std::set<std::string>{"", "Its parts have been moved apart, "}));
    Connect();
    EXPECT_TRUE(models().GetBolts(rafter).empty());
    EXPECT_EQ(Db().Count(DB_SCREW), 2u) << "it is held at both of its ends";

    // Collects the lengths in the order of the ids, so two lists can be compared one to one as
    // long as no bolts are added or removed.
    const auto lengths = [] {
        std::vector<double> all;
        for (const int id : Db().Ids(DB_SCREW)) {
            model::Value_t length;
            if (models().GetReportValue(id, "LENGTH", length)) all.push_back(std::get<double>(length));
        }
        return all;
    };
    const std::vector<double> before = lengths();
    // The dialog is opened on a bolt group and applied without any change, which must not alter a
    // length.
    for (const std::string& line :
         {"objects " + std::to_string(Db().Ids(DB_SCREW).front()), std::string("action acmd_display_selected_object_dialog"),
          std::string("push screw_attrib modify"), std::string("push screw_attrib cancel")})
        play(line.c_str());
    EXPECT_EQ(lengths(), before) << "as the dialog has shown them";
}

TEST_F(AutoConnection, NamesAPlateThatStandsLooseAtAColumnAndBoltsNothingToRoundConcrete) {
    // One call is one round of connecting, and it returns the warnings of that round alone.
    const auto toldBy = [&] {
        std::string told;
        const auto before = msgSetWarningListener([&](const std::string& text) { told += text; });
        Connect();
        msgSetWarningListener(before);
        return told;
    };
    // 6000 + 84.15, half of 168.3, is the outside of the tube, so the short edge of the plate
    // touches it without being fixed there.
    for (const char* line :
         {"action ColumnProperties", "set column_attrib profile CHS168.3*8", "push column_attrib ok", "action CreateColumn", "keyin 6000,0",
          "action Interrupt", "action ContourPlateProperties", "set contour_plate_dialog name TREAD", "push contour_plate_dialog ok",
          "action CreateContourPlate", "keyin 6084.15,-50,1000", "keyin 6900,-200,1000", "keyin 6900,200,1000", "keyin 6084.15,50,1000",
          "keyin 6084.15,-50,1000", "action Interrupt"})
        play(line);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Not connected, though they touch others or end right beside them", toldBy());
    for (const char* line :
         {"action SelectAll", "action DeleteSelected", "action ConcreteColumnProperties", "set diaConcreteColumn profile D400",
          "push diaConcreteColumn ok", "action CreateConcreteColumn", "keyin 0,0", "action Interrupt"})
        play(line);
    Draw({"profile IPE300"}, {"0,0,3000", "6000,0,3000"});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing holds these on the concrete", toldBy());
    EXPECT_EQ(Db().Count(DB_JOINT), 0u);
    // The small post gets the one joint, at the beam that it stands on. The beam itself is still
    // held by nothing, so its warning has to stay.
    Draw({"profile SHS40*4"}, {"300,0,3000", "300,0,4000"});  // which stands on the beam, and doesn't hold it
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing holds these on the concrete", toldBy());
    EXPECT_EQ(Db().Count(DB_JOINT), 1u);
    for (const char* line : {"action SelectAll", "action DeleteSelected", "action CreateConcreteColumn", "keyin 0,0", "action Interrupt"})
        play(line);
    // The concrete has a radius of 200, so the rail that ends at x 260 stops 60 before it. It is
    // held by its post at x 600 and must not be named.
    Draw({"profile SHS40*4"}, {"600,0,0", "600,0,1100", "260,0,500", "600,0,500", "600,0,500", "3000,0,500"});
    EXPECT_EQ(toldBy().find("on the concrete"), std::string::npos) << "a rail ends free before it, at its post";
    // Both feet of the hoop belong to one part, at x 750 and 1450, and there is no other steel in
    // the model that could hold it. So it has to be named, unlike the rail before.
    for (const char* line :  // a hoop in one piece
         {"action SelectAll",
          "action DeleteSelected",
          "action StripFootingProperties",
          "set diaConcreteStripFooting profile 300*1000",
          "set diaConcreteStripFooting position_depth Behind",
          "push diaConcreteStripFooting ok",
          "action CreateStripFooting",
          "keyin 1100,400,0",
          "keyin 1100,5200,0",
          "keyin 1100,5200,0",
          "action PartProperties",
          "set part_attrib profile CHS48.3*3.2",
          "push part_attrib ok",
          "action CreatePolybeam",
          "keyin 750,1000,0",
          "keyin 750,1000,800",
          "keyin 1450,1000,800",
          "keyin 1450,1000,0",
          "keyin 1450,1000,0",
          "action Interrupt"})
        play(line);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Nothing holds these on the concrete", toldBy());
}

// The beams along the way stay connected. The others keep plates and bolts, and the message tells whose they are.
TEST_F(AutoConnection, AColumnMovedAwayFromTwoOfItsFourBeamsIsTold) {
    // The column is drawn first, so it is the front of the ids later on. Two beams run to it along
    // y and two along x, so a shift along x keeps the latter in line with it.
    Draw({"profile HEB240", "position_depth Middle"}, {"6000,6000,0", "6000,6000,3600"});
    Draw({"profile HEA300", "position_depth Behind"}, {"6000,0,3000", "6000,6000,3000", "6000,6000,3000", "6000,12000,3000", "0,6000,3000",
                                                       "6000,6000,3000", "6000,6000,3000", "12000,6000,3000"});
    Connect();
    const Counts_t made = Made();
    const size_t bolts = Db().Count(DB_SCREW);
    play("objects " + std::to_string(Db().Ids(DB_PART).front()));
    for (const char* line : {"action MoveTranslate", "push Move dia_move_clear", "set Move dx 300", "expect \"BEAM\"",
                             "push Move dia_move_apply", "push Move dia_move_ok"})
        play(line);
    EXPECT_EQ(Made(), made);
    EXPECT_EQ(Db().Count(DB_SCREW), bolts);
}

TEST_F(AutoConnection, OfThreeOrFourBeamsThatMeetInOnePointTwoAreSplicedAndTheOthersNamed) {
    struct Case_s {
        std::string top;
        std::vector<std::string> feet;
    };
    // The first two feet are opposite corners, so these two beams run straight through the middle
    // as seen from above. In the last case there are three beams and no such pair.
    const std::vector<std::string> ofPyramid{"0,0,4000", "8000,8000,4000", "8000,0,4000", "0,8000,4000"};
    for (const auto& [top, feet] :
         {Case_s{"4000", ofPyramid}, {"5500", ofPyramid}, {"5500", {"8000,4000,5500", "0,0,4000", "0,8000,4000"}}}) {
        std::vector<std::string> ends;
        // Each beam goes from its foot to the common top, so the top enters the list once per
        // foot.
        for (const std::string& foot : feet) ends.insert(ends.end(), {foot, "4000,4000," + top});
        Draw({"profile IPE220"}, ends);
        // The second round finds the splice in place. It must neither add plates nor give the pair
        // up for another, and it has to tell of the remaining beams again.
        for (int time = 0; time < 2; ++time) {
            Connect();
            EXPECT_EQ(Made()["SPLICE PLATE"], 2) << top;
            EXPECT_PRED_FORMAT2(testing::IsSubstring, "two other beams", daf_getstatusbartext("main_frame", "status_text_1"));
        }
        for (const char* line : {"action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, APurlinThatIsTurnedToLieOnASlopingRoofIsBoltedThoughTurningItHasLiftedIt) {
    // The roof rises 600 over 6000, which is 5.71 degrees, the turn given to the purlin. At y 3000
    // it is at 4300, where the purlin is drawn. Both ends have to be bolted all the same, and the
    // gap of 5.3 is told.
    Draw({"profile IPE300", "position_depth Behind"}, {"0,0,4000", "0,6000,4600", "5000,0,4000", "5000,6000,4600"});
    Draw({"profile HEA120", "position_depth Front", "value_rotation 5.71"}, {"-300,3000,4300", "5300,3000,4300"});
    Connect();
    EXPECT_EQ(Db().Count(DB_SCREW), 2u);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "5.3 mm", daf_getstatusbartext("main_frame", "status_text_1"));
}

TEST_F(AutoConnection, APurlinThatStandsUprightOnAFlatRoofGetsTheSameBoltsAtBothEnds) {
    // In the middle of their length the beams are at 3600, and half an IPE600 is 300, which gives
    // the 3900 at which the purlin lies. 120 over 6000 is the fall of 2 percent.
    Draw({"profile IPE600", "position_depth Middle"}, {"0,0,3540", "6000,0,3660", "0,8000,3540", "6000,8000,3660"});  // it falls by 2 %
    Draw({"profile IPE200", "position_depth Front", "dx1 5", "dx2 -5"}, {"3000,0,3900", "3000,8000,3900"});
    Connect();
    int bolts = 0;
    for (const int group : Db().Ids(DB_SCREW)) {
        EXPECT_EQ(Db().Get<db_bolt_s>(group)->size, 16);
        // 27.5 to either side of x 3000 makes 55 between the two rows. The same size and distance
        // are asked of all groups, so the ends can't differ.
        for (const model::BoltPlace_s& bolt : models().GetBoltPositions(group)) {
            EXPECT_NEAR(std::abs(bolt.at.x - 3000), 27.5, 0.5) << "from the middle of its flange";
            ++bolts;
        }
    }
    EXPECT_EQ(bolts, 4);
}

TEST_F(AutoConnection, ABayThatARectangleHasCaughtWithOneFrameIsConnectedAtBothEnds) {
    for (const char* line : {"action ColumnProperties", "set column_attrib profile HEA320", "set column_attrib rotation Front",
                             "push column_attrib ok", "action CreateColumn", "keyin 0,0", "keyin 0,3000", "action Interrupt"})
        play(line);
    Draw({"profile HEA140", "position_depth Middle"}, {"0,0,3000", "0,3000,3000"});
    Connect();
    // The rectangle takes the column at y 3000 and the tie, but not the column at y 0. A copied
    // tie thus starts at a column that it wasn't copied with, and that end has to be connected
    // too.
    for (const char* line : {"plan", "drag \"View_02 window_1\" 1000 4000 -1000 1500", "action CopyTranslate", "set Copy dy 3000",
                             "set Copy no_of_copies 3", "push Copy dia_copy_apply", "push Copy dia_copy_ok"})
        play(line);
    std::multiset<double> ties;
    size_t plates = 0;
    for (const int id : Db().Ids(DB_PART)) {
        const std::string& profile = Db().Get<db_part_s>(id)->profile;
        plates += profile.starts_with("PL");
        geometry::Extrema_c box;
        if (profile == "HEA140" && models().GetExtrema(id, 0, box)) ties.insert(std::round(box.max.y - box.min.y));
    }
    // 3000 less the web of 9 and two plates of 10 is 2971. A copied tie with a bare end would have
    // another length. Two plates for each of the four ties are 8.
    EXPECT_EQ(ties, (std::multiset<double>{2971, 2971, 2971, 2971}));
    EXPECT_EQ(plates, 8u);
}

TEST_F(AutoConnection, PurlinsStayBoltedWhenTheirRaftersGetLongerAfterABayHasComeBetweenThem) {
    // The coordinates of one axis are typed in, and the answer is laid ready for the question that
    // they bring. The grid takes them over with grid_modify, which a caller has to push
    // afterwards.
    const auto type = [](const std::string& axis, const std::string& places) {
        play("set dia_grid_dialog dia_grid_" + axis + "coord \"" + places + '"');
        play("answer \"New coordinates\" 1");
    };
    for (const char* line : {"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1",
                             "set dia_grid_dialog dia_grid_ytext \"A B C\"", "set dia_grid_dialog dia_grid_xcoord \"0 5000\""})
        play(line);
    type("y", "0 2*5000");
    play("push dia_grid_dialog grid_modify");
    // The rafters fall 840 over 5600, which is 8.531 degrees, the turn of the purlins. At x 5000
    // their top is at 2850, and 240 square to the slope is about 243 upright, so the posts end at
    // 2607.
    Draw({"profile IPE240", "position_depth Behind"},
         {"0,0,3600", "5600,0,2760", "0,5000,3600", "5600,5000,2760", "0,10000,3600", "5600,10000,2760"});
    for (const char* line :
         {"action ColumnProperties", "set column_attrib profile HEA160", "set column_attrib top 2607", "push column_attrib ok",
          "action CreateColumn", "keyin 5000,0", "keyin 5000,5000", "keyin 5000,10000", "action Interrupt"})
        play(line);
    Draw({"profile IPE120", "position_depth Front", "value_rotation 8.531"},
         {"2000,0,3296.58", "2000,5000,3296.58", "2000,5000,3296.58", "2000,10000,3296.58"});
    Connect();
    // A row X comes between A and B, which makes a fourth row, and what is caught by the rectangle
    // is copied by -5000 to fill it.
    play("set dia_grid_dialog dia_grid_ytext \"A X B C\"");
    type("y", "0 3*5000");
    for (const char* line : {"expect \"\"", "push dia_grid_dialog grid_modify", "plan", "action UnselectAll",
                             "drag \"View_02 window_1\" -700 9700 6600 15020", "action CopyTranslate", "push Copy dia_copy_clear",
                             "set Copy dy -5000", "set Copy no_of_copies 1", "push Copy dia_copy_apply", "push Copy dia_copy_ok"})
        play(line);
    Connect();
    EXPECT_EQ(Db().Count(DB_SCREW), 10u);
    // Moves the grid line from 5000 to 5750. The number of bolt groups has to be the same
    // afterwards without another Connect().
    type("x", "0 5750");
    play("push dia_grid_dialog grid_modify");
    EXPECT_EQ(Db().Count(DB_SCREW), 10u);
}

TEST_F(AutoConnection, AModelKeepsTheKindsOfItsConnections) {
    diaAutoConnectionSettings().type[0] = diaAutoConnectionSettings().offered[0] = 146;
    BuildFrame();
    play("action AutoConnection");
    ASSERT_TRUE(drive::Choose(dialog, "optConnectionTypeRoot", "Fin plates (shear tabs)"));
    Connect();
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    // Wipes the settings in memory, so that what the dialog shows after opening can have come from
    // the saved model alone. They are wiped again at the end, as they outlive the test.
    diaAutoConnectionSettings() = {};  // as the next start has them
    ASSERT_TRUE(system.OpenModel());
    play("action AutoConnection");
    EXPECT_EQ(drive::Text(dialog, "optConnectionType1"), "146");
    EXPECT_EQ(drive::Text(dialog, "optConnectionTypeRoot"), "Fin plates (shear tabs)");
    diaAutoConnectionSettings() = {};
}

TEST_F(AutoConnection, PurlinsThatMeetOnAGirderAreBoltedToItHoweverNearItsEndTheyLie) {
    const std::string nearEnds[] = {"40", "80", "5950"};
    for (const std::string& y : nearEnds) {
        Draw({"profile HEA180", "position_depth Behind"}, {"0,0,3000", "0,6000,3000"});
        // The purlins stop 5 before and 5 behind the girder's axis, so both lie on its flange with
        // a gap of 10. The places 40 and 80 are close to its start, and 5950 is 50 from its end.
        // Each purlin has to get its own group of bolts.
        Draw({"profile IPE120", "position_depth Front"},
             {"-3000," + y + ",3000", "-5," + y + ",3000", "5," + y + ",3000", "3000," + y + ",3000"});
        Connect();
        EXPECT_EQ(Db().Count(DB_SCREW), 2u) << y;
        EXPECT_EQ(Db().Count(DB_PART), 3u) << y << ": no plates";
        for (const char* line : {"action SelectAll", "action ClashCheckManager", "action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, SplicesHaveBoltsThatAWrenchCanTurn) {
    const std::vector<std::pair<std::string, double>> sizes{{"IPE100", 12}, {"IPE140", 16}, {"IPE300", 20}, {"HEA100", 16},
                                                            {"UPN80", 12},  {"UPN140", 20}, {"UPN300", 20}};
    for (size_t i = 0; i < sizes.size(); ++i) {
        // Rows stand 1000 apart, so a bolt's row can be found again from its place: rounding y /
        // 1000 gives the index, even if the group starts somewhat beside the axis.
        const std::string y = std::to_string(i * 1000);
        play("action PartProperties");
        play("set part_attrib profile " + sizes[i].first);
        play("push part_attrib ok");
        play("action CreateBeam");
        for (const char* x : {"0", "5000", "5000", "10000"}) play(std::string("keyin ") + x + "," + y + ",3000");
        play("action Interrupt");
    }
    Connect();
    play("action SelectAll");
    play("action ClashCheckManager");  // which fails where a washer stands in a web or a flange
    std::map<double, double> found;
    for (int id = models().db_last_object_id(DB_SCREW); id > 0; id = models().db_previous_object_id(DB_SCREW, id)) {
        const db_bolt_s& bolt = *Db().Get<db_bolt_s>(id);
        found[std::round(Db().Get<db_point_s>(bolt.start)->p.y / 1000)] = bolt.size;
    }
    for (size_t i = 0; i < sizes.size(); ++i) EXPECT_EQ(found[double(i)], sizes[i].second) << sizes[i].first;
}

TEST_F(AutoConnection, BoltsAtASteepRidgeEndBeforeTheFlangesThatLeanOverThem) {
    struct Case_s {
        std::string one, other, height;
    };
    // The ridge is 4000 from either foot, so its height gives the slope: 4500 is about 48 degrees,
    // 5713 is 55 and 7518 is 62. The last case has two different profiles, whose flanges don't
    // meet at the same height.
    for (const auto& [one, other, height] : {Case_s{"IPE100", "IPE100", "4500"},
                                             {"IPE120", "IPE120", "4500"},
                                             {"IPE300", "IPE300", "5713"},  // 55 and 62 degrees
                                             {"IPE300", "IPE300", "7518"},
                                             {"IPE300", "IPE270", "5713"}}) {
        const std::string ridge = "4000,0," + height;
        Draw({"profile " + one}, {"0,0,0", ridge});
        Draw({"profile " + other}, {"8000,0,0", ridge});
        Connect();
        EXPECT_EQ(Made()["SPLICE PLATE"], 2) << one << " " << other << " " << height;
        for (const char* line : {"action SelectAll", "action ClashCheckManager", "action SelectAll", "action DeleteSelected"}) play(line);
    }
}

TEST_F(AutoConnection, FollowsTheModelsOwnRulesAndTheUsersChoices) {
    // One node for parts named GIRDER that leads to component 101. In the file it stands under B 3
    // and B 4 of the set "heavy", while the set "none" before it is empty.
    const std::string nodes = "N \"girders\"\nRU\n6\t2\t0\tGIRDER\t0\t0 \nEND_RU\nJ 101\nEND_N\nEND_B\n";
    ASSERT_TRUE(tools::SaveFile(db_get_project_directory_name() + "/attributes/rules.zxt",
                                "RO \"none\"\nEND_RO\nRO \"heavy\"\nB 3\n" + nodes + "B 4\n" + nodes + "END_RO\n"));
    BuildFrame();
    // Saved and opened again, so that the rules file in the model's folder is in effect when
    // connecting. The empty set comes first in it, and with nothing chosen in the dialog no
    // connection is made.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    Connect();
    EXPECT_EQ(Made(), Counts_t{});
    const char* offered[] = {"144", "141", "144", "141", "33", "42"};
    // Each of the six fields has to accept its type and then -1. Ending with -1 matters, since the
    // next steps rely on the rules and not on a type set here.
    for (int framing = 1; framing <= 6; ++framing) {
        const std::string field = "optConnectionType" + std::to_string(framing);
        EXPECT_TRUE(drive::Choose(dialog, field.c_str(), offered[framing - 1]) && drive::Choose(dialog, field.c_str(), "-1")) << framing;
    }

    ASSERT_TRUE(drive::Choose(dialog, "optConnectionTypeRoot", "heavy"));
    Connect();
    // The girders alone meet a rule, 6 ends with 6 plates. The eaves beams are left out, and the
    // status bar has to name them.
    EXPECT_EQ(Made(), (Counts_t{{"COLUMN", 6}, {"END PLATE", 6}, {"GIRDER", 6}}));
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_TRUE(told.starts_with("Left out, as the rules name no component for them: EAVES ")) << told;

    // A type chosen in the dialog goes before the rules: with 101 in both fields the eaves beams
    // are connected too, which gives the full 14 plates.
    for (const std::string framing : {"3", "4"}) {
        system.Press(dialog, "btnConnectionType" + framing);
        diaACConnectionPicked(101);
        EXPECT_EQ(drive::Text(dialog, "optConnectionType" + framing), "101");
    }
    Connect();
    EXPECT_EQ(Made()["END PLATE"], 14);

    system.Press(dialog, "btnConnectionType3");
    diaACConnectionPicked(autoJointCustom + 7);
    const auto chosen = [] { return drive::Text(dialog, "optConnectionType3"); };
    const std::string custom = chosen();
    // The dialog is closed and opened anew, so that it shows what was stored. Reloading the
    // attributes of the same model keeps the custom component; a new model must not show it.
    for (const bool isNextModel : {false, true}) {  // in which the number means another component
        drive::CloseFrame(dialog);
        isNextModel ? system.NewModel("next") : system.Run("acmd_load_model_attributes");
        play("action AutoConnection");
        EXPECT_EQ(chosen() == custom, !isNextModel) << chosen();
    }
}

TEST_F(AutoConnection, RuleFilesKeepBlanksQuotesAndUnknownComponents) {
    const std::string version = "VERSION \"7.98\"\n";
    // Quotes inside a text are doubled, so the node's name is 6" pipes, and the third rule's value
    // begins with a quote and has a tab in it, the character that otherwise parts the fields.
    // Splitting at each tab or quote would break both.
    const std::string node =
        "N \"6\"\" pipes\"\nRU\n3\t2\tD\tMAIN BEAM\tD\t1 \n24\t2\tD\t\tD\t0 \n6\t2\t0\t\"\"\"a\tb\"\t0\t0 \n"
        "0\t4\t0.5\tDEF\t40\t0 \nEND_RU\n";
    const std::string head = version + "RO \"a set\"\nB 1\n" + node + "J \"not here\"\nEND_N\n";
    // What writing makes of the short file: the default node is added behind the one given, and B
    // 2 to B 6 appear with J 0. The B 7 that the input has is dropped.
    std::string whole = head + "N \"albl_Default\"\nJ 0\nEND_N\nEND_B\n";
    whole.replace(whole.find("albl_Default"), 12, diaGetLabelText("albl_Default"));
    for (const char* framing : {"2", "3", "4", "5", "6"}) whole += std::string("B ") + framing + "\nJ 0\nEND_B\n";
    whole += "END_RO\n";
    EXPECT_EQ(Rewritten(autoJointConnections, head + "END_B\nB 7\nJ 5\nEND_B\nEND_RO\n"), whole);
    // Once written, a file must come back unchanged, so saving again and again can't alter it.
    EXPECT_EQ(Rewritten(autoJointConnections, whole), whole);

    // A file of settings needs no completion. The component that isn't known keeps its name and
    // what stands below it, and a file name with a blank stays in one piece.
    const std::string defaults = version + "RO \"ours\"\nJ 101\nP \"standard.j101\" \nP \"thick one.j101\" \nEND_J\n" +
                                 "J \"not here\"\nN \"all\"\nP \"a\" \nEND_N\nEND_J\nEND_RO\n";
    EXPECT_EQ(Rewritten(autoJointDefaults, defaults), defaults);

    // 200,000 nodes, each opened inside the one before and none closed. This has to end in a
    // refusal, where going down one call per level could use up the stack.
    std::string deep = "RO x\nB 1\n";
    for (int i = 0; i < 200'000; ++i) deep += "N n\n";
    EXPECT_EQ(Rewritten(autoJointConnections, deep), "refused");
}

TEST_F(AutoConnection, FollowsARuleThatTheUserAddsInTheSetup) {
    BuildFrame();
    play("action AutoConnectionSetup");
    const std::string tree = "diaAutoConnectionSetup autoconnection_tree", branch = "End plates/Beam to column flange";
    // Selects a row, opens the menu of the tree and takes an entry. Rows are given by their path
    // of names, so after renaming the new name has to be used, and the rows above must be known to
    // the tree.
    const auto choose = [&](const std::string& row, const std::string& entry) {
        play("tree " + tree + " select \"" + row + '"');
        play("openpopup " + tree);
        play("popup " + entry);
    };
    play("tree " + tree + " open \"End plates\"");
    choose(branch, "Add");
    choose(branch + "/New", "Edit");
    const std::string rules = "diaAutoConnectionRules";
    // The description becomes the name of the row, so what was added as New is found as Girders
    // from here on.
    play("set " + rules + " txtRuleSetDescription Girders");
    play("select " + rules + " rules_list 7");
    play("push " + rules + " add");
    play("cell " + rules + " rules_table 1 value GIRDER");
    play("push " + rules + " ok");
    play("tree " + tree + " open \"" + branch + "/Girders\"");
    // A new rule has no connection until one is chosen, so girders that meet it stay unconnected.
    // That leaves the eaves beams for this set.
    EXPECT_NE(drive::Dump("diaAutoConnectionSetup").find("No connection"), std::string::npos);
    for (const char* node : {"/Braces", "/Braces/Angles"}) play("tree " + tree + " open \"" + branch + node + '"');
    choose(branch + "/Braces/Angles/Gusset for a brace", "None");
    play("tree " + tree + " select \"End plates\"");
    // The set is renamed as well, so that after reopening its name shows that the edited rules
    // were stored with the model and are in use.
    play("tree " + tree + " edit \"End plates\" \"Eaves only\"");
    play("push diaAutoConnectionSetup ok");

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    Connect();
    EXPECT_EQ(drive::Text(dialog, "optConnectionTypeRoot"), "Eaves only");
    // Eight ends of eaves beams at six joints: the two joints that hold two beams are those of
    // eaves beams, 4 + 2 * 2 = 8. The girders are missing from the count.
    EXPECT_EQ(Made(), (Counts_t{{"COLUMN", 6}, {"EAVES", 8}, {"END PLATE", 8}}));

    play("action AutoConnectionSetup");
    play("tree " + tree + " open \"Eaves only\"");
    play("tree " + tree + " open \"Eaves only/Beam to column flange\"");
    // Opens the stored rule once more, to see that its value is still in the column where it was
    // typed.
    choose("Eaves only/Beam to column flange/Girders", "Edit");
    EXPECT_NE(drive::Dump(rules).find("Secondary 1: name |  |  | GIRDER"), std::string::npos) << drive::Dump(rules);
}

TEST_F(AutoConnection, RulesKnowALevelBeamByItsSlopeThoughItMeetsTheOtherAskew) {
    // branch opens a quote that the lines below close, some of them after adding a further step of
    // the path.
    const std::string tree = "diaAutoConnectionSetup autoconnection_tree", branch = "\"End plates/Beam to beam web",
                      rules = "diaAutoConnectionRules";
    Draw({"profile IPE400"}, {"0,0,3000", "9000,0,3000", "0,4000,3000", "9000,4000,3000"});
    // From 2000,0 to 6000,4000 the beam runs at 45 degrees in plan, but level. The rule with max 5
    // has to look at its slope, which is 0, and not at the angle between the two beams.
    Draw({"name SKEW", "profile IPE300"}, {"2000,0,3000", "6000,4000,3000"});
    for (const std::string& line : std::vector<std::string>{
             "action AutoConnectionSetup", "tree " + tree + " open \"End plates\"", "tree " + tree + " select " + branch + '"',
             "openpopup " + tree, "popup Add", "tree " + tree + " select " + branch + "/New\"", "openpopup " + tree, "popup Edit",
             "select " + rules + " rules_list 2", "push " + rules + " add", "cell " + rules + " rules_table 1 max 5",
             "push " + rules + " ok", "push diaAutoConnectionSetup ok", "action SelectAll", "action AutoConnection",
             "push diaAutoConnection connect"})
        play(line);
    EXPECT_EQ(Made(), Counts_t()) << "the new rule names no connection";
}

TEST_F(AutoConnection, TreesOfRulesAreEditedByTheirMenus) {
    const std::string setup = "diaZoveVurazoruSetup", tree = setup + " zovevurazoru_tree";
    const auto choose = [&](const std::string& row, const std::string& entry) {
        play("tree " + tree + " select \"" + row + '"');
        play("openpopup " + tree);
        play("popup " + entry);
    };
    // Finds rows in the dump by their indentation: "End plate" sets the level, deeper rows are
    // collected, and the first row that is no deeper ends the loop. The level is set last in the
    // body, so that row itself stays out.
    const auto shown = [&] {  // the rows below the end plate
        std::string rows;
        size_t level = 0;
        for (const auto line : std::views::split(drive::Dump(setup), '\n')) {
            const std::string text(line.begin(), line.end());
            const size_t start = std::min(text.find_first_not_of(" -+*"), text.size());
            if (level && start <= level) break;
            if (level) rows += text.substr(start) + ';';
            if (text.substr(start) == "End plate") level = start;
        }
        return rows;
    };
    play("action AutoDefaultsSetup");
    play("tree " + tree + " open Standard");
    play("tree " + tree + " open \"Standard/Components 1\"");
    const std::string plate = "Standard/Components 1/End plate";
    play("tree " + tree + " open \"" + plate + '"');
    EXPECT_EQ(shown(), "standard.j101;");
    choose(plate, "Add");
    EXPECT_EQ(shown(), "New;Default;");
    choose(plate + "/New", "MoveDown");
    choose(plate + "/New", "Copy");
    choose(plate + "/Default", "Paste");
    EXPECT_EQ(shown(), "New;Default;New;");
    // Two rows have the same name, so the same path is used twice and removes one of them each
    // time. With the last node gone, the plate shows its settings file again, as at the start.
    for (const char* node : {"/New", "/New", "/Default"}) choose(plate + node, "Delete");
    EXPECT_EQ(shown(), "standard.j101;");
    // Cancelling has to drop what was done in the tree, the additions as well as the deletions.
    play("push " + setup + " cancel");
    EXPECT_EQ(diaGetRuleRootNames(autoJointDefaults), std::vector<std::string>{"Standard"});

    const std::string file = db_get_project_directory_name() + "/attributes/defaults.zxt";
    // Kept as a string of its own, because the expected file is the same text with this piece in
    // it twice.
    const std::string inner = "N \"inner\"\nP \"thick.j101\" \nEND_N\n";
    const std::string text = "VERSION \"7.98\"\nRO \"Standard\"\nJ 101\nN \"outer\"\n" + inner + "END_N\nEND_J\nEND_RO\n";
    ASSERT_TRUE(tools::SaveFile(file, text));
    // The data was read before this file was written, so it has to be reloaded for the dialog to
    // show it.
    autoJointRuleData().Reload();
    play("action AutoDefaultsSetup");
    for (const char* row : {"", "/Components 1", "/Components 1/End plate", "/Components 1/End plate/outer"})
        play("tree " + tree + " open \"Standard" + row + '"');
    choose(plate + "/outer/inner", "Copy");
    // Pasting on the row that was copied puts a second one beside it, within the outer rule. The
    // rest of the file must stay as it was, to the letter.
    choose(plate + "/outer/inner", "Paste");
    play("push " + setup + " ok");
    EXPECT_EQ(tools::LoadFile(file), std::string(text).insert(text.find(inner), inner)) << "below other rules, too, files are kept";
}

TEST_F(AutoConnection, DeepBeamsGetTheSavedSettingsOfTheirRule) {
    BuildFrame();
    const std::string tree = "diaZoveVurazoruSetup zovevurazoru_tree", plate = "\"Standard/Components 1/End plate";
    const auto choose = [&](const std::string& below, const char* entry) {
        play("tree " + tree + " select " + plate + below);
        play("openpopup " + tree);
        play(std::string("popup ") + entry);
    };
    play("action ComponentCatalog");
    play("activate ElementCatalogDialog tableElements \"End plate\"");
    // The thickness and the prefix are saved as "thick" and then emptied before OK, in this order,
    // so that the file has them while the dialog keeps nothing that could get into other plates.
    play("set joint_101 tpl1 25");
    play("set joint_101 prefix_pos1 DEEP");
    play("set joint_101 saveas_file thick");
    play("push joint_101 saveas");
    play("set joint_101 tpl1 \"\"");
    play("set joint_101 prefix_pos1 \"\"");
    play("push joint_101 OK_button");

    play("action AutoDefaultsSetup");
    play("tree " + tree + " open Standard");
    play("tree " + tree + " open \"Standard/Components 1\"");
    choose("\"", "Add");
    choose("/New\"", "Edit");
    // The new rule gets a lower limit of 300, which the girders with their 400 meet and the eaves
    // beams don't.
    play("select diaAutoDefaultRules rules_list 18");
    play("push diaAutoDefaultRules add");
    play("cell diaAutoDefaultRules rules_table 1 min 300");
    play("push diaAutoDefaultRules ok");
    play("tree " + tree + " open " + plate + "/New\"");
    // Under the new rule stands the standard file at first. It is exchanged here for the settings
    // saved above, which the list of choices offers.
    choose("/New/standard.j101\"", "Choose");
    play("select choice_list choices 1");
    play("push choice_list choose");
    play("push diaZoveVurazoruSetup ok");

    Connect();
    // The key is the first four characters of the profile and the prefix, as in PL25 DEEP, so
    // thickness and numbering are both seen to come from the saved settings.
    std::map<std::string, int> plates;
    for (int id = models().db_last_object_id(DB_PART); id > 0; id = models().db_previous_object_id(DB_PART, id))
        if (const db_part_s& part = *Db().Get<db_part_s>(id); part.name == "END PLATE")
            ++plates[part.profile.substr(0, 4) + ' ' + part.partNumber.prefix];
    EXPECT_EQ(plates, (std::map<std::string, int>{{"PL10 P", 8}, {"PL25 DEEP", 6}})) << "of eaves beams, and of girders 400 mm deep";

    system.Run("acmd_undo");
    // The rule still names the file that is now gone. Connecting has to go on with other settings
    // and to tell which file it missed.
    ASSERT_TRUE(tool_remove_file(db_get_project_directory_name() + "/attributes/thick.j101"));
    Connect();
    EXPECT_TRUE(drive::Text("Missing settings dialog", "message_text").ends_with("\nthick.j101")) << "all have got 10 mm";
}

TEST_F(AutoConnection, EditsCountOnlyWhenAppliedAndAreSavedWithTheModel) {
    autoJointRuleData_c& data = autoJointRuleData();
    // Held as a reference to the pointer, since putting an entry before the first one gives the
    // list another head.
    autoJointRoot_t*& working = data.Of(autoJointDefaults).working;
    data.Apply(autoJointDefaults, false);
    autoJointRoot_t* added = autoJointNewCatalog("new");
    ASSERT_FALSE(added->groups.empty());
    EXPECT_EQ(added->groups[0].joints.at(0).parameters->file, "standard.j101");
    autoJointInsert(working, working, added, autoJointBefore);
    // The new set was put in first, so it can't go further up. Going down it comes behind
    // Standard, which is the order expected at the end.
    EXPECT_FALSE(autoJointMove(working, added, true));
    EXPECT_TRUE(autoJointMove(working, added, false));
    // The names given out are those of the applied list, so the edits in the working list don't
    // show yet.
    EXPECT_EQ(diaGetRuleRootNames(autoJointDefaults), std::vector<std::string>{"Standard"});

    data.Apply(autoJointDefaults, true);
    ASSERT_TRUE(data.Save(autoJointDefaults));
    // Deleted after saving, and in the working list alone. Reloading reads the file again, so the
    // set has to come back.
    autoJointDelete(working, added);
    data.Reload();
    EXPECT_EQ(diaGetRuleRootNames(autoJointDefaults), (std::vector<std::string>{"Standard", "new"}));
}
