/*
 * Tests what goes on around dialogs: the event loop with timers, idle calls and posted functions,
 * the answering of questions, progress display, the repeating of recorded user operations, and
 * values and window places that are kept. Several callbacks are passed as plain functions that
 * cannot capture locals, so they work through trace and static variables. Observers are local
 * objects, attached for a stretch of a test and detached before they go out of scope.
 */
#include <thread>

#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/observer.h"
#include "fenestra/questions.h"
#include "fenestra/screen.h"
#include "fenestra/services.h"
#include "kit.h"
#include "os/environment.h"
#include "os/registry.h"
#include "support/folders.h"

using namespace fenestra;

TEST_F(Kit, LoopTakesTurns) {
    static int ticks, timer;
    ticks = 0;
    das_setidlehandler(
        [] {
            // The handler waits for the second tick, at which the timer has removed itself, before
            // it ends the loop; 7 is then what das_mainloop returns.
            if (ticks == 2) {
                trace += "idle ";
                das_exit(7);
            }
        },
        50);
    timer = das_settimer(
        0,
        [](void* data) {
            trace += static_cast<const char*>(data);
            if (++ticks == 2) das_killtimer(timer);
        },
        const_cast<char*>("tick "));
    // join() makes sure the function is queued before the loop starts, which is why "posted" leads
    // the trace.
    std::thread([] { drive::Post([] { trace += "posted "; }); }).join();
    EXPECT_EQ(das_mainloop(), 7);
    EXPECT_EQ(TakeTrace(), "posted tick tick idle ") << "idle calls only when nothing else waits";
    drive::Idle(2);
    EXPECT_EQ(TakeTrace(), "idle idle ");

    static int depth;
    depth = 0;
    das_setidlehandler(
        [] {
            ++depth;
            das_processevents(0);
        },
        0);
    EXPECT_EQ(das_processevents(0), 0);
    // The handler waits again from within itself, and each level adds one to depth before going
    // deeper, so no idle call is made beyond the sixteenth.
    EXPECT_EQ(depth, 16) << "a wait inside a wait ends somewhere";
    das_setidlehandler(nullptr, 50);
}

TEST_F(Kit, QuestionsAreAnsweredByTheFirstWhoCan) {
    const auto ask = [](const char* message, const char* second) {
        return dad_displayquestiondialog("Title", "main_frame", "warning", message, "&Yes", second, nullptr, nullptr, nullptr, nullptr);
    };
    // With nobody to answer, a question with a choice gives 0, while one with a single button
    // gives 1, as if that button had been pressed.
    EXPECT_EQ(ask("Delete all?", "No"), 0) << "nothing is deleted because nobody was there";
    EXPECT_EQ(ask("Done", nullptr), 1);
    // Answers are matched by a part of the message. "overwrite" does not occur in it, so it is
    // passed over although it came first, and stays counted as unused.
    drive::Answer("overwrite", 2);
    drive::Answer("elete a", 1);
    EXPECT_EQ(ask("&Delete all?", "No"), 1);
    EXPECT_EQ(drive::UnusedAnswers(), 1);

    struct Presenter_s : Observer_i {
        std::optional<int> OnQuestion(const Question_s& question) override {
            if (question.checked) *question.checked = true;
            return static_cast<int>(question.buttons.size());
        }
        std::optional<std::string> OnFile(const FileRequest_s& request) override { return request.folder + "/x" + request.extension; }
    } presenter;
    Attach(&presenter);
    int checked = 0;
    const char* buttons[] = {"a", "b", "c"};
    EXPECT_EQ(dad_displayquestiondialog_ex("", "", "", "?", buttons, 3, "Again", &checked), 3);
    EXPECT_EQ(checked, 1);
    dad_setfileselectionparameters("/tmp", "All|*||", ".ifc");
    EXPECT_EQ(dad_displayfileselectionbox("Open",
                                          [](const char* path) {
                                              trace = path;
                                              return 0;
                                          }),
              0);
    EXPECT_EQ(TakeTrace(), "/tmp/x.ifc");
    Detach(&presenter);

    // The buffer holds seven characters and the closing null. Both calls answer 0 and leave it
    // empty, first because nobody chose a folder, then because a path of 19 characters does not
    // fit, so a caller has to look at the text as well as the status.
    char folder[8] = "before";
    EXPECT_EQ(dad_directorybrowser("Folder", "/", folder, sizeof folder), 0);
    EXPECT_STREQ(folder, "");
    drive::AnswerFile("Folder", "/a/much/longer/path");
    EXPECT_EQ(dad_directorybrowser("Folder", "/", folder, sizeof folder), 0);
    EXPECT_STREQ(folder, "") << "half a path would be another folder";
}

TEST_F(Kit, ProgressLeavesTheCurrentDialogAlone) {
    Describe("dialog test_work { text a }");
    dad_displaydialog("Work", "test_work", nullptr);
    ASSERT_EQ(dad_displayprogressdialog("Working", "main_frame", "Title", nullptr, "first", 1), 0);
    EXPECT_STREQ(dad_getcurrentdialog(), "Work");
    EXPECT_EQ(dad_setprogresspos(1, 140), 0);
    EXPECT_EQ(drive::Text("progress_dialog", "progress_bar_1"), "100");
    EXPECT_EQ(dad_getprogressdialogstatus(), 0);
    // Nothing runs the loop between posting and asking, so the status call itself has to handle
    // waiting events for the key to count.
    drive::Post([] { drive::Key(27, true); });  // a user, while the work goes on
    EXPECT_EQ(dad_getprogressdialogstatus(), 1);
    EXPECT_EQ(dad_deleteprogressdialog(), 0);
    EXPECT_EQ(dad_deleteprogressdialog(), FNK_ERROR_REFUSED);
}

TEST_F(Kit, OperationsCanBeRunAgain) {
    struct Recorder_s : Observer_i {
        std::vector<drive::Operation_s> operations;
        void OnOperation(const drive::Operation_s& operation) override { operations.push_back(operation); }
    } recorder;
    Describe(
        R"(dialog test_record { text name ACTIVATECALLBACK notePressed; checkbutton on "On"; optionmenu kind { optionbutton a "A" VALUEINT 1; optionbutton b "B" VALUEINT 2 }
  pushbutton go CALLBACK notePressed; list beams POPUPMENU test_of_list }
popupmenu test_of_list { suboption cut "Cut" CALLBACK notePressed CALLBACKPARAMETER cut })");
    dad_displaydialog("Record", "test_record", nullptr);
    Attach(&recorder);
    drive::Type("Record", "name", "beam 1");
    drive::EnterText("Record", "name");
    drive::SetCheck("Record", "on", true);
    drive::Choose("Record", "kind", "B");
    drive::PressButton("Record", "go");
    EXPECT_TRUE(!drive::OpenPopup("Record", "beams").empty() && drive::ChoosePopup("cut"));
    drive::CloseFrame("Record");
    // Detached before the replay, so that operations does not grow while the loop below walks
    // through it.
    Detach(&recorder);
    const std::string first = TakeTrace();
    EXPECT_NE(first.find("Record.cut(0,cut)"), first.npos) << first << "an entry of its menu knows the dialog";

    EXPECT_EQ(drive::Run(recorder.operations.front(), nullptr), drive::Run_e::NotYet) << "the dialog is not open";
    dad_displaydialog("Record", "test_record", nullptr);
    for (const auto& operation : recorder.operations) {
        // The fields are read while the dialog still exists, just before the close is repeated:
        // "beam 1", "1" for the set check and "B" join to "beam 11B".
        if (operation.verb == "close") {
            EXPECT_EQ(drive::Text("Record", "name") + drive::Text("Record", "on") + drive::Text("Record", "kind"), "beam 11B");
        }
        EXPECT_EQ(drive::Run(operation, nullptr), drive::Run_e::Done) << operation.verb;
    }
    EXPECT_EQ(TakeTrace(), first);
    EXPECT_EQ(drive::Run({"fly", {}}, nullptr), drive::Run_e::Failed);
    EXPECT_EQ(drive::Run({"push", {"Record"}}, nullptr), drive::Run_e::Failed);
}

TEST_F(Kit, PlacesAndValuesOutliveTheFrame) {
    const TemporaryFolder folder;
    os::SetEnv("QZT_REGISTRY_FILE", folder / "registry.ini");
    das_initregistry(
        "Test\\1.0",
        [](const char* key, const char* name, int type, void* out, const void*) {
            // Returning 1 means the hook has supplied the value; 0 leaves the lookup to the
            // registry.
            if (type != 1 || !std::string_view(key).ends_with("Forced") || std::string_view(name) != "Value") return 0;
            *static_cast<int32_t*>(out) = 42;
            return 1;
        },
        [](const char* key) { return int(std::string_view(key).ends_with("Never")); });
    int32_t value = 5;
    const int32_t standard = 9;
    // The second hook answers 1 for this key, so the call reports success but stores nothing. The
    // read is then refused and hands out the standard value 9.
    EXPECT_EQ(das_setregistryvalue("Never", "Value", 1, &value), 0);
    EXPECT_EQ(das_getregistryvalue("Never", "Value", 1, &value, &standard), FNK_ERROR_REFUSED);
    EXPECT_EQ(value, 9);
    EXPECT_EQ(das_getregistryvalue("Forced", "Value", 1, &value, nullptr), 0);
    EXPECT_EQ(value, 42);
    EXPECT_EQ(das_setregistryvalue("Some", "Text", 4, "a=b"), 0);
    EXPECT_STREQ(das_setregistrybranch("Drawing"), "");
    const char* text = nullptr;
    EXPECT_EQ(das_getregistryvalue("Some", "Text", 4, &text, "none"), FNK_ERROR_REFUSED) << "each branch has its own";
    das_setregistrybranch("");
    EXPECT_EQ(das_getregistryvalue("Some", "Text", 4, &text, "none"), 0);
    EXPECT_STREQ(text, "a=b");

    Describe(
        "frame test_main TITLE Main\ntoolbar test_bar \"Bar\" { toolbutton b ACTION TestNote }\ntoolbar test_other \"Other\" VISIBLE "
        "FALSE");
    ASSERT_EQ(daf_displayhostedmdiframe("test_main"), 0);
    daf_setframelocation("test_main", 30, 40);
    dam_settoolbarvisible("test_bar", 0);
    dam_settoolbarvisible("test_other", 1);
    EXPECT_EQ(dao_deleteobject(dao_findobject(1, "frame", "test_main", 0)), 0);

    // This description again shows test_bar and hides test_other, so the swapped visibility and
    // the place 30, 40 (30 * 100 + 40 = 3040) must come from what was kept of the first frame.
    Describe("frame test_main\ntoolbar test_bar \"Bar\"\ntoolbar test_other \"Other\" VISIBLE FALSE");
    ASSERT_EQ(daf_displayhostedmdiframe("test_main"), 0);
    int x = 0, y = 0;
    daf_getframelocation("test_main", &x, &y);
    EXPECT_EQ(x * 100 + y, 3040);
    EXPECT_EQ(drive::Dump("test_main"), "test_main \"\"\n  toolbar test_other \"Other\"\n");
    das_initregistry("", nullptr, nullptr);
    // Flushed while the variable still names the file and the temporary folder still exists.
    os::RegFlush();
    os::UnsetEnv("QZT_REGISTRY_FILE");
}
