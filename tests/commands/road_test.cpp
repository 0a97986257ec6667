/*
 * Plays a user's clicks and keys into a plan view and checks what arrives at the far end. The
 * fixture reads a handful of small commands, whose last state calls showInputs; that writes the
 * collected inputs to trace and empties the context. The tests compare this text, or ask the
 * command stack which command is on top and how deep it lies. A model must be there before the
 * rest is set up, and the constructor clears trace last.
 */
#include <gtest/gtest.h>

#include <string>

#include "base/kit/callback.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "fenestra/commands.h"
#include "fenestra/drive.h"
#include "fenestra/menus.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "fundora/text.h"
#include "support/system.h"
#include "view/windows/interaction.h"

// What a user picks goes the whole way: mouse, dialog kit, pick callbacks, the command's own callback.

namespace drive = fenestra::drive;

namespace {

constexpr const char* view = "View_01 window_1";
constexpr int control = 17, escape = 27, space = 32, backspace = 8, enter = 13;
// Shared by the callbacks and the tests. It grows until somebody empties it, so a test that
// compares in steps clears it or takes it with std::exchange.
std::string trace;

// Stands for a command of the model: writes down its inputs, with '!' behind finished ones.
int showInputs(acmd_context_t* context, void*, const char* parameter) {
    // Each call writes one line: the parameter, then a bar for each input followed by its points.
    // Two inputs of one point read "two | 1,2 | 3,4", and one input of two points "strands | 0,0
    // 5,0!".
    trace += parameter;
    for (const acmd_input_t& input : context->inputs) {
        trace += " |";
        for (const acmd_entry_t& entry : input.entries) trace += tools::FormatText(" %g,%g", entry.point.x, entry.point.y);
        if (input.isFinished) trace += '!';
    }
    trace += '\n';
    // test_point goes back to its pick state after this. Without the clearing, its second line
    // would show the first point again.
    acmd_context_clear(*context);
    return 0;
}

int noteCallback(const char* parameter) {
    // A missing parameter is written as a dash, because a std::string must not be made from null.
    trace += std::string("called ") + (parameter ? parameter : "-") + '\n';
    return 0;
}

const da_userfunc_entry_t callbacks[] = {
    {"test_show_inputs", da_bind<showInputs>}, {"test_note_callback", da_bind<noteCallback>}, {nullptr, nullptr}};

// test_point leads from show back to pick and so takes points until it is interrupted. It passes
// on the parameter that it was started with, while the other commands pass a fixed word that marks
// their line in trace. test_look is TRANSIENT: it lies on top of a running command and gives it
// back after one pick.
constexpr const char* descriptions = R"(
command test_point         { state pick INPUT pick_position NEXT show;           state show CALLBACK test_show_inputs CALLBACKPARAMETER $parameter NEXT pick }
command test_two_points    { state pick SUBCOMMAND pick_two_positions;           state show CALLBACK test_show_inputs CALLBACKPARAMETER two }
command test_polygon       { state pick SUBCOMMAND ail_pick_polygon_position;    state show CALLBACK test_show_inputs CALLBACKPARAMETER polygon }
command test_polyline      { state pick SUBCOMMAND pick_polyline;                state show CALLBACK test_show_inputs CALLBACKPARAMETER polyline }
command test_weld          { state pick SUBCOMMAND pick_weld_polygon;            state show CALLBACK test_show_inputs CALLBACKPARAMETER weld }
command test_cross_section { state pick SUBCOMMAND pick_cross_section;           state show CALLBACK test_show_inputs CALLBACKPARAMETER section }
command test_strands       { state pick SUBCOMMAND pick_strands;                 state show CALLBACK test_show_inputs CALLBACKPARAMETER strands }
command test_look TRANSIENT TRUE { state pick INPUT pick_position;               state show CALLBACK test_show_inputs CALLBACKPARAMETER look }
action TestCallback CALLBACK test_note_callback CALLBACKPARAMETER again
action TestPoint COMMAND test_point COMMANDPARAMETER pressed
)";

class CommandRoad : public testing::Test {
protected:
    CommandRoad() {
        system.NewModel();  // without one the commands of the menus are off
        // Static, because the commands and callbacks stay known after a fixture is gone; later
        // fixtures must not read them again.
        static bool isRead = false;
        if (!isRead) {
            writeFile(system / "test.ail", descriptions);
            EXPECT_EQ(das_readail((system / "test.ail").c_str(), nullptr), 0);
            da_addcallbacks(callbacks);
            isRead = true;
        }
        const int place[] = {0, 0, 1000, 1000};
        const double area[] = {0, 0, 10000, 10000};
        daw_createworkarea(view, "FNK_MDI_PARENT", place, "View_01", "Plan");
        daw_displayworkarea(view, area);
        trace.clear();
    }
    ~CommandRoad() override {
        // Comes first, while the view in which the command waits still exists.
        das_sendmessage("INTERRUPT");
        daw_deleteworkarea(view);
        acmd_forget_last_pick_point();
    }

    // "3,4" clicks there, "3,4+" with the second button, "3,4^" with Ctrl, "finish" and "undo" are the keys.
    void Do(std::string_view steps) {
        while (!steps.empty()) {
            const std::string step(steps.substr(0, steps.find(' ')));
            steps.remove_prefix(std::min(steps.size(), step.size() + 1));
            if (step == "finish" || step == "undo") {
                drive::Key(step == "undo" ? backspace : space, true);
                continue;
            }
            const size_t comma = step.find(',');
            const bool hasControl = step.ends_with('^');
            // Ctrl is held for this click alone. If it stayed down, the next click would be taken
            // as a reference too.
            if (hasControl) drive::Key(control, true);
            EXPECT_TRUE(drive::Click(view, std::atof(step.c_str()), std::atof(step.c_str() + comma + 1), step.ends_with('+') ? 2 : 1));
            if (hasControl) drive::Key(control, false);
        }
    }

    System system;
};

}  // namespace

TEST_F(CommandRoad, ColumnStartsFromItsButtonAndTakesAPoint) {
    ASSERT_TRUE(drive::RunAction("CreateColumn"));
    // The action names no parameter, so the command must see an empty text.
    EXPECT_STREQ(acmd_stack_get_command_name(), "ail_create_column");
    EXPECT_STREQ(acmd_stack_get_input_parameter(), "");
    EXPECT_EQ(acmd_stack_get_top()->state.events, std::vector<std::string>{"CLICK1"}) << "3-D views are asked for a click as well";
    Do("3000,4000");
    Vector_c last;
    // The point has to come back exactly, with height 0. The && keeps last from being compared
    // when there was no pick.
    EXPECT_TRUE(acmd_stack_get_last_pick(last) && last == (Vector_c{3000, 4000, 0}));
    EXPECT_EQ(acmd_get_context_depth(), 1) << "it waits for the next one";
}

TEST_F(CommandRoad, PicksBecomeInputs) {
    struct Case {
        const char *command, *steps, *inputs;
    };
    for (const auto& [command, steps, inputs] : {
             // A polygon ends with a click on its first corner, a repeated last corner, the finish
             // key or the second button, which adds its own point. The closing click is not
             // stored, so four clicks give three corners. A polyline may return to its start and
             // ends with a double pick, of which both points stay; with finish its last point is
             // doubled instead. Strands store a double pick once. A cross section takes it as a
             // corner and ends only at its first point.
             Case{"test_point", "1,2 3,4", " | 1,2\n | 3,4\n"}, Case{"test_two_points", "1,2 3,4", "two | 1,2 | 3,4\n"},
             Case{"test_two_points", "1,2 7,7^ 3,4", "two | 1,2 | 3,4\n"},  // only a reference for the next pick
             Case{"test_polygon", "0,0 5,0 5,5 0,0", "polygon | 0,0 5,0 5,5!\n"},
             Case{"test_polygon", "0,0 5,0 5,5 5,5", "polygon | 0,0 5,0 5,5!\n"},
             Case{"test_polygon", "0,0 5,0 5,5 finish", "polygon | 0,0 5,0 5,5!\n"},
             Case{"test_polygon", "0,0 5,0 5,5 9,9+", "polygon | 0,0 5,0 5,5 9,9!\n"},  // the second button picks once more
             Case{"test_polygon", "0,0 5,0 8,8 undo 5,5 0,0", "polygon | 0,0 5,0 5,5!\n"},
             Case{"test_strands", "0,0 5,0 5,0", "strands | 0,0 5,0!\n"},
             Case{"test_polyline", "0,0 5,0 0,0 9,9 9,9", "polyline | 0,0 5,0 0,0 9,9 9,9!\n"},  // may cross itself
             Case{"test_polyline", "0,0 5,0 finish", "polyline | 0,0 5,0 5,0!\n"},
             Case{"test_weld", "0,0 5,0 finish", "weld | 0,0 5,0 5,0!\n"},
             Case{"test_cross_section", "0,0 5,0 5,0 5,5 0,0", "section | 0,0 5,0 5,0 5,5!\n"},  // a double pick does not end it
         }) {
        trace.clear();
        ASSERT_EQ(das_startcommand(command, ""), 0);
        Do(steps);
        EXPECT_EQ(trace, inputs) << command << ": " << steps;
        // Needed for commands such as test_point, which still wait for a pick here.
        das_sendmessage("INTERRUPT");
    }
}

TEST_F(CommandRoad, OneCommandInsideAnother) {
    das_startcommand("test_point", "outer");
    Do("1,1");
    dia_snap_numeric_values_t typed;
    typed.x = 250;
    // Belongs to test_point. test_look must neither see the 250 nor lose it, so the value is
    // checked inside and again after the return.
    diaNumericSnapSetValues(diaSnapX, &typed);

    das_startcommand("test_look", "");
    EXPECT_EQ(acmd_get_context_depth(), 2);
    diaNumericSnapGetValues(&typed);
    EXPECT_EQ(typed.x, 0) << "it begins with nothing typed";
    // The pick at 1,1 belongs to the outer command and does not count for the inner one.
    EXPECT_EQ(acmd_stack_pick_count(), 0);
    // One pick completes test_look, and test_point is on top again without being started anew.
    Do("5,5");
    EXPECT_EQ(trace, "outer | 1,1\nlook | 5,5\n");
    EXPECT_STREQ(acmd_stack_get_command_name(), "test_point");
    diaNumericSnapGetValues(&typed);
    EXPECT_EQ(typed.x, 250);
    EXPECT_TRUE(dam_isactionenabled("NextPosition"));

    das_startcommand("test_look", "");
    drive::Key(escape, true);
    EXPECT_STREQ(acmd_stack_get_command_name(), "test_point") << "Esc ends the glance only";
    // The second Esc reaches test_point. Nothing is left on the stack then, so its top is null and
    // the action for the next position goes off.
    drive::Key(escape, true);
    EXPECT_EQ(acmd_get_context_depth(), 0);
    EXPECT_EQ(acmd_stack_get_top(), nullptr);
    EXPECT_FALSE(dam_isactionenabled("NextPosition"));
}

TEST_F(CommandRoad, RepeatsWhatTheUserDidLast) {
    const auto repeat = [] { drive::Key(enter, true); };
    const auto repeatAction = [] { da_call(da_findcallback("acmdRepeatLastCommand"), DA_ACTION, {}); };  // while it is still the last one
    drive::RunAction("TestPoint");
    // Ends the command before it gets a point, so the line with "pressed" below can only come from
    // the repeated one. It also shows that the parameter is repeated along with the command.
    das_sendmessage("INTERRUPT");
    repeat();
    Do("1,1");
    EXPECT_EQ(std::exchange(trace, ""), "pressed | 1,1\n");
    das_startcommand("ailPickUserInput", "PICK_POSITION");  // a question of a plug-in is no command of the user
    das_sendmessage("INTERRUPT");
    repeat();
    EXPECT_STREQ(acmd_stack_get_command_name(), "test_point");
    das_sendmessage("INTERRUPT");

    drive::RunAction("TestCallback");
    // With this option the repeat passes over TestCallback, although it came last, and starts
    // test_point.
    optOptions_c::Get().SetBool("QZ_REPEAT_ONLY_COMMANDS", true);
    repeatAction();
    EXPECT_STREQ(acmd_stack_get_command_name(), "test_point");
    das_sendmessage("INTERRUPT");
    // Must be off again, or the repeats below would start test_point instead of calling back.
    optOptions_c::Get().SetBool("QZ_REPEAT_ONLY_COMMANDS", false);

    drive::RunAction("TestCallback");
    repeatAction();
    repeat();
    // Two calls from running the action twice, one from repeatAction and one from Enter. The
    // repeat under the option added none, and trace was emptied before all of them.
    EXPECT_EQ(trace, "called again\ncalled again\ncalled again\ncalled again\n");
}

TEST_F(CommandRoad, PicksIn3dViewsComeByMessage) {
    das_startcommand("test_two_points", "");
    // Makes sure that the first message finds no pick left over from elsewhere.
    glClearPickDescription();
    EXPECT_EQ(das_sendmessage("GL_CLICK1"), 0);
    EXPECT_EQ(acmd_context_count(acmd_stack_get_top()->context), 0) << "nothing was under the pointer: the command still waits";
    // The description stays after it has been used, so one setting serves both messages and both
    // inputs are 6,7.
    glSetPickDescription(1, 1, FNK_EVENT_CLICK1, 1, 6, 7, 0, 0);
    das_sendmessage("GL_CLICK1");
    das_sendmessage("GL_CLICK1");
    EXPECT_EQ(trace, "two | 6,7 | 6,7\n");
}
