/*
 * Checks the cursors that commands draw into a view while they wait for picks. Each test starts a
 * command, clicks and moves the pointer through fenestra::drive, and compares a text dump of the
 * view with the expected lines. The fixture's view holds nothing else, so an empty dump means that
 * no cursor is shown; every command has to be interrupted before that can be expected.
 */
#include "commands/cursors.h"

#include <gtest/gtest.h>

#include "fenestra/commands.h"
#include "fenestra/workareas.h"
#include "lineara/presenter.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

class Cursors : public testing::Test {
protected:
    Cursors() {
        // The view has 1000 pixels for 10000 units, thus ten units to a pixel. Move depends on
        // this ratio.
        const int place[] = {0, 0, 1000, 1000};
        const double area[] = {0, 0, 10000, 10000};
        daw_createworkarea(view, "FNK_MDI_PARENT", place, "View_01", "Plan");
        daw_displayworkarea(view, area);
    }
    ~Cursors() override {
        // The command must end before the view is deleted, and the check between them catches a
        // cursor that outlives it.
        das_sendmessage("INTERRUPT");
        EXPECT_EQ(Shown(), "") << "a cursor stays behind its command";
        daw_deleteworkarea(view);
    }
    // Pixels count downwards from the top while y in the view goes up, so 5000, 6000 becomes pixel
    // 500, 400.
    void Move(double x, double y) { drive::Pointer(view, {.x = int(x / 10), .y = int(1000 - y / 10)}); }
    std::string Shown() { return lineara::Dump(daw_getworldpointer("View_01")); }

    // Declared as a member so that it exists before the constructor's body creates the view and is
    // still there when the destructor deletes it.
    System system;
    static constexpr const char* view = "View_01 window_1";
};

}  // namespace

TEST_F(Cursors, ShowThePicksAndThePointer) {
    const struct {
        const char *command, *parameter, *shown;
    } cases[] = {
        {"ail_create_part_by_two_points", "", "lines 2000,3000 5000,6000"},
        {"ail_create_measure", "x", "lines 2000,3000 5000,6000"},
        {"ail_pick_work_area", "", "lines 2000,3000 2000,6000 5000,6000 5000,3000 2000,3000"},
        {"ail_create_tangent_point", "", "circle 2000,3000 4242.641,0"},
    };
    for (const auto& [command, parameter, shown] : cases) {
        ASSERT_EQ(das_startcommand(command, parameter), 0);
        // Moves before the first click as well; the expected shapes start at the clicked point, so
        // nothing of this position may remain.
        Move(1000, 1000);
        drive::Click(view, 2000, 3000);
        Move(5000, 6000);
        // The circle's radius is the distance from the click to the pointer: 3000 both ways gives
        // 4242.641. The rectangle repeats its first corner to close itself.
        EXPECT_EQ(Shown(), std::string("segment layer 1000 class -1 id 0\n  ") + shown + " colour 7\n") << command;
        das_sendmessage("INTERRUPT");
        EXPECT_EQ(Shown(), "") << command;
    }
}

TEST_F(Cursors, GoWithThePointerAndComeBack) {
    ASSERT_EQ(das_startcommand("ail_create_part_by_three_points", ""), 0);
    drive::Click(view, 2000, 3000);
    drive::Click(view, 4000, 3000);
    Move(4000, 5000);
    const std::string shown = Shown();
    EXPECT_NE(shown.find("lines 2000,3000 4000,3000 4000,5000"), std::string::npos) << shown;
    drive::Pointer(view, {.kind = drive::PointerInput_s::Leave});
    EXPECT_EQ(Shown(), "");
    Move(4000, 5000);
    EXPECT_EQ(Shown(), shown);

    // Started without interrupting the command before, so this also shows that the old cursor goes
    // when another command takes over.
    ASSERT_EQ(das_startcommand("ail_explode_part", ""), 0);  // picks objects: only the system's own pointer shows
    Move(4000, 6000);
    EXPECT_EQ(Shown(), "");
}

TEST_F(Cursors, HaveACrossWhileSnappingIsShown) {
    ASSERT_EQ(das_startcommand("ail_create_column", ""), 0);
    // The callback toggles, so the first pass turns snapping on and the second turns it off again.
    // This needs snapping to be off at the start.
    for (const bool isOn : {true, false}) {
        system.Run("acmdToggleBsnapState");
        Move(isOn ? 5000 : 4000, 6000);
        // The text begins in the middle of a number, so it fits 5000 as well as 4000.
        EXPECT_EQ(Shown().find("000,6000 10") != std::string::npos, isOn) << Shown();
    }
}

TEST_F(Cursors, KindsDependOnTheParameter) {
    const auto kindOf = [](const char* command, const char* parameter) {
        das_startcommand(command, parameter);
        // The question names only the command, so it has to be asked while the command runs with
        // its parameter.
        const std::string kind = acmd_cursor_kind(command);
        das_sendmessage("INTERRUPT");
        return kind;
    };
    EXPECT_EQ(kindOf("ail_create_measure", "b"), "free_measure");
    EXPECT_EQ(kindOf("ail_create_measure", "z"), "");
    EXPECT_EQ(kindOf("ail_create_column", ""), "");
    EXPECT_EQ(kindOf("ail_explode_part", "anything"), "hardware_cursor");
}

// Drawing a view anew takes the cursor away. What is drawn next may get its address, and must not go in its place.
TEST(CursorInARedrawnView, TakesNothingElseAlongWhenTheCommandEnds) {
    System system;
    system.NewModel();
    const auto shown = [] { return lineara::Dump(daw_getworldpointer("View_01")); };
    const auto play = [](std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    // The comparison must start from a freshly drawn view, as the view is drawn anew again before
    // the final dump.
    play({"action RedrawViews"});
    const std::string before = shown();
    play({"action CreateBeam", "drag \"View_01 window_1\" 0 0 6000 0"});
    // Without a cursor at this point the last check would prove nothing.
    EXPECT_NE(shown(), before) << "no cursor";
    play({"action RedrawViews", "action Interrupt"});
    EXPECT_EQ(shown(), before);
}
