/*
 * Checks the wrappers between the application and the kit, in which a host program may answer
 * first, listen to changes or replace a call. Hooks write what they are told into one global text,
 * and the tests compare it to see who was asked and in which order. Hooks, redirected calls and
 * options outlive a test, so each is put back by the fixture or the test itself. Questions in test
 * runs are answered from a list that has to be in place before the first question.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

#include "base/kit/fenestra_interface.h"
#include "base/kit/host_callbacks.h"
#include "base/kit/kit_formatter.h"
#include "base/options/opt_options.h"
#include "commands/kit/definition_files.h"
#include "support/system.h"

namespace {

// Global, because the free functions used as hooks have no access to the fixture.
std::string trace;
// A null pointer appears as "-", so the trace tells it from an empty text.
std::string textOf(const char* text) { return text ? text : "-"; }

class KitWrappers : public testing::Test {
protected:
    KitWrappers() {
        writeFile(system / "wrappers.ail",
                  "dialog test_wrappers { text name TYPE char LENGTH 20; optionmenu size TYPE int; list rows }\n"
                  "toolbar test_bar { toolbutton nothing }\n"
                  "string test_text \"a text\"");
        das_readail((system / "wrappers.ail").c_str(), nullptr);
        dad_displaydialog("Wrappers", "test_wrappers", nullptr);
        // The trace starts empty for each test, whatever the setup or an earlier test has written.
        trace.clear();
    }
    // Hooks left in place would be called in later tests.
    ~KitWrappers() override { kitHostCallbacks = {}; }
    System system;
};

vgHandled_t getHosted(const char* dialog, const char* field, void* value) {
    trace += textOf(dialog) + '.' + field + '\n';
    // The value is written for the field "hosted" alone. strcpy returns its destination, which
    // isn't null, so the result is then true, meaning handled.
    return !std::strcmp(field, "hosted") && std::strcpy(static_cast<char*>(value), "of the host");
}
vgHandled_t setHosted(const char*, const char* field, const void* value) {
    trace += textOf(field) + " = " + static_cast<const char*>(value) + '\n';
    // True for the text "kept" tells the wrapper that the host has dealt with the value; anything
    // else goes on to the kit.
    return !std::strcmp(value ? static_cast<const char*>(value) : "", "kept");
}
void hearNames(const char* a, const char* b) { trace += textOf(a) + " | " + textOf(b) + '\n'; }

}  // namespace

TEST_F(KitWrappers, HostAnswersForFields) {
    vgSetGetFieldValueCallback(getHosted, setHosted);
    char value[30] = "";
    EXPECT_EQ(kit_dad_setfieldvalue("", "x"), FNK_ERROR_REFUSED);
    EXPECT_EQ(kit_dad_getfieldvalue(nullptr, value), FNK_ERROR_REFUSED);
    EXPECT_EQ(trace, "") << "nobody is asked about a field without a name";

    EXPECT_EQ(kit_dad_setfieldvalue("name", "of the kit"), FNK_ERROR_OK);
    // The result is OK, but the kit never gets this text: reading the field below still gives "of
    // the kit".
    EXPECT_EQ(kit_dad_setfieldvalue("name", "kept"), FNK_ERROR_OK);
    EXPECT_EQ(kit_dad_getfieldvalue("name", value), FNK_ERROR_OK);
    EXPECT_STREQ(value, "of the kit");
    EXPECT_EQ(kit_dad_getfieldvalue("hosted", value), FNK_ERROR_OK);
    EXPECT_STREQ(value, "of the host");
    EXPECT_EQ(trace, "name = of the kit\nname = kept\nWrappers.name\nWrappers.hosted\n");
}

TEST_F(KitWrappers, HostHearsWhatChanges) {
    vgSetDisplayDialogCallback([](const char* definition, const char* dialog, void*) { hearNames(definition, dialog); });
    vgSetMenuOptionDisableEnableCallback(hearNames);
    vgSetFrameTitleChangedCallback(hearNames);
    vgSetStatusBarInfoChangedCallback(hearNames);
    vgRegisterToolbarCallback([](const char* frame, const char* toolbar, int operation) -> vgHandled_t {
        trace += textOf(frame) + ' ' + textOf(toolbar) + ' ' + std::to_string(operation) + '\n';
        // The host refuses to show toolbars and claims the other operations as done, so just the
        // showing goes on to the kit.
        return operation != vgShowToolbar;
    });
    kit_dad_displaydialog("Second", "test_wrappers", nullptr);
    kit_dam_setactionenabled("NextPosition", 0);
    kit_dam_enableaction("NextPosition");
    kit_daf_setframetitle("Second", "New title");
    kit_daf_setstatusbartext("main_frame", "status_text_1", "Ready");
    EXPECT_EQ(kit_dam_settoolbarvisible("test_bar", 0), FNK_ERROR_OK);
    EXPECT_EQ(kit_dam_settoolbarvisible("no such bar", 1), FNK_ERROR_REFUSED) << "the kit is asked when the host hasn't done it";
    EXPECT_EQ(kit_dam_hidetoolbars("main_frame"), FNK_ERROR_OK);
    EXPECT_EQ(kit_dam_updatetoolbar("main_frame", "test_bar"), FNK_ERROR_OK);
    // A missing frame or toolbar is told as "-". The last number is the operation: 0 hides, 1
    // shows, 2 updates and 4 hides the toolbars of a frame. The status bar gives its text before
    // the name of the field.
    EXPECT_EQ(trace,
              "test_wrappers | Second\n"
              "NextPosition | Disabled\n"
              "NextPosition | Enabled\n"
              "Second | New title\n"
              "Ready | status_text_1\n"
              "- test_bar 0\n"
              "- no such bar 1\n"
              "main_frame - 4\n"
              "- test_bar 2\n");
}

TEST_F(KitWrappers, BadArgumentsStopHere) {
    EXPECT_EQ(kit_dad_getdialogstate(""), 1);
    // A refused change leaves the current dialog as it was.
    EXPECT_EQ(kit_dad_setcurrentdialog("not displayed"), FNK_ERROR_REFUSED);
    EXPECT_STREQ(dad_getcurrentdialog(), "Wrappers");
    EXPECT_EQ(kit_dad_settabbeditem(nullptr), -1);
    EXPECT_EQ(kit_daw_getworkareapointer(nullptr), nullptr);

    const char* const texts[] = {"a", "b", "c"};
    EXPECT_EQ(kit_dad_listinsertitems("rows", texts, nullptr, 0, 0), -1);
    // Without keys of their own the rows are numbered from 0; a count of 0 above is an error.
    EXPECT_EQ(kit_dad_listinsertitems("rows", texts, nullptr, 3, 0), FNK_ERROR_OK);
    std::vector<int> keys;
    kit_dad_listgetitems("rows", &keys);
    EXPECT_EQ(keys, (std::vector{0, 1, 2}));
}

TEST_F(KitWrappers, CallsCanBeRedirected) {
    EXPECT_STREQ(kit_das_getstring("test_text"), "a text");
    kit_das_getstring = +[](const char*) { return "translated"; };
    EXPECT_STREQ(kit_das_getstring("test_text"), "translated");
    kit_das_getstring = nullptr;
    // An emptied wrapper behaves like an empty std::function.
    EXPECT_THROW(kit_das_getstring("test_text"), std::bad_function_call);
    // The wrapper is global; later tests need the kit's own function again.
    kit_das_getstring = das_getstring;
}

TEST_F(KitWrappers, DefinitionFilesKeepTheFirstText) {
    const std::string path = system / "more.ail", broken = system / "broken.ail";
    // One text exists already and keeps its value, the other is new and is added by the same file.
    writeFile(path, "string test_text \"another one\"\nstring test_new_text \"new\"");
    // The text has no closing quote, so reading fails and the log names the file.
    writeFile(broken, "string test_text \"no end");
    EXPECT_TRUE(kit_read_ail_file(path.c_str()));
    EXPECT_STREQ(das_getstring("test_text"), "a text");
    EXPECT_STREQ(das_getstring("test_new_text"), "new");
    EXPECT_FALSE(kit_read_ail_file(broken.c_str()));
    EXPECT_NE(system.TakeLog().find("Failed reading file: \"" + broken + "\""), std::string::npos);
}

TEST_F(KitWrappers, FormattersRefuseUnknownCalls) {
    kitFormatter_c formatter("dialog", "field", "value", "type");
    // Type 1 gives no result but is no error either, while type 4 is also reported in the log.
    EXPECT_EQ(formatter.Format(1), nullptr);
    EXPECT_EQ(system.TakeLog(), "");
    EXPECT_EQ(formatter.Format(4), nullptr);
    EXPECT_EQ(system.TakeLog(), "Illegal callback type: 4\n");
}

// --- Questions of test runs

namespace {

// The file is read with the first question of the process.
const TemporaryFolder listFolder;
// Runs before main, and after the folder above, since objects of one source file are initialized
// in their order. A line holds a number and the beginning of a question; 0 lets the question be
// shown. setenv returns 0 when it succeeds, hence the negation.
const bool hasList = [] {
    writeFile(listFolder / "ignored.txt", "2 Ignored question: two lines\n0 Ignored question: shown\nnothing\n1 Ignored question\n");
    return !setenv("QZT_IGNORE_DIALOGS", (listFolder / "ignored.txt").c_str(), 1);
}();

int ask(const char* message) {
    return kit_dad_displayquestiondialog("Question", "main_frame", "", message, "Yes", "No", "Cancel", nullptr, nullptr, nullptr);
}

}  // namespace

TEST_F(KitWrappers, QuestionsOfTestRuns) {
    ASSERT_TRUE(hasList);
    // The line break in the message matches the blank in the list, and the text after it doesn't
    // matter. The last entry would match as well, but the log has the 2 of the more exact one.
    EXPECT_EQ(ask("Ignored question: two\nlines and more"), 1) << "the number in the list is not the answer";
    EXPECT_NE(system.TakeLog().find("Result=2 Ignore dialog \"Ignored question: two\nlines and more\""), std::string::npos);
    system.Answer("shown", 3);
    // Its entry has 0, so the dialog does appear and the prepared answer 3 counts.
    EXPECT_EQ(ask("Ignored question: shown"), 3);

    vgQuestionDialogCallback([](auto, auto, auto, auto, auto, auto, auto, auto, auto, auto) { return 2; });
    EXPECT_EQ(ask("For the host"), 2);

    optOptions_c::Get().SetBool("QZT_ASSERT_DIALOGS_IN_NUNIT", true);
    // With the option on, the host is passed over: the answer is 1, not its 2, and the log names
    // the dialog.
    EXPECT_EQ(ask("For the host"), 1);
    EXPECT_EQ(kit_dad_displayconfirmdialog("Title", "main_frame", "", "Confirm", "OK"), 1);
    optOptions_c::Get().SetBool("QZT_ASSERT_DIALOGS_IN_NUNIT", false);
    EXPECT_NE(system.TakeLog().find("Unexpected dialog from a test run: For the host"), std::string::npos);
}
