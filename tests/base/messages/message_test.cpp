/*
 * Checks how message texts are found and where they are shown. The fixture writes small message
 * files into a folder of its own, points the option QZ_MESSAGES at it and loads them; the tests
 * then show texts by group and id in dialogs or the status line and read them back, while an
 * attached presenter counts the bells. Two tests at the end run in a child process, since they end
 * it.
 */
#include "base/messages/message.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/status_message.h"
#include "base/options/borrowed_options.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/observer.h"
#include "fenestra/services.h"
#include "fundora/log.h"
#include "lineara/presenter.h"
#include "support/folders.h"

namespace {

// Counts the bells. It attaches its own address, so it has to detach before it is destroyed.
struct Bell_s : lineara::Presenter_i {
    Bell_s() { lineara::Attach(this); }
    ~Bell_s() override { lineara::Detach(this); }
    void OnBell() override { ++rung; }
    int rung = 0;
};

class Messages : public testing::Test {  // with the dialogs that ship, and message files of its own
    BorrowedOptions borrowed;

protected:
    Messages() {
        dau_addresourcefile((runFolder() + "/bin/vorskgirdex_resources.dll").c_str());
        daf_displayhostedmdiframe("main_frame");
        options.Initialise("");
        // Natural order reads 1, 2, 3, 10, so "eins" replaces "one". Plain text order would read
        // "10 later" before "2 first" and leave "one". The third file ends inside a string and
        // must disturb neither the files before nor after it.
        writeFile(folder / "10 later.ail", "string info_one \"eins\"\n");
        writeFile(folder / "1 measured.ail",
                  "string info_x_dimension \"x %s\"\nstring info_dimension \"d %s\"\nstring info_angle_dimension \"angle \"\n");
        writeFile(folder / "2 first.ail",
                  "string info_one \"one\"\nstring info_two \"%s of %s\"\nstring dialog_err_error_dialog_title \"Error!\"\n");
        writeFile(folder / "3 broken.ail", "string info_one \"");
        options.SetString("QZ_MESSAGES", folder.path().string() + "/");
        msgLoadMessageFiles();
    }
    ~Messages() override {
        // Clears the option and the environment variable of the same name, so that the folder of
        // this test is not used by the next.
        options.CloseOptions();
        unsetenv("QZ_MESSAGES");
        for (const char* frame : {"Message dialog", "Message 1 dialog", "Message 2 dialog", "NoOK"}) dad_deletedialog(frame);
    }
    static std::string Status() { return daf_getstatusbartext("main_frame", "status_text_1"); }
    static std::string Text(const char* frame) { return fenestra::drive::Text(frame, "message_text"); }

    TemporaryFolder folder;
    optOptions_c& options = optOptions_c::Get();
    Bell_s bell;
};

}  // namespace

TEST_F(Messages, AreFoundByGroupAndId) {
    // Characters that do not fit a key become an underscore and a letter: / is _a, ( is _g and )
    // is _h, while the blank stays. A missing text is shown as its key, unless the caller asks for
    // null or a default.
    EXPECT_EQ(msgBuildKey("g", "a/b (c)"), "g_a_ab _gc_h");
    EXPECT_EQ(msgGetText("info", "one"), "eins") << "files in natural order, the last one wins";
    EXPECT_EQ(msgGetText("info", "a/b"), "info_a_ab");
    EXPECT_EQ(msgLookupTranslation("info", "a/b"), nullptr);
    EXPECT_EQ(msgGetTextOrDefault("info", "a/b", "or"), "or");
}

TEST_F(Messages, StayOpenInTheirFrame) {
    dad_displaydialog("Message 1 dialog", "warning_message", nullptr);
    EXPECT_TRUE(msgShowDialogText("Message dialog", "first", msgError));
    // Showing a message must not change which dialog is current. The title comes from the text
    // dialog_err_error_dialog_title in the second file.
    EXPECT_STREQ(dad_getcurrentdialog(), "Message 1 dialog");
    EXPECT_STREQ(daf_getframetitle("Message dialog"), "Error!");
    msgShowMessageDialog("info", "one");
    EXPECT_EQ(Text("Message dialog"), "eins");
    EXPECT_EQ(bell.rung, 2);
    msgShowInfoDialog("Message dialog", "info", "missing");
    EXPECT_EQ(Text("Message dialog"), "info_missing");
    EXPECT_EQ(bell.rung, 2) << "a note is silent";
    std::string bitmap;
    dao_getattributes(dao_findobject(dao_findobject(1, "frame", "Message dialog", 0), nullptr, "message_bmp", 0), {{"BITMAP", &bitmap}});
    EXPECT_EQ(bitmap, "win_message");
    EXPECT_TRUE(fenestra::drive::PressButton("Message dialog", "warning_ok"));
    EXPECT_EQ(dad_getdialogstate("Message dialog"), 1);

    // This frame is made without the button, so there is nothing to press.
    msgShowWarningDialog("NoOK", "info", "one");
    EXPECT_FALSE(fenestra::drive::PressButton("NoOK", "warning_ok"));
}

TEST_F(Messages, TakeArguments) {
    // A %s inside an argument is text: the 90 goes to the second place of the message, not into
    // "50%s".
    msgShowMessage2Dialog("info", "two", "50%s", "90", msgMessage);
    EXPECT_EQ(Text("Message 2 dialog"), "50%s of 90");
    msgShowMessage2Dialog("info", "one", "a", "b", msgMessage);
    EXPECT_EQ(Text("Message 2 dialog"), "eins a b");
    msgShowMessage2Dialog("info", "two", "a", "", msgMessage);
    EXPECT_EQ(Text("Message 2 dialog"), "%s of %s");

    const char* const ids[] = {"two", "one", "two"};
    const char* const arguments[] = {"1", nullptr, "2", "3", "4", "5"};
    // The arguments are shared out over the texts in turn and null is skipped: 1 and 2 fill the
    // first, "eins" has no place for one, 3 and 4 fill the last, and 5 is left over and added at
    // the end.
    gr_display_the_warning("Message dialog", "info", 3, ids, 6, arguments, msgMessage);
    EXPECT_EQ(Text("Message dialog"), "1 of 2eins3 of 45");
    // This name leads to the status line instead of a dialog, and without a group the id itself is
    // the text. It stands as a prompt, so clearing the information leaves it.
    gr_display_the_warning("main_error_text", nullptr, 1, ids, 0, nullptr, msgWarning);
    msgClearInfo();
    EXPECT_EQ(Status(), "two");
    EXPECT_EQ(gr_display_the_warning("Message dialog", "info", 0, ids, 0, nullptr, msgWarning), 0);
}

TEST_F(Messages, InTheStatusLine) {
    msgShowPrompt("info", "one");
    msgShowInfoText("info", "missing ", "7");
    EXPECT_EQ(Status(), "eins -- missing 7") << "a missing text shows its id";
    msgClearPrompt();
    EXPECT_EQ(Status(), "missing 7");
    msgShowPercentCompleted(10);
    msgShowInfoRaw("kept");
    msgShowPercentCompleted(10);
    EXPECT_EQ(Status(), "kept") << "only a changed number is shown";
    // Being read does not clear the information at once; it only lets the next prompt replace it
    // instead of standing beside it.
    diaMessageIsRead();
    EXPECT_EQ(Status(), "kept") << "until there is something new";
    msgShowPrompt("info", "one");
    EXPECT_EQ(Status(), "eins") << "not beside what an earlier command said";
    msgClearStatusPart(0);

    msgShowNumbered(7, msgPromptAndBell);
    // Does nothing yet, as the message is not marked as read. After diaMessageIsRead the same call
    // removes it.
    diaForgetReadRefusal();
    EXPECT_EQ(Status(), "msg_no_7");
    EXPECT_EQ(bell.rung, 1);
    diaMessageIsRead();
    diaForgetReadRefusal();
    EXPECT_EQ(Status(), "") << "the next button was pressed and said nothing";
    // The setters return the state before. While deferred, bells are gathered, and two of them
    // ring once on release, from 1 to 2. While disabled they are lost, so the count stays at 2.
    EXPECT_FALSE(msgSetBellDeferred(true));
    msgBell();
    msgBell();
    EXPECT_EQ(bell.rung, 1);
    msgSetBellDeferred(false);
    EXPECT_EQ(bell.rung, 2);
    EXPECT_TRUE(msgSetBellEnabled(false));
    msgBell();
    EXPECT_FALSE(msgSetBellEnabled(true));
    EXPECT_EQ(bell.rung, 2);
}

TEST_F(Messages, ShowMeasuredValues) {
    untMakeUnitOptionListener1()("QZ_UNIT_INPUT_LENGTH", 1000);
    untMakeUnitOptionListener2()("QZ_UNITDECIMALS_INPUT_LENGTH", 2);
    const std::string mm = untGetUnitLabel(10);
    const std::vector<std::pair<char, std::string>> cases{
        {'x', "x 1500.5 " + mm},
        {'v', "d 1500.5 " + mm + " (1.00, 2.00, 3.00)"},
        {'w', "d 1500.5 " + mm + " (1.00, 2.00, 3.50)"},
        {'b', "d 1500.5 " + mm + " (1.00, 2.00, 3.00) (1.00, 2.00, 3.50)"},
    };
    for (const auto& [kind, shown] : cases) {
        // The numbers are the measured length and two points. The kind x shows no point, v the
        // first, w the second and b both; coordinates get the two decimals set above.
        msgShowDimensionInfo(kind, {1500.5, 1, 2, 3, 1, 2, 3.5});
        EXPECT_EQ(Status(), shown);
    }
    msgShowDimensionInfo('b', {1500.5, 1, 2, 3, 1, 2, 3});
    EXPECT_EQ(Status(), cases[1].second) << "one point is told once";
    msgShowAngleInfo(30.25);
    EXPECT_EQ(Status(), "angle 30.250");
    msgClearPrompt();
}

TEST_F(Messages, ExpandVariablesInLabels) {
    EXPECT_EQ(msgExpandLabel("%PROGRAM_NAME%: %OTHER%"), "Vorsk Girdex: %OTHER%");
    // The function gets the name without its percent signs.
    EXPECT_EQ(msgExpandLabel("%A%", [](const std::string& name) { return name + "!"; }), "A!");
}

TEST(MessagesThatNobodyTranslated, AreReported) {  // the report is chosen with the first missing text of the process
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const char* const variable = "QAT_REPORT_MISSING_TRANSLATIONS";  // the child keeps the file of its parent
    setenv(variable, ("/tmp/vorskgirdex_missing_texts_" + std::to_string(getpid())).c_str(), 0);
    const std::string report = std::getenv(variable);
    writeFile(report, "old");
    // In this style the child starts the program again and runs the test from the top, so the 0
    // given to setenv keeps the path with the parent's process id, and both use one file.
    EXPECT_EXIT(
        {
            msgLookupTranslation("info", "gone");
            msgLookupTranslation("info", "gone.bmp");
            msgLookupTranslation("info", "gone");
            std::exit(0);
        },
        testing::ExitedWithCode(0), "");
    const std::string line = "Missing translation: info_gone (group:info msg:gone)\n";
    // The old content is replaced, each lookup of gone is reported, even a repeated one, and the
    // name ending in .bmp is left out.
    EXPECT_EQ(readFile(report), line + line);
    std::remove(report.c_str());
    unsetenv(variable);
}

TEST(AFatalDatabaseFault, NamesTheFileBeingLoaded) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    struct Reader_s : fenestra::Observer_i {
        std::optional<int> OnQuestion(const fenestra::Question_s& question) override {
            std::fprintf(stderr, "asked: %s\n", question.message.c_str());
            return 1;
        }
    } reader;
    // The reader is attached only in the child, where it answers the question with 1 and prints it
    // to stderr for the pattern to match. The guard has to be alive when the fault comes, as it
    // supplies the file name; the process then ends with code 3.
    EXPECT_EXIT(
        {
            fenestra::Attach(&reader);
            msgRegisterAssertExitCallback();
            const msgDatabaseFatalError_c guard("/model/options.db");
            dbv::FatalAssert("file", 1, "broken page");
        },
        testing::ExitedWithCode(3), "asked: .*/model/options.db");
}
