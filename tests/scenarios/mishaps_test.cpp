/*
 * Plays short sequences of commands that are easy to get wrong and checks what they leave in the
 * model, mostly by counting objects or measuring solids. Each test gets a new model from its
 * fixture and drives it with script lines, and some go on through the model interface to make a
 * change or read a result. Questions are answered in advance, so an answer or an expected message
 * must come before the command that brings it. Observers that a test attaches live on its stack
 * and must be detached before it ends.
 */
#include <gtest/gtest.h>

#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/store/store.h"
#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/observer.h"
#include "geometry/current_system.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "voluma/query_interface.h"

// Unusual orders and values, each of which has once gone wrong.

namespace drive = fenestra::drive;

namespace {

// The model is made once the system stands, and the destructor's body runs while it still does.
// Ending the current command and forgetting the last picked point keeps both from reaching into
// the next test.
class Mishaps : public testing::Test {
protected:
    Mishaps() { system.NewModel(); }
    ~Mishaps() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
    }
    // The whole list is built before its first line is played. An Id() in it therefore can't name
    // an object that an earlier line of the same list makes, which is why many tests call Play
    // twice. A line that fails is noted and the rest still run.
    static void Play(std::initializer_list<std::string> lines) {
        for (const std::string& line : lines) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    static std::string Column(int x) { return R"(run acmd_create_column "" pos#)" + std::to_string(x) + ":0:0"; }
    // The place counts from 0 among the objects of the type, and at() throws if there are too few.
    static std::string Id(int type, size_t place) { return std::to_string(model::store::Db().Ids(type).at(place)); }
    static size_t Count(int type) { return model::store::Db().Count(type); }

    System system;
};

}  // namespace

TEST_F(Mishaps, ARecordedClickKeepsItsButton) {
    struct Recorder_s : fenestra::Observer_i {
        std::vector<drive::Operation_s> operations;
        void OnOperation(const drive::Operation_s& operation) override { operations.push_back(operation); }
    } recorder;
    Play({"plan"});
    fenestra::Attach(&recorder);
    drive::RunAction("CreatePolybeam");
    for (const double x : {0, 3000}) drive::Click("View_01 window_1", x, 0);
    // The button must be recorded with the click. Played back as a plain click, it would add a
    // point and leave the line unfinished.
    drive::Click("View_01 window_1", 3000, 2000, 2);  // ends the line
    // Detached before the replay, which would otherwise add to the very list that is being run
    // through.
    fenestra::Detach(&recorder);
    ASSERT_EQ(Count(DB_PART), 1u);
    // The replay builds the same beam in the same place, which raises the question about similar
    // objects.
    system.Answer("Similar objects", 1);
    for (const drive::Operation_s& operation : recorder.operations) drive::Run(operation, nullptr);
    EXPECT_EQ(Count(DB_PART), 2u);
}

TEST_F(Mishaps, AnswersAboutDuplicatesTouchNoOtherCommand) {
    // Columns at 0 and 1000 are copied by 1000, so one copy falls on the column at 1000 and is
    // dropped by the answer. That leaves 0, 1000 and 2000.
    Play({Column(0), Column(1000), "action SelectAll", "answer Similar 2", "run acmdCopyOrMoveWithoutDialog COPY pos#0:0:0;1000:0:0"});
    ASSERT_EQ(Count(DB_PART), 3u);
    // Undo must take back this new column and nothing else; with the dropped duplicate it would be
    // 4 again.
    Play({Column(9000), "action Undo"});
    EXPECT_EQ(Count(DB_PART), 3u) << "the deleted duplicate does not come back with the next command";

    const std::string plane = " pos#0:0:0;1000:0:0;0:1000:0";
    // The first answer lets a second column stand at 0, which makes 4. The move then goes from a
    // plane to the same plane, so everything meets itself, and the answer 3 cancels it.
    Play({"answer Similar 1", Column(0), "action SelectAll", "answer Similar 3", "run acmdCopyOrMoveP2P SET_START_PLANE" + plane,
          "run acmdCopyOrMoveP2P MOVE_P2P" + plane});
    EXPECT_EQ(Count(DB_PART), 4u) << "cancelling a move that moves nothing takes nothing back";
    drive::UnusedAnswers();
}

TEST_F(Mishaps, APartThatIsRefusedAsADuplicateLeavesNothingToUndo) {
    // The refused column must not be a step of its own: the undo has to reach the first one, so
    // that no part remains.
    Play({Column(0), "answer Similar 2", Column(0), "action Undo"});
    EXPECT_EQ(Count(DB_PART), 0u);
}

TEST_F(Mishaps, CopyingToAnotherObjectLeavesNoEmptyAssembly) {
    Play({Column(0), Column(3000)});
    Play({"objects " + Id(DB_ASSEMBLY, 0), "expect \"Nothing came\"",
          "run acmdCopyOrMoveToObject COPY2OBJECT obj#" + Id(DB_PART, 0) + " obj#" + Id(DB_PART, 1)});
    // Each column has an assembly of its own, so an empty one left by the copy would make the
    // counts differ.
    EXPECT_EQ(Count(DB_ASSEMBLY), Count(DB_PART));
}

TEST_F(Mishaps, TheWeightFollowsACutThatIsMovedByItsPoints) {
    // Asks the model each time, so it sees the present weight. std::get throws if the report gives
    // something other than a double.
    const auto weight = [] {
        model::Value_t value;
        model::Model_i::Get()->GetReportValue(std::stoi(Id(DB_PART, 0)), "WEIGHT_NET", value);
        return std::get<double>(value);
    };
    Play({Column(0), "run acmd_create_part_by_two_points beam pos#-1000:0:500;1000:0:500"});
    const double whole = weight();
    Play({"run acmd_create_cut_with_part \"\" obj#" + Id(DB_PART, 0) + " obj#" + Id(DB_PART, 1)});
    ASSERT_LT(weight(), whole);
    // Only the points of the cut are moved, not the cut itself. 5000 along y takes it clear of the
    // column, so the full weight must come back.
    const Ids_t ends = model::Model_i::Get()->GetPointIds(std::stoi(Id(DB_ANTIMATERIAL, 0)));
    ASSERT_TRUE(model::Model_i::Get()->MoveObjects(ends, {0, 5000, 0}));
    EXPECT_NEAR(weight(), whole, 1e-6);
}

TEST_F(Mishaps, APartThatIsCutAwayKeepsItsNumberAndIsForgottenWithItsModel) {
    Play({"plan", Column(0)});
    // The column stands at x 0, wholly on the side of the plane at x 2000 that is cut off.
    Play({"expect \"Nothing is left\"", "run acmd_create_plane_cut \"\" world#1 obj#" + Id(DB_PART, 0) + " pos#2000:0:0;2000:1000:0;0:0:0",
          "action NumberModified"});
    const int part = std::stoi(Id(DB_PART, 0));
    // With the solids dropped, the next request has to build it again and fails. That failure must
    // not cost the part its number.
    solids::GetQueryInterface()->DropSolids();
    ASSERT_FALSE(solids::GetQueryInterface()->sol_create(part));
    EXPECT_TRUE(model::Model_i::Get()->IsNumbered(part)) << "whoever has asked for its solid";
    system.NewModel("next");
    EXPECT_TRUE(solids::GetErrors().empty());
    EXPECT_EQ(solids::GetQueryInterface()->Statistics().solids, 0u);
}

TEST_F(Mishaps, PlatesBehindAnElevationLieThereWhicheverWayTheirCornersRun) {
    // The work plane has its x along the global x and its y upwards, so behind it is towards
    // positive global y. The three points are keyed with an exclamation mark, the corners below
    // without one, in the plane itself.
    Play({"action WorkPlaneByThreePoints", "keyin !0,0,0", "keyin !1000,0,0", "keyin !0,0,1000", "action ContourPlateProperties",
          "set contour_plate_dialog profile PL10", "set contour_plate_dialog position_depth Behind", "push contour_plate_dialog ok"});
    // The same four corners, run through in one sense and then in the other.
    for (const auto& [second, fourth] : {std::pair("200,0", "0,100"), {"0,100", "200,0"}}) {
        Play({"action CreateContourPlate", "keyin 0,0", std::string("keyin ") + second, "keyin 200,100", std::string("keyin ") + fourth,
              "keyin 0,0", "action Interrupt"});
        const int plate = model::store::Db().Ids(DB_PART).back();
        geometry::Extrema_c box;
        // The box is asked for in global coordinates although the work plane is still the
        // elevation.
        const geometry::SystemScope global{geoTransformation_t()};
        ASSERT_TRUE(model::Model_i::Get()->GetSolidExtrema(plate, box));
        EXPECT_NEAR(box.min.y, 0, 1e-6) << "the elevation is seen from the front, where y is negative";
        EXPECT_NEAR(box.max.y, 10, 1e-6);
        // The second plate takes the very place of the first, which must be gone by then.
        ASSERT_TRUE(model::Model_i::Get()->DeleteObjects({plate}));
    }
}

TEST_F(Mishaps, PlatesUprightOnThePlanLieOnOneSideWhicheverWayTheirCornersRun) {
    Play({"action ContourPlateProperties", "set contour_plate_dialog profile PL10", "set contour_plate_dialog position_depth Front",
          "push contour_plate_dialog ok"});
    // A plate along y is thin in x and the other way round, so each base line comes with the axis
    // in which its thickness is measured.
    for (const auto& [along, axis] : {std::pair("!0,200,0", &Vector_c::x), {"!200,0,0", &Vector_c::y}})
        for (const bool isUpFirst : {false, true}) {
            // Swaps the final 0 for 100: !0,200,0 becomes !0,200,100, the corner right above.
            const std::string corner = along, above = corner.substr(0, corner.size() - 1) + "100";
            Play({"action CreateContourPlate", "keyin !0,0,0", "keyin " + (isUpFirst ? "!0,0,100" : corner), "keyin " + above,
                  "keyin " + (isUpFirst ? corner : "!0,0,100"), "keyin !0,0,0", "action Interrupt"});
            const int plate = model::store::Db().Ids(DB_PART).back();
            geometry::Extrema_c box;
            ASSERT_TRUE(model::Model_i::Get()->GetSolidExtrema(plate, box));
            EXPECT_NEAR(box.min.*axis, 0, 1e-6) << along << isUpFirst;
            EXPECT_NEAR(box.max.*axis, 10, 1e-6) << along << isUpFirst;
            ASSERT_TRUE(model::Model_i::Get()->DeleteObjects({plate}));
        }
}

TEST_F(Mishaps, EndCutsOfTwoBeamsInOnePlaneMoveWithoutAQuestion) {
    Play({"action PartProperties", "set part_attrib profile IPE300", "push part_attrib ok", "action CreateBeam", "keyin 0,0,0",
          "keyin 6000,0,0", "keyin 0,1500,0", "keyin 6000,1500,0", "action Interrupt"});
    const auto ends = [] {
        std::vector<double> ends;
        for (const int part : model::store::Db().Ids(DB_PART)) {
            geometry::Extrema_c box;
            EXPECT_TRUE(model::Model_i::Get()->GetSolidExtrema(part, box));
            // Rounded, so that the lists can be compared for equality.
            ends.push_back(std::round(box.max.x));
        }
        return ends;
    };
    for (const size_t beam : {0, 1})
        Play({"run acmd_create_fitting \"\" world#1 obj#" + Id(DB_PART, beam) + " pos#5800:0:0;5800:1000:0;0:0:0"});
    ASSERT_EQ(ends(), (std::vector<double>{5800, 5800}));
    // The answer is prepared only to find out whether it is used. It must still be there at the
    // end, although both cuts move together in one plane.
    Play({"objects " + Id(DB_FITTING, 0) + " " + Id(DB_FITTING, 1), "action MoveTranslate", "set Move dx 100", "answer Similar 2",
          "push Move dia_move_apply", "push Move dia_move_ok"});
    EXPECT_EQ(ends(), (std::vector<double>{5900, 5900}));
    EXPECT_EQ(drive::UnusedAnswers(), 1) << "nothing was asked";
}

TEST_F(Mishaps, MoreCopiesThanAnyModelHoldsAreRefused) {
    Play({Column(0)});
    // The count is the largest that an int holds, so even adding one to it would overflow. The
    // command has to refuse it before it makes a single copy.
    Play({"objects " + Id(DB_PART, 0), "action CopyRotate", "set Copy/rotate rot_angle 10", "set Copy/rotate no_of_copies 2147483647",
          "expect \"Nothing was copied\"", "push Copy/rotate dia_copy_rotate_apply"});
    EXPECT_EQ(Count(DB_PART), 1u);
    EXPECT_NE(drive::Dump("main_frame").find("Nothing was copied"), std::string::npos);
    Play({"set Copy/rotate no_of_copies 1", "set Copy/rotate rot_angle 0", "close Copy/rotate"});
}

TEST_F(Mishaps, ADrawingOutlivesItsAssembly) {
    Play({Column(0), "action NumberModified", "action SelectAll", "action CreateAssemblyDrawings"});
    ASSERT_EQ(Count(DB_DRAWING), 1u);
    // Deleting the only part takes its assembly along, while the drawing made from it must stay.
    ASSERT_TRUE(model::Model_i::Get()->DeleteObject(std::stoi(Id(DB_PART, 0))));
    EXPECT_EQ(Count(DB_DRAWING), 1u);
    EXPECT_EQ(model::Model_i::Get()->CountProblems(), 0) << "it refers to nothing that is gone";
}

TEST_F(Mishaps, SeveralConnectionsThatBreakAtOnceAreToldOnce) {
    struct Warnings_s : fenestra::Observer_i {
        int count = 0;
        // Counts each question and answers it at once with the number reached, so the script never
        // waits.
        std::optional<int> OnQuestion(const fenestra::Question_s&) override { return ++count; }
    } warnings;
    Play({Column(0), Column(6000), R"(run acmd_create_part_by_two_points "" pos#0:0:2000;6000:0:2000)", "action SelectAll",
          "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"});
    ASSERT_EQ(Count(DB_JOINT), 2u);
    fenestra::Attach(&warnings);
    // The beam joins both columns at z 2000. A new top of 1000 leaves it above them, so both
    // joints fail in the same command.
    Play({"objects " + Id(DB_PART, 0) + ' ' + Id(DB_PART, 1), "action ColumnProperties", "set column_attrib top 1000",
          "push column_attrib modify", "push column_attrib cancel"});
    fenestra::Detach(&warnings);
    EXPECT_EQ(warnings.count, 1);
}

TEST_F(Mishaps, AClickOnAPartThatLiesOnTheGridMeansThePart) {
    // The beam lies exactly on a line of the grid at y 5000, so the click hits both. Deleting what
    // was selected shows which one it took.
    Play({R"(run acmd_create_part_by_two_points "" pos#0:5000:0;6000:5000:0)", "view3d -30 20", R"(pick "View_02 window_1" 1500 5000 0)",
          "action DeleteSelected"});
    EXPECT_EQ(Count(DB_PART), 0u);
    EXPECT_EQ(Count(DB_RASTER), 1u);
}

TEST_F(Mishaps, DialogsThatAskForAnotherOneCloseWithIt) {
    // Only the first dialog is closed here; the one it opened has to follow without an order.
    Play({"action SymbolProperties", "push symbol_dial select_file", "close symbol_dial"});
    EXPECT_EQ(dad_getdialogstate("gr_symbol_file"), 1) << "nobody would take its choice";
}

TEST_F(Mishaps, AViewOfAPointHasRoomAroundIt) {
    Play({Column(0)});
    // A point has no size from which the view could take its own. The test asks only that the
    // command succeeds.
    Play({"run acmd_create_view_on_part_plane front obj#" + Id(DB_POINT, 0)});
}
