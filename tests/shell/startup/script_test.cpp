/*
 * Drives the program by script lines, as a user would, and checks what the script reports back. A
 * line or step returns 1 if it went well and 0 if it could not be done or brought a complaint or
 * an open question. The reports go through a print function into one shared string, which is
 * cleared before each step. Whether log lines are reported as well is a setting that lasts from
 * one line to the next, so the tests switch it themselves.
 */
#include "shell/startup/appl_script.h"

#include <gtest/gtest.h>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_strlist.h"
#include "dialogs/questions/error_dialogs.h"
#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/questions.h"
#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_login_dialog.h"
#include "support/system.h"

namespace {
std::string printed;
void print(const char* text) { printed += text; }

// Prepares one answer and then asks all the questions in turn, so the one that the answer doesn't
// fit is left for the script to report.
void ask(std::initializer_list<const char*> questions, const char* answered) {
    fenestra::drive::Answer(answered, 1);
    for (const char* question : questions)
        dad_displayquestiondialog("Title", "main_frame", "warning", question, "&Yes", "&No", nullptr, nullptr, nullptr, nullptr);
}
}  // namespace

TEST(Script, DoesWhatAUserDoesAndTellsWhatHappened) {
    System system;
    tool_strlist_t names, paths;
    vgGetAvailableEnvironments(&names, &paths, nullptr);
    // The object is gone after this line, but its dialog stays open for the script lines below.
    LegacyLoginDialog_c().Show(&names, &paths, {});
    vgFreeStringTable(&names);
    vgFreeStringTable(&paths);

    // The order matters: "value" reads what the line before has set, and "push" can show the
    // reading of a file just because the log was switched on before it.
    const struct {
        const char* line;
        int isDone;
        const char* answer;
    } cases[] = {
        {"  # a remark", 1, ""},
        {"set dia_login RoleOM \"Concrete detailer\"", 1, ""},
        {"value dia_login RoleOM", 1, "Concrete detailer\n"},
        {"show dia_login", 1, "= \"Concrete detailer\""},
        {"set dia_login RoleOM Painter", 0, "Could not be done: set dia_login RoleOM Painter\n"},
        {"dance", 0, "Could not be done: dance\n"},
        {"log on", 1, ""},
        {"push dia_login login_ok", 1, "Reading initialization file"},
        {"show nothing", 0, "Could not be done"},
    };
    for (const auto& [line, isDone, answer] : cases) {
        printed.clear();
        EXPECT_EQ(vgRunScriptLine(line, print), isDone) << line << '\n' << printed;
        EXPECT_NE(printed.find(answer), std::string::npos) << line << '\n' << printed;
    }
}

TEST(Script, HearsEveryKindOfComplaint) {
    System system;
    // The print function may be null. The log is off here because its lines would mix with the
    // complaints.
    vgRunScriptLine("log off", nullptr);
    // Errors, warnings, questions and a prompt with a bell make a step fail, whichever function
    // shows them; a plain message is told but the step still counts as done.
    const struct {
        void (*deed)();
        int isDone;
        const char* told;
    } cases[] = {
        {[] {
             msgShowDialogText("box", "first", msgError);
             msgShowDialogText("box", "second", msgWarning);
         },
         0, "  first\n  second\n"},
        {[] {
             // The box is closed again before the step ends, yet its text must not be lost.
             msgShowDialogText("box", "brief", msgError);
             dad_deletedialog("box");
         },
         0, "  brief\n"},
        {[] { msgShowDialogText("box", "news", msgMessage); }, 1, "Message: news\n"},
        {[] { diaShowCoWarning("loads", nullptr, nullptr, nullptr); }, 0, "  loads\n"},
        {[] { dad_displayconfirmdialog("Title", "main_frame", "warning", "modal", nullptr); }, 0, "  modal\n"},
        {[] { msgShowByMode("no", "in_the_status_line", msgPromptAndBell); }, 0, "  in_the_status_line\n"},
        {[] { dad_displayfileselectionbox("Which", nullptr); }, 0, "file \"Which\" PATH"},
        {[] {
             // Nothing answers "one", so the step fails at the first question although an answer
             // to "two" is ready.
             ask({"one", "two"}, "two");
         },
         0, "the program asks \"one\""},
        {[] {
             ask({"one", "two"}, "one");
         },
         0, "the program asks \"two\""},
    };
    for (const auto& [deed, isDone, told] : cases) {
        printed.clear();
        EXPECT_EQ(vgRunScriptStep("a deed", deed, print), isDone) << printed;
        EXPECT_NE(printed.find(told), std::string::npos) << printed;
    }

    vgRunScriptLine("log on", nullptr);
    printed.clear();
    // The status bar is reported when the log is on, and an information there is no complaint.
    EXPECT_EQ(vgRunScriptStep(
                  "a deed", [] { msgShowInfoRaw("3 parts moved."); }, print),
              1);
    EXPECT_NE(printed.find("Status bar: 3 parts moved."), std::string::npos) << printed;
}
