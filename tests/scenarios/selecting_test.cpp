/*
 * Drives selection in a model with the mouse, the toolbar switches and the filter dialog, then
 * checks which objects are selected, what the status bar tells of them and what later commands do
 * with them. The fixture replays an example script to build the frame and keeps the part ids in
 * `parts`, whose order the tests rely on. Script lines and drive::Drag reach the wire-frame plan
 * by its window name. Mouse and Drag need OpenRenderedPlan first, because they turn millimetres
 * into pixels with the view and window size that it stores.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "commands/acmd_command_stack.h"
#include "components/rpc/rpclib.h"
#include "corpa/records/crud.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/observer.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "reports/content/report_creation.h"
#include "shell/startup/appl_script.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/mouse3d/mouse_events.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/windows/view_windows.h"

// The frame of the demonstration is selected with the mouse, in a wire-frame plan and in a rendered one.

namespace drive = fenestra::drive;

namespace {

class Selecting : public testing::Test {
protected:
    Selecting() {
        // The copies are taken before the script runs, because it may apply other values in these
        // dialogs. The destructor puts copy i back into dialog i, so both loops must meet the
        // dialogs in the same order.
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/frame.txt");
        // Playing stops before the first line that starts with "action NumberModified", so the
        // frame stands but is not numbered yet. Lines that would make a new model are skipped,
        // since one is open already.
        for (std::string line; std::getline(script, line) && !line.starts_with("action NumberModified");)
            if (line.find("FileNew") == line.npos && line.find("NewModelDialog") == line.npos) Play(line);
        // A script cut short may leave a command running and objects selected; ending both gives
        // every test the same start.
        Play("action Interrupt");
        selt_unselect_all();
        parts = productmodel::Structural().ObjectIds(DB_PART);
    }
    ~Selecting() override {
        acmd_forget_last_pick_point();
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    static void Play(const std::string& line) {
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char*) {})) << line;
    }
    // The camera looks straight down, with the point 3600, 6000 in the middle of the window. Mouse
    // reckons with the same point and the same scale, so they have to change together.
    void OpenRenderedPlan() {
        view = openShadedView();
        lookAt(view, {3600, 6000, 0}, {0, 0, -1}, perPixel);
        glGetWindowSize(view, width, height);
    }
    // For example, x = -1000 gives (-1000 - 3600) / 40 = -115, a column 115 pixels left of the
    // middle. Rows grow downwards while y grows upwards, hence the minus: y = 1000 comes 125 rows
    // below the middle. A move is sent with button 0, whatever the caller passes.
    void Mouse(drive::PointerInput_s::Kind_e kind, double x, double y, int button = 1) const {
        const int column = width / 2 + (x - 3600) / perPixel, row = height / 2 - (y - 6000) / perPixel;
        EXPECT_TRUE(drive::Pointer(applGetViewFirstWindowName(view).c_str(), {kind, column, row, kind != kind_e::Move ? button : 0}));
    }
    // The stop halfway gives the view a move with the button held before the final one. With two
    // equal points this is a click.
    void Drag(double x1, double y1, double x2, double y2) const {
        Mouse(kind_e::Move, x1, y1);
        Mouse(kind_e::Press, x1, y1);
        Mouse(kind_e::Move, (x1 + x2) / 2, (y1 + y2) / 2);
        Mouse(kind_e::Move, x2, y2);
        Mouse(kind_e::Release, x2, y2);
    }
    // The new rule is addressed as row 1, so the rule table has to be empty before. SelectAll
    // comes last because it is the step that applies the filter to the model.
    static void SelectGirdersByFilter() {
        Play("action SelectionFilter");
        Play("push diaSelectObjectGroup add_row_button");
        Play("cell diaSelectObjectGroup RuleTable 1 Value GIRDER");
        Play("cell diaSelectObjectGroup RuleTable 1 \"In use\" Yes");
        Play("push diaSelectObjectGroup dia_pa_ok");
        Play("action SelectAll");
    }
    static int SelectedParts() { return selt_count_rows_of_type(false, 4); }

    using kind_e = drive::PointerInput_s;
    static constexpr double perPixel = 40;
    System system;
    std::vector<dia_part_attr_t> applied;
    Ids_t parts;
    int view = 0, width = 0, height = 0;
};

}  // namespace

TEST_F(Selecting, ARectangleAroundLineATakesThreePartsOneWayAndFiveTheOther) {
    drive::Drag("View_01 window_1", -1000, -1000, 8200, 1000);
    // From left to right the rectangle takes what it encloses, the first three parts. From right
    // to left it takes what it touches as well, which makes five.
    EXPECT_EQ(selt_get_selected_ids(), Ids_t(parts.begin(), parts.begin() + 3));
    drive::Drag("View_01 window_1", 8200, 1000, -1000, -1000);
    EXPECT_EQ(SelectedParts(), 5);

    OpenRenderedPlan();
    Drag(-1000, -1000, 8200, 1000);
    EXPECT_EQ(selt_get_selected_ids(), Ids_t(parts.begin(), parts.begin() + 3));
    Drag(8200, 1000, -1000, -1000);
    EXPECT_EQ(SelectedParts(), 5);

    // It takes the way on which it ends.
    selt_unselect_all();
    Mouse(kind_e::Move, 8200, 1000);
    Mouse(kind_e::Press, 8200, 1000);
    // 9000 lies to the right of the press at 8200, so the rectangle encloses for the moment. At
    // -1000 the pointer has crossed to the left of the press, and the answer turns.
    Mouse(kind_e::Move, 9000, 800);
    EXPECT_TRUE(glIsAreaEnclosing());
    Mouse(kind_e::Move, -1000, -1000);
    EXPECT_FALSE(glIsAreaEnclosing());
    Mouse(kind_e::Release, -1000, -1000);
    EXPECT_EQ(SelectedParts(), 5);
}

TEST_F(Selecting, AllOfThemTellsOfHiddenOnesAndOfKindsThatTheFilterLetsPass) {
    const auto status = [] { return std::string(daf_getstatusbartext("main_frame", "status_text_1")); };
    Play("objects " + std::to_string(parts[0]));
    Play("action HideSelected");
    Play("action SelectAll");
    EXPECT_EQ(status(), "Hidden among the selected: 1.");
    Play("action DeleteSelected");
    EXPECT_TRUE(status().starts_with("Hidden among the deleted: 1. ")) << status();
    Play("action Undo");
    // Undo brings the deleted parts back, and the redraw ends the hiding, so the next SelectAll
    // has nothing hidden to tell of.
    Play("action RedrawViews");
    Play("action SelectAll");
    EXPECT_EQ(status(), "");

    SelectGirdersByFilter();
    EXPECT_TRUE(status().starts_with("Also selected: 1 ")) << status();  // the grid
    EXPECT_EQ(selt_count_selected(false), SelectedParts() + 1);
    Play("action UnselectAll");
    EXPECT_EQ(status(), "");
}

TEST_F(Selecting, ConnectionsThatTheFilterLetsPassBringNoOtherPartsIntoLists) {
    for (const char* line : {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
                             "action NumberModified"})
        Play(line);
    SelectGirdersByFilter();
    // A count above the girders and the grid means that connections are selected too. Without
    // that, the search for plates below would prove nothing.
    ASSERT_GT(selt_count_selected(false), SelectedParts() + 1) << "the filter doesn't speak of connections";
    ASSERT_TRUE(qzCreateReport("part_list", "selected.txt", "selected", "", "", "", true));
    const std::string list = tools::LoadFile("selected.txt").value_or("");
    EXPECT_NE(list.find("IPE400"), list.npos) << list;
    EXPECT_EQ(list.find("PL"), list.npos) << list;
    rpc_CloseAllConnections();
}

TEST_F(Selecting, WhatTheFilterHasNoRuleForIsDeletedOnlyWhenTheUserSaysSo) {
    // The rule says GRIDER, not the GIRDER of the other tests, and the question below is expected
    // to count the connections alone: no part gets past this rule.
    for (const char* line :
         {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
          "action SelectionFilter", "push diaSelectObjectGroup add_row_button", "cell diaSelectObjectGroup RuleTable 1 Value GRIDER",
          "cell diaSelectObjectGroup RuleTable 1 \"In use\" Yes", "push diaSelectObjectGroup dia_pa_ok"})
        Play(line);
    const auto countConnections = [] { return productmodel::Structural().ObjectIds(DB_JOINT).size(); };
    const size_t before = countConnections();
    ASSERT_GT(before, 1u);
    enum { toDelete = 1, toCancel = 2 };
    // Cancelling comes first, so that the connections are still there for the round that deletes
    // them. The answer is laid down before the command that asks.
    for (const int answer : {toCancel, toDelete}) {
        Play("answer \"delete " + std::to_string(before) + " objects\" " + std::to_string(answer));
        Play("action SelectAll");
        Play("action DeleteSelected");
        EXPECT_EQ(countConnections(), answer == toDelete ? 0 : before);
    }
    rpc_CloseAllConnections();
}

TEST_F(Selecting, ConnectionsThatAreSwitchedOffAreSelectedOnlyByPiecesThatTheFilterNames) {
    for (const char* line : {"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
                             "option main_frame sel_joints 0", "action SelectAll"})
        Play(line);
    const std::string told = daf_getstatusbartext("main_frame", "status_text_1");
    EXPECT_TRUE(told.starts_with("Connections are selected with their plates, too: ")) << told;
    SelectGirdersByFilter();
    EXPECT_GT(SelectedParts(), 0);
    // With sel_joints off, the filter no longer lets connections through by themselves, so the
    // count is exact here where the test with the switch on finds more.
    EXPECT_EQ(selt_count_selected(false), SelectedParts() + 1) << "girders, and the grid";
    Play("option main_frame sel_all 1");
    rpc_CloseAllConnections();
}

TEST_F(Selecting, WhatCtrlTakesOutOfAllKeepsTheBarsThatAPlanDoesNotShow) {
    for (const char* line : {"action CreatePadFooting", "keyin 3600,3000", "action CreateRebarGroup",
                             "pick \"View_01 window_1\" 4200 3000 0", "keyin 3100,2500,-500", "keyin 4100,2500,-500",
                             "keyin 4100,2500,-500", "keyin 3100,2500,-500", "keyin 3100,3500,-500", "action Interrupt"})
        Play(line);
    const auto countBars = [] { return productmodel::Structural().ObjectIds(DB_REBAR).size(); };
    ASSERT_EQ(countBars(), 1u);
    Play("action SelectAll");
    constexpr int control = 8;
    // The rectangle runs from left to right around the footing at 3600, 3000, and with Ctrl it
    // takes the footing out of the selection. The bars lie inside it too, but the plan doesn't
    // show them; they must stay with their footing rather than be deleted with the rest.
    drive::Drag("View_01 window_1", 2000, 1500, 5200, 4500, 1, control);
    Play("action DeleteSelected");
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), 1u);
    EXPECT_EQ(countBars(), 1u);
}

TEST_F(Selecting, AGirderLightsUpUnderThePointerAndStaysLitWhenClicked) {
    OpenRenderedPlan();
    Mouse(kind_e::Move, 3600, 3000);
    const ViewPicture plain(view);
    Mouse(kind_e::Move, 3600, 0);
    const ViewPicture pointedAt(view);
    // The highlight should cover the whole girder and little else: 7200 mm at 40 mm per pixel are
    // 180 pixels across, and fewer than 20 high.
    EXPECT_NEAR(pointedAt.From(plain).width, 7200 / perPixel, 10);
    EXPECT_LT(pointedAt.From(plain).height, 20);
    Mouse(kind_e::Move, 3600, 3000);
    EXPECT_EQ(ViewPicture(view).From(plain).pixels, 0);

    Drag(3600, 0, 3600, 0);
    EXPECT_EQ(selt_get_selected_ids(), Ids_t{parts[2]});
    Mouse(kind_e::Move, 3600, 3000);
    // The pointer is over empty ground again, so what still differs from the plain picture comes
    // from the selection and not from pointing.
    EXPECT_GT(ViewPicture(view).From(plain).pixels, 150);
    selt_unselect_all();
    EXPECT_EQ(ViewPicture(view).From(plain).pixels, 0);
}

TEST_F(Selecting, AMacroRepeatsWhatTheMouseHasDone) {
    struct Recorder_s : fenestra::Observer_i {
        std::vector<drive::Operation_s> operations;
        void OnOperation(const drive::Operation_s& operation) override { operations.push_back(operation); }
    } recorder;
    // Describes each part by its first axis point, with a plus if it is selected. Ids are left
    // out, so a column that the replay creates under another id still compares equal.
    const auto state = [&] {
        std::string text;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            const Vector_c p = models().GetAxisPoints(id).front();
            text += tools::FormatText("%s(%.0f %.0f %.0f) ", selt_is_object_selected(id, 0, 0) ? "+" : "", p.x, p.y, p.z);
        }
        return text;
    };
    OpenRenderedPlan();
    const std::string before = state();
    fenestra::Attach(&recorder);
    drive::RunAction("CreateColumn");
    Drag(7210, 5990, 7210, 5990);  // snaps to the end of a part
    drive::RunAction("Interrupt");
    Drag(-1000, -1000, 8200, 1000);
    drive::SetToolOption("main_frame", "sel_parts", "0");
    drive::SetToolOption("main_frame", "sel_parts", "1");
    Mouse(kind_e::Move, 3600, 6000);
    Mouse(kind_e::Press, 3600, 6000, 3);
    Mouse(kind_e::Release, 3600, 6000, 3);
    // Detaching comes before the checks and the replay: a failed ASSERT would leave the observer
    // attached to a dead local, and replayed operations could grow the vector while the loop walks
    // it.
    fenestra::Detach(&recorder);
    ASSERT_EQ(SelectedParts(), 1) << "a right click selects, too";
    const std::string after = state();
    ASSERT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), parts.size() + 1) << after;

    Play("action Undo");
    selt_unselect_all();
    ASSERT_EQ(state(), before);
    for (const drive::Operation_s& operation : recorder.operations)
        EXPECT_EQ(drive::Run(operation, nullptr), drive::Run_e::Done) << operation.verb;
    EXPECT_EQ(state(), after);
}

TEST_F(Selecting, ACommandPicksItsPartInTheRenderedView) {
    OpenRenderedPlan();
    Play("action Split");
    Mouse(kind_e::Move, 3600, 3000);
    Drag(3600, 0, 3600, 0);
    // x = 3000 lies between the ends of the picked girder, so one part becomes two and the count
    // rises by one.
    Play("keyin 3000,0,3600");
    Play("action Interrupt");
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), parts.size() + 1);
}
