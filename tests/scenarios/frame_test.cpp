/*
 * Drives the program by script lines and compares what it prints about the model with lists of
 * expected lines. A line goes through run, which leaves its output in printed; play demands
 * success, while told and parts bring the output into a form that can be compared. The fixture
 * starts with a new model whose columns reach from 0 to 3600, and its destructor puts back the
 * dialog values, which outlive a test. Draw has to come before Copy, since what Draw leaves
 * selected is what gets copied.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "commands/acmd_command_stack.h"
#include "dialogs/parts/part_values.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

// A detailer's day with one small frame, through menus, dialogs, picks and keys alone.

namespace {

using Lines_t = std::vector<std::string>;

// Holds the output of the latest line alone, because run clears it first; read it before running
// another.
std::string printed;
// The lambda captures nothing, so it can write only to something with static storage, not to a
// local string. False means that the line was refused, with the reason in printed.
bool run(const std::string& line) {
    printed.clear();
    return vgRunScriptLine(line.c_str(), [](const char* text) { printed += text; });
}
// EXPECT and not ASSERT: the lines after a refused one are still run.
void play(const Lines_t& lines) {
    for (const std::string& line : lines) EXPECT_TRUE(run(line)) << printed;
}

Lines_t told(const char* verb) {  // with single blanks
    play({verb});
    Lines_t lines;
    std::istringstream text(printed);
    for (std::string line; std::getline(text, line);) {
        std::istringstream words(line);
        lines.emplace_back();
        // Reading word by word drops outer blanks and runs of them: "A   B " becomes "A B". A line
        // without words stays as an empty string.
        for (std::string word; words >> word;) lines.back() += (lines.back().empty() ? "" : " ") + word;
    }
    return lines;
}
Lines_t parts() {  // without the heading and the identifiers
    Lines_t lines = told("parts");
    // The identifier is the last word. Each line needs a blank, as erase throws when rfind finds
    // none.
    for (std::string& line : lines) line.erase(line.rfind(' '));
    // An empty answer must not reach begin() + 1, which would lie past the end.
    return lines.empty() ? lines : Lines_t(lines.begin() + 1, lines.end());
}

// Kind, mark ("-" until the model is numbered), profile, then grid place and coordinates of both
// ends; beams come before columns.
const Lines_t frame = {"BEAM - HEA300 A/1 0 0 3600 A/2 6000 0 3600",  //
                       "COLUMN - HEA400 A/1 0 0 0 A/1 0 0 3600",      //
                       "COLUMN - HEA400 A/2 6000 0 0 A/2 6000 0 3600"};

class Frame : public testing::Test {
protected:
    Frame() {
        // Has to happen before the first line that sets a field. The destructor writes back by
        // index, so it relies on the dialogs keeping their order.
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        play({"log off"});
        New("frame");
    }
    ~Frame() override {  // for the next test in this process
        // run and not play, so a refusal here fails no test.
        run("action Interrupt");
        acmd_forget_last_pick_point();
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
    }

    void New(const std::string& name) {
        Begin("action FileNew", "close_confirm_forget");
        // The levels 0 and 3600 give the columns their height later, when they are placed by a
        // single point.
        play({"set NewModelDialog DirectoryOptionMenu " + system / "", "set NewModelDialog ModelNameTextField " + name,
              "push NewModelDialog NewModelOkButton", "action ColumnProperties", "set column_attrib bottom 0", "set column_attrib top 3600",
              "push column_attrib ok"});
    }
    void Open(const std::string& name, const std::string& aboutOpenOne) {
        Begin("action FileOpen", aboutOpenOne);
        play({"set OpenModelDialog DirectoryOptionMenu " + system / "", "set OpenModelDialog ModelNameOptionMenu " + name,
              "push OpenModelDialog OpenModelOkButton"});
        EXPECT_EQ(told("model").at(0), system / name);
    }
    static void Begin(const std::string& action, const std::string& aboutOpenOne) {
        play({action});
        // show succeeds only while the dialog is open; when nothing asks about an open model, the
        // push is left out.
        if (run("show close_confirm_dialog")) play({"push close_confirm_dialog " + aboutOpenOne});
    }
    static void Draw() {  // and select it: the grid is all that was there before
        // A column takes one position and a beam two. SelectAll comes before anything is drawn, so
        // the inversion leaves just the new parts selected.
        play({"action SelectAll", "action CreateColumn", "keyin 0,0", "keyin 6000,0", "action CreateBeam", "keyin 0,0,3600",
              "keyin 6000,0,3600", "action Interrupt", "action InvertSelection"});
    }
    static void Copy(const std::string& dy) {
        play(
            {"action CopyTranslate", "push Copy dia_copy_clear", "set Copy dy " + dy, "push Copy dia_copy_apply", "push Copy dia_copy_ok"});
    }

    // Made before the constructor's body and destroyed after the destructor's, so the lines in
    // both still have it.
    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(Frame, ComesOutTheSameByPicksByKeysAndByScript) {
    Draw();
    EXPECT_EQ(parts(), frame);

    New("scripted");
    play({R"(run acmd_create_column "" pos#0:0:0)", R"(run acmd_create_column "" pos#6000:0:0)",
          "run acmd_create_part_by_two_points beam pos#0:0:3600 pos#6000:0:3600"});
    EXPECT_EQ(parts(), frame);

    New("picked");  // picks lie on the plane of the view, so the beam is lifted afterwards
    const std::string left = R"(pick "View_01 window_1" 0 0 0)", right = R"(pick "View_01 window_1" 6000 0 0)";
    // The order matters: the beam alone is new when the selection is inverted, so it alone rises
    // by 3600. The columns follow afterwards at the same two points and stay on the ground.
    play({"action SelectAll", "action CreateBeam", left, right, "action Interrupt", "action InvertSelection", "action MoveTranslate",
          "push Move dia_move_clear", "set Move dz 3600", "push Move dia_move_apply", "push Move dia_move_ok", "action CreateColumn", left,
          right});
    EXPECT_EQ(parts(), frame);
}

TEST_F(Frame, GetsAnotherGridAndStaysWhereItIs) {
    Draw();
    // Draw left the parts selected, so inverting once more selects the grid. "0 2*3000" are
    // spacings and give lines at 0, 3000 and 6000, which makes the beam's far end A/30 without
    // moving it.
    play({"action InvertSelection", "action CreateGrid", "set dia_grid_dialog dia_grid_xcoord \"0 2*3000\"",
          "set dia_grid_dialog dia_grid_xtext \"10 20 30\"", "answer \"New coordinates\" 1", "push dia_grid_dialog grid_modify",
          "push dia_grid_dialog grid_close"});
    Open("frame", "close_confirm_save");
    EXPECT_EQ(told("model").at(2), "Grid x: 10 at 0, 20 at 3000, 30 at 6000");
    EXPECT_EQ(parts().at(0), "BEAM - HEA300 A/10 0 0 3600 A/30 6000 0 3600");
}

TEST_F(Frame, IsChangedCopiedAndDeletedAndEachStepIsUndoneAndRedone) {
    Draw();
    play({"action ColumnProperties", "set column_attrib profile HEB200", "set column_attrib bottom -300"});
    // A refused value must leave the field as it was, hence the 3600.00 below.
    EXPECT_FALSE(run("set column_attrib top abc"));
    EXPECT_EQ(told("value column_attrib top"), Lines_t{"3600.00"});
    // The beam is selected as well but is no column: the message is awaited beforehand, and the
    // beam stays frame[0].
    play({"expect \"no columns\"", "push column_attrib modify", "push column_attrib cancel"});
    const Lines_t changed = {frame[0], "COLUMN - HEB200 A/1 0 0 -300 A/1 0 0 3600", "COLUMN - HEB200 A/2 6000 0 -300 A/2 6000 0 3600"};
    EXPECT_EQ(parts(), changed);

    Copy("5000");
    const Lines_t second = {"BEAM - HEA300 B/1 0 5000 3600 B/2 6000 5000 3600", "COLUMN - HEB200 B/1 0 5000 -300 B/1 0 5000 3600",
                            "COLUMN - HEB200 B/2 6000 5000 -300 B/2 6000 5000 3600"};
    // Beams first, then columns, and within each kind the originals before their copies.
    const Lines_t both = {changed[0], second[0], changed[1], changed[2], second[1], second[2]};
    EXPECT_EQ(parts(), both);
    play({"action SelectAll", "action DeleteSelected"});  // the grid stays, so nobody is asked about it
    EXPECT_EQ(parts(), Lines_t());

    // Three steps are taken back in reverse: the deletion, the copy, the new properties. Redo then
    // passes the same states forwards.
    for (const Lines_t& before : {both, changed, frame}) {
        play({"action Undo"});
        EXPECT_EQ(parts(), before);
    }
    for (const Lines_t& after : {changed, both, Lines_t()}) {
        play({"action Redo"});
        EXPECT_EQ(parts(), after);
    }
}

TEST_F(Frame, IsNumberedAndLaterPartsTakeTheMarksOfTheirEquals) {
    Draw();
    play({"action NumberModified"});
    Open("frame", "close_confirm_save");
    // Four positions make two beams. The first, 6000 long, equals the old one and gets its P\2;
    // the second, 5000 long, has no equal and gets the next number, 3.
    play({"action CreateBeam", "keyin 0,5000,3600", "keyin 6000,5000,3600", "keyin 0,0,3600", "keyin 0,5000,3600", "action Interrupt",
          "action NumberModified"});
    EXPECT_EQ(parts(), (Lines_t{"BEAM P\\2 HEA300 A/1 0 0 3600 A/2 6000 0 3600", "BEAM P\\2 HEA300 B/1 0 5000 3600 B/2 6000 5000 3600",
                                "BEAM P\\3 HEA300 A/1 0 0 3600 B/1 0 5000 3600", "COLUMN P\\1 HEA400 A/1 0 0 0 A/1 0 0 3600",
                                "COLUMN P\\1 HEA400 A/2 6000 0 0 A/2 6000 0 3600"}));
}

TEST_F(Frame, IsSavedUnderASecondNameAndEachModelGoesItsOwnWay) {
    Draw();
    play({"action acmd_save_model"});
    // The copy below isn't saved under the first name, so these bytes must still be on disk at the
    // end.
    const std::string first = readFile(system / "frame/frame.db1");
    Copy("5000");
    const Lines_t two = parts();
    ASSERT_EQ(two.size(), 6u);
    play({"answer \"working in the copy\" 1", "action acmdDisplaySaveModelAsDialog",
          "set SaveModelDialog DirectoryOptionMenu " + system / "", "set SaveModelDialog ModelNameOptionMenu variant",
          "push SaveModelDialog SaveModelOkButton"});
    const std::string second = readFile(system / "variant/variant.db1");

    // This column is never saved: opening the other model forgets it, and the second file must not
    // show it.
    play({"action CreateColumn", "keyin 0,10000", "action Interrupt"});
    Open("frame", "close_confirm_forget");
    EXPECT_EQ(parts(), frame);
    // Compared inside EXPECT_TRUE, since EXPECT_EQ would print both files on failure.
    EXPECT_TRUE(readFile(system / "variant/variant.db1") == second) << "closed without saving";
    Open("variant", "close_confirm_forget");
    EXPECT_EQ(parts(), two);
    play({"action CreateColumn", "keyin 0,10000", "action acmd_save_model"});
    EXPECT_FALSE(readFile(system / "variant/variant.db1") == second);
    EXPECT_TRUE(readFile(system / "frame/frame.db1") == first);
}

TEST_F(Frame, AWrongLineTellsWhatIsWrongAndMakesNothing) {
    Draw();
    // Opens the two dialogs that the cases address. Draw has ended its command, so the keyin case
    // finds none waiting.
    play({"action ColumnProperties", "action LoadGroups"});
    const std::pair<const char*, const char*> cases[] = {
        {"psuh column_attrib ok", "there is no operation \"psuh\""},
        {"push column_attrib", "a word is missing: push DIALOG BUTTON"},
        {"push column_attrib okay", "the dialog has no \"okay\""},
        {"set column_attrib top 36oo", "the field \"top\" does not take \"36oo\""},
        {"set column_attrib rotation Sideways", "does not take \"Sideways\"; it takes \"Front\", \"Top\""},
        {"cell diaLoadMLoadGroups diaLoadMGroupTable Wind Type Breeze", "that takes \"Breeze\"; it takes \""},
        {"action CreateColum", "there is no action \"CreateColum\""},
        {"show Copy", "no dialog or window \"Copy\" is open"},
        {"keyin 0,0", "no command waits for a position"},
        {"pick \"View_01 window_1\" 0 y 0", "\"y\" is no number"},
        {"run acmd_create_colum \"\" pos#0:0:0", "there is no callback \"acmd_create_colum\""},
        {"run acmd_create_column \"\" pos#9000:0", "\"pos#9000:0\" is no pick"},
        {"action ExitProgram", "answer \"Exit\" 2   for Do not save"},
    };
    for (const auto& [line, reason] : cases) {
        EXPECT_FALSE(run(line)) << line;
        // The reason need only be part of the output.
        EXPECT_NE(printed.find(reason), std::string::npos) << printed;
    }
    // These succeed only if the refused lines have left both dialogs open.
    play({"push column_attrib cancel", "push diaLoadMLoadGroups cancel"});
    EXPECT_EQ(parts(), frame);
}
