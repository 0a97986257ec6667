/*
 * Records macros from a driven user interface, runs them and checks exit codes, files and dialog
 * contents. The fixture registers callbacks and a small dialog once per process, and gives each
 * test macro folders of its own. Callbacks note what happened in the shared string pressed, which
 * a replay must fill in the same way. Macros advance while events are processed, so a test that
 * does not use MacroRunAndWait has to call das_processevents itself. Questions are answered in
 * advance through drive::Answer, and an answer left over fails the test.
 */
#include "scriva/macro.h"

#include <gtest/gtest.h>

#include <thread>

#include "dotnet/hosting.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/lists.h"
#include "fenestra/objects.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fundora/common.h"
#include "support/folders.h"
#include "support/option_table.h"

namespace drive = fenestra::drive;

namespace {

std::string pressed;
int press(const char*, const char* button, const char*) {
    pressed += std::string(button) + ' ';
    return 1;
}

// Notes the number of the chosen button, 1 for Yes and 2 for No.
int ask(const char*, const char*, const char*) {
    pressed += std::to_string(dad_displayquestiondialog("Part", "", "", "Are you sure?", "Yes", "No", nullptr, nullptr, nullptr, nullptr));
    return 1;
}

int openPart(const char*) {
    dad_displaydialog("dia_part", "dia_part", nullptr);
    return 0;
}

// Called as a step of a running macro, it waits for another one; "before" shows that the step
// began even if the wait never ended.
int runNested(const char* path) {
    pressed += "before ";
    pressed += std::to_string(MacroRunAndWait(path)) + ' ';
    return 0;
}

class Macros : public testing::Test {
protected:
    void SetUp() override {
        static const da_userfunc_entry_t callbacks[] = {{"test_press", da_bind<press>},
                                                        {"test_ask", da_bind<ask>},
                                                        {"test_open", da_bind<openPart>},
                                                        {"test_nested", da_bind<runNested>},
                                                        {"MacroRunCB", da_bind<MacroRunCB>},
                                                        {"MacroStopCB", da_bind<MacroStopCB>},
                                                        {"MacroRecordCB", da_bind<MacroRecordCB>},
                                                        {"MacroListCB", da_bind<MacroListCB>},
                                                        {"MacroFormatCB", da_bind<MacroFormatCB>},
                                                        {"MacroDeleteCB", da_bind<MacroDeleteCB>},
                                                        {"MacroLocationCB", da_bind<MacroLocationCB>},
                                                        {nullptr, nullptr}};
        // The callbacks and dialogs stay registered for the whole process, while the fixture is
        // built anew for every test, so only the first one sets them up.
        static bool isFirst = true;
        if (std::exchange(isFirst, false)) {
            da_addcallbacks(callbacks);
            writeFile(folder / "test.ail", R"(
dialog dia_part "Part" {
  text profile "Profile" TYPE char LENGTH 40
  text password "Password" TYPE char LENGTH 40 PASSWORD TRUE
  checkbutton visible "Visible"
  optionmenu kind "Kind" TYPE int { optionbutton beam "Beam" VALUEINT 1; optionbutton column "Column" VALUEINT 2 }
  scale reach TYPE int MINIMUM 0 MAXIMUM 100
  list rows "Rows"
  row { pushbutton ask "Ask" CALLBACK test_ask; pushbutton apply "Apply" CALLBACK test_press; pushbutton cancel "Cancel" CLASS CANCEL }
}

action OpenPart "Part" CALLBACK test_open
)");
            ASSERT_EQ(das_readail((folder / "test.ail").c_str(), nullptr), 0);
            ASSERT_EQ(das_readail((runFolder() + "/bin/vorskgirdex_resources/dialogs/Macros.ail").c_str(), nullptr), 0);
        }
        // Repeated for every test, because the temporary folder is a new one each time.
        ASSERT_TRUE(MacroInitialize(folder / "global", folder / "local"));
        pressed.clear();
    }
    void TearDown() override {
        // Stopping takes effect while events are processed, so the loop waits for the end. Only
        // then are the dialogs removed, and the folder goes last, with the fixture; no macro may
        // still run at that point.
        MacroStop();
        while (MacroIsRunning()) das_processevents(0);
        while (const int frame = dao_findobject(1, "frame", nullptr, 0)) dao_deleteobject(frame);
        EXPECT_EQ(drive::UnusedAnswers(), 0);
    }

    // The text decides the language: Lua runs from this .cs file too.
    int Run(const std::string& text) {
        writeFile(folder / "macro.cs", text);  // the ending says nothing
        return MacroRunAndWait(folder / "macro.cs");
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(Macros, ARecordedSessionRunsAgain) {
    const auto session = [] {
        ASSERT_TRUE(drive::RunAction("OpenPart"));
        ASSERT_TRUE(drive::Type("dia_part", "profile", "PL\"10\\*200"));
        ASSERT_TRUE(drive::SetCheck("dia_part", "visible", true));
        ASSERT_TRUE(drive::Choose("dia_part", "kind", "Column"));
        // Three drags in a row leave one step in the file, the last position, 30.
        for (const int position : {5, 20, 30}) ASSERT_TRUE(drive::DragScale("dia_part", "reach", position));
        ASSERT_TRUE(drive::PressButton("dia_part", "apply"));
        ASSERT_TRUE(drive::PressButton("dia_part", "ask"));
    };
    // Picks the second button, No, when a question containing "sure" comes up. It serves the
    // recording only; the replay has to bring its own answer.
    drive::Answer("sure", 2);
    std::vector<std::string> heard;
    MacroSetRecordCallback("test", [&](const std::string& line, const std::string&) { heard.push_back(line); });
    MacroSetRecordCallback("another", [](const std::string&, const std::string&) {});
    // An empty function removes the callback of that name and leaves the one of "test" alone.
    MacroSetRecordCallback("another", {});
    EXPECT_FALSE(MacroStartRecording("a/b"));
    ASSERT_TRUE(MacroStartRecording("Column row"));
    EXPECT_FALSE(MacroStartRecording("another"));
    session();
    // Taken before the password is typed. The macro stores an empty password instead of the real
    // one, so the replayed dialog matches this state.
    const std::string shown = drive::Dump("dia_part");
    ASSERT_TRUE(drive::Type("dia_part", "password", "secret"));
    ASSERT_TRUE(MacroStopRecording());
    // The callback refers to the local vector, so it must be gone before the test returns.
    MacroSetRecordCallback("test", {});
    EXPECT_EQ(heard.size(), 11u);
    const std::string text = readFile(folder / "local/Column row.lua");
    // Quotes and backslashes are escaped for Lua, or the string would end early or read
    // differently.
    EXPECT_NE(text.find(R"(set("dia_part", "profile", "PL\"10\\*200"))"), std::string::npos) << text;
    EXPECT_NE(text.find(R"(set("dia_part", "password", ""))"), std::string::npos) << text;
    EXPECT_NE(text.find("\"Column\")\nset(\"dia_part\", \"reach\", 30)\n"), std::string::npos) << text;

    // With the dialog closed, the macro has to open it again through the recorded action.
    dad_deletedialog("dia_part");
    pressed.clear();
    EXPECT_EQ(MacroRunAndWait(folder / "local/Column row.lua"), 0);
    EXPECT_EQ(drive::Dump("dia_part"), shown);
    EXPECT_EQ(pressed, "apply 2") << "the answer is there when the question comes";
}

TEST_F(Macros, MeanARowByItsTextAlsoWhenOthersCameBeforeIt) {
    // Opens the dialog afresh with the given rows; positions count from 1.
    const auto show = [](std::vector<const char*> rows) {
        dad_deletedialog("dia_part");
        drive::RunAction("OpenPart");
        dad_listinsertitems("rows", rows.data(), nullptr, int(rows.size()), 0);
    };
    show({"Bracket", "Clip", "Clip", "12"});
    ASSERT_TRUE(MacroStartRecording("rows"));
    // One row with a text of its own, one whose text occurs twice and one whose text looks like a
    // number: only the first can be recorded by its text.
    for (const int row : {1, 3, 4}) ASSERT_TRUE(drive::SelectRows("dia_part", "rows", {row}));
    ASSERT_TRUE(MacroStopRecording());
    const std::string text = readFile(folder / "local/rows.lua");
    EXPECT_NE(text.find(R"("rows", "Bracket"))"), std::string::npos) << text;
    EXPECT_NE(text.find(R"("rows", 3))"), std::string::npos) << "two have this text\n" << text;
    EXPECT_NE(text.find(R"("rows", 4))"), std::string::npos) << "this text would be taken for a number\n" << text;

    show({"Anchor", "Bracket"});
    EXPECT_EQ(Run("select('dia_part', 'rows', 'Bracket')"), 0);
    std::vector<int> positions;
    dad_listgetselectedpos("rows", &positions);
    // Bracket was first while recording and is second now; the text finds it where the old
    // position would have picked Anchor.
    EXPECT_EQ(positions, std::vector{2});
}

TEST_F(Macros, EndsTellWhy) {
    // An end without exit gives 0, a script that cannot be run or breaks gives 1, a step that
    // fails gives 2, and exit gives its own number. pcall catches a failed step, hence 7, but not
    // exit, hence 8. select has to remain Lua's own function beside the step for lists: 2 * 10 + 6
    // is 26. The coroutine case shows that steps also work there; its second call returns the four
    // letters of the first kind.
    const std::pair<const char*, int> cases[] = {
        {"local sum = 0 for i = 1, 5 do sum = sum + i end exit(sum)", 15},
        {"this is no Lua", 1},
        {"using System;\nnamespace A {}", 1},
        {"error('broken')", 1},
        {"local text = ('x'):rep(1e10)", 1},
        {"push('dia_part', 'apply')", 2},  // never opened
        {"nonsense('x')", 2},
        {"action('OpenPart') value('dia_part', 'profil')", 2},
        {"local ok = pcall(nonsense, 'x') exit(ok and 1 or 7)", 7},
        {"pcall(exit, 8) exit(9)", 8},
        {"action('OpenPart') set('dia_part', 'profile', 'IPE' .. 300) if value('dia_part', 'profile') == 'IPE300' then exit(3) end", 3},
        {"exit(select('#', 1, 2) * 10 + select(2, 5, 6))", 26},
        {"local both = coroutine.wrap(function() action('OpenPart') coroutine.yield(1) return value('dia_part', 'kind') end) both() "
         "exit(#both())",
         4},
        {"if os.exit or os.execute or io.popen then exit(9) end", 0},
        {"exit(setting('QZ_NAME') == 'value' and param(2) == 'two' and 4 or 5)", 4},
        {"wait(20) log('done')", 0},
        {"exit(run('other'))", 12},
        {"run('missing')", 1},
    };
    // Lives in this test only, so it is taken out again with nullptr below.
    OptionTable_c options;
    options.values["QZ_NAME"] = "value";
    scriva::SetOptions(&options);
    setenv("QAT_MACRO_PARAM_2", "two", 1);
    writeFile(folder / "global/other.lua", "exit(twelve())");
    writeFile(folder / "tools.lua", "function twelve() return 12 end");
    // Initialized again to add a file whose functions macros can call, as other.lua does with
    // twelve(). The list is separated by semicolons, and one at its end does no harm.
    MacroInitialize(folder / "global", folder / "local", {}, (folder / "tools.lua") + ";");
    for (const auto& [text, code] : cases) {
        // Cases leave the dialog open, and the next one must neither find it nor its values.
        dad_deletedialog("dia_part");
        EXPECT_EQ(Run(text), code) << text;
    }
    scriva::SetOptions(nullptr);
    EXPECT_FALSE(MacroRun(folder / "missing.lua"));
    EXPECT_FALSE(MacroRun(""));
}

TEST_F(Macros, WaitInAQueueAndStop) {
    writeFile(folder / "endless.lua", "while true do end");
    writeFile(folder / "quick.lua", "exit(5)");
    std::string codes;
    // Collects the exit codes in the order in which the macros end.
    const auto note = [&](int code) {
        codes += std::to_string(code) + ' ';
        return 0;
    };
    EXPECT_TRUE(MacroRun(folder / "quick.lua", note));
    // Runs until it is stopped, so the macro queued after it cannot start.
    EXPECT_TRUE(MacroRun(folder / "endless.lua", note));
    EXPECT_TRUE(MacroRun(folder / "quick.lua", note));
    das_processevents(300);
    EXPECT_EQ(codes, "5 ") << "a loop without steps does not hang the program";
    EXPECT_TRUE(MacroIsRunning());
    MacroStop();
    das_processevents(300);
    // Stopping ends the running macro and the waiting one alike, and both report 3.
    EXPECT_EQ(codes, "5 3 3 ");
    EXPECT_FALSE(MacroIsRunning());

    // Atomic because both threads write them. ended rises after the sum, so at 2 the sum is
    // complete.
    std::atomic<int> sum = 0, ended = 0;  // two runners in threads of their own
    const auto runQuick = [&] {
        sum += MacroRunAndWait(folder / "quick.lua");
        ended++;
    };
    std::thread first(runQuick), second(runQuick);
    while (ended < 2) das_processevents(5);
    // Joining comes after the loop: a join would block this thread, which has to process the
    // events the runners wait for.
    first.join();
    second.join();
    EXPECT_EQ(sum, 10);

    // Behind the outer macro in the queue, the inner one would never get its turn, as the outer
    // one waits for it.
    EXPECT_EQ(Run("callback('test_nested', '" + (folder / "quick.lua") + "')"), 0);
    EXPECT_EQ(pressed, "before 5 ") << "a macro started by a step of another one goes first";
    EXPECT_EQ(dotnet::Invoke("MacroRun", ""), 0) << "the action without a path runs nothing";
}

TEST_F(Macros, TheDialogRecordsRunsAndDeletes) {
    ASSERT_EQ(MacroShowDialog(nullptr, nullptr, nullptr), 1);
    EXPECT_FALSE(drive::PressButton("Macros", "record")) << "greyed without a name";
    // Location 1 is the local folder and 0 the global one, as the files written below show.
    ASSERT_TRUE(drive::Choose("Macros", "location", "1"));
    ASSERT_TRUE(drive::Type("Macros", "name", "mine"));
    ASSERT_TRUE(drive::PressButton("Macros", "record"));
    ASSERT_TRUE(drive::RunAction("OpenPart"));
    // The same button starts and ends a recording.
    ASSERT_TRUE(drive::PressButton("Macros", "record"));
    EXPECT_EQ(readFile(folder / "local/mine.lua").find("Macros"), std::string::npos) << "the recorder's own buttons are no steps";
    dad_deletedialog("dia_part");
    ASSERT_TRUE(drive::PressButton("Macros", "run")) << "it is selected at once";
    while (MacroIsRunning()) das_processevents(0);
    EXPECT_EQ(dad_getdialogstate("dia_part"), 3);

    // The name is taken in this folder, so the dialog asks first; with no answer prepared, nothing
    // is recorded.
    drive::PressButton("Macros", "record");
    EXPECT_FALSE(MacroIsRecording()) << "nobody said that the first one may be replaced";

    ASSERT_TRUE(drive::Choose("Macros", "location", "0"));
    // The first press starts and the second ends. No question comes up, because the name is looked
    // for in the chosen folder only.
    for (int press = 0; press < 2; ++press) ASSERT_TRUE(drive::PressButton("Macros", "record"));
    EXPECT_FALSE(readFile(folder / "global/mine.lua").empty()) << "the colleagues' folder has none of that name";
    ASSERT_TRUE(drive::Choose("Macros", "location", "1"));
    ASSERT_TRUE(drive::SelectRows("Macros", "macros", {1}));

    writeFile(folder / "local/mine.lua", "while true do end");
    EXPECT_FALSE(drive::PressButton("Macros", "stop")) << "greyed while none runs";
    ASSERT_TRUE(drive::PressButton("Macros", "run"));
    // Lets the macro get going and the dialog enable its stop button.
    das_processevents(20);
    ASSERT_TRUE(drive::PressButton("Macros", "stop"));
    das_processevents(300);
    EXPECT_FALSE(MacroIsRunning());
    EXPECT_FALSE(drive::PressButton("Macros", "stop"));

    writeFile(folder / "local/mine.lua", "\nnothing()");
    drive::Answer("mine:2", 1);
    ASSERT_TRUE(drive::PressButton("Macros", "run"));
    while (MacroIsRunning()) das_processevents(0);
    EXPECT_EQ(drive::UnusedAnswers(), 0) << "the user learns where it broke off";

    drive::PressButton("Macros", "delete");
    EXPECT_TRUE(std::filesystem::exists(folder / "local/mine.lua")) << "nobody said yes";
    drive::Answer("mine", 1);
    drive::PressButton("Macros", "delete");
    EXPECT_FALSE(std::filesystem::exists(folder / "local/mine.lua"));
}
