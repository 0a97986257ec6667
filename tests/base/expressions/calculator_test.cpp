/*
 * Drives the calculator dialog as a user would: text is typed into its fields, buttons and menu
 * entries are chosen, and the result field, message list and frame size are read back. The fixture
 * opens the dialog for each test and closes it afterwards. Expressions go into EQ, are evaluated
 * by the calculate button and appear in RESULT, while errors also collect in MessageScroll.
 */
#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char* dialog = "Calculator";

class Calculator : public testing::Test {
protected:
    Calculator() { Open(); }
    ~Calculator() override { drive::CloseFrame(dialog); }

    // The option has to be on and Shift held while the main frame is closed; the key is released
    // at once so that later input is not taken as shifted. State 3 is the dialog on screen.
    static void Open() {  // Shift and the close box of the main frame
        constexpr int shift = 16;
        optOptions_c::Get().SetBool("QZ_ENABLE_FRAME_DELETION_MODIFIERS", true);
        drive::Key(shift, true);
        drive::CloseFrame("main_frame");
        drive::Key(shift, false);
        EXPECT_EQ(dad_getdialogstate(dialog), 3);
    }
    static void Choose(const char* entry) { EXPECT_TRUE(drive::ChooseMenu("calculator_menu", entry)); }
    static void Type(const char* field, const char* text) { EXPECT_TRUE(drive::Type(dialog, field, text)); }
    static std::string Text(const char* field) { return drive::Text(dialog, field); }
    std::string Result(const char* expression) {
        Type("EQ", expression);
        system.Press(dialog, "calculate");
        return Text("RESULT");
    }

    System system;
};

}  // namespace

TEST_F(Calculator, ShowsValuesVariablesAndErrors) {
    EXPECT_EQ(Result("2+3"), "5");
    EXPECT_EQ(Result("\"ab\" + 1"), "\"ab1\"");
    Type("Name_2", "x");
    Type("Value_2", "A * 2");
    Type("A", "21");
    EXPECT_EQ(Result("x"), "42");
    // Now x stands for A and A for x, so the evaluation can only end at a limit on its depth.
    Type("Value_2", "A");
    Type("A", "x");
    EXPECT_EQ(Result("x"), "Unknown Error") << "it refers to itself";
    EXPECT_EQ(Result("y"), "Unknown variable: 'y'");
    EXPECT_EQ(Result("1/0"), "Divide by zero: '1/0'");
    EXPECT_EQ(Text("MessageScroll"), "Unknown error: 1024 'Too deep recursion'\nUnknown variable: 'y'\nDivide by zero: '1/0'\n");

    drive::Choose(dialog, "angle_type_radio", "Degrees");
    // The setting converts the result, not the argument: sin(PI/2) is 1, shown as 180/PI.
    EXPECT_EQ(Result("sin(PI/2)"), "57.295779513082");
    drive::Choose(dialog, "angle_type_radio", "Radians");
    // The minimum of 4 digits pads A to 000A and octal 12 to 0012 behind their prefixes; binary
    // 1010 has four already, and decimal 10 is not padded.
    Type("output_n_decimals_min", "4");
    for (const auto& [display, shown] : {std::pair("Hexadecimal", "0x000A"), {"Octal", "00012"}, {"Binary", "1010"}, {"Decimal", "10"}}) {
        drive::Choose(dialog, "display_type_radio", display);
        EXPECT_EQ(Result("10"), shown);
    }
    Type("output_n_decimals_min", "1");
}

// Each button works on what the one before left: ce takes off the whole last term with its
// operator, *cos(PI, while back takes off one character.
TEST_F(Calculator, ButtonsEditTheEndOfTheExpression) {
    Type("EQ", "12+2*");
    for (const auto& [button, expression] :
         {std::pair("cosine", "12+2*cos("), {"pi", "12+2*cos(PI"}, {"ce", "12+2"}, {"back", "12+"}, {"clear", ""}}) {
        system.Press(dialog, button);
        EXPECT_EQ(Text("EQ"), expression);
    }
}

TEST_F(Calculator, OpensAsItWasClosed) {
    const auto height = [] {
        int width = 0, height = 0;
        daf_getframesize(dialog, &width, &height);
        return height;
    };
    const int withMessages = height();
    Type("B", "7");
    Type("EQ", "B*6");
    dad_displaydialog("Other", "warning_message", nullptr);  // the menu works whichever dialog is the current one
    Choose("View/Messages");
    dad_deletedialog("Other");
    EXPECT_LT(height(), withMessages);
    Choose("File/Close");
    EXPECT_EQ(dad_getdialogstate(dialog), 1);

    // The check value says that messages are shown, yet the reopened dialog must keep them hidden
    // as it was closed. B and EQ are kept too, so 7*6 gives 42 without typing.
    dam_setcheckvalue("MessageScrollOption", 1);  // as in a new session
    Open();
    EXPECT_FALSE(dad_getfieldvisible("MessageScroll"));
    system.Press(dialog, "calculate");
    EXPECT_EQ(Text("RESULT"), "42");
    Choose("View/Messages");
    EXPECT_TRUE(dad_getfieldvisible("MessageScroll"));
}

TEST_F(Calculator, SavesAndLoadsExpressions) {
    Type("EQ", "6*7");
    drive::AnswerFile("Save equation text", system / "answer");
    Choose("File/Save");
    EXPECT_EQ(readFile(system / "answer.txt"), "6*7");

    // Loading drops the byte order mark, turns CR LF into LF and ends the last line. The comment
    // stops at its line end, so 1 + 2 remains, and RESULT is filled without pressing calculate.
    writeFile(system / "edited.txt",
              "\xEF\xBB\xBF"
              "1 + // one\r\n2");
    drive::AnswerFile("Load equation text", system / "edited.txt");
    Choose("File/Open");
    EXPECT_EQ(Text("EQ"), "1 + // one\n2\n");
    EXPECT_EQ(Text("RESULT"), "3");
}
